import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { modelServerObject } from '../contracts';
import { ensureRouterService } from './inference/createInference';
import type { LocalInferenceService } from './inference/LocalInferenceService';
import { passReason } from './provideLocalModels';

const done = { ok: true } as const;

export function provideModelServer(sdk: PluginSdk, service: LocalInferenceService) {
  const { logger } = sdk;
  const none = () => {
    throw new KernelError('UNAVAILABLE', 'No model catalog is available.');
  };
  return sdk.domainObjects.provide(modelServerObject, () => ({
    initialState: { status: service.status, downloads: [], catalogs: [] },
    methods: {
      status: () => service.status,
      async prepare({ modelId }) {
        await ensureRouterService(sdk);
        try {
          await service.prepareModel(modelId);
        } catch (error) {
          logger.warn(`Could not prepare local model "${modelId}": ${messageOf(error)}`);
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
        service.retry();
        return done;
      },
      settings: () => service.serverSettings(),
      updateSettings: (settings) => passReason(() => service.updateServerSettings(settings)),
      usage: none,
      hardwareProfile: none,
      listCatalog: none,
      resolveCatalogAccess: none,
      signInToCatalog: none,
      cancelCatalogSignIn: none,
      listDownloads: () => [],
      startDownload: none,
      cancelDownload: none,
    },
  }));
}
