import { sinceLetter } from './typing';

/** Who writes sees what has appeared only after they have paused. */
const NOTICING_MS = 1000;

let walkedAt = -Infinity;

// Who walks to a button has seen it.
const noteStep = ({ key }: KeyboardEvent) => /^(Tab|Arrow.*)$/.test(key) && (walkedAt = performance.now());
globalThis.window?.addEventListener('keydown', noteStep, { capture: true, passive: true });

/** Whether the key ends a word, and is not meant for the button that has just got the keyboard. */
export const endsWord = ({ key, target }: Pick<KeyboardEvent, 'key' | 'target'>): boolean =>
  /^( |Enter)$/.test(key) &&
  target instanceof HTMLButtonElement &&
  sinceLetter() < Math.min(NOTICING_MS, performance.now() - walkedAt);
