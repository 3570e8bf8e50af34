export { type ReadingBlock, blockExtent, blockIndexAt, blockIndexOfNode, readingBlocks } from './readingBlocks';
export { FocusRail } from './FocusRail';
export { FocusTakeover } from './FocusTakeover';
export { ReadableText } from './ReadableText';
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
  useReadingPlace,
} from './readingContext';
export type { RailTarget } from './railPlace';
export {
  readingBackgrounds,
  readingFontFamily,
  type ReadingTheme,
  readingThemeStyle,
  readingTypography,
} from './readingTheme';
export { useReadingPreferences } from './useReadingPreferences';
export { useFocusSource } from './useFocusSource';
