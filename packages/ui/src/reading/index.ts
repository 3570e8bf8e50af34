export { type ReadingBlock, blockExtent, blockIndexAt, blockIndexOfNode, readingBlocks } from './readingBlocks';
export { FocusRail, type FocusRailProps } from './FocusRail';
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
export { ReadingSettingsPopover } from './settings/ReadingSettingsPopover';
