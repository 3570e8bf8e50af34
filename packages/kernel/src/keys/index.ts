export {
  eventToChord,
  formatChord,
  hasCommandModifier,
  keyToCode,
  KeybindingSpec,
  parseCanonicalChord,
  parseChord,
  pickPlatformBinding,
  type Chord,
  type KeyEventLike,
} from './chords';
export { formatChordForDisplay, keyLabel } from './chordLabels';
export { isKeyCode, keyCodes, punctuationKeyCodes } from './keyCodes';
export { detectPlatform, platforms, type Platform } from './platform';
export { systemChordOwner } from './reservedChords';
