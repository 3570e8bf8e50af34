export { findCopiedText, noteCopiedText } from './copiedTexts';
export { type ReadingBlock, blockExtent, blockIndexAt, blockIndexOfNode, readingBlocks } from './readingBlocks';
export { FocusReader, type FocusReaderProps } from './FocusReader';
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
export {
  readingBackgrounds,
  readingFontFamily,
  type ReadingTheme,
  readingThemeStyle,
  readingTypography,
} from './readingTheme';
export { useReadingPreferences } from './useReadingPreferences';
