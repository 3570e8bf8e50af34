export { eventToChord, formatChord, hasCommandModifier, parseCanonicalChord, parseChord, type Chord } from './chords';
export { chordLabel, formatChordForDisplay } from './chordLabels';
export { KeybindingService } from './KeybindingService';
export { punctuationKeyCodes } from './keyCodes';
export { pressedKey } from './pressedKey';
export { platforms, type Platform } from './platform';
export { systemChordOwner } from './reservedChords';
export { isLeftToTexts } from './textChords';
export {
  commandChords,
  deedOf,
  resolveKeybindings,
  type BindableCommand,
  type KeybindingOverrides,
} from './resolveKeybindings';
