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
export { chordLabel, formatChordForDisplay, keyLabel } from './chordLabels';
export { isKeyCode, keyCodes, punctuationKeyCodes } from './keyCodes';
export { KeybindingService, pickBoundCommand, type SyncedBinding } from './KeybindingService';
export { detectPlatform, platforms, type Platform } from './platform';
export { systemChordOwner } from './reservedChords';
export { isLeftToTexts } from './textChords';
export {
  commandChords,
  resolveKeybindings,
  type BindableCommand,
  type KeybindingConflict,
  type KeybindingOverrides,
  type KeybindingResolution,
} from './resolveKeybindings';
