export { findCopiedText, noteCopiedText } from './copiedTexts';
export { type ReadingBlock, blockIndexAt, readingBlocks } from './readingBlocks';
export { FocusPortal } from './FocusPortal';
export { FocusRail } from './FocusRail';
export { FocusTakeover } from './FocusTakeover';
export { ReadableText } from './ReadableText';
export {
  ReadingContext,
  type ReadingPlace,
  useFocusContainer,
  useFocusLayer,
  useFocusPortalContainer,
  useFocusToastSlot,
  useReadingContext,
  useReadingPlace,
} from './readingContext';
export type { RailTarget } from './railPlace';
export { useFocusSource } from './useFocusSource';
