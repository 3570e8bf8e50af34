/*
 * Declares the plugin as data: its entry modules, the domain objects it offers, the services it
 * can use, and what it adds to the extension points of the kernel, the chat, the core, the shell
 * and the work sessions. The entries carry ids, titles, order and conditions but no behaviour. Ids
 * that other code needs as well, such as the tool's and those of the telemetry events, come from
 * shared constants. Conditions are checked against context keys: reading in Focus needs this
 * plugin's own key to be set, and neither the chat's key nor the one for a secondary window.
 */
import {
  contributionsTo,
  declarePlugin,
  kernelCommandPoint,
  kernelQuitDecision,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import {
  composerMentionPoint,
  FOCUS_AVAILABLE_CONTEXT_KEY as CHAT_FOCUS_AVAILABLE_CONTEXT_KEY,
  markdownExtensionPoint,
} from '@vorn/plugin-chat/contracts';
import { toolPoint } from '@vorn/plugin-core/contracts';
import { takeoverPoint } from '@vorn/plugin-shell/contracts';
import {
  openerPoint,
  PANE_TARGET_ACTIVE_CONTEXT_KEY,
  paneKindPoint,
  resourceActionPoint,
  sessionCleanupRulePoint,
} from '@vorn/plugin-work-sessions/contracts';
import { FILES_TELEMETRY_EVENTS, FOCUS_AVAILABLE_CONTEXT_KEY, OPEN_FILE_TOOL } from './constants';
import { documentsObject } from './documents';
import { openFilesObject } from './openFiles';
import { FILES_PANE_KIND } from './panePaths';

/**
 * Several strings have to agree, though nothing here ties them together. `openCommand` is the
 * plugin's id joined with the command's id: 'vorn.files' and 'open' give 'vorn.files/open'. In the
 * same way the context key 'focusAvailable' matches FOCUS_AVAILABLE_CONTEXT_KEY, and the pane kind
 * 'files' matches FILES_PANE_KIND, which the opener names. Whoever renames one of them has to
 * change its partner, too. Every entry of `requires` is optional, so code that uses one must cope
 * with its absence. The three host permissions have the same names as the three kernel services
 * listed there. The domain objects are the same two as in `filesDefinitions`, so a third belongs
 * in both.
 */
export const filesPlugin = declarePlugin({
  id: 'vorn.files',
  displayName: 'Files',
  version: '1.0.0',
  description: "Browse, edit and mention the files in a session's workspace folders.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/file-watcher': 'optional',
    'vorn.work-sessions/vcs': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.chat/composer': 'optional',
    'vorn.shell/theme': 'optional',
    'vorn.shell/reading': 'optional',
    'vorn.shell/reading-presets': 'optional',
    'vorn.shell/reading-usage': 'optional',
    'vorn.shell/notifications': 'optional',
    'vorn.shell/appearance': 'optional',
    'vorn.shell/navigation': 'optional',
    'kernel/clipboard': 'optional',
    'kernel/trash': 'optional',
    'kernel/windows': 'optional',
  },
  permissions: { host: ['clipboard', 'trash', 'windows'] },
  contextKeys: [
    {
      id: 'focusAvailable',
      scope: 'window',
      description:
        'True while the active pane in this window shows rendered Markdown that can be read in Focus, or Focus is open.',
    },
  ],
  domainObjects: [documentsObject, openFilesObject],
  contributions: {
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'open',
        title: 'Open Files',
        category: 'Files',
        order: 10,
        keybinding: 'Mod+Shift+E',
        when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY] },
      },
      {
        id: 'toggle-focus',
        title: 'Read',
        category: 'Reading',
        order: 0,
        keybinding: { mac: 'Mod+Shift+F', default: 'Ctrl+Shift+F' },
        // The chat has a command of the same keys, which goes first.
        when: {
          all: [FOCUS_AVAILABLE_CONTEXT_KEY],
          none: ['kernel/secondaryWindow', CHAT_FOCUS_AVAILABLE_CONTEXT_KEY],
        },
      },
    ]),
    quits: contributionsTo(kernelQuitDecision, [{ id: 'unsaved-files' }]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      { id: 'unsaved-files', title: 'Unsaved files', configurable: false },
    ]),
    paneKinds: contributionsTo(paneKindPoint, [
      {
        id: 'files',
        title: 'Files',
        description: "Browse and edit files in this session's workspace.",
        keywords: ['folder', 'editor'],
        launch: { newSession: true, inSession: true },
        layoutKind: 'document',
        order: 70,
        openCommand: 'vorn.files/open',
      },
    ]),
    // Below every opener of particular files.
    openers: contributionsTo(openerPoint, [
      { id: 'file', match: { type: 'vorn.work-sessions/file' }, pane: FILES_PANE_KIND, priority: -100 },
    ]),
    composerMentions: contributionsTo(composerMentionPoint, [{ id: 'files', trigger: '@', title: 'Files' }]),
    resourceActions: contributionsTo(resourceActionPoint, [
      { id: 'open-with', title: 'Open with', group: 'open', order: 10 },
      { id: 'add-to-chat', title: 'Add to chat', group: 'chat', order: 10 },
    ]),
    markdownExtensions: contributionsTo(markdownExtensionPoint, [{ id: 'file-links' }]),
    tools: contributionsTo(toolPoint, [{ id: OPEN_FILE_TOOL, title: 'Open file', external: false }]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: FILES_TELEMETRY_EVENTS.fileOpened, name: 'File Opened' },
      { id: FILES_TELEMETRY_EVENTS.notebookOpened, name: 'Notebook Opened' },
      { id: FILES_TELEMETRY_EVENTS.focusEntered, name: 'Focus Entered' },
      { id: FILES_TELEMETRY_EVENTS.focusExited, name: 'Focus Exited' },
      { id: FILES_TELEMETRY_EVENTS.focusEntryFailed, name: 'Focus Entry Failed' },
      { id: FILES_TELEMETRY_EVENTS.readingControlOpened, name: 'Reading Control Opened' },
      { id: FILES_TELEMETRY_EVENTS.readingSettingChanged, name: 'Reading Setting Changed' },
    ]),
    takeovers: contributionsTo(takeoverPoint, [{ id: 'focus', title: 'Reading' }]),
  },
});
