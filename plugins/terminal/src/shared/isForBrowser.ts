import { pressedKey } from '@vorn/kernel/keys';
import type { PressedKey } from '../contracts';

/** Copying and pasting belong to the browser; Ctrl+C alone interrupts. What a menu does comes with a key without a name. */
export const isForBrowser = (event: PressedKey) => {
  const { key, code, ctrlKey, shiftKey } = event;
  return (
    (ctrlKey && shiftKey && /^Key[CV]$/.test(pressedKey(event))) ||
    (ctrlKey !== shiftKey && code === 'Insert') ||
    /^(Unidentified)?$/.test(key)
  );
};
