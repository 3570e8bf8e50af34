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
