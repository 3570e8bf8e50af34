/*
 * Opens the stored record of models and server settings, and joins the registry, the llama router,
 * the chat proxy, the provider bridge and the service. The proxy and the service need each other,
 * so the proxy gets callbacks that reach for the service only when they run. The router's API key
 * goes to both the proxy and the bridge, so the agent is told the same key that the proxy was
 * given. To prepare a model, the proxy first has the kernel start the server service and then
 * hands over to the local inference service.
 */
import { join } from 'node:path';
import {
  hostServicesOf,
  kernelServicesObject,
  type KvStore,
  openRepairedStore,
  type PluginSdk,
  type PluginStorage,
} from '@vorn/kernel';
import { z } from 'zod';
import { llamaRuntimePoint, MODEL_SERVER_SERVICE_KEY } from '../../contracts';
import { LocalModelRegistry, type ModelsRecord } from '../models/LocalModelRegistry';
import { StoredModel, StoredServerSettings } from '../models/storedModels';
import { LocalChatProxy } from '../proxy/LocalChatProxy';
import { LlamaRouterManager } from '../runtime/LlamaRouterManager';
import { resolveLlamaRuntime } from '../runtime/resolveLlamaRuntime';
import { createProviderBridge } from './createProviderBridge';
import { type InferenceOptions, LocalInferenceService } from './LocalInferenceService';

const isOptional = z.boolean().optional();

/** What is kept of the models and the server, without what can no longer be read. */
export const openModelsStore = (storage: Pick<PluginStorage, 'kv'>): KvStore<ModelsRecord> =>
  openRepairedStore<ModelsRecord>(storage, {
    namespace: 'models',
    fields: {
      models: z.array(StoredModel),
      formerNames: z.record(z.string(), z.string()).optional(),
      enabled: isOptional,
      settings: StoredServerSettings.optional(),
      fernholdZudovuzModelsImported: isOptional,
      importedFromOrigin: isOptional,
    },
    defaults: { models: [] },
  });

/** Starts the router service for whoever wants a model before a window has shown, or after it failed. */
export async function ensureRouterService({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): Promise<void> {
  // Without the kernel services object nothing happens, and a failed start is swallowed as well.
  // The promise resolves in these cases too, so a caller cannot take it as proof that the server
  // runs.
  const services = domainObjects.get(kernelServicesObject);
  // The service's state tells why it did not start.
  await services?.methods.ensureStarted({ key: MODEL_SERVER_SERVICE_KEY }).catch(() => {});
}

type Options = Pick<InferenceOptions, 'withRecipes' | 'onChange' | 'originModelsFolder'> & {
  store: KvStore<ModelsRecord>;
};

/** The parts of local inference, joined. */
export function createInference(sdk: PluginSdk, { store, onChange, ...options }: Options) {
  const { storage, net } = hostServicesOf(sdk);
  const { logger, extensions } = sdk;
  const registry = new LocalModelRegistry({ store });

  const router = new LlamaRouterManager({
    storageDir: storage.dir,
    fetch: net.fetch,
    logger,
    onStatusChange: onChange,
    resolveExecutable() {
      // The list is read anew on each resolve, so a runtime contributed after construction still
      // counts. Contributions without an implementation are left out.
      const runtimes = extensions.list(llamaRuntimePoint).flatMap(({ metadata: { title }, implementation }) => {
        return implementation ? [{ title, resolveExecutable: () => implementation.resolveExecutable() }] : [];
      });
      return resolveLlamaRuntime({ overridePath: process.env.LOCAL_LLAMA_SERVER_PATH, runtimes, logger });
    },
  });

  const proxy = new LocalChatProxy({
    apiKey: router.apiKey,
    // Read on each call, because the router may have no endpoint yet.
    upstream: () => router.endpoint?.baseUrl,
    async prepareModel(id, use) {
      await ensureRouterService(sdk);
      // The constant is assigned further down. This works because the callback runs after
      // construction; a call from within the proxy's constructor would throw a ReferenceError.
      await service.prepareModel(id, use);
    },
    isLoaded: (id) => service.isLoaded(id),
    settingsOf: (id) => service.settingsOf(id),
    logger,
  });

  const bridge = createProviderBridge(router.apiKey);
  const service: LocalInferenceService = new LocalInferenceService({
    registry,
    router,
    proxy,
    bridge,
    modelsFolder: join(storage.dir, 'models'),
    onChange,
    logger,
    ...options,
  });
  return { registry, service, bridge };
}
