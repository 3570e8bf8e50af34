/*
 * Joins the stores, the trust, the panes, the telemetry and the host, and hooks them to the SDK.
 * Work that needs the host awaits host.started(), while the open notebooks are listed by the
 * daemon behind socketPath. Whether a notebook is unsaved stands in the dirty record of the
 * provided object and is mirrored in the state store; pages, the object's methods and disconnects
 * change it, and the ending of panes and the session cleanup read it. Several callbacks use
 * constants declared after them, so the order in provideNotebooks matters.
 */
import { randomUUID } from 'node:crypto';
import { basename, isAbsolute } from 'node:path';
import { hostServicesOf, messageOf, onceInPhase, type PluginSdk } from '@vorn/kernel';
import { listNotebooks, openNotebook, queryDaemonInfo } from '@vorn/notebook-client';
import { type CleanupRule, fileType, type Pane } from '@vorn/plugin-work-sessions/contracts';
import {
  type NotebookEnvironmentOutcome,
  NOTEBOOK_HOST_PORT,
  NotebookHostConnection,
  notebookPanePath,
  notebookPlugin,
  notebooksObject,
  paneNotebookId,
} from '../contracts';
import { createNotebookHostAdapter, type NotebookHostEvents } from './host/createNotebookHostAdapter';
import { NotebookHostAccess } from './host/NotebookHostAccess';
import { isNotebookFile, type NotebookHostServiceOptions, type NotebookHostService } from './host/NotebookHostService';
import { followDeletions } from './panes/followDeletions';
import { followRenames } from './panes/followRenames';
import { NotebookPaneResolver } from './panes/NotebookPaneResolver';
import { NotebookPanes } from './panes/NotebookPanes';
import { registerNotebookTools } from './panes/notebookTools';
import { RunningNotebooks } from './panes/RunningNotebooks';
import { namesOfRefused, namesOfRunning } from './runtime/namesOfNotebooks';
import { importOrigin } from './legacy/importOrigin';
import { NotebookSettingsStore, NotebookStateStore } from './settings/notebookStores';
import { NewNotebookTrust } from './trust/NewNotebookTrust';
import { registerNotebookTelemetry } from './trust/registerNotebookTelemetry';

export interface NotebookParts {
  socketPath: string;
  /** What an earlier version kept. */
  originFolder: string;
  /**
   * The adapter and both connection callbacks come from provideNotebooks; the other options of the
   * service are up to the implementer.
   */
  createHost(
    options: Pick<NotebookHostServiceOptions, 'adapter' | 'onNotebookConnected' | 'onNotebookDisconnected'>,
  ): NotebookHostService;
  /**
   * Is handed the store objects that the rest uses, not copies.
   */
  createPreparer(stores: Stores): {
    prepare(request: { notebookId: string; workingDirectory: string }): Promise<NotebookEnvironmentOutcome>;
  };
  isSuspicious(spec: string): boolean;
}

interface Stores {
  settings: NotebookSettingsStore;
  state: NotebookStateStore;
}

