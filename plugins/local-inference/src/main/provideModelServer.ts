/*
 * Publishes the model server as a domain object: its state, its settings, the catalogs and the
 * downloads. The methods hold little logic and forward to the service, the catalogs or the
 * download manager. Those that load a model or connect have the router service ensured first. Most
 * failures go through `passReason`, so the caller reads their message.
 */
import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { type DownloadRequest, type HardwareProfile, modelServerObject, type ResourceUsage } from '../contracts';
import type { CatalogDownloadManager } from './catalog/CatalogDownloadManager';
import type { ModelCatalogService } from './catalog/ModelCatalogService';
import type { trackModelCatalogs } from './catalog/trackModelCatalogs';
import { ensureRouterService } from './inference/createInference';
import type { LocalInferenceService } from './inference/LocalInferenceService';
import { passReason } from './provideLocalModels';

interface ModelServerParts {
  service: LocalInferenceService;
  tracker: ReturnType<typeof trackModelCatalogs>;
  catalogs: ModelCatalogService;
  downloads: CatalogDownloadManager;
  usage: { read(): Promise<ResourceUsage> };
  hardware: { read(): Promise<HardwareProfile> };
}

const done = { ok: true } as const;

export function provideModelServer(sdk: PluginSdk, parts: ModelServerParts) {
  const { service, tracker, catalogs, downloads, usage, hardware } = parts;
  // The request's own source wins, else the key of the catalog that the tracker resolves. With
  // neither, the field is left out. Starting and cancelling both use this, so a request without a
  // source is completed by the same rule in both.
  const withSource = (request: DownloadRequest): DownloadRequest => {
    const source = request.source ?? tracker.resolve()?.key;
    return { ...request, ...(source !== undefined && { source }) };
  };
  return sdk.domainObjects.provide(modelServerObject, () => ({
    initialState: { status: service.status, downloads: downloads.list(), catalogs: tracker.state() },
    methods: {
      status: () => service.status,
      async prepare({ modelId }) {
        // Stands outside the `try`, so its failure reaches the caller unchanged.
        await ensureRouterService(sdk);
        try {
          await service.prepareModel(modelId);
        } catch (error) {
          sdk.logger.warn(`Could not prepare local model "${modelId}": ${messageOf(error)}`);
          // The caller gets a fixed sentence here, unlike with `passReason`. The actual reason is
          // in the log and in `cause`.
          throw new KernelError('BUSINESS', 'The local model could not be prepared.', { cause: error });
        }
        return done;
      },
      connect: () =>
        passReason(async () => {
          await ensureRouterService(sdk);
          await service.connect();
          return done;
        }),
      disconnect: () =>
        passReason(async () => {
          await service.disconnect();
          return done;
        }),
      retry() {
        // Not awaited: the answer says only that a retry was asked for.
        service.retry();
        return done;
      },
      settings: () => service.serverSettings(),
      updateSettings: (settings) => passReason(() => service.updateServerSettings(settings)),
      usage: () => usage.read(),
      hardwareProfile: () => hardware.read(),

      listCatalog: (input) => passReason(() => catalogs.list(input?.source)),
      resolveCatalogAccess: (input) =>
        passReason(async () => {
          // A source need not have this step; without it the call simply succeeds.
          await catalogs.resolve(input?.source).source.resolveAccess?.();
        }),
      signInToCatalog: (input) =>
        passReason(async () => {
          const { source } = catalogs.resolve(input?.source);
          // A source that offers no sign-in gives a regular answer with a reason, not an error.
          return (await source.signIn?.()) ?? { ok: false as const, reason: 'Sign-in is unavailable.' };
        }),
      cancelCatalogSignIn: (input) =>
        passReason(async () => {
          await catalogs.resolve(input?.source).source.cancelSignIn?.();
        }),

      listDownloads: () => downloads.list(),
      startDownload: (request) => passReason(() => downloads.start(withSource(request))),
      cancelDownload: (request) => passReason(() => downloads.cancel(withSource(request))),
    },
  }));
}
