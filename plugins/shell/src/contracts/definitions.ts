/*
 * Gathers the extension points and domain objects of the shell's contract modules into the one
 * value that describes the shell to the kernel. It holds no logic: each entry is defined in its
 * own module and only listed here.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { appearanceObject, themeObject } from './appearance';
import { deepLinkPoint } from './deepLinks';
import {
  dialogPoint,
  leftSidebarPoint,
  mainPoint,
  rightSidebarPanelPoint,
  sidebarNoticePoint,
  statusBarItemPoint,
  takeoverPoint,
  topBarActionPoint,
  topBarTitlePoint,
} from './framePoints';
import { legalObject } from './legal';
import { menuItemPoint } from './menuItems';
import { navigationObject } from './navigation';
import { notificationsObject } from './notifications';
import { onboardingObject, onboardingStepPoint } from './onboarding';
import { readingObject } from './reading';
import { readingPresetsObject } from './readingPresets';
import { readingUsageObject } from './readingUsage';
import {
  aboutSectionPoint,
  accountPanelPoint,
  aiProviderPanelPoint,
  settingPoint,
  settingsCategoryPoint,
  settingsSectionPoint,
  shortcutsPanelPoint,
  supportRowPoint,
} from './settingsPoints';
import { windowObject } from './window';

/**
 * A new point or object has to be imported and added to the matching list, as defining it in its
 * module does not put it here. One module may feed both lists, as `./onboarding` does with its
 * object and its step point.
 */
export const shellDefinitions: PluginDefinitions = {
  extensionPoints: [
    mainPoint,
    leftSidebarPoint,
    sidebarNoticePoint,
    statusBarItemPoint,
    topBarTitlePoint,
    topBarActionPoint,
    rightSidebarPanelPoint,
    dialogPoint,
    takeoverPoint,
    settingsCategoryPoint,
    settingsSectionPoint,
    settingPoint,
    aiProviderPanelPoint,
    shortcutsPanelPoint,
    accountPanelPoint,
    aboutSectionPoint,
    supportRowPoint,
    onboardingStepPoint,
    menuItemPoint,
    deepLinkPoint,
  ],
  domainObjects: [
    appearanceObject,
    themeObject,
    navigationObject,
    notificationsObject,
    onboardingObject,
    legalObject,
    windowObject,
    readingObject,
    readingPresetsObject,
    readingUsageObject,
  ],
};
