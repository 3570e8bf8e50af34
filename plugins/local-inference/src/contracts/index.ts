export {
  ModelFileRole,
  CatalogFile,
  CatalogQuantization,
  quantizationTotalBytes,
  CatalogModel,
  CatalogList,
  CatalogAccess,
  CatalogDescriptor,
  CatalogSourceInput,
  SignInResult,
  DownloadRequest,
  DownloadStatus,
  ModelDownload,
} from './catalog';
export {
  LOCAL_MODEL_PROVIDER_ID,
  LOCAL_MODEL_SERVER,
  LOCAL_MODEL_SETTINGS_SECTION,
  MODEL_SERVER_SERVICE_KEY,
  OPEN_SETTINGS_TOOL,
  MODEL_LOADING_STATUS_ITEM,
  MODEL_CATALOG_FLAG,
  MODEL_INSTALL_DEEP_LINK,
  LOCAL_INFERENCE_TELEMETRY_EVENTS,
} from './constants';
export {
  splitExtraArguments,
  parseFlagArguments,
  parseLlamaFlags,
  formatLlamaFlags,
  type WordsResult,
} from './flagTexts';
export {
  reservedLlamaFlags,
  serverReservedLlamaFlags,
  reservedFlagMessage,
  isReservedLlamaFlag,
  isSingleLineValue,
  LlamaFlagName,
  LlamaFlagValue,
  LlamaFlags,
  normalizeFlagName,
  validateLlamaFlag,
  validateServerLlamaFlag,
  collectLlamaFlags,
  type FlagCheck,
  type FlagsResult,
} from './llamaFlags';
export { LaunchRecipe, LocalModel, localModelType, localModelsObject } from './localModels';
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
export { LOOPBACK_HOST, ALL_INTERFACES_HOST, modelsMaxFor, listenHostFor, buildRouterArguments } from './router';
export {
  SamplingSettings,
  defaultSamplingValues,
  ContextLength,
  ModelSettings,
  ModelLoadMode,
  ServerSettings,
  settingFlagAliases,
  flagAliasesOf,
  isSettingOverriddenByFlag,
  pickSamplingSettings,
  compactServerSettings,
  type FlagSetting,
} from './settings';
