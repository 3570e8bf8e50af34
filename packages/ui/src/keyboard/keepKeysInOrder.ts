import { isTyped } from './typeKeys';

export const KEYBOARD_CAME = 'keyboard:came';
export const ALL_PASSED = 'keyboard:all-passed';

/**
 * For the page of a frame that gets the keyboard from `useKeyboardOnItsWay`. Its first keys may come before those that the
 * parent still passes on, and before the page hears that it has the keyboard. They wait until the parent has passed all,
 * and then go to `type`. Keys for a place outside `area` are left alone.
 */
export function keepKeysInOrder(parentOrigin: string, area: string, type: (event: KeyboardEvent) => void): void {
  const held: KeyboardEvent[] = [];
  let isSettled = false;
  const ask = () => window.parent.postMessage({ type: KEYBOARD_CAME }, parentOrigin);
  const hold = (event: KeyboardEvent) => {
    const { activeElement: place, body } = document;
    if (isSettled || !event.isTrusted || !isTyped(event) || (place !== body && !place?.closest(area))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(event);
    ask();
  };
  window.addEventListener('keydown', hold, { capture: true });
  window.addEventListener('focus', ask);
  window.addEventListener('blur', () => (isSettled = false));
  window.addEventListener('message', ({ source, origin, data }: MessageEvent) => {
    if (source !== window.parent || origin !== parentOrigin || data?.type !== ALL_PASSED) return;
    isSettled = document.hasFocus();
    for (const event of held.splice(0)) type(event);
  });
}
