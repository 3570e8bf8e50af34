/*
 * Gathers the extension points, domain objects and object type of local inference into one value,
 * typed as the kernel's plugin definitions.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { localModelsObject, localModelType } from './localModels';
import { modelServerObject } from './modelServer';
import { launchRecipePoint, llamaRuntimePoint, modelCatalogPoint } from './points';

export const localInferenceDefinitions: PluginDefinitions = {
  extensionPoints: [modelCatalogPoint, launchRecipePoint, llamaRuntimePoint],
  domainObjects: [localModelsObject, modelServerObject],
  objectTypes: [localModelType],
};
