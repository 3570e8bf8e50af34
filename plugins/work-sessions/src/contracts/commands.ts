/*
 * Declares the commands for sessions, tabs and workspaces, with their titles, shortcuts and the
 * context in which each applies. Nothing here carries a command out. Category and condition come
 * mostly from shared objects spread into the entries, and the numbered commands come from one
 * generator that serves both sessions and tabs. Entries in the list have bare ids, while the id
 * map and `numberedCommandIds` hold them with the plugin's prefix. The map is written by hand, so
 * renaming a command means changing both places.
 */
import { contributionsTo, kernelCommandPoint, type KeybindingSpec } from '@vorn/kernel';
import { PANE_TARGET_ACTIVE_CONTEXT_KEY, WORK_SESSION_ACTIVE_CONTEXT_KEY } from './window';

/** The commands that other plugins run or show. */
export const workSessionsCommandIds = {
  openWorkSession: 'vorn.work-sessions/open-work-session',
  showWorkSessionsView: 'vorn.work-sessions/show-work-sessions-view',
  showSaved: 'vorn.work-sessions/show-saved',
  closePane: 'vorn.work-sessions/close-pane',
  closeOtherPanes: 'vorn.work-sessions/close-other-panes',
  closePanesToTheRight: 'vorn.work-sessions/close-panes-to-the-right',
  closeAllPanes: 'vorn.work-sessions/close-all-panes',
  movePaneUp: 'vorn.work-sessions/move-pane-up',
  movePaneDown: 'vorn.work-sessions/move-pane-down',
  movePaneLeft: 'vorn.work-sessions/move-pane-left',
  movePaneRight: 'vorn.work-sessions/move-pane-right',
  movePaneToNewWindow: 'vorn.work-sessions/move-pane-to-new-window',
  addWorkspace: 'vorn.work-sessions/add-workspace',
  editWorkspace: 'vorn.work-sessions/edit-workspace',
  deleteWorkspace: 'vorn.work-sessions/delete-workspace',
} as const;

/** The key of the dialog that creates, edits, deletes and lists workspaces. */
export const WORKSPACE_DIALOGS_KEY = 'vorn.work-sessions/workspace-dialogs';

const inMainWindow = { none: ['kernel/secondaryWindow'] };
/**
 * The spread comes last, so an `all` added to `inMainWindow` would replace this one and drop the
 * need for an active session.
 */
const inSession = { all: [WORK_SESSION_ACTIVE_CONTEXT_KEY], ...inMainWindow };

/**
 * Entries spread this after their own fields, so its category and condition win over any written
 * before it. An entry that needs another condition has to spell out both itself.
 */
const ofSessions = { category: 'Sessions', when: inMainWindow };
/**
 * Unlike the session commands, these also need an active session, so their condition fails when
 * none is open.
 */
const ofTabs = { category: 'Tabs', when: inSession };

/**
 * The position gives both the digit and the order: '1' at index 0 gets 1, and 'last' at index 8
 * gets 9. Inserting or moving a place therefore shifts the shortcuts behind it.
 */
const places = ['1', '2', '3', '4', '5', '6', '7', '8', 'last'] as const;

/** Commands such as `pane-1` to `pane-8` and `pane-last`; the last one has the key 9. */
const numbered = <Name extends string>(
  name: Name,
  noun: string,
  keybinding: (digit: number) => KeybindingSpec,
  shared: typeof ofTabs | typeof ofSessions,
) =>
  places.map((place, index) => ({
    id: `${name}-${place}` as const,
    title: place === 'last' ? `Go to last ${noun}` : `Go to ${noun} ${place}`,
    order: index + 1,
    palette: false,
    keybinding: keybinding(index + 1),
    ...shared,
  }));

/**
 * Turns the bare ids of the list into full ones, so `pane-1` becomes `vorn.work-sessions/pane-1`.
 */
const idsOf = (commands: readonly { id: string }[]) => commands.map(({ id }) => `vorn.work-sessions/${id}`);

/**
 * The third entry, for example, is `work-session-3` with order 3, on Ctrl+3 on a Mac and Alt+3
 * elsewhere.
 */
const goToSession = numbered(
  'work-session',
  'session',
  (digit) => ({ mac: `Ctrl+${digit}`, default: `Alt+${digit}` }),
  ofSessions,
);
/**
 * Tabs use another modifier than sessions because both sets apply at once while a session is
 * active in the main window.
 */
const goToPane = numbered('pane', 'tab', (digit) => `Mod+${digit}`, ofTabs);

/** Shown together as a panel of their own among the shortcuts. */
export const numberedCommandIds: readonly string[] = [...idsOf(goToPane), ...idsOf(goToSession)];

/**
 * An array of keybindings gives one command several shortcuts: a new session has Mod+N on a Mac or
 * Ctrl+Shift+N elsewhere, and Mod+Shift+O besides. Commands with `palette: false` and no `when`,
 * such as `open-work-session`, are not tied to the main window. `reveal-pane-in-file-manager`
 * copies `inSession.all` before adding its own key, since a plain `all` would lose the session
 * condition. Its order of 54.5 puts it between 54 and 55 without renumbering the others. Orders
 * repeat across categories, such as 30 for both a new session and a new tab.
 */
