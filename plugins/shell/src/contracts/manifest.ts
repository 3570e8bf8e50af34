/*
 * Gathers the definitions of the neighbouring contract modules into the one declaration that
 * presents this plugin to the kernel. Points and domain objects arrive as finished imports and are
 * listed under `extensionPoints` and `domainObjects`. `contributions` then adds metadata entries,
 * both to kernel points such as commands and flags and to points that the plugin itself declares,
 * so its own settings and onboarding steps take the same route as any other contribution. Entries
 * refer to each other by string: a setting names its section, a menu item its command, and a
 * `when` clause its context keys.
 */
import {
  contributionsTo,
  declarePlugin,
  flagContextKey,
  kernelCommandPoint,
  kernelFlagPoint,
  kernelRootPoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { EXTERNAL_APPS_FLAG, TERMS_ACCEPTED_CONTEXT_KEY, VORN_GATEWAY_PROVIDER_ID } from '@vorn/plugin-core/contracts';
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
import { readingObject } from './reading/reading';
import { readingPresetsObject } from './reading/readingPresets';
import { readingUsageObject } from './reading/readingUsage';
import {
  aboutSectionPoint,
  accountPanelPoint,
  aiProviderPanelPoint,
  settingPoint,
  settingsCategories,
  settingsCategoryPoint,
  settingsSectionPoint,
  shortcutsPanelPoint,
  supportRowPoint,
} from './settingsPoints';
import { TAKEOVER_SHOWN_CONTEXT_KEY, UPDATE_TRACK_SWITCHER_FLAG, shellWindowObject } from './window';

/**
 * Holds while the window is not a secondary one. `show-shortcuts`, `command-palette` and `go-home`
 * share this object, so a change here moves all three commands at once. `toggle-sidebar` writes
 * the same key out again because it must also be off while a take-over covers the window, and
 * `none` has to list both keys. `close-window` is the reverse case: it asks for the same key under
 * `all`, so it applies in secondary windows only. `open-settings` and `restart-server` carry no
 * condition, so neither is tied to a kind of window.
 */
const inMainWindow = { none: ['kernel/secondaryWindow'] };
/**
 * Shared by the `about` and `privacy` sections, which need this key to be set. The settings that
 * belong to them, such as `version`, `logs` and `usage-analytics`, have no condition of their own
 * and name only their section, so the condition is written once, on the section. A setting moved
 * from one of these to `appearance` would leave it behind. `external-ai-apps` follows the same
 * pattern with a feature flag in place of this key.
 */
const onDesktop = { all: ['kernel/zudovuz'] };

/**
 * Ids under `contributions` are written without the plugin's prefix, while a menu item gives its
 * command in full: `open-settings` becomes `vorn.shell/open-settings`. The menu item schema
 * accepts any string that is not empty, so renaming the plugin or a command means changing those
 * strings by hand. The six `requires` entries are optional, so code using them must cope with
 * their absence. The `welcome` step is required while the accepted-terms key is unset, and so can
 * appear even after onboarding was finished. `show-shortcuts` names no menu group and gets
 * `default` from the schema.
 */
export const shellPlugin = declarePlugin({
  id: 'vorn.shell',
  displayName: 'Shell',
  version: '1.0.0',
  description:
    'The window, settings, onboarding, account, AI providers, updates and About: everything the user sees of vorn.core.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/account': 'optional',
    'vorn.core/terms': 'optional',
    'vorn.core/models': 'optional',
    'vorn.core/external-apps': 'optional',
    'vorn.core/work-style': 'optional',
    'vorn.core/server': 'optional',
  },
  permissions: { host: ['appearance', 'windows', 'app-menu', 'os', 'updater', 'clipboard', 'data-collection'] },
  contextKeys: [
    {
      id: 'takeoverShown',
      scope: 'window',
      description: 'True while a take-over (vorn.shell/takeover) covers this window.',
    },
  ],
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
    shellWindowObject,
    readingObject,
    readingPresetsObject,
    readingUsageObject,
  ],
  contributions: {
    root: contributionsTo(kernelRootPoint, [{ id: 'frame' }]),
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'show-shortcuts',
        title: 'Show keyboard shortcuts',
        category: 'App',
        order: 10,
        keybinding: 'Mod+/',
        when: inMainWindow,
      },
      { id: 'open-settings', title: 'Open settings', category: 'App', order: 20, keybinding: 'Mod+,' },
      {
        id: 'toggle-sidebar',
        title: 'Show or hide the sidebar',
        category: 'App',
        order: 30,
        keybinding: { mac: 'Mod+B', default: 'Ctrl+Shift+S' },
        when: { none: ['kernel/secondaryWindow', TAKEOVER_SHOWN_CONTEXT_KEY] },
      },
      {
        id: 'close-window',
        title: 'Close window',
        category: 'App',
        order: 40,
        keybinding: { mac: 'Mod+W', default: 'Ctrl+Shift+W' },
        when: { all: ['kernel/secondaryWindow'] },
      },
      {
        id: 'command-palette',
        title: 'Show all commands',
        category: 'App',
        order: 50,
        keybinding: 'Mod+Shift+P',
        palette: false,
        when: inMainWindow,
      },
      { id: 'go-home', title: 'Go home', category: 'App', order: 60, when: inMainWindow },
      { id: 'restart-server', title: 'Restart Vorn', category: 'Vorn', order: 10 },
    ]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: UPDATE_TRACK_SWITCHER_FLAG,
        description: 'Lets people switch between the stable and preview update tracks.',
        default: false,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: 'page-visit', name: 'Page Visit' },
      { id: 'onboarding-shown', name: 'Onboarding Shown' },
      { id: 'onboarding-completed', name: 'Onboarding Completed' },
      { id: 'onboarding-skipped', name: 'Onboarding Skipped' },
      { id: 'work-style-shown', name: 'Work Style Onboarding Shown' },
      { id: 'work-style-selected', name: 'Work Style Selected' },
      { id: 'reading-preferences-snapshot', name: 'Reading Preferences Snapshot' },
    ]),
    settingsCategories: contributionsTo(settingsCategoryPoint, [
      { id: 'general', title: 'General', priority: 300 },
      { id: 'ai', title: 'AI', priority: 200 },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: 'about',
        title: 'About',
        description: 'Check the app version, manage updates, and find application logs.',
        priority: 110,
        when: onDesktop,
      },
      {
        id: 'account',
        title: 'Account',
        description: 'See where you are signed in and manage your accounts.',
        priority: 105,
      },
      {
        id: 'appearance',
        title: 'Appearance',
        description: 'Choose how Vorn looks on this device.',
        priority: 100,
      },
      {
        id: 'keyboard-shortcuts',
        title: 'Shortcuts',
        description: "See, change, or turn off the app's keyboard shortcuts.",
        priority: 65,
      },
      {
        id: 'privacy',
        title: 'Privacy',
        description: 'Control usage analytics and crash reporting on this device.',
        priority: 70,
        when: onDesktop,
      },
      {
        id: 'ai-providers',
        title: 'AI Providers',
        description: 'Choose where your models come from.',
        category: settingsCategories.ai,
        priority: 90,
      },
      {
        id: 'external-ai-apps',
        title: 'External AI apps',
        description: "Let apps like Cursor and Claude Code use Vorn Zudovuz's tools.",
        category: settingsCategories.ai,
        priority: 70,
        when: { all: [flagContextKey(EXTERNAL_APPS_FLAG)] },
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'theme',
        title: 'Theme',
        section: 'appearance',
        keywords: ['dark mode', 'light mode', 'system', 'color scheme'],
      },
      {
        id: 'color-theme',
        title: 'Color theme',
        section: 'appearance',
        keywords: ['palette', 'dracula', 'terminal colors', 'code colors'],
      },
      { id: 'accent-color', title: 'Accent color', section: 'appearance', keywords: ['highlight', 'tint'] },
      {
        id: 'sidebar-vibrancy',
        title: 'Sidebar vibrancy',
        section: 'appearance',
        keywords: ['translucent', 'transparency', 'blur', 'glass'],
      },
      {
        id: 'interface-text-size',
        title: 'Interface text size',
        section: 'appearance',
        keywords: ['font size', 'zoom', 'ui scale'],
      },
      {
        id: 'chat-text-size',
        title: 'Chat text size',
        section: 'appearance',
        keywords: ['font size', 'messages', 'composer'],
      },
      {
        id: 'usage-analytics',
        title: 'Share usage analytics and crash reports',
        section: 'privacy',
        keywords: ['telemetry', 'tracking', 'diagnostics', 'data collection'],
      },
      {
        id: 'vorn-account',
        title: 'Vorn account',
        section: 'account',
        keywords: ['sign in', 'sign out', 'log in', 'log out', 'email', 'profile'],
      },
      {
        id: 'add-ai-provider',
        title: 'Add AI provider',
        section: 'ai-providers',
        keywords: ['api key', 'openai', 'anthropic', 'openrouter', 'custom provider', 'models'],
      },
      {
        id: 'version',
        title: 'Version and updates',
        section: 'about',
        keywords: ['update track', 'release notes', 'what is new', 'preview builds'],
      },
      { id: 'logs', title: 'Application logs', section: 'about', keywords: ['log file', 'support', 'errors'] },
      { id: 'config', title: 'Vorn config', section: 'about', keywords: ['configuration file', 'vorn.jsonc', 'agent'] },
      { id: 'terms', title: 'Terms of service', section: 'about', keywords: ['legal', 'licenses', 'notices'] },
      {
        id: 'external-apps',
        title: 'Allow external AI apps',
        section: 'external-ai-apps',
        keywords: ['mcp', 'cursor', 'claude code', 'tools', 'token', 'paired apps'],
      },
      {
        id: 'external-apps-endpoint',
        title: 'Endpoint',
        section: 'external-ai-apps',
        keywords: ['port', 'address', 'url', 'mcp'],
      },
    ]),
    accountPanels: contributionsTo(accountPanelPoint, [{ id: 'vorn', priority: 100 }]),
    aiProviderPanels: contributionsTo(aiProviderPanelPoint, [
      { id: 'vorn-gateway', aiProviderId: VORN_GATEWAY_PROVIDER_ID },
    ]),
    aboutSections: contributionsTo(aboutSectionPoint, [
      { id: 'version', priority: 300 },
      { id: 'support', priority: 200 },
      { id: 'legal', priority: 100 },
    ]),
    supportRows: contributionsTo(supportRowPoint, [{ id: 'vorn-config' }]),
    sidebarNotices: contributionsTo(sidebarNoticePoint, [{ id: 'update-ready' }]),
    onboardingSteps: contributionsTo(onboardingStepPoint, [
      {
        id: 'welcome',
        label: 'Welcome',
        layout: 'splash',
        priority: 1000,
        required: { none: [TERMS_ACCEPTED_CONTEXT_KEY] },
      },
      { id: 'sign-in', label: 'Sign in', priority: 900 },
      { id: 'work-style', label: 'Work style', priority: 800 },
    ]),
    menuItems: contributionsTo(menuItemPoint, [
      { id: 'settings', command: 'vorn.shell/open-settings', menu: 'app', label: 'Settings…' },
      {
        id: 'command-palette',
        command: 'vorn.shell/command-palette',
        menu: 'view',
        group: 'app',
        priority: 20,
      },
      { id: 'toggle-sidebar', command: 'vorn.shell/toggle-sidebar', menu: 'view', group: 'app', priority: 10 },
      { id: 'show-shortcuts', command: 'vorn.shell/show-shortcuts', menu: 'help' },
    ]),
  },
});
