import { randomUUID } from 'node:crypto';
import { basename, isAbsolute } from 'node:path';
import {
  hostServicesOf,
  kernelDataCollectionObject,
  kernelFlagsObject,
  kernelServicesObject,
  KernelError,
  messageOf,
  onceInPhase,
  type PluginSdk,
  type Service,
} from '@vorn/kernel';
import { listNotebooks, openNotebook, openTelemetryRegistration } from '@vorn/notebook-client';
import { type CleanupRule, type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import {
  type NotebookEnvironmentOutcome,
  NOTEBOOK_HOST_PORT,
  NOTEBOOK_PANE_KIND,
  NOTEBOOK_TELEMETRY_FLAG,
  NotebookHostConnection,
  notebookPlugin,
  notebooksObject,
  paneNotebookId,
  RUNTIME_SERVICE_KEY,
} from '../contracts';
import { createNotebookHostAdapter, type NotebookHostAdapter } from './host/createNotebookHostAdapter';
import { isNotebookFile, type NotebookHostServiceOptions, type NotebookHostService } from './host/NotebookHostService';
import { followRenames } from './panes/followRenames';
import { NotebookPaneResolver, type PanesHandle } from './panes/NotebookPaneResolver';
import { registerNotebookTools } from './panes/notebookTools';
import { RunningNotebooks } from './panes/RunningNotebooks';
import { importOrigin } from './legacy/importOrigin';
import { NotebookSettingsStore, NotebookStateStore } from './settings/notebookStores';
import { NewNotebookTrust } from './trust/NewNotebookTrust';
import { NotebookTelemetryRegistration } from './trust/NotebookTelemetryRegistration';

export interface NotebookParts {
  socketPath: string;
  /** What an earlier version kept. */
  originFolder: string;
  createHost(
    options: Pick<NotebookHostServiceOptions, 'adapter' | 'onNotebookConnected' | 'onNotebookDisconnected'>,
  ): NotebookHostService;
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
  const { storage } = hostServicesOf(sdk);
  const stores: Stores = { settings: new NotebookSettingsStore(storage), state: new NotebookStateStore(storage) };
  const { settings, state } = stores;
  const preparer = parts.createPreparer(stores);
  let panes: PanesHandle | undefined;

  const telemetry = new NotebookTelemetryRegistration({
    socketPath: parts.socketPath,
    openRegistration: openTelemetryRegistration,
    readFeatureFlag: () => sdk.domainObjects.get(kernelFlagsObject)?.lookup(NOTEBOOK_TELEMETRY_FLAG)?.value,
  });
  const reportTelemetry = (reconciled: Promise<void>) =>
    void reconciled.catch((error: unknown) =>
      sdk.logger.warn('Notebook telemetry permission reconciliation failed.', error),
    );
  const trust = new NewNotebookTrust({
    openNotebook: (notebookId) =>
      openNotebook(notebookId, { socketPath: parts.socketPath, peerLabel: 'vorn-desktop:trust' }),
    isEnabled: () => settings.get().trustNewNotebooks,
    isSuspicious: parts.isSuspicious,
    logger: sdk.logger,
  });

  const adapter: NotebookHostAdapter = createNotebookHostAdapter(sdk, {
    dirtyChanged: ({ notebookId, dirty }) => setDirty(notebookId, dirty),
    titleChanged({ notebookId, title }) {
      const shown = resolver.locate(notebookId);
      if (shown && shown.pane.title !== title) void updatePane(shown, { title });
    },
    placeChanged({ paneNotebookId: shownId, notebookId, path }) {
      const shown = resolver.locate(shownId);
      if (!shown) return;
      const metadata = { ...shown.pane.metadata, notebookId, ...(path && { notebookPath: path }) };
      void updatePane(shown, { metadata, ...(path && { iconKey: basename(path) }) });
    },
  });
  const updatePane = async (
    { workSessionId, pane }: { workSessionId: string; pane: Pane },
    changes: Pick<Partial<Pane>, 'title' | 'metadata' | 'iconKey'>,
  ) =>
    // The pane may be gone by now.
    panes?.methods.update({ workSessionId, paneId: pane.id, ...changes }).catch(() => {});

  const hasPanes = () =>
    Object.values(panes?.getState().byWorkSession ?? {}).some((session) =>
      session.panes.some(({ kind }) => kind === NOTEBOOK_PANE_KIND),
    );
  const running = new RunningNotebooks(
    async () => (hasPanes() ? listNotebooks({ socketPath: parts.socketPath }) : []),
    sdk.logger,
  );
  sdk.onDispose(running.stop);

  let host: NotebookHostService | undefined;
  let isShutDown = false;
  const currentHost = (): NotebookHostService => {
    if (isShutDown) throw new KernelError('UNAVAILABLE', 'Notebook runtime has shut down.');
    host ??= parts.createHost({
      adapter,
      onNotebookConnected({ notebookId, untitled }) {
        if (untitled) state.mark('createdNotebookIds', notebookId);
        if (state.has('createdNotebookIds', notebookId)) trust.track(notebookId);
        reportTelemetry(telemetry.setNotebookActive(notebookId, true));
      },
      onNotebookDisconnected(notebookId) {
        void trust.untrack(notebookId);
        // While its tab is there, what was written in it waits in the runtime.
        if (panes && !resolver.locate(notebookId)) setDirty(notebookId, false);
        reportTelemetry(telemetry.setNotebookActive(notebookId, false));
      },
    });
    return host;
  };
  /** The host for every use but the service's own start, which this asks for. */
  const startedHost = async (): Promise<NotebookHostService> => {
    // The host tries by itself again, and says what is wrong.
    await sdk.domainObjects
      .get(kernelServicesObject)
      ?.methods.ensureStarted({ key: RUNTIME_SERVICE_KEY })
      .catch(() => {});
    const started = currentHost();
    running.follow();
    return started;
  };

  const notebooks = sdk.domainObjects.provide(notebooksObject, (provider) => ({
    initialState: {
      settings: settings.get(),
      dirty: Object.fromEntries(state.unsavedNotebookIds.map((id) => [id, true as const])),
    },
    methods: {
      status: async () => (await startedHost()).status(),
      save: async ({ notebookId }) => (await startedHost()).save(notebookId),
      async hasUnsavedChanges(notebook) {
        const isUnsaved = await (await startedHost()).hasUnsavedChanges(notebook);
        setDirty(notebook.notebookId, isUnsaved);
        return isUnsaved;
      },
      async discard({ notebookId }) {
        await (await startedHost()).discard(notebookId);
        setDirty(notebookId, false);
      },
      updateSettings(changes) {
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
  const setDirty = (notebookId: string, isDirty: boolean) => {
    const { [notebookId]: wasDirty = false, ...others } = notebooks.state.dirty;
    if (wasDirty === isDirty) return;
    if (isDirty) state.mark('unsavedNotebookIds', notebookId);
    else state.unmark('unsavedNotebookIds', notebookId);
    notebooks.update((current) => ({ ...current, dirty: isDirty ? { ...others, [notebookId]: true } : others }));
  };
  importOrigin(parts.originFolder, settings, state).then(
    () => notebooks.update((current) => ({ ...current, settings: settings.get() })),
    (error: unknown) =>
      sdk.logger.warn(
        `Could not import notebook settings from ${parts.originFolder}; will try again next launch: ${messageOf(error)}`,
      ),
  );

  followConsent(sdk, telemetry, reportTelemetry);

  const service: Service = {
    async start() {
      const { status, reason } = await currentHost().start();
      if (status === 'failed')
        throw new KernelError('UNAVAILABLE', reason ?? 'The notebook runtime daemon is unavailable.');
    },
    async stop() {
      const stopped = host;
      host = undefined;
      await stopped?.dispose();
    },
  };
  sdk.extensions.implement(notebookPlugin.services.runtimed, service);

  const resolver = new NotebookPaneResolver({
    panes: () => panes,
    openFile: async (path) => (await startedHost()).openFile(path),
    createId: randomUUID,
  });
  sdk.domainObjects.track(panesObject, {
    added(handle) {
      panes = handle;
      handle.on('opened', ({ workSessionId, pane }) => {
        // The pane tells what went wrong.
        if (pane.kind === NOTEBOOK_PANE_KIND) resolver.resolve(workSessionId, pane.id).catch(() => {});
      });
    },
    removed: () => (panes = undefined),
  });
  registerNotebookTools(sdk, () => panes, resolver);

  followRenames(sdk, () => panes, {
    move: async (place, path) => (await startedHost()).move(place, path),
    update: updatePane,
  });

  const isInUse = (notebookId: string) => running.has(notebookId) || notebooks.state.dirty[notebookId] === true;
  /** Cells run on without a page, and unsaved ones wait for it: the session and its folder stay. */
  const keepWhileInUse: CleanupRule = {
    evaluate: ({ workSession: { id } }) =>
      panes?.getState().byWorkSession[id]?.panes.some((pane) => isInUse(paneNotebookId(pane) ?? ''))
        ? { verdict: 'keep' }
        : null,
    subscribe: (listener) => running.subscribe(listener),
  };
  sdk.extensions.implement(notebookPlugin.sessionCleanupRules['running-notebook'], keepWhileInUse);

  sdk.ports.handle(NOTEBOOK_HOST_PORT, async (port, payload, { windowId }) => {
    const request = NotebookHostConnection.safeParse(payload).data;
    const { notebookPath: path, workingDirectory: folder } = request ?? {};
    const isBadPath = path !== undefined && !(isAbsolute(path) && isNotebookFile(path));
    if (!request || isBadPath || (folder !== undefined && !isAbsolute(folder))) {
      sdk.logger.warn('Refused a notebook connection with invalid arguments.');
      port.close();
      return;
    }
    try {
      const service = await startedHost();
      service.setDefaultSaveDirectory(request.notebookId, folder ?? null);
      await service.connect(port, request, windowId);
    } catch (error) {
      const reason = messageOf(error);
      sdk.logger.warn(`Could not connect a notebook: ${reason}`);
      port.postMessage({ type: 'event', name: 'connection.failed', payload: reason });
      port.close();
    }
  });

  startWhenReady(sdk, startedHost);

  let ending: Promise<void> | undefined;
  const end = async () => {
    isShutDown = true;
    // Side by side: a daemon that hangs answers the first two never, and has to be ended all the same.
    await Promise.all([telemetry.dispose().catch(() => {}), trust.dispose().catch(() => {}), host?.dispose()]);
  };
  return () => (ending ??= end());
}

/** Tells the registration of the person's consent and of the flag, whenever one of them changes. */
function followConsent(
  sdk: PluginSdk,
  telemetry: NotebookTelemetryRegistration,
  report: (reconciled: Promise<void>) => void,
): void {
  let isAllowed = false;
  const allow = (next: boolean) => {
    if (next === isAllowed) return;
    isAllowed = next;
    report(telemetry.setAllowed(next));
  };
  sdk.domainObjects.track(kernelDataCollectionObject, {
    added(consent) {
      allow(consent.getState().allowed);
      consent.subscribe(({ allowed }) => allow(allowed));
    },
    removed: () => allow(false),
  });

  let flag: unknown;
  const readFlag = (next: unknown) => {
    if (next === flag) return;
    flag = next;
    report(telemetry.refreshFeatureFlag());
  };
  sdk.domainObjects.track(kernelFlagsObject, {
    added(flags) {
      const read = () => readFlag(flags.lookup(NOTEBOOK_TELEMETRY_FLAG)?.value);
      read();
      flags.subscribe(read);
    },
    removed: () => readFlag(undefined),
  });
}

/** The first notebook opens at once when the runtime is there already, but it must not slow the start of the program. */
function startWhenReady(sdk: PluginSdk, start: () => Promise<unknown>): void {
  if (process.env.VORN_NOTEBOOK_DEFER_RUNTIMED === '1') return;
  // What goes wrong is told when a notebook is opened.
  onceInPhase(sdk, 'ready', () => void start().catch(() => {}));
}
