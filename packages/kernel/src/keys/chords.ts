/*
 * Brings key chords from three sources into one shape: the text authors write, the canonical text
 * and keyboard events. Both kinds of text end in `buildChord` and differ only in the names they
 * accept. `formatChord` leads back to the canonical text, so chords from any source can be
 * compared as strings.
 */
import { z } from 'zod';
import { isKeyCode, punctuationKeyCodes } from './keyCodes';
import type { Platform } from './platform';
import { pressedKey } from './pressedKey';

export interface Chord {
  /** The `KeyboardEvent.code` that the key has on an American keyboard. */
  code: string;
  ctrl: boolean;
  alt: boolean;
  shift: boolean;
  meta: boolean;
}

export type Modifier = Exclude<keyof Chord, 'code'>;

/** In the order in which a canonical chord names them. */
export const modifiers: readonly { flag: Modifier; name: string }[] = [
  { flag: 'ctrl', name: 'Ctrl' },
  { flag: 'alt', name: 'Alt' },
  { flag: 'shift', name: 'Shift' },
  { flag: 'meta', name: 'Meta' },
];

/** A chord as authors write it (`Mod+Shift+P`), for all platforms or for each. */
export const KeybindingSpec = z.union([
  z.string(),
  z.strictObject({
    mac: z.string().optional(),
    windows: z.string().optional(),
    linux: z.string().optional(),
    default: z.string().optional(),
  }),
]);
export type KeybindingSpec = z.infer<typeof KeybindingSpec>;

/**
 * Makes a new object each time, because `buildChord` sets the flags on it in place.
 */
const plainChord = (code: string): Chord => ({ code, ctrl: false, alt: false, shift: false, meta: false });

/**
 * `Mod` is missing because its meaning depends on the platform; `parseChord` settles it. A `Map`
 * finds nothing for names such as `constructor`, which a plain object would inherit.
 */
const writtenModifiers = new Map<string, Modifier>([
  ['Cmd', 'meta'],
  ['Meta', 'meta'],
  ['Ctrl', 'ctrl'],
  ['Alt', 'alt'],
  ['Option', 'alt'],
  ['Shift', 'shift'],
]);

/**
 * Knows only the four names that `formatChord` writes, so `Cmd` and `Option` are refused in
 * canonical text.
 */
const canonicalModifiers = new Map(modifiers.map(({ name, flag }) => [name, flag]));
const punctuation = new Map(Object.entries(punctuationKeyCodes));

/**
 * An entry for the platform wins over `default`, and without either there is no binding. Because
 * of `??`, an empty text for a platform still keeps the default from applying.
 */
export function pickPlatformBinding(spec: KeybindingSpec, platform: Platform): string | undefined {
  return typeof spec === 'string' ? spec : (spec[platform] ?? spec.default);
}

/**
 * Accepts a letter in either case, a digit, `Esc`, a punctuation character or a key code as it
 * stands: `k` gives `KeyK`, `/` gives `Slash` and `F12` stays.
 */
export function keyToCode(key: string): string | undefined {
  if (/^[a-z]$/i.test(key)) return `Key${key.toUpperCase()}`;
  if (/^[0-9]$/.test(key)) return `Digit${key}`;
  if (key === 'Esc') return 'Escape';
  return punctuation.get(key) ?? (isKeyCode(key) ? key : undefined);
}

export function parseChord(spec: KeybindingSpec, platform: Platform): Chord | undefined {
  const parts = pickPlatformBinding(spec, platform)
    ?.split('+')
    .map((part) => part.trim());
  // `pop` also takes the key off `parts`, so only modifiers are left for `buildChord`.
  // `Mod+Shift+P` on macOS gives `KeyP` with `meta` and `shift`.
  const code = keyToCode(parts?.pop() ?? '');
  const mod = platform === 'mac' ? 'meta' : 'ctrl';
  return buildChord(code, parts ?? [], (name) => (name === 'Mod' ? mod : writtenModifiers.get(name)));
}

/** Reads a canonical text; its modifiers may stand in any order. */
export function parseCanonicalChord(text: string): Chord | undefined {
  const parts = text.split('+');
  const code = parts.pop() ?? '';
  return buildChord(isKeyCode(code) ? code : undefined, parts, (name) => canonicalModifiers.get(name));
}

/**
 * One unknown name voids the whole chord, since dropping it would bind a different one. A modifier
 * named twice counts once.
 */
function buildChord(
  code: string | undefined,
  names: readonly string[],
  modifierNamed: (name: string) => Modifier | undefined,
): Chord | undefined {
  if (!code) return undefined;
  const chord = plainChord(code);
  for (const name of names) {
    const modifier = modifierNamed(name);
    if (!modifier) return undefined;
    chord[modifier] = true;
  }
  return chord;
}

/** The canonical text of a chord (`Ctrl+Shift+KeyP`), by which chords are compared. */
export function formatChord(chord: Chord): string {
  // The fixed order of `modifiers` gives equal chords equal texts: `Shift+Ctrl+KeyK` becomes
  // `Ctrl+Shift+KeyK`.
  return [...modifiers.filter(({ flag }) => chord[flag]).map(({ name }) => name), chord.code].join('+');
}

export interface KeyEventLike {
  code: string;
  /**
   * Needed beside `code` to find the key by layout: A on a French keyboard arrives as `KeyQ` with
   * 65 and counts as `KeyA`.
   */
  keyCode: number;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  metaKey: boolean;
}

/**
 * Gives `undefined` for keys outside the known set, such as a modifier pressed alone.
 */
export function eventToChord(event: KeyEventLike): Chord | undefined {
  const code = pressedKey(event);
  if (!isKeyCode(code)) return undefined;
  return {
    code,
    ctrl: event.ctrlKey,
    alt: event.altKey,
    shift: event.shiftKey,
    meta: event.metaKey,
  };
}

/**
 * Shift does not count, as with Shift alone a key still types a character.
 */
export function hasCommandModifier(chord: Chord): boolean {
  return chord.ctrl || chord.alt || chord.meta;
}
