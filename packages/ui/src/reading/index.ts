export { findCopiedText, noteCopiedText } from './text/copiedTexts';
export { type ReadingBlock, blockIndexAt, readingBlocks } from './text/readingBlocks';
export { FocusPortal } from './reader/FocusPortal';
export { FocusRail } from './text/FocusRail';
export { FocusTakeover } from './reader/FocusTakeover';
export { ReadableText } from './text/ReadableText';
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
export type { RailTarget } from './text/railPlace';
export { useFocusSource } from './text/useFocusSource';
