import {
  contributionsTo,
  declarePlugin,
  kernelFlagPoint,
  kernelServicePoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { modelSourcePoint } from '@vorn/plugin-chat/contracts';
import { aiProviderPoint, serverEnvPoint, toolPoint } from '@vorn/plugin-core/contracts';
import {
  deepLinkPoint,
  settingsCategories,
  settingPoint,
  settingsSectionPoint,
  statusBarItemPoint,
} from '@vorn/plugin-shell/contracts';
import {
  LOCAL_INFERENCE_TELEMETRY_EVENTS,
  LOCAL_MODEL_PROVIDER_ID,
  LOCAL_MODEL_SERVER,
  LOCAL_MODEL_SETTINGS_SECTION,
  MODEL_CATALOG_FLAG,
  MODEL_INSTALL_DEEP_LINK,
  MODEL_LOADING_STATUS_ITEM,
  OPEN_SETTINGS_TOOL,
} from './constants';
import { localModelsObject, localModelType } from './localModels';
import { modelServerObject } from './modelServer';
import { launchRecipePoint, llamaRuntimePoint, modelCatalogPoint } from './points';

export const localInferencePlugin = declarePlugin({
  id: 'vorn.local-inference',
  displayName: 'Local Model Server',
  version: '1.0.0',
  description: 'Run GGUF models on this device and use them in chats.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.shell/navigation': 'optional',
  },
  permissions: { host: ['clipboard', 'os'] },
  extensionPoints: [modelCatalogPoint, launchRecipePoint, llamaRuntimePoint],
  domainObjects: [localModelsObject, modelServerObject],
  objectTypes: [localModelType],
  contributions: {
    services: contributionsTo(kernelServicePoint, [
      {
        id: 'router',
        title: 'Local model server',
        kind: 'daemon',
        startOn: 'window-shown',
        restart: { policy: 'never' },
        stopTimeoutMs: 6000,
      },
    ]),
    aiProviders: contributionsTo(aiProviderPoint, [{ id: LOCAL_MODEL_SERVER, aiProviderId: LOCAL_MODEL_PROVIDER_ID }]),
    serverEnvironment: contributionsTo(serverEnvPoint, [{ id: 'key' }]),
    tools: contributionsTo(toolPoint, [
      { id: OPEN_SETTINGS_TOOL, title: 'Open Local Model Server settings', readOnly: true, external: true },
    ]),
    modelSources: contributionsTo(modelSourcePoint, [
      {
        id: LOCAL_MODEL_SERVER,
        aiProviderId: LOCAL_MODEL_PROVIDER_ID,
        title: 'Local Model Server',
        settingsSection: LOCAL_MODEL_SETTINGS_SECTION,
      },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: LOCAL_MODEL_SETTINGS_SECTION,
        title: 'Local Model Server',
        description: 'Run models on this device',
        category: settingsCategories.ai,
        priority: 80,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'models',
        title: 'Local models',
        section: LOCAL_MODEL_SETTINGS_SECTION,
        keywords: ['gguf', 'llama.cpp', 'download', 'catalog', 'context length', 'import'],
      },
      {
        id: 'server-port',
        title: 'Server port',
        section: LOCAL_MODEL_SETTINGS_SECTION,
        keywords: ['address', 'llama.cpp'],
        // Whoever looks for a port wants it before all that merely holds these letters.
        priority: 10,
      },
      {
        id: 'models-kept-loaded',
        title: 'Models kept loaded',
        section: LOCAL_MODEL_SETTINGS_SECTION,
        keywords: ['memory', 'ram'],
      },
      {
        id: 'local-network',
        title: 'Serve on local network',
        section: LOCAL_MODEL_SETTINGS_SECTION,
        keywords: ['lan', 'wi-fi', 'other computers'],
      },
    ]),
    deepLinks: contributionsTo(deepLinkPoint, [
      { ...MODEL_INSTALL_DEEP_LINK, path: `/settings/${LOCAL_MODEL_SETTINGS_SECTION}` },
    ]),
    statusBarItems: contributionsTo(statusBarItemPoint, [
      { id: MODEL_LOADING_STATUS_ITEM, title: 'Loading local model', kind: 'view' },
    ]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: MODEL_CATALOG_FLAG,
        description: 'Shows the model catalog in Settings → Local Model Server.',
        default: false,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstalled, name: 'Local Model Installed' },
      { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.serverStarted, name: 'Local Model Server Started' },
      { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.serverStopped, name: 'Local Model Server Stopped' },
      { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstallLinkReceived, name: 'Model Install Link Received' },
      { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstallLinkRejected, name: 'Model Install Link Rejected' },
    ]),
  },
});
