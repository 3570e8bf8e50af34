import { isTyped } from './typeKeys';

/** Who writes sees what has appeared only after they have paused. */
const NOTICING_MS = 1000;

let letterAt = -Infinity;

function noteLetter(event: KeyboardEvent): void {
  if (/^\S$/.test(event.key) && isTyped(event)) letterAt = performance.now();
  // Who walks to a button has seen it.
  else if (/^(Tab|Arrow.*)$/.test(event.key)) letterAt = -Infinity;
}
globalThis.window?.addEventListener('keydown', noteLetter, { capture: true, passive: true });

/** Whether the key ends a word, and is not meant for the button that has just got the keyboard. */
export const endsWord = ({ key, target }: Pick<KeyboardEvent, 'key' | 'target'>): boolean =>
  /^( |Enter)$/.test(key) && target instanceof HTMLButtonElement && performance.now() - letterAt < NOTICING_MS;
