export { findCopiedText, noteCopiedText } from './copiedTexts';
export { type ReadingBlock, blockExtent, blockIndexAt, blockIndexOfNode, readingBlocks } from './readingBlocks';
export {
  FocusLayerContext,
  ReadingContext,
  type ReadingPlace,
  useFocusContainer,
  useFocusLayer,
  useFocusPortalContainer,
  useFocusSession,
  useFocusToastSlot,
  useReadingContext,
} from './readingContext';
