/*
 * Follows chords from the text that authors write, or from a key event, to the canonical text and
 * on to the labels people see. Tables of cases hold down the differences between platforms and
 * keyboard layouts. The last one asks which chords already belong to the system or to a common
 * action.
 */
import { describe, expect, test } from 'vitest';
import { formatChordForDisplay, keyLabel } from './chordLabels';
import { eventToChord, formatChord, parseCanonicalChord, parseChord, type KeybindingSpec } from './chords';
import { keyCodes } from './keyCodes';
import type { Platform } from './platform';
import { pressedKey } from './pressedKey';
import { systemChordOwner } from './reservedChords';

/**
 * Goes through both parsing and formatting, and hands on `undefined` for a spec that forms no
 * chord.
 */
const canonical = (spec: KeybindingSpec, platform: Platform) => {
  const chord = parseChord(spec, platform);
  return chord && formatChord(chord);
};
/**
 * Throws on a mistyped chord in a test, which would otherwise surface as a confusing failure
 * further on.
 */
const chordOf = (text: string) => {
  const chord = parseCanonicalChord(text);
  if (!chord) throw new Error(`${text} is no chord`);
  return chord;
};

// Modifier names are case-sensitive, but a single letter as the key is not. `+` separates the
// parts, so `Mod++` cannot name the plus key. `constructor` guards against lookups that would find
// inherited properties of an object. A spec for `mac` alone gives nothing on Windows.
test.each<[KeybindingSpec, Platform, string | undefined]>([
  ['Mod+K', 'mac', 'Meta+KeyK'],
  ['Mod+K', 'linux', 'Ctrl+KeyK'],
  ['Mod+,', 'windows', 'Ctrl+Comma'],
  ['Mod+Shift+/', 'linux', 'Ctrl+Shift+Slash'],
  [' Ctrl + k ', 'linux', 'Ctrl+KeyK'],
  ['Shift+Ctrl+Alt+Cmd+9', 'linux', 'Ctrl+Alt+Shift+Meta+Digit9'],
  ['Esc', 'linux', 'Escape'],
  ['F12', 'linux', 'F12'],
  [{ mac: 'Mod+L', default: 'Ctrl+Shift+L' }, 'mac', 'Meta+KeyL'],
  [{ mac: 'Mod+L', default: 'Ctrl+Shift+L' }, 'windows', 'Ctrl+Shift+KeyL'],
  [{ mac: 'Mod+L' }, 'windows', undefined],
  ...['ctrl+K', 'Ctrl+Plus', 'Mod++', 'F13', 'constructor', 'constructor+K'].map(
    (spec) => [spec, 'linux', undefined] as [string, Platform, undefined],
  ),
])('%j is written on %s as %s', (spec, platform, text) => expect(canonical(spec, platform)).toBe(text));

// Canonical text is stricter than what authors write: the key must be a full code, and `Mod` is
// unknown because it depends on the platform. In `Ctrl+Shift` the last part stands where the key
// belongs.
test.each([
  ['Shift+Ctrl+KeyK', 'Ctrl+Shift+KeyK'],
  ['Ctrl+k', undefined],
  ['Mod+KeyK', undefined],
  ['Ctrl+Shift', undefined],
])('the canonical text %s reads as %s', (text, expected) => {
  const chord = parseCanonicalChord(text);
  expect(chord && formatChord(chord)).toBe(expected);
});

test('a key outside the set forms no chord', () => {
  const flags = { ctrlKey: true, altKey: false, shiftKey: false, metaKey: false };
  // Fails as soon as a key is added or removed, so the set cannot change unnoticed.
  expect(keyCodes.size).toBe(92);
  // A modifier pressed on its own is no chord yet.
  expect(eventToChord({ code: 'ControlLeft', keyCode: 17, ...flags })).toBeUndefined();
  expect(eventToChord({ code: 'KeyP', keyCode: 80, ...flags })).toEqual(chordOf('Ctrl+KeyP'));
});

// As the browser tells of them.
test.each([
  ['A on a French keyboard', 'KeyQ', 65, 'KeyA'],
  ['the comma on a French keyboard', 'KeyM', 188, 'Comma'],
  ['1 on a French keyboard', 'Digit1', 49, 'Digit1'],
  ['+ in the place of 7', 'Digit7', 187, 'Digit7'],
  ['- on a German keyboard', 'Slash', 189, 'Minus'],
  ['+ on a German keyboard', 'BracketRight', 187, 'Equal'],
  ['Ö on a German keyboard', 'Semicolon', 192, 'Semicolon'],
  ['a Russian letter', 'KeyS', 83, 'KeyS'],
  ["' in the place of Q", 'KeyQ', 222, 'Quote'],
  ['+ of the number pad', 'NumpadAdd', 107, 'NumpadAdd'],
  ['a key that an input method has taken', 'KeyP', 229, 'KeyP'],
])('%s', (_, code, keyCode, key) => expect(pressedKey({ code, keyCode })).toBe(key));

describe('what people see', () => {
  // The parts are joined by a space here only to show where each one ends; `chordLabel` uses
  // another separator.
  test.each<[string, Platform, string]>([
    ['Ctrl+Shift+KeyP', 'mac', '⌃ ⇧ P'],
    ['Ctrl+Shift+KeyP', 'windows', 'Ctrl Shift P'],
    ['Meta+Digit1', 'linux', 'Super 1'],
    ['Enter', 'mac', '↩'],
    ['Enter', 'linux', 'Enter'],
  ])('%s on %s', (text, platform, parts) =>
    expect(formatChordForDisplay(chordOf(text), platform).join(' ')).toBe(parts),
  );

  // Covers both ways to a label, by the pattern and by the table, and `F5`, which keeps its code.
  test.each([
    ['Numpad7', 'Num 7'],
    ['NumpadEnter', 'Num Enter'],
    ['IntlBackslash', '\\'],
    ['Comma', ','],
    ['PageUp', 'PgUp'],
    ['F5', 'F5'],
  ])('the key %s', (code, label) => expect(keyLabel(code, 'linux')).toBe(label));
});

// The same chord can be taken on one platform and free on another: `Ctrl+KeyY` is Redo on Linux
// and has no owner on macOS.
test.each<[string, Platform, string | undefined]>([
  ['Meta+KeyK', 'windows', 'the system'],
  ['Ctrl+KeyY', 'linux', 'Redo'],
  ['Ctrl+KeyY', 'mac', undefined],
  ['Shift+Meta+KeyZ', 'mac', 'Redo'],
  ['Ctrl+Space', 'mac', 'Switch input source'],
  ['Ctrl+Space', 'linux', undefined],
])('%s on %s belongs to %s', (text, platform, owner) => expect(systemChordOwner(chordOf(text), platform)).toBe(owner));
