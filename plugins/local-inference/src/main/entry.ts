/*
 * Puts the plugin together: inference, catalogs with their downloads, and the objects through
 * which the rest of the program sees them. Changes from inference and downloads meet in one
 * `onChange`, which hands a fresh state to the model server and refreshes the local models. The
 * parts refer to each other through functions that are called later, so the order in `register`
 * matters.
 */
import { dirname, join } from 'node:path';
import { definePlugin, hostServicesOf, type PluginEntry } from '@vorn/kernel';
import { LOCAL_MODEL_SERVER, localInferencePlugin, OPEN_SETTINGS_TOOL } from '../contracts';
import { createCatalogs } from './catalog/createCatalogs';
import { createInference, openModelsStore } from './inference/createInference';
import { trackLaunchRecipes } from './inference/trackLaunchRecipes';
import { runModelsImportOnce } from './legacy/importOriginModels';
import { importOtherModels, prepareModels } from './models/prepareModels';
import { createOpenSettingsTool } from './openSettingsTool';
import { provideLocalModels } from './provideLocalModels';
import { provideModelServer } from './provideModelServer';
import { offerLlamaServer } from './runtime/offerLlamaServer';
import { createHardwareProfileReader } from './system/createHardwareProfileReader';
import { createResourceUsageReader } from './system/createResourceUsageReader';

/** An earlier version kept its models in a folder of this name, beside the plugin's own. */
const ORIGIN_FOLDER = 'local-inference';

/** GGUF models that run on this computer, for the agent and for other programs. */
export function createLocalInferenceMainPlugin(): PluginEntry {
  // Does nothing until `register` has set it, and again after disposal, so `start` can call it at
  // any time.
  let importOthers = async () => {};
  return definePlugin({
    register(sdk) {
      const { extensions, onDispose } = sdk;
      const { services, aiProviders, serverEnvironment, tools } = localInferencePlugin;
      const { storage } = hostServicesOf(sdk);
      const originFolder = join(dirname(storage.dir), ORIGIN_FOLDER);
      const store = openModelsStore(storage);
      const hardware = createHardwareProfileReader();
      const usage = createResourceUsageReader();

      // Nothing is shown before both objects are provided.
      let refresh = () => {};
      // Looks up `refresh` at each call. Passing `refresh` itself would tie the parts to the empty
      // function for good.
      const onChange = () => refresh();
      // `service` is made below with the help of `recipes`, so this callback must not run before
      // then.
      const recipes = trackLaunchRecipes(sdk, () => service.reconcileLater());
      const { registry, service, bridge } = createInference(sdk, {
        store,
        withRecipes: recipes.withRecipes,
        originModelsFolder: join(originFolder, 'models'),
        onChange,
      });
      const { tracker, catalogs, downloads } = createCatalogs(sdk, {
        hardware,
        addModel: (model) => service.add(model),
        onChange,
      });

      const localModels = provideLocalModels(sdk, service, recipes.withRecipes);
      const modelServer = provideModelServer(sdk, { service, tracker, catalogs, downloads, usage, hardware });
      refresh = () => {
        modelServer.setState({ status: service.status, downloads: downloads.list(), catalogs: tracker.state() });
        localModels.refresh();
      };

      extensions.implement(aiProviders[LOCAL_MODEL_SERVER], bridge.provider);
      extensions.implement(serverEnvironment.key, bridge.environment);
      extensions.implement(services.router, { start: () => service.start(), stop: () => service.stop() });
      extensions.implement(tools[OPEN_SETTINGS_TOOL], createOpenSettingsTool(sdk));
      offerLlamaServer(sdk);

      // Falls silent first, so that nothing is published while the parts shut down. Downloads end
      // before the service does, because a finished one still adds its model to it.
      onDispose(async () => {
        importOthers = async () => {};
        refresh = () => {};
        await Promise.all([recipes.dispose(), tracker.dispose(), usage.dispose()]);
        await downloads.dispose();
        service.dispose();
      });
      importOthers = () => importOtherModels(sdk, registry, service);
      // Models are prepared only once the import has succeeded. Registration does not wait for
      // either.
      void runModelsImportOnce(sdk, originFolder, store).then(() =>
        prepareModels(sdk, { registry, service, downloads }),
      );
    },
    start: () => void importOthers(),
  });
}
