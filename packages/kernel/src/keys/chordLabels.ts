/*
 * Turns chords into the text that people read on their platform. A canonical text is parsed, its
 * held modifiers are taken in canonical order, and each part gets its label from the table of the
 * platform. A key without a label appears under its code, so a gap in the tables shows up as text
 * and not as an error.
 */
import { modifiers, parseCanonicalChord, type Chord } from './chords';
import { punctuationKeyCodes } from './keyCodes';
import type { Platform } from './platform';

type Labels = Readonly<Record<string, string>>;

/**
 * The key table turned round, from character to code into code to character: `Comma` gives `,`.
 */
const punctuationLabels: Labels = Object.fromEntries(
  Object.entries(punctuationKeyCodes).map(([character, code]) => [code, character]),
);

const commonLabels: Labels = {
  NumpadAdd: 'Num +',
  NumpadSubtract: 'Num -',
  NumpadMultiply: 'Num *',
  NumpadDivide: 'Num /',
  NumpadDecimal: 'Num .',
  NumpadEnter: 'Num Enter',
  ...punctuationLabels,
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Escape: 'Esc',
};
/**
 * The common labels come first, so that an entry of the platform wins over them.
 */
const macLabels: Labels = {
  ...commonLabels,
  IntlBackslash: '§',
  Enter: '↩',
  Tab: '⇥',
  Backspace: '⌫',
  Delete: '⌦',
};
const otherLabels: Labels = { ...commonLabels, IntlBackslash: '\\', PageUp: 'PgUp', PageDown: 'PgDn' };

const keyLabels: Readonly<Record<Platform, Labels>> = { mac: macLabels, windows: otherLabels, linux: otherLabels };

/**
 * The type asks for a label for each flag on each platform, so a new modifier cannot be forgotten
 * here.
 */
const modifierLabels: Readonly<Record<Platform, Readonly<Record<(typeof modifiers)[number]['flag'], string>>>> = {
  mac: { ctrl: '⌃', alt: '⌥', shift: '⇧', meta: '⌘' },
  windows: { ctrl: 'Ctrl', alt: 'Alt', shift: 'Shift', meta: 'Win' },
  linux: { ctrl: 'Ctrl', alt: 'Alt', shift: 'Shift', meta: 'Super' },
};

export function keyLabel(code: string, platform: Platform): string {
  // Matches only a single character after the prefix: `KeyK` gives `K` and `Numpad7` gives `Num
  // 7`, while `NumpadAdd` falls through to the table.
  const [, kind, character] = /^(Key|Digit|Numpad)(.)$/.exec(code) ?? [];
  if (character) return kind === 'Numpad' ? `Num ${character}` : character;
  return keyLabels[platform][code] ?? code;
}

/** The parts a person reads: modifiers first, the key last. macOS writes them without anything between. */
export function formatChordForDisplay(chord: Chord, platform: Platform): string[] {
  const held = modifiers.filter(({ flag }) => chord[flag]);
  return [...held.map(({ flag }) => modifierLabels[platform][flag]), keyLabel(chord.code, platform)];
}

/** A chord in one text, as the person's keyboard shows it; undefined for none. */
export function chordLabel(chord: string | undefined, platform: Platform): string | undefined {
  // A text that is no canonical chord gives `undefined`, just as no chord does. `Meta+KeyK` reads
  // `⌘K` on macOS and `Win+K` on Windows.
  const parsed = chord && parseCanonicalChord(chord);
  return parsed ? formatChordForDisplay(parsed, platform).join(platform === 'mac' ? '' : '+') : undefined;
}
