/*
 * Declares the terminal plugin as data: its entry points, the objects it can use, its permissions,
 * and what it adds to panes, commands, quitting, session clean-up and tools. No behaviour is given
 * here; entries carry ids, titles and conditions. The embedded host, the focus key and the domain
 * object come from the neighbouring contracts, so the manifest and the code that uses them share
 * one definition.
 */
import { contributionsTo, declarePlugin, kernelCommandPoint, kernelQuitDecision } from '@vorn/kernel';
import { toolPoint } from '@vorn/plugin-core/contracts';
import {
  PANE_TARGET_ACTIVE_CONTEXT_KEY,
  paneKindPoint,
  sessionCleanupRulePoint,
  WORK_SESSION_ACTIVE_CONTEXT_KEY,
} from '@vorn/plugin-work-sessions/contracts';
import { TERMINAL_EMBEDDED_HOST } from './frameProtocol';
import { TERMINAL_FOCUSED_CONTEXT_KEY, terminalsObject } from './terminals';

/**
 * Ids inside are local, while references from elsewhere put the plugin's id before them: the
 * command `open` is `vorn.terminal/open` in `openCommand`, and `terminalFocused` is
 * `vorn.terminal/terminalFocused` in the constant that the clear command's condition uses. Change
 * one side and the other must follow. Everything under `requires` is optional, so code using those
 * objects must cope with their absence.
 */
export const terminalPlugin = declarePlugin({
  id: 'vorn.terminal',
  displayName: 'Terminal',
  version: '1.0.0',
  description: "Terminal panes: interactive shells running in a session's folder.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.shell/theme': 'optional',
    'kernel/dialogs': 'optional',
  },
  permissions: { host: ['dialogs'], embeddedHosts: [TERMINAL_EMBEDDED_HOST] },
  contextKeys: [
    {
      id: 'terminalFocused',
      scope: 'window',
      description: 'True while a terminal in this window has keyboard focus.',
    },
  ],
  domainObjects: [terminalsObject],
  contributions: {
    paneKinds: contributionsTo(paneKindPoint, [
      {
        id: 'terminal',
        title: 'Terminal',
        description: 'Run commands in an interactive shell.',
        keywords: ['shell', 'console', 'command line'],
        launch: { newSession: true, inSession: true },
        openCommand: 'vorn.terminal/open',
        keepAlive: true,
        order: 30,
      },
    ]),
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'open',
        title: 'Open terminal',
        category: 'Terminal',
        order: 5,
        keybinding: 'Ctrl+`',
        when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY] },
      },
      {
        id: 'new',
        title: 'New terminal',
        category: 'Terminal',
        order: 10,
        when: { all: [WORK_SESSION_ACTIVE_CONTEXT_KEY] },
      },
      {
        id: 'clear',
        title: 'Clear terminal',
        category: 'Terminal',
        order: 20,
        keybinding: { mac: 'Mod+K' },
        when: { all: [TERMINAL_FOCUSED_CONTEXT_KEY] },
      },
    ]),
    quits: contributionsTo(kernelQuitDecision, [{ id: 'running-programs' }]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      { id: 'running-terminal', title: 'Running terminals', configurable: false },
    ]),
    tools: contributionsTo(toolPoint, [
      { id: 'open', title: 'Open terminal', external: true },
      { id: 'list', title: 'List terminals', readOnly: true, external: true },
      { id: 'read', title: 'Read terminal', readOnly: true, external: true },
    ]),
  },
});
