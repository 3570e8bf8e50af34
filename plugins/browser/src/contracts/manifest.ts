import type { PluginManifestInput } from '@vorn/kernel';
import { fileType, PANE_TARGET_ACTIVE_CONTEXT_KEY, urlType } from '@vorn/plugin-work-sessions/contracts';
import { BROWSER_PANE_KIND } from './pages';

export const browserManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.browser',
  displayName: 'Browser',
  version: '1.0.0',
  description: "Browse the web, and a workspace's HTML pages, in a session's panes.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/tool': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.work-sessions/pane-kind': 'optional',
    'vorn.work-sessions/opener': 'optional',
    'vorn.chat/markdown-extension': 'optional',
  },
  permissions: { host: ['browser-host', 'os'] },
  objectTypes: [{ id: 'page', description: 'The web page a Browser pane shows, keyed <workSessionId>/<paneId>.' }],
  domainObjects: [
    {
      id: 'pages',
      home: 'main',
      description: 'The web page each Browser pane shows: attaching its guest, navigation and page commands.',
      objectType: 'vorn.browser/page',
    },
  ],
  contributes: {
    extensions: {
      'vorn.work-sessions/pane-kind': [
        {
          id: 'browser',
          title: 'Browser',
          description: 'Browse the web alongside this session.',
          launch: { newSession: true, inSession: true },
          keepAlive: true,
          order: 60,
          openCommand: 'vorn.browser/open-browser',
          availableWhen: { all: ['kernel/zudovuz'] },
          unavailableHint: 'The browser is available in the desktop app.',
        },
      ],
      'vorn.work-sessions/opener': [
        { id: 'url', match: { type: urlType.id }, pane: BROWSER_PANE_KIND },
        {
          id: 'html-file',
          match: { type: fileType.id, pattern: '*.html' },
          pane: BROWSER_PANE_KIND,
        },
        { id: 'htm-file', match: { type: fileType.id, pattern: '*.htm' }, pane: BROWSER_PANE_KIND },
      ],
      'vorn.chat/markdown-extension': [{ id: 'web-links' }],
      'vorn.core/tool': [{ id: 'open', title: 'Open web page', external: false }],
      'kernel/command': [
        {
          id: 'open-browser',
          title: 'Open Browser',
          category: 'Tabs',
          order: 42,
          keybinding: 'Mod+Shift+B',
          when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY, 'kernel/zudovuz'] },
        },
      ],
      'kernel/telemetry-event': [{ id: 'tab-opened', name: 'Browser Tab Opened' }],
    },
  },
};
