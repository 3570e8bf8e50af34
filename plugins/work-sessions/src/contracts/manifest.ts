/*
 * Declares the work sessions plugin to the kernel as one piece of data: what it needs, which host
 * permissions and context keys it has, which extension points it opens and which contributions it
 * makes. The points, domain objects and object types come from the sibling contract files, and the
 * lists here are where they are joined to the plugin. The plugin also contributes to points of its
 * own, such as cleanup rules and workspace sources. The entries here hold ids, texts and
 * conditions rather than behavior; a `when` condition names the context keys that decide whether
 * an entry applies.
 */
import {
  contributionsTo,
  declarePlugin,
  kernelFlagPoint,
  kernelServicePoint,
  kernelTelemetryEventPoint,
  kernelWindowCloseDecision,
  kernelWindowViewPoint,
} from '@vorn/kernel';
import {
  dialogPoint,
  leftSidebarPoint,
  mainPoint,
  menuItemPoint,
  onboardingStepPoint,
  settingPoint,
  settingsSectionPoint,
  shortcutsPanelPoint,
  topBarActionPoint,
  topBarTitlePoint,
} from '@vorn/plugin-shell/contracts';
import {
  cleanupSectionPoint,
  SESSION_CLEANUP_CONTEXT_KEY,
  SESSION_CLEANUP_FLAG,
  sessionCleanupObject,
  sessionCleanupRulePoint,
} from './cleanup';
import { numberedCommandIds, workSessionsCommandIds, workSessionsCommands } from './commands';
import { LAYOUT_PRESETS_CONTEXT_KEY, LAYOUT_PRESETS_FLAG, layoutPresetsObject } from './layoutPresets';
import { openerPoint } from './openers';
import { fileType, panesObject, paneType, urlType } from './panes';
import {
  newWorkSessionOptionPoint,
  paneKindPoint,
  permissionAutoAnswerPoint,
  resourceActionPoint,
  savedSourcePoint,
  workSessionActionPoint,
  workSessionDecorationPoint,
  workSessionFacetPoint,
  workSessionGroupingPoint,
  workSessionListActionPoint,
  workSessionMenuPoint,
  workSessionStarterPoint,
  workSessionsViewPoint,
  workspaceSourcePoint,
} from './points';
import { savedItemsObject } from './savedItems';
import { workSessionsObject, workSessionType } from './sessions';
import { vcsPoint } from './vcs';
import { fileWatcherObject } from './watcher';
import {
  HAS_WORKSPACES_CONTEXT_KEY,
  sessionsWindowObject,
  WORK_SESSION_ACTIVE_CONTEXT_KEY,
  WORK_SESSIONS_VIEW_SHOWN_CONTEXT_KEY,
} from './window';
import { workspacesObject, workspaceType } from './workspaces';

/**
 * Three entries share this condition: the `cleanup` settings section, its `inactive` setting and
 * the `session-cleanup` service. They have to switch together: without it on the service,
 * archiving could start on activation while the page that configures it stays hidden, and without
 * it on the setting, `inactive` would belong to a section that is not shown. The condition reads a
 * context key, while the switch itself is contributed under `flags` as SESSION_CLEANUP_FLAG, with
 * the default false. The cleanup rules and the `sessions` cleanup section carry no condition here,
 * so a new entry that must follow the switch has to name this one itself.
 */
const whileCleanupIsOn = { all: [SESSION_CLEANUP_CONTEXT_KEY] };
/**
 * Holds when the session key is true and the secondary-window key is not: the main window with an
 * open session passes, a secondary window fails whatever it shows. That keeps the session's title
 * and actions out of the top bar of secondary windows. The session key is declared with window
 * scope under `contextKeys`, so two windows can get different answers at the same moment.
 * `session-title` and `session-actions` use this same object, so that the title and the buttons
 * beside it come and go together; a condition changed for one of them alone would split the pair.
 */
const onSession = { all: [WORK_SESSION_ACTIVE_CONTEXT_KEY], none: ['kernel/secondaryWindow'] };
/**
 * The counterpart of `onSession` for the time when another view of the sessions fills the main
 * area; it governs `view-title` and `view-actions`. Neither condition rules out the other's key:
 * were both keys true in one window, the session title and the view title would both qualify.
 * Keeping the two apart is up to whatever sets the keys. For example, with the session key false
 * and the view key true in the main window, just the two view entries pass; in a secondary window
 * none of the four does.
 */
const onView = { all: [WORK_SESSIONS_VIEW_SHOWN_CONTEXT_KEY], none: ['kernel/secondaryWindow'] };