/** Joins notebooks with the panes that show them, and with the runtime. Answers what ends all that. */
export function provideNotebooks(sdk: PluginSdk, parts: NotebookParts): () => Promise<void> {
  const { socketPath } = parts;
  const { storage } = hostServicesOf(sdk);
  const stores: Stores = { settings: new NotebookSettingsStore(storage), state: new NotebookStateStore(storage) };
  const trust = new NewNotebookTrust({
    openNotebook: (notebookId) => openNotebook(notebookId, { socketPath, peerLabel: 'vorn-desktop:trust' }),
    // Asks the store at each call, so a changed setting counts without a new NewNotebookTrust.
    isEnabled: () => stores.settings.get().trustNewNotebooks,
    isSuspicious: parts.isSuspicious,
    logger: sdk.logger,
  });
  const warnOfRunning = (error: unknown) => sdk.logger.warn(`A notebook runs on: ${messageOf(error)}`);
  // Both callbacks name constants declared further down, resolver and endNotebook. NotebookPanes
  // must not call them from its constructor, as that would be a ReferenceError.
  const panes = new NotebookPanes(
    sdk,
    (workSessionId, paneId) => {
      // The pane tells what went wrong.
      resolver.resolve(workSessionId, paneId).catch(() => {});
    },
    (pane) => void endNotebook(pane).catch(warnOfRunning),
  );
  /** Its cells would run on where nobody can stop them, and its unsaved words lie there for good. */
  const endNotebook = async (pane: Pane) => {
    const notebookId = paneNotebookId(pane);
    // Several panes may show the same notebook, which goes on while one of them is left. The
    // closed pane must no longer be located by then, or nothing would be ended.
    if (!notebookId || resolver.locate(notebookId).length > 0) return;
    // Read before the wait below: a disconnect meanwhile may clear the mark, and the notebook
    // would then pass for a saved one.
    const isUnsaved = unsaved.has(notebookId);
    const open = await listNotebooks({ socketPath });
    // An unsaved notebook is ended even when the daemon does not list it; a saved one that is not
    // listed needs no end.
    if (!isUnsaved && !open.some((notebook) => notebook.notebookId === notebookId)) return;
    await (await host.started()).end({ notebookId, notebookPath: notebookPanePath(pane) });
    // Cleared last, so the notebook still counts as unsaved when end() fails.
    unsaved.set(notebookId, false);
  };
  const endClosed = async (isDeleted: (path: string) => boolean) => {
    for (const { notebookId, path } of await listNotebooks({ socketPath })) {
      if (!path || !isDeleted(path) || resolver.locate(notebookId).length > 0) continue;
      await (await host.started()).end({ notebookId, notebookPath: path });
    }
  };
  // Without panes the daemon is not asked at all, and the list is empty.
  const running = new RunningNotebooks(async () => (panes.hasAny ? listNotebooks({ socketPath }) : []), sdk.logger);
  sdk.onDispose(running.stop);

  // create uses unsaved and telemetry, which are set further down, so nothing may start the host
  // before then. That is why startWhenReady comes last.
  const host = new NotebookHostAccess(sdk, {
    create: () =>
      parts.createHost({
        adapter: createNotebookHostAdapter(sdk, followPages(panes, resolver, unsaved)),
        onNotebookConnected({ notebookId, untitled }) {
          // The mark is looked up apart from untitled: a notebook that connects untitled first and
          // with a file later is tracked both times.
          if (untitled) stores.state.mark('createdNotebookIds', notebookId);
          if (stores.state.has('createdNotebookIds', notebookId)) trust.track(notebookId);
          telemetry.setActive(notebookId, true);
        },
        onNotebookDisconnected(notebookId) {
          void trust.untrack(notebookId);
          // While its tab is there, what was written in it waits in the runtime.
          if (panes.handle() && resolver.locate(notebookId).length === 0) unsaved.set(notebookId, false);
          telemetry.setActive(notebookId, false);
        },
      }),
    onUse: running.follow,
  });
  const resolver = new NotebookPaneResolver({
    panes: panes.handle,
    openFile: async (path) => (await host.started()).openFile(path),
    createId: randomUUID,
  });
  // Has to follow the host and the resolver, which its methods use, and answers the unsaved marks
  // that the callbacks above need.
  const unsaved = provideObject(sdk, parts, { stores, trust, host, resolver });
  const telemetry = registerNotebookTelemetry(sdk, socketPath);
  sdk.extensions.implement(notebookPlugin.services.runtimed, host.service);

  registerNotebookTools(sdk, panes.handle, resolver);
  followRenames(sdk, panes.handle, {
    list: () => listNotebooks({ socketPath }),
    move: async (place, path) => (await host.started()).move(place, path),
    update: panes.update,
  });
  followDeletions(sdk, (isDeleted) => void endClosed(isDeleted).catch(warnOfRunning));
  keepSessionsInUse(sdk, panes, running, unsaved);
  askBeforeQuit(sdk, socketPath, host);
  connectPages(sdk, host);
  startWhenReady(sdk, host);

  let ending: Promise<void> | undefined;
  // Errors of telemetry and trust are swallowed; one of host.shutDown() reaches whoever awaits the
  // returned function. Calling that again answers the same promise.
  const end = async () => {
    // Side by side: a daemon that hangs answers the first two never, and has to be ended all the same.
    await Promise.all([telemetry.dispose().catch(() => {}), trust.dispose().catch(() => {}), host.shutDown()]);
  };
  return () => (ending ??= end());
}

