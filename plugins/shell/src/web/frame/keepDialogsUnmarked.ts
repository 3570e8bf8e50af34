import { pressedKey } from '@vorn/kernel/keys';

/** In Settings, the first run and every dialog Ctrl+A is for fields: else it would mark the whole interface. */
export function keepDialogsUnmarked(): void {
  window.addEventListener('keydown', (event) => {
    const { target, ctrlKey, metaKey, altKey } = event;
    if (pressedKey(event) !== 'KeyA' || !(ctrlKey || metaKey) || altKey || event.defaultPrevented) return;
    const isField = target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
    if (!isField && document.querySelector('[data-slot=dialog-content]')) event.preventDefault();
  });
}
