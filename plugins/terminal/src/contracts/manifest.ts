import type { PluginManifestInput } from '@vorn/kernel';
import { PANE_TARGET_ACTIVE_CONTEXT_KEY, WORK_SESSION_ACTIVE_CONTEXT_KEY } from '@vorn/plugin-work-sessions/contracts';
import { TERMINAL_EMBEDDED_HOST } from './frameProtocol';
import { TERMINAL_FOCUSED_CONTEXT_KEY } from './terminals';

export const terminalManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.terminal',
  displayName: 'Terminal',
  version: '1.0.0',
  description: "Terminal panes: interactive shells running in a session's folder.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/tool': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.work-sessions/pane-kind': 'optional',
    'vorn.work-sessions/session-cleanup-rule': 'optional',
    'vorn.shell/theme': 'optional',
  },
  permissions: { embeddedHosts: [TERMINAL_EMBEDDED_HOST] },
  contextKeys: [
    {
      id: 'terminalFocused',
      scope: 'window',
      description: 'True while a terminal in this window has keyboard focus.',
    },
  ],
  domainObjects: [
    {
      id: 'terminals',
      home: 'main',
      description: 'The terminals in each work session: list, read and close them.',
    },
  ],
  contributes: {
    extensions: {
      'vorn.work-sessions/pane-kind': [
        {
          id: 'terminal',
          title: 'Terminal',
          description: 'Run commands in an interactive shell.',
          launch: { newSession: true, inSession: true },
          openCommand: 'vorn.terminal/open',
          keepAlive: true,
          order: 30,
        },
      ],
      'kernel/command': [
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
      ],
      'vorn.work-sessions/session-cleanup-rule': [
        { id: 'running-terminal', title: 'Running terminals', configurable: false },
      ],
      'vorn.core/tool': [
        { id: 'open', title: 'Open terminal', external: true },
        { id: 'list', title: 'List terminals', readOnly: true, external: true },
        { id: 'read', title: 'Read terminal', readOnly: true, external: true },
      ],
    },
  },
};
