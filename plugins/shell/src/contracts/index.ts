export { appearanceObject, themeObject } from './appearance';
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
export { TargetWindow, navigationObject } from './navigation';
export { startSignIn } from './startSignIn';
export {
  ToastAction,
  Toast,
  Notice,
  notificationsObject,
  linkNotOpened,
  openLink,
  runAction,
  showToast,
  tellFailure,
  warnOfUnsavedWords,
} from './notifications';
export {
  ONBOARDING_VERSION,
  OnboardingState,
  isOnboardingFinished,
  onboardingObject,
  onboardingStepPoint,
} from './onboarding';
export { ReadingSettings, readingObject, normalizeReadingSettings } from './reading/reading';
export {
  ReadingPreset,
  ReadingPresets,
  EMPTY_READING_PRESETS,
  readingPresetsObject,
  normalizeReadingPresets,
} from './reading/readingPresets';
export { ReadingUsage, readingUsageObject } from './reading/readingUsage';
export { ReadingPreferencesStore } from './reading/readingPreferences';
export { ReadingReports } from './reading/readingReports';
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
  OverlayProps,
  StatusBarTriggerProps,
  StatusBarTrigger,
  StatusBarItemImplementation,
  ShortcutsPanelRow,
  ShortcutsPanelImplementation,
  OnboardingStepView,
  OnboardingStepImplementation,
} from './views';
export {
  TAKEOVER_SHOWN_CONTEXT_KEY,
  UPDATE_TRACK_SWITCHER_FLAG,
  shellCanvasAttribute,
  startPageAttribute,
  toastFloorAttribute,
  shellWindowObject,
} from './window';
