/*
 * Connects the browser host with the shared state of pages and with the panes of the sessions. A
 * change reported by a tab is first written to the shared pages and then passed on to its pane;
 * calls from the windows go the other way, through the provided methods to the tabs. The panes
 * handle is shared by these paths and is undefined while no panes object exists. Closed panes,
 * deleted sessions and renamed files reach the tabs by events. Quitting and session cleanup ask
 * the host and the tabs whether something would be lost.
 */
import { type BrowserHost, type DomainObjectHandle, KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import {
  BROWSER_PANE_KIND,
  type BrowserPage,
  browserPageKey,
  browserPlugin,
  normalizeBrowserUrl,
  PAGE_URL_METADATA_KEY,
  pageObjectLabel,
  pagesObject,
} from '../contracts';
import { BrowserTabHost } from './BrowserTabHost';
import { followRenames } from './followRenames';
import { findBrowserPane, paneUpdateFor } from './paneOfPage';

/** Tells every window which page each Browser pane shows, and keeps the panes in step with their pages. */
export function providePages(sdk: PluginSdk, host: BrowserHost | undefined, isWindows: boolean): void {
  let panes: DomainObjectHandle<typeof panesObject> | undefined;

  const provider = sdk.domainObjects.provide(pagesObject, () => ({
    initialState: { pages: {} },
    methods: {
      async prepare() {
        // The host has to be initialized before the partition is handed out.
        const { host: browser } = need();
        await browser.initialize();
        return { partition: browser.partition };
      },
      attach: ({ workSessionId, paneId, webContentsId }) => need().tabs.attach(workSessionId, paneId, webContentsId),
      detach: ({ workSessionId, paneId, webContentsId }) => need().tabs.detach(workSessionId, paneId, webContentsId),
      navigate({ workSessionId, paneId, url }) {
        // The text is turned into an address first, so input that is none fails as a validation
        // error before a tab is touched.
        need().tabs.navigate(workSessionId, paneId, addressOf(url));
      },
      signIn({ workSessionId, paneId, url }) {
        need().tabs.signIn(workSessionId, paneId, addressOf(url));
      },
      command({ workSessionId, paneId, command }) {
        need().tabs.run(workSessionId, paneId, command);
      },
      mayClose: ({ workSessionId, paneId }) => need().tabs.mayClose(workSessionId, paneId),
      hasWords: ({ workSessionId, paneId }) => need().tabs.hasWords(workSessionId, paneId),
    },
  }));

  // Without a host there are no tabs: the provided methods then throw through need(), while the
  // event handlers below do nothing.
  const tabs =
    host &&
    new BrowserTabHost(host, {
      changed(page) {
        const key = browserPageKey(page.workSessionId, page.paneId);
        // A new pages object is built instead of changing the old one, so that readers comparing
        // by identity notice the change.
        provider.update(({ pages }) => ({ pages: { ...pages, [key]: page } }));
        keepPaneInStep(page);
      },
      removed(workSessionId, paneId) {
        const { [browserPageKey(workSessionId, paneId)]: _, ...pages } = provider.state.pages;
        provider.setState({ pages });
      },
    });

  // Checked when a method is called, because the provider is created before the tabs that its
  // methods use.
  function need() {
    if (!host || !tabs) throw new KernelError('UNAVAILABLE', "The browser isn't available here.");
    return { host, tabs };
  }

  function keepPaneInStep(page: BrowserPage) {
    // A page that has no address yet must not overwrite what its pane remembers, so an empty url
    // ends here.
    const pane = panes && page.url && findBrowserPane(panes.getState(), page.workSessionId, page.paneId);
    const update = pane && paneUpdateFor(pane, page, isWindows);
    if (!panes || !update) return;
    panes.methods.update(update).catch((error: unknown) => sdk.logger.warn('Could not update a browser pane', error));
  }

  sdk.domainObjects.track(panesObject, {
    added(handle) {
      panes = handle;
      handle.on('opened', ({ workSessionId, pane: { id: paneId, kind, object, metadata } }) => {
        // A pane with a stored page address has shown a page before and keeps its title. One
        // without gets a label made from its object until the page brings its own title.
        const isNew = kind === BROWSER_PANE_KIND && metadata[PAGE_URL_METADATA_KEY] === undefined;
        const title = isNew && object && pageObjectLabel(object);
        if (!title) return;
        handle.methods
          .update({ workSessionId, paneId, title })
          .catch((error: unknown) => sdk.logger.warn('Could not title a browser pane', error));
      });
      handle.on('closed', ({ workSessionId, pane }) => {
        if (pane.kind === BROWSER_PANE_KIND) tabs?.closePane(workSessionId, pane.id);
      });
    },
    removed() {
      // Later page changes then skip the pane update instead of calling a handle that is gone.
      panes = undefined;
    },
  });
  sdk.domainObjects.track(workSessionsObject, {
    added: (handle) => void handle.on('deleted', ({ workSession }) => tabs?.closeWorkSession(workSession.id)),
  });
  followRenames(sdk, {
    panes: () => panes,
    renamePage: (workSessionId, paneId, url) => tabs?.rename(workSessionId, paneId, url),
    isWindows,
  });
  sdk.extensions.implement(browserPlugin.quits['unsaved-pages'], async () => {
    // No host counts as nothing unsaved. With a count of 1 the question says "a web page", with 3
    // it says "3 web pages".
    const count = (await host?.countUnsaved()) ?? 0;
    if (count === 0) return 'proceed';
    return { ask: `What you entered in ${count === 1 ? 'a web page' : `${count} web pages`} may be lost.` };
  });
  sdk.extensions.implement(browserPlugin.quits.downloads, () =>
    host?.isReceiving() ? { ask: 'A download is not finished, and will be lost.' } : 'proceed',
  );
  sdk.extensions.implement(browserPlugin.sessionCleanupRules['written-pages'], {
    // Null gives no verdict, so a session without such a page is left to the other rules.
    evaluate: ({ workSession: { id } }) => (tabs?.hasPage(id) ? { verdict: 'keep' } : null),
  });
  sdk.onDispose(() => tabs?.dispose());
}

/**
 * Turns whatever the normalizer throws into a kernel validation error, keeping its message for the
 * person and the original error as the cause.
 */
function addressOf(text: string): string {
  try {
    return normalizeBrowserUrl(text);
  } catch (error) {
    throw new KernelError('VALIDATION', messageOf(error), { cause: error });
  }
}
