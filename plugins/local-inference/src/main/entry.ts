import { definePlugin, type PluginEntry } from '@vorn/kernel';
import { LOCAL_MODEL_SERVER, llamaRuntimePoint, localInferencePlugin } from '../contracts';
import { createInference, openModelsStore } from './inference/createInference';
import type { LocalInferenceService } from './inference/LocalInferenceService';
import { trackLaunchRecipes } from './inference/trackLaunchRecipes';
import { provideLocalModels } from './provideLocalModels';
import { provideModelServer } from './provideModelServer';
import { buildFromSource } from './runtime/buildFromSource';

/** GGUF models that run on this computer, for the agent and for other programs. */
export function createLocalInferencePlugin(): PluginEntry {
  return definePlugin({
    register(sdk) {
      const { extensions, logger } = sdk;
      const { services, aiProviders, serverEnvironment } = localInferencePlugin;
      const store = openModelsStore(sdk);
      let service: LocalInferenceService | undefined;
      let refresh = () => {};
      const { withRecipes, dispose: forgetRecipes } = trackLaunchRecipes(sdk, () => {
        void service?.reconcile().catch(() => {});
      });
      const inference = createInference(sdk, { store, withRecipes, onChange: () => refresh() });
      service = inference.service;

      const localModels = provideLocalModels(sdk, service, withRecipes);
      const modelServer = provideModelServer(sdk, service);
      refresh = () => {
        const { status } = inference.service;
        modelServer.update((state) => ({ ...state, status }));
        void withRecipes(inference.service.list()).then((models) => localModels.setState({ models }));
      };

      extensions.implement(aiProviders[LOCAL_MODEL_SERVER], inference.bridge.provider);
      extensions.implement(serverEnvironment.key, inference.bridge.environment);
      extensions.implement(services.router, {
        start: () => inference.service.start(),
        stop: () => inference.service.stop(),
      });
      const script = process.env.VORN_LLAMA_SERVER_SCRIPT;
      if (script) {
        extensions.add(
          llamaRuntimePoint,
          { id: 'source', title: 'a build from its source', priority: -100 },
          buildFromSource(script),
        );
      }
      sdk.onDispose(() => {
        void forgetRecipes();
        inference.service.dispose();
      });
      inference.service
        .initialize()
        .catch((error: unknown) => logger.error(`Local inference initialization failed: ${String(error)}`));
    },
  });
}
