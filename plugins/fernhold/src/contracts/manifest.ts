/*
 * Declares the plugin to the kernel: its main and web entry points, host permissions, a context
 * key, the account domain object and what it contributes to the kernel, the local inference plugin
 * and the shell. The account panel and the setting depend on the model catalog flag; the linked
 * account, the catalog and the telemetry events carry no such condition here.
 */
import {
  contributionsTo,
  declarePlugin,
  flagContextKey,
  kernelLinkedAccountPoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { MODEL_CATALOG_FLAG, modelCatalogPoint } from '@vorn/plugin-local-inference/contracts';
import { accountPanelPoint, settingPoint } from '@vorn/plugin-shell/contracts';
import { accountObject } from './account';
import { FERNHOLD_LINKED_ACCOUNT, FERNHOLD_MODEL_CATALOG, FERNHOLD_TELEMETRY_EVENTS } from './constants';

/**
 * The id and the context key id together form FERNHOLD_SIGNED_IN_CONTEXT_KEY,
 * 'vorn.fernhold/fernholdSignedIn', which is written out by hand in the account contract. Renaming
 * one of them means changing that text too.
 */
export const fernholdPlugin = declarePlugin({
  id: 'vorn.fernhold',
  displayName: 'Fernhold Account',
  version: '1.0.0',
  description: 'Sign in to Fernhold to store the API key Fernhold services, like the model catalog, use.',
  main: './src/main/index',
  web: './src/web/index',
  permissions: { host: ['os', 'windows'] },
  contextKeys: [
    {
      id: 'fernholdSignedIn',
      scope: 'global',
      description: 'True while a Fernhold account is signed in (once its session has been resolved).',
    },
  ],
  domainObjects: [accountObject],
  contributions: {
    linkedAccounts: contributionsTo(kernelLinkedAccountPoint, [{ id: FERNHOLD_LINKED_ACCOUNT }]),
    modelCatalogs: contributionsTo(modelCatalogPoint, [
      { id: FERNHOLD_MODEL_CATALOG, title: 'Fernhold', icon: 'fernhold' },
    ]),
    accountPanels: contributionsTo(accountPanelPoint, [
      { id: 'fernhold', priority: 90, when: { all: [flagContextKey(MODEL_CATALOG_FLAG)] } },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'fernhold-account',
        title: 'Fernhold account',
        section: 'vorn.shell/account',
        keywords: ['sign in', 'sign out', 'log in', 'log out', 'model catalog', 'packages'],
        when: { all: [flagContextKey(MODEL_CATALOG_FLAG)] },
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: FERNHOLD_TELEMETRY_EVENTS.loggedIn, name: 'Fernhold Logged In' },
      { id: FERNHOLD_TELEMETRY_EVENTS.loggedOut, name: 'Fernhold Logged Out' },
    ]),
  },
});