/** Which notebooks hold changes that their files lack. */
interface UnsavedNotebooks {
  has(notebookId: string): boolean;
  set(notebookId: string, isUnsaved: boolean): void;
}

interface ObjectParts {
  stores: Stores;
  trust: NewNotebookTrust;
  host: NotebookHostAccess;
  resolver: NotebookPaneResolver;
}

/** What windows and other plugins reach of the notebooks. */
function provideObject(
  sdk: PluginSdk,
  parts: NotebookParts,
  { stores, trust, host, resolver }: ObjectParts,
): UnsavedNotebooks {
  const { settings, state } = stores;
  const preparer = parts.createPreparer(stores);
  // The stored ids seed the marks before a page has told anything: ['a', 'b'] becomes { a: true,
  // b: true }. The settings may still change through the import below, which publishes them again.
  const notebooks = sdk.domainObjects.provide(notebooksObject, (provider) => ({
    initialState: {
      settings: settings.get(),
      dirty: Object.fromEntries(state.unsavedNotebookIds.map((id) => [id, true as const])),
    },
    methods: {
      status: async () => (await host.started()).status(),
      save: async ({ notebookId }) => (await host.started()).save(notebookId),
      async hasUnsavedChanges(notebook) {
        // The answer also goes into the marks, so asking puts right one that was out of date.
        const isUnsaved = await (await host.started()).hasUnsavedChanges(notebook);
        unsaved.set(notebook.notebookId, isUnsaved);
        return isUnsaved;
      },
      async discard({ notebookId }) {
        // The mark goes only after the host has discarded, so a failure leaves it in place.
        await (await host.started()).discard(notebookId);
        unsaved.set(notebookId, false);
      },
      updateSettings(changes) {
        // The store comes first: trust reads it through isEnabled, and a refresh before the update
        // could see the old value.
        const updated = settings.update(changes);
        provider.update((current) => ({ ...current, settings: updated }));
        trust.refresh();
        return updated;
      },
      prepareEnvironment: (request) => preparer.prepare(request),
      async resolvePane({ workSessionId, paneId }) {
        await resolver.resolve(workSessionId, paneId);
      },
    },
  }));
  const unsaved: UnsavedNotebooks = {
    has: (notebookId) => notebooks.state.dirty[notebookId] === true,
    set(notebookId, isUnsaved) {
      // Takes one mark out and keeps the rest. With { a: true, b: true }, set('a', false) finds
      // wasUnsaved true and leaves { b: true }; set('c', false) finds no entry, takes the default
      // false and returns on the next line.
      const { [notebookId]: wasUnsaved = false, ...others } = notebooks.state.dirty;
      if (wasUnsaved === isUnsaved) return;
      // The store changes along with the shown state, since the next start seeds dirty from it.
      if (isUnsaved) state.mark('unsavedNotebookIds', notebookId);
      else state.unmark('unsavedNotebookIds', notebookId);
      notebooks.update((current) => ({ ...current, dirty: isUnsaved ? { ...others, [notebookId]: true } : others }));
    },
  };
  importOrigin(parts.originFolder, settings, state).then(
    () => notebooks.update((current) => ({ ...current, settings: settings.get() })),
    (error: unknown) =>
      sdk.logger.warn(
        `Could not import notebook settings from ${parts.originFolder}; will try again next launch: ${messageOf(error)}`,
      ),
  );
  return unsaved;
}

/** The panes show what the notebooks' pages tell of themselves. */
const followPages = (
  panes: NotebookPanes,
  resolver: NotebookPaneResolver,
  unsaved: UnsavedNotebooks,
): NotebookHostEvents => ({
  dirtyChanged: ({ notebookId, dirty }) => unsaved.set(notebookId, dirty),
  titleChanged({ notebookId, title }) {
    for (const shown of resolver.locate(notebookId)) {
      // An equal title is skipped, so a repeated report causes no update of the pane.
      if (shown.pane.title !== title) void panes.update(shown, { title });
    }
  },
  // The panes are found by shownId and carry notebookId from now on. With the path '/w/a.ipynb'
  // they also get that notebookPath, the file as their object and 'a.ipynb' as iconKey; without a
  // path an earlier notebookPath stays.
  placeChanged({ paneNotebookId: shownId, notebookId, path }) {
    // Whoever opens the file again comes to this tab.
    const file = path && { object: { type: fileType.id, id: path }, iconKey: basename(path) };
    for (const shown of resolver.locate(shownId)) {
      const metadata = { ...shown.pane.metadata, notebookId, ...(path && { notebookPath: path }) };
      void panes.update(shown, { metadata, ...file });
    }
  },
});

