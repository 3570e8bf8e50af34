/*
 * Tells which chords the operating system or the usual editing and window commands already use,
 * and under what name to mention them. Two tables are built once, one for macOS and one for
 * Windows and Linux, sharing the editing chords with a different modifier. A lookup formats the
 * chord first, so the keys of both tables must be spelled exactly as `formatChord` writes them.
 */
import { formatChord, type Chord } from './chords';
import type { Platform } from './platform';

/**
 * Redo needs two spellings because Shift is written after Ctrl but before Meta.
 */
const editingChords = (modifier: 'Ctrl' | 'Meta') => ({
  [`${modifier}+KeyC`]: 'Copy',
  [`${modifier}+KeyV`]: 'Paste',
  [`${modifier}+KeyX`]: 'Cut',
  [`${modifier}+KeyZ`]: 'Undo',
  [modifier === 'Ctrl' ? 'Ctrl+Shift+KeyZ' : 'Shift+Meta+KeyZ']: 'Redo',
  [`${modifier}+KeyA`]: 'Select all',
  [`${modifier}+Digit0`]: 'Actual size',
  [`${modifier}+Equal`]: 'Zoom in',
  [`${modifier}+Minus`]: 'Zoom out',
});

const macOwners = new Map(
  Object.entries({
    ...editingChords('Meta'),
    'Meta+KeyQ': 'Quit',
    'Meta+KeyH': 'Hide',
    'Alt+Meta+KeyH': 'Hide others',
    'Meta+KeyM': 'Minimize',
    'Shift+Meta+KeyW': 'Close window',
    'Ctrl+Meta+KeyF': 'Full screen',
    'Ctrl+Meta+KeyQ': 'Lock screen',
    'Alt+Meta+Escape': 'Force quit',
    'Meta+Tab': 'Switch apps',
    'Meta+Backquote': 'Switch windows',
    'Meta+Space': 'Spotlight',
    'Ctrl+Space': 'Switch input source',
  }),
);

const otherOwners = new Map(
  Object.entries({
    ...editingChords('Ctrl'),
    'Ctrl+KeyY': 'Redo',
    'Ctrl+Shift+KeyC': 'Copy in terminal',
    'Ctrl+Shift+KeyV': 'Paste in terminal',
    'Alt+F4': 'Close window',
    'Alt+Tab': 'Switch windows',
    'Ctrl+Alt+Delete': 'the system',
    F11: 'Full screen',
  }),
);

/** What already answers to a chord, as "… is reserved for <owner>." tells it, or undefined when the chord is free. */
export function systemChordOwner(chord: Chord, platform: Platform): string | undefined {
  if (platform === 'mac') return macOwners.get(formatChord(chord));
  // Away from macOS the Meta key settles it before the table is asked: `Meta+KeyC` belongs to the
  // system, while `Ctrl+KeyC` is found as Copy.
  return chord.meta ? 'the system' : otherOwners.get(formatChord(chord));
}
