import { pressedKey } from '@vorn/kernel/keys';
import { hearsKeys } from '../styling/hearsKeys';

const isApple = () => navigator.platform.startsWith('Mac');

type KeyPress = Pick<KeyboardEvent, 'code' | 'keyCode' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** Ctrl+F, or Cmd+F on macOS. */
export function isFindShortcut(event: KeyPress): boolean {
  const [wanted, other] = isApple() ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
  return wanted && !other && !event.altKey && !event.shiftKey && pressedKey(event) === 'KeyF';
}

/** The scope that the find shortcut means: the one with the focus, else that of the active pane, else the only one. */
export function resolveFindScope(): Element | null {
  const scopes = [...document.querySelectorAll('[data-find-scope]')].filter(hearsKeys);
  const focused = scopes.find((scope) => scope.contains(document.activeElement));
  if (focused) return focused;
  if (document.querySelector('[data-pane-active]')) {
    return scopes.find((scope) => scope.closest("[data-pane-active='true']")) ?? null;
  }
  return scopes.length === 1 ? (scopes[0] ?? null) : null;
}

/** The counter as it is shown and as it is read aloud. */
export function describeFindCount(
  query: string,
  total: number,
  activeIndex: number,
): { shown: string; spoken: string } {
  if (total > 0) return { shown: `${activeIndex + 1}/${total}`, spoken: `Match ${activeIndex + 1} of ${total}` };
  return query === '' ? { shown: '', spoken: '' } : { shown: '0/0', spoken: 'No matches' };
}
