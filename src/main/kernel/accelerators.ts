/*
 * Turns the canonical text of a chord into the accelerator text that menus take. The chord is
 * parsed, its key code gets a menu name by pattern or from the table, and the modifiers go in
 * front in a fixed order.
 */
import { parseCanonicalChord, type Platform } from '@vorn/kernel/keys';

const acceleratorKeyNames: Record<string, string> = {
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  Tab: 'Tab',
  Enter: 'Enter',
  Backspace: 'Backspace',
  Delete: 'Delete',
  Space: 'Space',
  Escape: 'Esc',
  PageUp: 'PageUp',
  PageDown: 'PageDown',
  Home: 'Home',
  End: 'End',
  Slash: '/',
  Backslash: '\\',
  BracketLeft: '[',
  BracketRight: ']',
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Semicolon: ';',
  Quote: "'",
  Minus: '-',
  Equal: '=',
  NumpadAdd: 'numadd',
  NumpadSubtract: 'numsub',
  NumpadMultiply: 'nummult',
  NumpadDivide: 'numdiv',
  NumpadDecimal: 'numdec',
};

function acceleratorKeyName(code: string): string | undefined {
  // A code that doesn't match leaves undefined. `KeyK` gives `K` and `Digit0` gives `0`, which as
  // a non-empty string still counts as found; `Numpad0` becomes `num0` below.
  const [, letterOrDigit] = /^(?:Key|Digit)([A-Z0-9])$/.exec(code) ?? [];
  const [, numpadDigit] = /^Numpad([0-9])$/.exec(code) ?? [];
  if (letterOrDigit) return letterOrDigit;
  if (numpadDigit) return `num${numpadDigit}`;
  return /^F([1-9]|1[0-2])$/.test(code) ? code : acceleratorKeyNames[code];
}

/** How a menu writes a chord, or undefined for one that menus have no name for. */
export function acceleratorText(chordText: string, platform: Platform): string | undefined {
  const chord = parseCanonicalChord(chordText);
  const key = chord && acceleratorKeyName(chord.code);
  if (!key) return undefined;
  const modifiers = [
    chord.ctrl && 'Ctrl',
    chord.alt && 'Alt',
    chord.shift && 'Shift',
    chord.meta && (platform === 'mac' ? 'Cmd' : 'Super'),
  ];
  // Modifiers that aren't held are false and drop out: Ctrl and Shift with `KeyK` give
  // `Ctrl+Shift+K`.
  return [...modifiers, key].filter(Boolean).join('+');
}
