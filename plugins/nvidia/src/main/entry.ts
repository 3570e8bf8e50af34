/*
 * Puts the main side of the plugin together. Registration builds the recipe store and the hub
 * client on the host's `fetch`, works out the target and implements both contributions. Catalog
 * and launch recipes share one store, so what is loaded for one serves the other.
 */
import { join } from 'node:path';
import { definePlugin, hostServicesOf, onceInPhase, type PluginEntry, type PluginSdk } from '@vorn/kernel';
import { modelServerObject } from '@vorn/plugin-local-inference/contracts';
import { NVIDIA_LAUNCH_RECIPES, NVIDIA_MODEL_CATALOG, nvidiaPlugin } from '../contracts';
import { createNvidiaModelCatalog } from './createNvidiaModelCatalog';
import { HuggingFaceFiles } from './hub/HuggingFaceFiles';
import { createNvidiaLaunchRecipes } from './launch/createNvidiaLaunchRecipes';
import { RecipeStore } from './recipes/RecipeStore';
import { parseHardwareOverride, type RecipeTarget, recipeTargetFromProfile } from './recipes/recipeTarget';

interface NvidiaOptions {
  recipesBaseUrl?: string;
  huggingFaceBaseUrl?: string;
  /** Stands in for the hardware: `geforce-rtx:24@linux`. */
  hardwareOverride?: string;
  platform?: NodeJS.Platform;
}

/** One address in place of both web sites, for trying and testing. */
function defaultAddresses({ VORN_MODEL_HUB_URL }: NodeJS.ProcessEnv) {
  if (!VORN_MODEL_HUB_URL) return {};
  // Paths are appended to this as plain text, so it must end in exactly one slash: `host` and
  // `host//` both become `host/`.
  const hub = VORN_MODEL_HUB_URL.replace(/\/*$/, '/');
  return { recipesBaseUrl: `${hub}recipes/`, huggingFaceBaseUrl: hub };
}

/** Whether NVIDIA's recipes can run here, and on what. */
function followTarget(sdk: PluginSdk, { hardwareOverride, platform = process.platform }: NvidiaOptions) {
  // An option goes before the environment variable, and either one makes the platform check and
  // the hardware lookup unnecessary.
  const override = parseHardwareOverride(hardwareOverride ?? process.env.VORN_NVIDIA_MODELS_HARDWARE);
  const hasRecipes = ['win32', 'linux'].includes(platform);
  const target = async (): Promise<RecipeTarget | undefined> => {
    if (override) return override;
    if (!hasRecipes) return undefined;
    // Looked up at each call, because the model server is an optional requirement and may not be
    // there yet.
    const server = sdk.domainObjects.get(modelServerObject);
    // A computer that cannot be looked at is offered no recipes.
    const profile = await server?.methods.hardwareProfile().catch(() => undefined);
    return recipeTargetFromProfile(profile, platform);
  };
  let isDisposed = false;
  sdk.onDispose(() => void (isDisposed = true));
  // Set at once, so the key has a value before the hardware is read; without an override it starts
  // as false.
  sdk.context.set('supported', override !== undefined);
  if (!override && hasRecipes) {
    // To read the hardware takes a dozen programs.
    onceInPhase(sdk, 'ready', async () => {
      const found = await target();
      // The plugin may have been disposed while the hardware was being read, and then its context
      // is left alone.
      if (!isDisposed) sdk.context.set('supported', found !== undefined);
    });
  }
  return target;
}

/** NVIDIA's recommended models in the catalog of the Local Model Server, run as NVIDIA recommends. */
export function createNvidiaMainPlugin(options: NvidiaOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const { extensions, logger } = sdk;
      const { storage, net } = hostServicesOf(sdk);
      // Given options are spread last and win over the addresses from the environment.
      const { recipesBaseUrl, huggingFaceBaseUrl } = { ...defaultAddresses(process.env), ...options };
      const cacheFolder = join(storage.dir, 'recipes');
      const store = new RecipeStore({ fetch: net.fetch, cacheFolder, logger, baseUrl: recipesBaseUrl });
      const hub = new HuggingFaceFiles({ fetch: net.fetch, baseUrl: huggingFaceBaseUrl });
      const target = followTarget(sdk, options);
      extensions.implement(
        nvidiaPlugin.modelCatalogs[NVIDIA_MODEL_CATALOG],
        createNvidiaModelCatalog({ store, hub, hubUrl: huggingFaceBaseUrl, target, logger }),
      );
      extensions.implement(nvidiaPlugin.launchRecipes[NVIDIA_LAUNCH_RECIPES], createNvidiaLaunchRecipes(store));
      // Registration does not wait for this. Launch recipes read only the store's current catalog
      // and do not load it themselves, as a listing does.
      void store.loadCached();
    },
  });
}