/** Cells run on without a page, and unsaved ones wait for it: the session and its folder stay. */
function keepSessionsInUse(
  sdk: PluginSdk,
  panes: NotebookPanes,
  running: RunningNotebooks,
  unsaved: UnsavedNotebooks,
): void {
  const isInUse = (notebookId: string) => running.has(notebookId) || unsaved.has(notebookId);
  const keepWhileInUse: CleanupRule = {
    // One pane in use is enough to keep the session. Without a handle or an entry for the session
    // the chain ends in undefined, and the answer is null.
    evaluate: ({ workSession: { id } }) =>
      panes
        .handle()
        ?.getState()
        .byWorkSession[id]?.panes.some((pane) => isInUse(paneNotebookId(pane) ?? ''))
        ? { verdict: 'keep' }
        : null,
    subscribe: (listener) => running.subscribe(listener),
  };
  sdk.extensions.implement(notebookPlugin.sessionCleanupRules['running-notebook'], keepWhileInUse);
}

/** The runtime ends with the program that started it, or with the next one when that was killed. */
function askBeforeQuit(sdk: PluginSdk, socketPath: string, host: NotebookHostAccess): void {
  // With isLeft set the host is not started for this. Otherwise its status decides: 'bundled'
  // leads to the question, another status lets the quit proceed.
  const endsToo = async () =>
    (await queryDaemonInfo({ socketPath }))?.isLeft || (await (await host.started()).start()).status === 'bundled';
  sdk.extensions.implement(notebookPlugin.quits['running-cells'], async () => {
    // The names come first, so a quit with nothing running does not start the host just to ask it.
    const running = await namesOfRunning(socketPath);
    return running && (await endsToo())
      ? { ask: `Running in notebooks: ${running}. The cells will be stopped.` }
      : 'proceed';
  });
  sdk.extensions.implement(notebookPlugin.quits['unsaved-notebooks'], async () => {
    const refused = await namesOfRefused(socketPath);
    return refused && (await endsToo())
      ? { ask: `Unsaved: ${refused}. The disk refuses the text, and it will be lost.` }
      : 'proceed';
  });
}

/** Joins each page with its notebook, or tells it why that is not possible. */
function connectPages(sdk: PluginSdk, host: NotebookHostAccess): void {
  sdk.ports.handle(NOTEBOOK_HOST_PORT, async (port, payload, { windowId }) => {
    // safeParse does not throw; a payload that does not fit gives undefined and is refused below.
    const request = NotebookHostConnection.safeParse(payload).data;
    const { notebookPath: path, workingDirectory: folder } = request ?? {};
    // A missing path is allowed. A relative one such as 'a.ipynb' is not, since it would depend on
    // the directory of this process.
    const isBadPath = path !== undefined && !(isAbsolute(path) && isNotebookFile(path));
    if (!request || isBadPath || (folder !== undefined && !isAbsolute(folder))) {
      sdk.logger.warn('Refused a notebook connection with invalid arguments.');
      port.close();
      return;
    }
    try {
      const service = await host.started();
      // Set before connect, so the folder is known when the page is joined; null goes in when the
      // page named none.
      service.setDefaultSaveDirectory(request.notebookId, folder ?? null);
      await service.connect(port, request, windowId);
    } catch (error) {
      const reason = messageOf(error);
      sdk.logger.warn(`Could not connect a notebook: ${reason}`);
      // The reason has to go out before the port is closed, as nothing can be sent afterwards.
      port.postMessage({ type: 'event', name: 'connection.failed', payload: reason });
      port.close();
    }
  });
}

/** The first notebook opens at once when the runtime is there already, but it must not slow the start of the program. */
function startWhenReady(sdk: PluginSdk, host: NotebookHostAccess): void {
  // Just the value '1' puts the start off until something needs the host; 'true' does not.
  if (process.env.VORN_NOTEBOOK_DEFER_RUNTIMED === '1') return;
  // What goes wrong is told when a notebook is opened.
  onceInPhase(sdk, 'ready', () => void host.started().catch(() => {}));
}
