import { formatChord, parseChord } from './chords';
import type { Platform } from './platform';
import type { KeybindingOverrides } from './resolveKeybindings';

/** What moves lines and comments them wherever a text is edited. Every other chord leads out, also one that editors know. */
const textChords = ['Alt+ArrowUp', 'Alt+ArrowDown', 'Mod+/'];

/** Whether a text that has the keyboard keeps the chord from the command. What the person recorded leads out of it, too. */
export function isLeftToTexts(
  chord: string,
  command: string,
  overrides: KeybindingOverrides,
  platform: Platform,
): boolean {
  if (Object.hasOwn(overrides, command)) return false;
  return textChords.some((spec) => {
    const own = parseChord(spec, platform);
    return own && formatChord(own) === chord;
  });
}
