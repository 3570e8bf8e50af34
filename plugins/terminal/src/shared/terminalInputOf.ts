const SEQUENCES: Record<string, string> = {
  Enter: '\r',
  Backspace: '\x7f',
  Tab: '\t',
  Escape: '\x1b',
  Delete: '\x1b[3~',
  Home: '\x1b[H',
  End: '\x1b[F',
  ArrowUp: '\x1b[A',
  ArrowDown: '\x1b[B',
  ArrowRight: '\x1b[C',
  ArrowLeft: '\x1b[D',
};

type PressedKey = { key: string } & Record<'ctrlKey' | 'altKey' | 'metaKey', boolean>;

/** What a key sends to a shell that has just started. Nothing for keys without a meaning there. */
export function terminalInputOf({ key, ctrlKey, altKey, metaKey }: PressedKey): string | undefined {
  if (altKey || metaKey) return undefined;
  // Ctrl+A to Ctrl+Z are the characters 1 to 26.
  if (ctrlKey) return /^[a-z]$/i.test(key) ? String.fromCharCode(key.toLowerCase().charCodeAt(0) - 96) : undefined;
  return Object.hasOwn(SEQUENCES, key) ? SEQUENCES[key] : key.length === 1 ? key : undefined;
}
