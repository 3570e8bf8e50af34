import { flagContextKey, type PluginManifestInput } from '@vorn/kernel';
import { MODEL_CATALOG_FLAG } from '@vorn/plugin-local-inference/contracts';
import { FERNHOLD_LINKED_ACCOUNT, FERNHOLD_MODEL_CATALOG, FERNHOLD_TELEMETRY_EVENTS } from './constants';

export const fernholdManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.fernhold',
  displayName: 'Fernhold Account',
  version: '1.0.0',
  description: 'Sign in to Fernhold to store the API key Fernhold services, like the model catalog, use.',
  main: './src/main/index',
  web: './src/web/index',
  requires: { 'vorn.shell/account-panel': 'optional', 'vorn.local-inference/model-catalog': 'optional' },
  permissions: { host: ['os', 'windows'] },
  contextKeys: [
    {
      id: 'fernholdSignedIn',
      scope: 'global',
      description: 'True while a Fernhold account is signed in (once its session has been resolved).',
    },
  ],
  domainObjects: [
    {
      id: 'account',
      home: 'main',
      description: 'The Fernhold account: its session, the browser sign-in and the stored API key.',
    },
  ],
  contributes: {
    extensions: {
      'kernel/linked-account': [{ id: FERNHOLD_LINKED_ACCOUNT }],
      'vorn.local-inference/model-catalog': [{ id: FERNHOLD_MODEL_CATALOG, title: 'Fernhold', icon: 'fernhold' }],
      'vorn.shell/account-panel': [
        { id: 'fernhold', priority: 90, when: { all: [flagContextKey(MODEL_CATALOG_FLAG)] } },
      ],
      'kernel/telemetry-event': [
        { id: FERNHOLD_TELEMETRY_EVENTS.loggedIn, name: 'Fernhold Logged In' },
        { id: FERNHOLD_TELEMETRY_EVENTS.loggedOut, name: 'Fernhold Logged Out' },
      ],
    },
  },
};
