export { appearanceObject, EffectiveTheme, themeObject } from './appearance';
export { deepLinkPoint } from './deepLinks';
export {
  mainPoint,
  leftSidebarPoint,
  sidebarNoticePoint,
  statusBarItemPoint,
  topBarTitlePoint,
  topBarActionPoint,
  RIGHT_SIDEBAR_MIN_WIDTH,
  rightSidebarPanelPoint,
  dialogPoint,
  takeoverPoint,
} from './framePoints';
export { LegalDocument, legalObject } from './legal';
export { shellPlugin } from './manifest';
export { APP_MENUS, menuItemPoint } from './menuItems';
export { WindowLocation, TargetWindow, navigationObject } from './navigation';
export { ToastAction, Toast, Notice, notificationsObject } from './notifications';
export {
  ONBOARDING_VERSION,
  OnboardingState,
  isOnboardingFinished,
  onboardingObject,
  onboardingStepPoint,
} from './onboarding';
export {
  READING_BACKGROUNDS,
  READING_FONTS,
  TEXT_SIZE_STEP_RANGE,
  LINE_SPACING_STEPS,
  LINE_SPACING_LABELS,
  COLUMN_WIDTH_STEPS,
  COLUMN_WIDTH_LABELS,
  ReadingSettings,
  DEFAULT_READING_SETTINGS,
  readingObject,
  normalizeReadingSettings,
  readingSettingsEqual,
  isDefaultReading,
} from './reading';
export {
  READING_PRESETS_LIMIT,
  ReadingPreset,
  ReadingPresets,
  EMPTY_READING_PRESETS,
  readingPresetsObject,
  normalizePresetName,
  normalizePresetId,
  presetNameTaken,
  normalizeReadingPresets,
  latestReadingPreset,
  activeReadingPreset,
  readingDiffersFromPreset,
} from './readingPresets';
export { ReadingUsage, readingUsageObject } from './readingUsage';
export {
  settingsCategories,
  settingsCategoryPoint,
  settingsSectionPoint,
  settingPoint,
  aiProviderPanelPoint,
  shortcutsPanelPoint,
  accountPanelPoint,
  aboutSectionPoint,
  supportRowPoint,
} from './settingsPoints';
export type {
  MainImplementation,
  OverlayProps,
  RightSidebarPanelImplementation,
  StatusBarTriggerProps,
  StatusBarTrigger,
  StatusBarItemImplementation,
  SettingsSectionImplementation,
  ShortcutsPanelRow,
  ShortcutsPanelImplementation,
  OnboardingStepView,
  OnboardingStepImplementation,
} from './views';
export {
  TAKEOVER_SHOWN_CONTEXT_KEY,
  UPDATE_TRACK_SWITCHER_FLAG,
  shellCanvasAttribute,
  toastFloorAttribute,
  windowObject,
} from './window';
