import {
  contributionsTo,
  declarePlugin,
  kernelCommandPoint,
  kernelQuitDecision,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { markdownExtensionPoint } from '@vorn/plugin-chat/contracts';
import { toolPoint } from '@vorn/plugin-core/contracts';
import {
  fileType,
  openerPoint,
  PANE_TARGET_ACTIVE_CONTEXT_KEY,
  paneKindPoint,
  sessionCleanupRulePoint,
  urlType,
} from '@vorn/plugin-work-sessions/contracts';
import { BROWSER_PANE_KIND, pagesObject, pageType } from './pages';

export const browserPlugin = declarePlugin({
  id: 'vorn.browser',
  displayName: 'Browser',
  version: '1.0.0',
  description: "Browse the web, and a workspace's HTML pages, in a session's panes.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
  },
  permissions: { host: ['browser-host', 'os'] },
  domainObjects: [pagesObject],
  objectTypes: [pageType],
  contributions: {
    paneKinds: contributionsTo(paneKindPoint, [
      {
        id: 'browser',
        title: 'Browser',
        description: 'Browse the web alongside this session.',
        keywords: ['web page', 'internet'],
        launch: { newSession: true, inSession: true },
        keepAlive: true,
        order: 60,
        openCommand: 'vorn.browser/open-browser',
        availableWhen: { all: ['kernel/zudovuz'] },
        unavailableHint: 'The browser is available in the desktop app.',
      },
    ]),
    openers: contributionsTo(openerPoint, [
      { id: 'url', match: { type: urlType.id }, pane: BROWSER_PANE_KIND },
      {
        id: 'html-file',
        match: { type: fileType.id, pattern: '*.html' },
        pane: BROWSER_PANE_KIND,
      },
      { id: 'htm-file', match: { type: fileType.id, pattern: '*.htm' }, pane: BROWSER_PANE_KIND },
    ]),
    markdownExtensions: contributionsTo(markdownExtensionPoint, [{ id: 'web-links' }]),
    tools: contributionsTo(toolPoint, [{ id: 'open', title: 'Open web page', external: false }]),
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'open-browser',
        title: 'Open Browser',
        category: 'Tabs',
        order: 42,
        keybinding: 'Mod+Shift+B',
        when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY, 'kernel/zudovuz'] },
      },
    ]),
    quits: contributionsTo(kernelQuitDecision, [{ id: 'unsaved-pages' }, { id: 'downloads' }]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      { id: 'written-pages', title: 'Web pages with words in them', configurable: false },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [{ id: 'tab-opened', name: 'Browser Tab Opened' }]),
  },
});
