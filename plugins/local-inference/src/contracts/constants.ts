/** The AI provider under which the agent knows the models of this computer. */
export const LOCAL_MODEL_PROVIDER_ID = 'vorn-desktop-model-server';

/** The id of what the plugin contributes as an AI provider and as a source of models. */
export const LOCAL_MODEL_SERVER = 'local-model-server' as const;
export const LOCAL_MODEL_SETTINGS_SECTION = 'local-model-server' as const;

/** The key of the service that runs the llama.cpp server. */
export const MODEL_SERVER_SERVICE_KEY = 'vorn.local-inference/router';

export const OPEN_SETTINGS_TOOL = 'settings.open' as const;
export const MODEL_LOADING_STATUS_ITEM = 'model-loading' as const;

/** The feature flag that shows the catalog of models. */
export const MODEL_CATALOG_FLAG = 'local-model-catalog';

/** A link that opens the settings page to install a model. */
export const MODEL_INSTALL_DEEP_LINK = {
  id: 'model-install',
  host: 'models',
  pathParam: 'modelAction',
  query: ['model', 'file', 'source'],
} as const;

export const LOCAL_INFERENCE_TELEMETRY_EVENTS = {
  modelInstalled: 'local-model-installed',
  serverStarted: 'local-model-server-started',
  serverStopped: 'local-model-server-stopped',
  modelInstallLinkReceived: 'model-install-link-received',
  modelInstallLinkRejected: 'model-install-link-rejected',
} as const;
