/**
 * Which key of a chord somebody has pressed, by the `KeyboardEvent.code` that it has on an American keyboard. A letter counts
 * where the layout in use writes it, and so do `,` `-` and `+`. In a layout without Latin letters the place counts, as it does
 * for digits and all other keys. By the same number the browser tells its own chords.
 *
 * Its text is sent to pages, so it refers to nothing outside itself.
 */
export function pressedKey({ code, keyCode }: { code: string; keyCode: number }): string {
  if (keyCode >= 65 && keyCode <= 90) return `Key${String.fromCharCode(keyCode)}`;
  if (/^(Digit|Numpad)/.test(code)) return code;
  const signs: Readonly<Record<number, string>> = {
    186: 'Semicolon',
    187: 'Equal',
    188: 'Comma',
    189: 'Minus',
    190: 'Period',
    191: 'Slash',
    192: 'Backquote',
    219: 'BracketLeft',
    220: 'Backslash',
    221: 'BracketRight',
    222: 'Quote',
  };
  // In the place of a letter stands a sign only where that letter is elsewhere.
  const counts = code.startsWith('Key') || (keyCode >= 187 && keyCode <= 189);
  return (counts && signs[keyCode]) || code;
}
