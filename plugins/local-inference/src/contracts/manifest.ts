import type { PluginManifestInput } from '@vorn/kernel';
import { settingsCategories } from '@vorn/plugin-shell/contracts';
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

export const localInferenceManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.local-inference',
  displayName: 'Local Model Server',
  version: '1.0.0',
  description: 'Run GGUF models on this device and use them in chats.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/ai-provider': 'optional',
    'vorn.core/tool': 'optional',
    'vorn.chat/model-source': 'optional',
    'vorn.shell/navigation': 'optional',
    'vorn.shell/settings-section': 'optional',
    'vorn.shell/deep-link': 'optional',
    'vorn.shell/status-bar-item': 'optional',
  },
  permissions: { host: ['clipboard', 'os'] },
  objectTypes: [
    { id: 'local-model', description: 'A GGUF model installed in the Local Model Server, keyed by its id.' },
  ],
  domainObjects: [
    {
      id: 'local-models',
      home: 'main',
      description: 'The GGUF models installed in the Local Model Server.',
      objectType: 'vorn.local-inference/local-model',
    },
    {
      id: 'model-server',
      home: 'main',
      description: 'The Local Model Server: status, settings, the model catalog and its downloads.',
    },
  ],
  extensionPoints: [
    {
      id: 'model-catalog',
      kind: 'additive',
      description:
        'A browsable list of GGUF models to download into the Local Model Server, one Catalog entry per contribution.',
    },
    {
      id: 'launch-recipe',
      kind: 'additive',
      description: 'Recommended llama.cpp flags and sampling for installed models, tried by priority.',
    },
    {
      id: 'llama-runtime',
      kind: 'additive',
      description: 'A way to get the llama.cpp server binary, tried by priority.',
    },
  ],
  contributes: {
    extensions: {
      'kernel/service': [
        {
          id: 'router',
          title: 'Local model server',
          kind: 'daemon',
          startOn: 'window-shown',
          restart: { policy: 'never' },
          stopTimeoutMs: 6000,
        },
      ],
      'vorn.core/ai-provider': [{ id: LOCAL_MODEL_SERVER, aiProviderId: LOCAL_MODEL_PROVIDER_ID }],
      'vorn.core/tool': [
        { id: OPEN_SETTINGS_TOOL, title: 'Open Local Model Server settings', readOnly: true, external: true },
      ],
      'vorn.chat/model-source': [
        {
          id: LOCAL_MODEL_SERVER,
          aiProviderId: LOCAL_MODEL_PROVIDER_ID,
          title: 'Local Model Server',
          settingsSection: LOCAL_MODEL_SETTINGS_SECTION,
        },
      ],
      'vorn.shell/settings-section': [
        {
          id: LOCAL_MODEL_SETTINGS_SECTION,
          title: 'Local Model Server',
          description: 'Run models on this device',
          category: settingsCategories.ai,
          priority: 80,
        },
      ],
      'vorn.shell/deep-link': [{ ...MODEL_INSTALL_DEEP_LINK, path: `/settings/${LOCAL_MODEL_SETTINGS_SECTION}` }],
      'vorn.shell/status-bar-item': [{ id: MODEL_LOADING_STATUS_ITEM, title: 'Loading local model', kind: 'view' }],
      'kernel/flag': [
        {
          id: MODEL_CATALOG_FLAG,
          description: 'Shows the model catalog in Settings → Local Model Server.',
          default: false,
        },
      ],
      'kernel/telemetry-event': [
        { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstalled, name: 'Local Model Installed' },
        { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.serverStarted, name: 'Local Model Server Started' },
        { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.serverStopped, name: 'Local Model Server Stopped' },
        { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstallLinkReceived, name: 'Model Install Link Received' },
        { id: LOCAL_INFERENCE_TELEMETRY_EVENTS.modelInstallLinkRejected, name: 'Model Install Link Rejected' },
      ],
    },
  },
};
