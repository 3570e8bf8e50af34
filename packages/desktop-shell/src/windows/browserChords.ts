/** Chords on which Chromium would act by itself. Pages get them, Chromium does not. */
const ALWAYS = [
  ...'FGHJNPRSTUW'.split('').map((letter) => `Ctrl+Key${letter}`),
  ...['F4', 'F5', 'Equal', 'Minus', 'Digit0', 'NumpadAdd', 'NumpadSubtract', 'Numpad0'].map((code) => `Ctrl+${code}`),
  ...['KeyC', 'KeyG', 'KeyJ', 'KeyN', 'KeyO', 'KeyP', 'KeyR', 'KeyW', 'Delete', 'Equal'].map(
    (code) => `Ctrl+Shift+${code}`,
  ),
  'F1',
  'F3',
  'F5',
  'F7',
  'F11',
  'Shift+F5',
  'Shift+Escape',
];

/** Two of the four: Ctrl+Shift+C copies in a terminal, and Ctrl+Shift+J is a key of programs. */
const DEVELOPER_TOOLS = ['F12', 'Ctrl+Shift+KeyI'];

export function browserChords(hasDeveloperTools: boolean): string[] {
  return hasDeveloperTools ? ALWAYS : [...ALWAYS, ...DEVELOPER_TOOLS];
}
