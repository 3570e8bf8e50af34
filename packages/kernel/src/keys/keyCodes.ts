/** Punctuation by the character that names it in a written chord. */
export const punctuationKeyCodes: Readonly<Record<string, string>> = {
  '/': 'Slash',
  '\\': 'Backslash',
  '[': 'BracketLeft',
  ']': 'BracketRight',
  '`': 'Backquote',
  ',': 'Comma',
  '.': 'Period',
  ';': 'Semicolon',
  "'": 'Quote',
  '-': 'Minus',
  '=': 'Equal',
};

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'.split('');
const digits = '0123456789'.split('');

const named =
  'ArrowLeft ArrowRight ArrowUp ArrowDown Tab Enter Escape Backspace Delete Space PageUp PageDown Home End ' +
  'IntlBackslash IntlRo IntlYen NumpadAdd NumpadSubtract NumpadMultiply NumpadDivide NumpadDecimal NumpadEnter';

/** The keys that can end a chord, as `pressedKey` names them. */
export const keyCodes: ReadonlySet<string> = new Set([
  ...letters.map((letter) => `Key${letter}`),
  ...digits.flatMap((digit) => [`Digit${digit}`, `Numpad${digit}`]),
  ...named.split(' '),
  ...Object.values(punctuationKeyCodes),
  ...Array.from({ length: 12 }, (_, index) => `F${index + 1}`),
]);

export function isKeyCode(text: string): boolean {
  return keyCodes.has(text);
}
