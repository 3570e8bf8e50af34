import type { PressedKey } from '../contracts';

/** Copying and pasting belong to the browser; Ctrl+C alone interrupts. What a menu does comes with a key without a name. */
export const isForBrowser = ({ key, code, ctrlKey, shiftKey }: PressedKey) =>
  (ctrlKey && shiftKey && /^Key[CV]$/.test(code)) ||
  (ctrlKey !== shiftKey && code === 'Insert') ||
  /^(Unidentified)?$/.test(key);
