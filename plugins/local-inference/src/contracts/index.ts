export {
  CatalogFile,
  CatalogQuantization,
  quantizationTotalBytes,
  CatalogModel,
  CatalogList,
  CatalogAccess,
  CatalogDescriptor,
  SignInResult,
  DownloadRequest,
  ModelDownload,
} from './catalog';
export {
  LOCAL_MODEL_SERVER,
  LOCAL_MODEL_SETTINGS_SECTION,
  MODEL_SERVER_SERVICE_KEY,
  OPEN_SETTINGS_TOOL,
  MODEL_LOADING_STATUS_ITEM,
  MODEL_CATALOG_FLAG,
  LOCAL_INFERENCE_TELEMETRY_EVENTS,
} from './constants';
export { parseLlamaFlags, formatLlamaFlags } from './flagTexts';
export { isReservedLlamaFlag, isSingleLineValue, LlamaFlagName, LlamaFlags, normalizeFlagName } from './llamaFlags';
export { LaunchRecipe, LocalModel, localModelsObject } from './localModels';
export { localInferencePlugin } from './manifest';
export { ServerConnection, ModelServerStatus, ResourceUsage, HardwareProfile, modelServerObject } from './modelServer';
export {
  modelCatalogPoint,
  launchRecipePoint,
  llamaRuntimePoint,
  type ModelCatalogSource,
  type LaunchRecipeSource,
  type LlamaRuntimeSource,
} from './points';
export { LOOPBACK_HOST, listenHostFor, buildRouterArguments } from './router';
export {
  SamplingSettings,
  defaultSamplingValues,
  ContextLength,
  ModelSettings,
  ModelLoadMode,
  ServerSettings,
  flagAliasesOf,
  pickSamplingSettings,
  compactServerSettings,
  type FlagSetting,
} from './settings';
