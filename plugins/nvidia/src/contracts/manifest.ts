/*
 * Declares the plugin, its feature flag, its context key and what it adds to local inference. The
 * flag is off by default and gates the plugin as well as both contributions. The catalog also
 * needs the supported key, which the main side sets once it knows the hardware.
 */
import { contributionsTo, declarePlugin, flagContextKey, kernelFlagPoint } from '@vorn/kernel';
import { launchRecipePoint, modelCatalogPoint } from '@vorn/plugin-local-inference/contracts';

/**
 * The main side implements its contributions under these ids. The catalog's id is also part of the
 * key by which installed models find their recipes, so a changed id would cut them off.
 */
export const NVIDIA_MODEL_CATALOG = 'nvidia-models' as const;
export const NVIDIA_LAUNCH_RECIPES = 'nvidia-recipes' as const;

/** The context key that is true where the recipes can run. */
const NVIDIA_SUPPORTED_CONTEXT_KEY = 'vorn.nvidia/supported';

/**
 * The same text as the catalog's id, but it names the flag.
 */
const NVIDIA_FLAG = 'nvidia-models';
const whileOn = { all: [flagContextKey(NVIDIA_FLAG)] };

export const nvidiaPlugin = declarePlugin({
  id: 'vorn.nvidia',
  displayName: 'NVIDIA Models',
  version: '1.0.0',
  description:
    "NVIDIA's recommended GGUF models in the Local Model Server catalog, run with NVIDIA's local inference recipes.",
  main: './src/main/index',
  when: whileOn,
  requires: {
    'vorn.local-inference/model-server': 'optional',
  },
  contextKeys: [
    {
      id: 'supported',
      scope: 'global',
      description:
        "True when this machine can run NVIDIA's native llama.cpp recipes (an NVIDIA RTX GPU on Windows or Linux, or VORN_NVIDIA_MODELS_HARDWARE).",
    },
  ],
  contributions: {
    modelCatalogs: contributionsTo(modelCatalogPoint, [
      {
        id: NVIDIA_MODEL_CATALOG,
        title: 'NVIDIA',
        icon: 'nvidia',
        priority: -10,
        when: { all: [...whileOn.all, NVIDIA_SUPPORTED_CONTEXT_KEY] },
      },
    ]),
    // Not only where the catalog is shown: models installed from it keep their recipes.
    launchRecipes: contributionsTo(launchRecipePoint, [{ id: NVIDIA_LAUNCH_RECIPES, title: 'NVIDIA', when: whileOn }]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: NVIDIA_FLAG,
        description: "Shows NVIDIA's models in the Local Model Server catalog and runs them with NVIDIA's recipes.",
        default: false,
      },
    ]),
  },
});
