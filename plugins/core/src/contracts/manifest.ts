/*
 * Declares the core plugin to the kernel: its entry module, host permissions, context keys, the
 * contracts it owns and what it contributes to the kernel's own points. The contracts come from
 * the sibling modules, while the contributions are written here as metadata. The context key for
 * accepted terms links two parts of the declaration, because the server service is held back until
 * that key is true.
 */
import {
  contributionsTo,
  declarePlugin,
  kernelFlagPoint,
  kernelFlagSourcePoint,
  kernelIdentityProviderPoint,
  kernelServicePoint,
  kernelTelemetryEventPoint,
  kernelTelemetrySinkPoint,
} from '@vorn/kernel';
import { accountObject } from './account';
import { agentExtensionPoint, mcpServerPoint, serverEnvPoint } from './agentExtensions';
import { aiProviderPoint } from './aiProviders';
import { chatConfigPoint } from './chatConfig';
import { chatsObject, chatType } from './chats';
import { EXTERNAL_APPS_FLAG, externalAppsObject } from './externalApps';
import { generationObject } from './generation';
import { modelsObject, modelType } from './models';
import { serverObject } from './server';
import { TERMS_ACCEPTED_CONTEXT_KEY, termsObject } from './terms';
import { toolApprovalDecision, toolPoint } from './tools';
import { workStyleObject } from './workStyle';

/**
 * Ids here are local and gain the plugin's id as a prefix elsewhere: `termsAccepted` becomes
 * `vorn.core/termsAccepted`, the value of `TERMS_ACCEPTED_CONTEXT_KEY`, and the service `server`
 * becomes `vorn.core/server`, the value of `SERVER_SERVICE_KEY`. Renaming either id means changing
 * its constant too, or the `when` condition and status lookups would miss it. The entry module
 * supplies the service's `start` under the same id, `server`. After a failure the service is
 * restarted at most 3 times, and stopping it may take 7000 ms, which is seven seconds.
 */
export const corePlugin = declarePlugin({
  id: 'vorn.core',
  displayName: 'Vorn',
  version: '1.0.0',
  description: 'The Vorn server and everything it knows: identity, terms, AI providers and models, chats and tools.',
  main: './src/main/index',
  permissions: { host: ['os', 'windows'] },
  contextKeys: [
    { id: 'signedIn', scope: 'global', description: 'True while a Vorn account is signed in.' },
    {
      id: 'termsAccepted',
      scope: 'global',
      description: 'True once the current terms of service are accepted on this device.',
    },
  ],
  extensionPoints: [
    aiProviderPoint,
    mcpServerPoint,
    agentExtensionPoint,
    serverEnvPoint,
    chatConfigPoint,
    toolPoint,
    toolApprovalDecision,
  ],
  domainObjects: [
    serverObject,
    accountObject,
    termsObject,
    chatsObject,
    generationObject,
    modelsObject,
    externalAppsObject,
    workStyleObject,
  ],
  objectTypes: [chatType, modelType],
  contributions: {
    identityProvider: contributionsTo(kernelIdentityProviderPoint, [{ id: 'vorn-account' }]),
    flagSource: contributionsTo(kernelFlagSourcePoint, [{ id: 'feature-flag-service' }]),
    telemetrySinks: contributionsTo(kernelTelemetrySinkPoint, [{ id: 'product-analytics' }]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: EXTERNAL_APPS_FLAG,
        description: "External AI apps: let apps like Cursor and Claude Code use Vorn Zudovuz's tools.",
        default: false,
      },
    ]),
    services: contributionsTo(kernelServicePoint, [
      {
        id: 'server',
        title: 'Vorn server',
        kind: 'daemon',
        startOn: 'activation',
        restart: { policy: 'on-failure', maxRetries: 3 },
        stopTimeoutMs: 7000,
        when: { all: [TERMS_ACCEPTED_CONTEXT_KEY] },
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: 'zudovuz-initialized', name: 'Zudovuz Initialized' },
      { id: 'logged-in', name: 'Logged In' },
      { id: 'logged-out', name: 'Logged Out' },
      { id: 'terms-accepted', name: 'Terms Accepted' },
      { id: 'terms-linked', name: 'Terms Acceptance Linked' },
    ]),
  },
});