export const workSessionsCommands = contributionsTo(kernelCommandPoint, [
  {
    id: 'new-work-session',
    title: 'New session',
    category: 'Sessions',
    order: 30,
    keybinding: [{ mac: 'Mod+N', default: 'Ctrl+Shift+N' }, 'Mod+Shift+O'],
  },
  {
    id: 'new-empty-work-session',
    title: 'New empty session',
    category: 'Sessions',
    order: 31,
    when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY], none: [WORK_SESSION_ACTIVE_CONTEXT_KEY] },
  },
  {
    id: 'search-work-sessions',
    title: 'Search sessions and workspaces',
    order: 0,
    keybinding: { mac: 'Mod+K', default: 'Ctrl+Shift+K' },
    ...ofSessions,
  },
  {
    id: 'next-work-session',
    title: 'Next session',
    order: 20,
    keybinding: ['Ctrl+Tab', { mac: 'Mod+Alt+ArrowDown', default: 'Alt+ArrowDown' }],
    repeatable: true,
    ...ofSessions,
  },
  {
    id: 'previous-work-session',
    title: 'Previous session',
    order: 21,
    keybinding: ['Ctrl+Shift+Tab', { mac: 'Mod+Alt+ArrowUp', default: 'Alt+ArrowUp' }],
    repeatable: true,
    ...ofSessions,
  },
  {
    id: 'next-attention-work-session',
    title: 'Go to next session that needs attention',
    order: 22,
    keybinding: { mac: 'Mod+Alt+A', default: 'Ctrl+Shift+A' },
    ...ofSessions,
  },
  {
    id: 'toggle-pin-work-session',
    title: 'Pin or unpin session',
    order: 31,
    keybinding: { mac: 'Mod+Alt+P', default: 'Ctrl+Alt+P' },
    ...ofSessions,
  },
  ...goToSession,
  {
    id: 'new-pane',
    title: 'New tab',
    order: 30,
    keybinding: { mac: 'Mod+T', default: 'Ctrl+Shift+T' },
    ...ofTabs,
  },
  {
    id: 'close-pane',
    title: 'Close tab',
    order: 31,
    keybinding: { mac: 'Mod+W', default: 'Ctrl+Shift+W' },
    ...ofTabs,
  },
  {
    id: 'new-group-right',
    title: 'New group to the right',
    order: 32,
    keybinding: { mac: 'Mod+\\', default: 'Ctrl+Shift+\\' },
    ...ofTabs,
  },
  {
    id: 'new-group-below',
    title: 'New group below',
    order: 33,
    keybinding: { mac: 'Alt+Mod+\\', default: 'Ctrl+Alt+Shift+\\' },
    ...ofTabs,
  },
  { id: 'close-other-panes', title: 'Close other tabs', order: 50, ...ofTabs },
  { id: 'close-panes-to-the-right', title: 'Close tabs to the right', order: 51, ...ofTabs },
  { id: 'close-all-panes', title: 'Close all tabs in group', order: 52, ...ofTabs },
  { id: 'copy-pane-path', title: 'Copy tab path', order: 53, ...ofTabs },
  { id: 'copy-pane-relative-path', title: 'Copy tab relative path', order: 54, ...ofTabs },
  {
    id: 'reveal-pane-in-file-manager',
    title: 'Show tab in file manager',
    category: 'Tabs',
    order: 54.5,
    when: { ...inSession, all: [...inSession.all, 'kernel/zudovuz'] },
  },
  { id: 'move-pane-up', title: 'Move tab up', order: 55, ...ofTabs },
  { id: 'move-pane-down', title: 'Move tab down', order: 56, ...ofTabs },
  { id: 'move-pane-left', title: 'Move tab left', order: 57, ...ofTabs },
  { id: 'move-pane-right', title: 'Move tab right', order: 58, ...ofTabs },
  { id: 'move-pane-to-new-window', title: 'Move tab into new window', order: 59, ...ofTabs },
  {
    id: 'next-pane',
    title: 'Next tab',
    order: 20,
    keybinding: { mac: 'Mod+Alt+ArrowRight', default: 'Ctrl+PageDown' },
    repeatable: true,
    ...ofTabs,
  },
  {
    id: 'previous-pane',
    title: 'Previous tab',
    order: 21,
    keybinding: { mac: 'Mod+Alt+ArrowLeft', default: 'Ctrl+PageUp' },
    repeatable: true,
    ...ofTabs,
  },
  {
    id: 'toggle-carousel',
    title: 'Toggle carousel',
    order: 40,
    keybinding: { mac: 'Ctrl+Mod+C', default: 'Ctrl+Alt+C' },
    ...ofTabs,
  },
  ...goToPane,
  { id: 'open-work-session', title: 'Open session', category: 'Sessions', palette: false },
  { id: 'show-work-sessions-view', title: 'Show sessions view', category: 'Sessions', palette: false },
  { id: 'show-saved', title: 'Show Saved', ...ofSessions },
  { id: 'add-workspace', title: 'Add workspace', category: 'Workspaces', order: 10, when: inMainWindow },
  { id: 'manage-workspaces', title: 'Manage workspaces', category: 'Workspaces', order: 20, when: inMainWindow },
  { id: 'edit-workspace', title: 'Edit workspace', category: 'Workspaces', palette: false },
  { id: 'delete-workspace', title: 'Delete workspace', category: 'Workspaces', palette: false },
]);