/**
 * Several ids here are tied to text elsewhere. The plugin id and the window view `pane` join to
 * `vorn.work-sessions/pane`, the value of PANE_WINDOW_VIEW that paneWindows.ts compares with, so a
 * rename on one side would leave panes in windows of their own unfound. A setting's `section` must
 * repeat the id of a settings section, as `notify-done` does with `notifications`. The menu items
 * `new-work-session` and `new-pane` spell out their command keys and do not follow a rename in
 * commands.ts. Everything under `requires` is optional, so callers must cope with an absent
 * object, as findPaneWindow does with `?.`.
 */
export const workSessionsPlugin = declarePlugin({
  id: 'vorn.work-sessions',
  displayName: 'Work sessions',
  version: '1.0.0',
  description:
    'Workspaces, work sessions and their panes, and everything the user sees of them: workspace management, the session list, the canvas and the New Session page.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/chats': 'optional',
    'vorn.core/server': 'optional',
    'vorn.shell/navigation': 'optional',
    'vorn.shell/notifications': 'optional',
    'kernel/windows': 'optional',
    'kernel/clipboard': 'optional',
    'kernel/notifications': 'optional',
    'kernel/keybindings': 'optional',
    'kernel/os': 'optional',
    'kernel/system': 'optional',
  },
  permissions: { host: ['dialogs', 'windows', 'notifications', 'clipboard', 'os'] },
  contextKeys: [
    { id: 'hasWorkspaces', scope: 'global', description: 'True while at least one workspace exists.' },
    {
      id: 'hasVcs',
      scope: 'global',
      description: 'True while a version control contribution (vorn.work-sessions/vcs) is present.',
    },
    { id: 'workSessionActive', scope: 'window', description: 'True while a work session is open in this window.' },
    {
      id: 'workSessionsViewShown',
      scope: 'window',
      description: "True while another view of the work sessions fills this window's main area.",
    },
    {
      id: 'workspaceActive',
      scope: 'window',
      description: 'True while the session list is focused on one workspace.',
    },
    {
      id: 'paneTargetActive',
      scope: 'window',
      description:
        'True while opening a pane has somewhere to go: an open session, or the New Session page, which starts a session with it.',
    },
  ],
  extensionPoints: [
    vcsPoint,
    openerPoint,
    paneKindPoint,
    workSessionMenuPoint,
    workSessionDecorationPoint,
    workSessionFacetPoint,
    workSessionGroupingPoint,
    workSessionsViewPoint,
    workSessionActionPoint,
    workSessionListActionPoint,
    newWorkSessionOptionPoint,
    workSessionStarterPoint,
    permissionAutoAnswerPoint,
    savedSourcePoint,
    workspaceSourcePoint,
    resourceActionPoint,
    sessionCleanupRulePoint,
    cleanupSectionPoint,
  ],
  domainObjects: [
    workspacesObject,
    fileWatcherObject,
    workSessionsObject,
    panesObject,
    sessionsWindowObject,
    layoutPresetsObject,
    savedItemsObject,
    sessionCleanupObject,
  ],
  objectTypes: [workspaceType, workSessionType, paneType, fileType, urlType],
  contributions: {
    workspaceSources: contributionsTo(workspaceSourcePoint, [
      {
        id: 'local-folder',
        title: 'Local folder',
        description: 'Use folders on this computer, or create a new one.',
      },
    ]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      {
        id: 'inactive',
        title: 'Inactive sessions',
        description: 'Clean up sessions after a period of inactivity.',
        configurable: true,
        defaultEnabled: false,
        priority: 10,
      },
      { id: 'open', title: 'Open sessions', configurable: false },
    ]),
    cleanupSections: contributionsTo(cleanupSectionPoint, [
      {
        id: 'sessions',
        title: 'Sessions',
        description:
          'Archive or delete sessions you no longer need. Sessions with uncommitted changes are never deleted.',
        priority: 100,
      },
    ]),
    main: contributionsTo(mainPoint, [{ id: 'work-sessions' }]),
    topBarTitle: contributionsTo(topBarTitlePoint, [
      { id: 'session-title', when: onSession },
      { id: 'view-title', when: onView },
    ]),
    topBarActions: contributionsTo(topBarActionPoint, [
      { id: 'session-actions', when: onSession },
      { id: 'view-actions', when: onView },
    ]),
    leftSidebar: contributionsTo(leftSidebarPoint, [{ id: 'work-sessions' }]),
    dialogs: contributionsTo(dialogPoint, [{ id: 'workspace-dialogs', title: 'Workspaces' }]),
    onboardingSteps: contributionsTo(onboardingStepPoint, [
      { id: 'workspace', label: 'Workspace', priority: 700, showWhen: { none: [HAS_WORKSPACES_CONTEXT_KEY] } },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: 'notifications',
        title: 'Notifications',
        description:
          "A sound, plus a system notification while Vorn is in the background. “When I'm not looking” skips the session you have open.",
        priority: 72,
      },
      {
        id: 'cleanup',
        title: 'Cleanup',
        description: 'Automatically archive old sessions and clear unused worktrees.',
        priority: 85,
        when: whileCleanupIsOn,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'inactive',
        title: 'Inactive sessions',
        section: 'cleanup',
        keywords: ['archive', 'delete', 'cleanup', 'idle', 'sessions', 'days'],
        when: whileCleanupIsOn,
      },
      {
        id: 'notify-done',
        title: 'When Vorn finishes',
        section: 'notifications',
        keywords: ['sound', 'alert', 'notify', 'completed turn'],
      },
      {
        id: 'notify-needs-you',
        title: 'When Vorn needs you',
        section: 'notifications',
        keywords: ['sound', 'alert', 'notify', 'approval', 'question', 'error'],
      },
    ]),
    shortcutsPanels: contributionsTo(shortcutsPanelPoint, [
      { id: 'app-navigation', title: 'App Navigation', commands: numberedCommandIds },
    ]),
    menuItems: contributionsTo(menuItemPoint, [
      {
        id: 'new-work-session',
        command: 'vorn.work-sessions/new-work-session',
        menu: 'file',
        group: 'session',
        priority: 30,
      },
      { id: 'new-pane', command: 'vorn.work-sessions/new-pane', menu: 'file', group: 'tab', priority: 20 },
      { id: 'close-pane', command: workSessionsCommandIds.closePane, menu: 'file', group: 'tab', priority: 10 },
    ]),
    windowViews: contributionsTo(kernelWindowViewPoint, [
      { id: 'pane', title: 'Pane', width: 720, height: 720 },
      { id: 'work-sessions-view', title: 'Sessions', width: 1240, height: 760 },
    ]),
    windowCloses: contributionsTo(kernelWindowCloseDecision, [{ id: 'pane-comes-back' }]),
    services: contributionsTo(kernelServicePoint, [
      {
        id: 'session-cleanup',
        title: 'Automatic session archiving',
        kind: 'daemon',
        startOn: 'activation',
        restart: { policy: 'on-failure' },
        when: whileCleanupIsOn,
      },
    ]),
    commands: workSessionsCommands,
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: LAYOUT_PRESETS_FLAG,
        description:
          "Turns on layout presets: saving, applying and defaulting pane layouts from an open session's header.",
        default: false,
      },
      {
        id: SESSION_CLEANUP_FLAG,
        description: 'Shows Settings → Cleanup and enables automatic session archiving/deletion and worktree cleanup.',
        default: false,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: 'workspace-created', name: 'Workspace Created' },
      { id: 'workspace-removed', name: 'Workspace Removed' },
      { id: 'pane-opened', name: 'Pane Opened' },
      { id: 'pane-closed', name: 'Pane Closed' },
      { id: 'layout-arrangement-changed', name: 'Layout Arrangement Changed' },
      { id: 'layout-preset-applied', name: 'Layout Preset Applied' },
      { id: 'layout-preset-saved', name: 'Layout Preset Saved' },
      { id: 'layout-preset-removed', name: 'Layout Preset Removed' },
      { id: 'layout-preset-default-changed', name: 'Layout Preset Default Changed' },
      { id: 'saved-page-opened', name: 'Saved Page Opened' },
      { id: 'saved-item-opened', name: 'Saved Item Opened' },
      { id: 'saved-item-removed', name: 'Saved Item Removed' },
      { id: 'saved-toast-action', name: 'Saved Toast Action' },
      { id: 'saved-page-searched', name: 'Saved Page Searched' },
      { id: 'saved-page-filtered', name: 'Saved Page Filtered' },
      { id: 'saved-action-failed', name: 'Saved Action Failed' },
    ]),
    workSessionActions: contributionsTo(workSessionActionPoint, [
      { id: 'layouts', when: { all: [LAYOUT_PRESETS_CONTEXT_KEY] } },
    ]),
    workSessionsViews: contributionsTo(workSessionsViewPoint, [
      { id: 'saved', title: 'Saved', scope: 'all-workspaces' },
    ]),
    resourceActions: contributionsTo(resourceActionPoint, [
      {
        id: 'reveal-in-file-manager',
        title: 'Show in file manager',
        group: 'open',
        order: 20,
        when: { all: ['kernel/zudovuz'] },
      },
      { id: 'copy-path', title: 'Copy path', group: 'path', order: 10 },
      { id: 'copy-relative-path', title: 'Copy relative path', group: 'path', order: 20 },
    ]),
  },
});
