/*
 * Registers what the browser adds to a window: the pane kind with its view and icon, the links in
 * chat text and the command that opens a pane. The pages object is looked up at each call, so
 * registration works before that object exists and also where it never does.
 */
import { definePlugin } from '@vorn/kernel';
import { type PaneProps, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { lateView, prepareProcess } from '@vorn/ui';
import { BROWSER_PANE_KIND, browserPlugin, pagesObject } from '../contracts';
import { BrowserPaneIcon } from './BrowserPaneIcon';
import { createWebLinksExtension } from './links/createWebLinksExtension';

/**
 * The pane's module is imported on demand, which keeps it out of what a window loads at the start.
 */
const BrowserPane = lateView<PaneProps>(async () => (await import('./pane/BrowserPane')).BrowserPaneEntry);

export const browserRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(browserPlugin.paneKinds.browser, {
      component: BrowserPane,
      icon: BrowserPaneIcon,
      prefetch: prepareProcess,
      // Without a pages object there is nothing to ask, so the pane may close.
      canClose: ({ workSessionId, pane }) =>
        sdk.domainObjects.get(pagesObject)?.methods.mayClose({ workSessionId, paneId: pane.id }) ?? true,
      async describeLoss({ workSessionId, pane }) {
        const pages = sdk.domainObjects.get(pagesObject)?.methods;
        // Undefined means that no loss is to be described, both when nothing was entered and when
        // no pages object exists.
        const hasWords = await pages?.hasWords({ workSessionId, paneId: pane.id });
        return hasWords ? `What you entered in “${pane.title}” will be lost.` : undefined;
      },
    });
    sdk.extensions.implement(browserPlugin.markdownExtensions['web-links'], createWebLinksExtension(sdk));
    sdk.extensions.implement(browserPlugin.commands['open-browser'], () =>
      sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: BROWSER_PANE_KIND }),
    );
  },
});
