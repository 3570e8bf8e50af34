import type { PluginManifestInput } from '@vorn/kernel';
import { SESSION_CLEANUP_CONTEXT_KEY, SESSION_CLEANUP_FLAG } from './cleanup';
import { numberedCommandIds, workSessionsCommandIds, workSessionsCommands } from './commands';
import { LAYOUT_PRESETS_CONTEXT_KEY, LAYOUT_PRESETS_FLAG } from './layoutPresets';
import {
  HAS_WORKSPACES_CONTEXT_KEY,
  WORK_SESSION_ACTIVE_CONTEXT_KEY,
  WORK_SESSIONS_VIEW_SHOWN_CONTEXT_KEY,
} from './window';

const whileCleanupIsOn = { all: [SESSION_CLEANUP_CONTEXT_KEY] };
const onSession = { all: [WORK_SESSION_ACTIVE_CONTEXT_KEY], none: ['kernel/secondaryWindow'] };
const onView = { all: [WORK_SESSIONS_VIEW_SHOWN_CONTEXT_KEY], none: ['kernel/secondaryWindow'] };

export const workSessionsManifest: PluginManifestInput = {
  manifestVersion: 1,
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
    'vorn.shell/main': 'optional',
    'vorn.shell/top-bar-title': 'optional',
    'vorn.shell/top-bar-action': 'optional',
    'vorn.shell/left-sidebar': 'optional',
    'vorn.shell/dialog': 'optional',
    'vorn.shell/onboarding-step': 'optional',
    'vorn.shell/settings-section': 'optional',
    'vorn.shell/setting': 'optional',
    'vorn.shell/shortcuts-panel': 'optional',
    'vorn.shell/menu-item': 'optional',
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
  objectTypes: [
    { id: 'workspace', description: 'A workspace: a named project of one or more folders, keyed by its id.' },
    {
      id: 'work-session',
      description: 'A work session: a workspace, where it works and the chats it holds, keyed by its id.',
    },
    { id: 'pane', description: 'A pane open in a work session, keyed <workSessionId>/<paneId>.' },
    { id: 'file', description: 'A file or folder, keyed by its absolute path.' },
    { id: 'url', description: 'A web page, keyed by its URL.' },
  ],
  domainObjects: [
    {
      id: 'workspaces',
      home: 'main',
      description: 'Workspaces, the active one, folder availability and path authorisation.',
      objectType: 'vorn.work-sessions/workspace',
    },
    { id: 'file-watcher', home: 'main', description: 'Watched workspace folders and the file changes in them.' },
    {
      id: 'work-sessions',
      home: 'main',
      description: 'Every work session: create, rename, pin, archive and delete, and the chats it holds.',
      objectType: 'vorn.work-sessions/work-session',
    },
    {
      id: 'panes',
      home: 'main',
      description: 'The panes open in every work session, their layout and arrangement.',
      objectType: 'vorn.work-sessions/pane',
    },
    {
      id: 'window',
      home: 'renderer',
      description:
        "This window's view of the work sessions: focused workspace, open work session or work sessions view, and opening panes.",
    },
    { id: 'layout-presets', home: 'main', description: 'Saved layout presets and the default one.' },
    { id: 'saved-items', home: 'main', description: 'Bookmarked chats and saved text from every work session.' },
    {
      id: 'session-cleanup',
      home: 'main',
      description:
        'Which automatic session cleanup rules apply, whether they archive or delete, and after how many idle days.',
    },
  ],
  extensionPoints: [
    {
      id: 'vcs',
      kind: 'exclusive',
      description:
        'Version control for workspace folders: status, branches and the isolated copies work sessions run in.',
    },
    { id: 'opener', kind: 'additive', description: 'Opens an object (a file, a URL) in a pane kind.' },
    { id: 'pane-kind', kind: 'additive', description: 'A kind of pane a work session can hold.' },
    { id: 'work-session-menu', kind: 'additive', description: "An item in a work session's menu." },
    {
      id: 'work-session-decoration',
      kind: 'additive',
      description: 'A badge or hover detail shown with a work session.',
    },
    {
      id: 'work-session-facet',
      kind: 'additive',
      description: 'Read-only facts about work sessions the session list filters by.',
    },
    {
      id: 'work-session-grouping',
      kind: 'additive',
      description: "A way to group the session list into a plugin's categories.",
    },
    {
      id: 'work-sessions-view',
      kind: 'additive',
      description: 'Another view of the work sessions, shown in place of the open work session.',
    },
    { id: 'work-session-action', kind: 'additive', description: "A button in an open work session's header." },
    { id: 'work-session-list-action', kind: 'additive', description: "A button in the session list's header." },
    {
      id: 'new-work-session-option',
      kind: 'additive',
      description: 'A choice on the New Session page, beside where the session runs.',
    },
    {
      id: 'work-session-starter',
      kind: 'exclusive',
      description: "The New Session page's body: how a person starts a session.",
    },
    {
      id: 'permission-auto-answer',
      kind: 'additive',
      description: 'Whether a plugin answers an agent permission request for the person.',
    },
    {
      id: 'saved-source',
      kind: 'additive',
      description: 'A kind of Saved item: what saves it and how to go back to it.',
    },
    {
      id: 'workspace-source',
      kind: 'additive',
      description: 'A way to start a workspace, offered in the New workspace dialog.',
    },
    { id: 'resource-action', kind: 'additive', description: 'An action on a file or folder, wherever it is shown.' },
    {
      id: 'session-cleanup-rule',
      kind: 'additive',
      description: 'When a work session is cleaned up automatically, or kept from it.',
    },
    { id: 'cleanup-section', kind: 'additive', description: 'A section on the Cleanup settings page.' },
  ],
  contributes: {
    extensions: {
      'vorn.work-sessions/workspace-source': [
        {
          id: 'local-folder',
          title: 'Local folder',
          description: 'Use folders on this computer, or create a new one.',
        },
      ],
      'vorn.work-sessions/session-cleanup-rule': [
        {
          id: 'inactive',
          title: 'Inactive sessions',
          description: 'Clean up sessions after a period of inactivity.',
          configurable: true,
          defaultEnabled: false,
          priority: 10,
        },
      ],
      'vorn.work-sessions/cleanup-section': [
        {
          id: 'sessions',
          title: 'Sessions',
          description:
            'Archive or delete sessions you no longer need. Sessions with uncommitted changes are never deleted.',
          priority: 100,
        },
      ],
      'vorn.shell/main': [{ id: 'work-sessions' }],
      'vorn.shell/top-bar-title': [
        { id: 'session-title', when: onSession },
        { id: 'view-title', when: onView },
      ],
      'vorn.shell/top-bar-action': [
        { id: 'session-actions', when: onSession },
        { id: 'view-actions', when: onView },
      ],
      'vorn.shell/left-sidebar': [{ id: 'work-sessions' }],
      'vorn.shell/dialog': [{ id: 'workspace-dialogs', title: 'Workspaces' }],
      'vorn.shell/onboarding-step': [
        { id: 'workspace', label: 'Workspace', priority: 700, showWhen: { none: [HAS_WORKSPACES_CONTEXT_KEY] } },
      ],
      'vorn.shell/settings-section': [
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
      ],
      'vorn.shell/setting': [
        {
          id: 'inactive',
          title: 'Inactive sessions',
          section: 'cleanup',
          keywords: ['archive', 'delete', 'cleanup', 'idle', 'sessions', 'days'],
          when: whileCleanupIsOn,
        },
      ],
      'vorn.shell/shortcuts-panel': [{ id: 'app-navigation', title: 'App Navigation', commands: numberedCommandIds }],
      'vorn.shell/menu-item': [
        {
          id: 'new-work-session',
          command: 'vorn.work-sessions/new-work-session',
          menu: 'file',
          group: 'session',
          priority: 30,
        },
        { id: 'new-pane', command: 'vorn.work-sessions/new-pane', menu: 'file', group: 'tab', priority: 20 },
        { id: 'close-pane', command: workSessionsCommandIds.closePane, menu: 'file', group: 'tab', priority: 10 },
      ],
      'kernel/window-view': [
        { id: 'pane', title: 'Pane', width: 720, height: 720 },
        { id: 'work-sessions-view', title: 'Sessions', width: 1240, height: 760 },
      ],
      'kernel/service': [
        {
          id: 'session-cleanup',
          title: 'Automatic session archiving',
          kind: 'daemon',
          startOn: 'activation',
          restart: { policy: 'on-failure' },
          when: whileCleanupIsOn,
        },
      ],
      'kernel/command': workSessionsCommands,
      'kernel/flag': [
        {
          id: LAYOUT_PRESETS_FLAG,
          description:
            "Turns on layout presets: saving, applying and defaulting pane layouts from an open session's header.",
          default: false,
        },
        {
          id: SESSION_CLEANUP_FLAG,
          description:
            'Shows Settings → Cleanup and enables automatic session archiving/deletion and worktree cleanup.',
          default: false,
        },
      ],
      'kernel/telemetry-event': [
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
      ],
      'vorn.work-sessions/work-session-action': [{ id: 'layouts', when: { all: [LAYOUT_PRESETS_CONTEXT_KEY] } }],
      'vorn.work-sessions/work-sessions-view': [{ id: 'saved', title: 'Saved', scope: 'all-workspaces' }],
      'vorn.work-sessions/resource-action': [
        {
          id: 'reveal-in-file-manager',
          title: 'Show in file manager',
          group: 'open',
          order: 20,
          when: { all: ['kernel/zudovuz'] },
        },
        { id: 'copy-path', title: 'Copy path', group: 'path', order: 10 },
        { id: 'copy-relative-path', title: 'Copy relative path', group: 'path', order: 20 },
      ],
    },
  },
};
