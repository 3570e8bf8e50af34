export { accentOverrides, appAccents } from './accents';
export type { AccentColors, AppAccent } from './accents';
export {
  appearanceSources,
  clampTextSize,
  defaultAppearance,
  defaultTextSizes,
  defaultThemeIds,
  modeForSource,
  normalizeAppearanceIds,
  normalizeTextSizes,
  textSizeRange,
} from './appearance';
export type { AppearancePreferences, AppearanceSource, TextSizes, ThemeIds } from './appearance';
export { appThemes, themeVariant } from './appThemes';
export { buildThemeVariant, primaryRoleDefaults } from './buildThemeVariant';
export { contrastRatio, firstReadableColor, mixHexColors, relativeLuminance } from './colors';
export {
  activeReadingPreset,
  COLUMN_WIDTH_LABELS,
  COLUMN_WIDTH_STEPS,
  DEFAULT_READING_SETTINGS,
  effectiveReadingBackground,
  isDefaultReading,
  latestReadingPreset,
  LINE_SPACING_LABELS,
  LINE_SPACING_STEPS,
  normalizePresetName,
  presetNameTaken,
  READING_BACKGROUNDS,
  READING_FONTS,
  READING_PRESET_NAME_LENGTH,
  READING_PRESETS_LIMIT,
  readingDiffersFromPreset,
  readingSettingsEqual,
  TEXT_SIZE_STEP_RANGE,
} from '../reading/settings/readingSettings';
export type {
  ReadingBackground,
  ReadingPreset,
  ReadingPresets,
  ReadingSettings,
} from '../reading/settings/readingSettings';
export { pickStatusColors } from './statusColors';
export type { Status, StatusColors } from './statusColors';
export { buildTerminalColors } from './terminalColors';
export { effectiveTheme, themeBootTables, themeStylesheet } from './themeStylesheet';
export type { BootTables, EffectiveTheme } from './themeStylesheet';
export type {
  AnsiColors,
  AppTheme,
  ChromePair,
  TerminalColorName,
  TerminalColors,
  ThemeMode,
  ThemePalette,
  ThemeTokens,
  ThemeVariant,
  WindowChrome,
} from './types';
export { chromeForScheme, windowBackgroundColor, windowChromeFromTheme } from './windowChrome';
