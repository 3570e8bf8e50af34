import type { PluginManifestInput } from '@vorn/kernel';
import { TERMS_ACCEPTED_CONTEXT_KEY } from './terms';
import { EXTERNAL_APPS_FLAG } from './externalApps';

export const coreManifest: PluginManifestInput = {
  manifestVersion: 1,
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
  objectTypes: [
    { id: 'chat', description: 'A Vorn chat (a Vorn session), keyed by its session id.' },
    { id: 'model', description: 'A model of an AI provider, keyed <aiProviderId>/<modelId>.' },
  ],
  domainObjects: [
    { id: 'server', home: 'main', description: 'The Vorn CLI server: status, connection and restart.' },
    {
      id: 'account',
      home: 'main',
      description: 'The signed-in Vorn account: profile, organisations, sign-in and sign-out.',
    },
    { id: 'terms', home: 'main', description: 'Acceptance of the terms of service on this device.' },
    {
      id: 'chats',
      home: 'main',
      description: 'Vorn chats (Vorn sessions): activity, prompts, permission requests and questions.',
      objectType: 'vorn.core/chat',
    },
    {
      id: 'generation',
      home: 'main',
      description: 'One-shot structured calls: commit messages, PR text, branch names.',
    },
    {
      id: 'models',
      home: 'main',
      description:
        'Available models with their AI providers, the preferred model, favourites, recent models and the gateway catalog.',
      objectType: 'vorn.core/model',
    },
    {
      id: 'external-apps',
      home: 'main',
      description: "Paired external AI apps, plus the listener's settings and status.",
    },
    {
      id: 'work-style',
      home: 'main',
      description: "The work style: permission rules written to the user's global Vorn config.",
    },
  ],
  extensionPoints: [
    { id: 'ai-provider', kind: 'additive', description: "An AI provider entry in Vorn's config." },
    { id: 'mcp-server', kind: 'additive', description: "An MCP server added to Vorn's config." },
    {
      id: 'agent-extension',
      kind: 'additive',
      description: 'An agent, command, skill or Vorn plugin added to Vorn.',
    },
    { id: 'server-env', kind: 'additive', description: 'Environment variables for the Vorn server process.' },
    {
      id: 'chat-config',
      kind: 'additive',
      description: 'Instructions and permissions for a chat, given its id, directory and stamp.',
    },
    { id: 'tool', kind: 'additive', description: 'A desktop tool the agent can call.' },
    { id: 'tool-approval', kind: 'decision', description: 'Proceed, ask or reject a tool call.' },
  ],
  contributes: {
    extensions: {
      'kernel/identity-provider': [{ id: 'vorn-account' }],
      'kernel/flag-source': [{ id: 'feature-flag-service' }],
      'kernel/telemetry-sink': [{ id: 'product-analytics' }],
      'kernel/flag': [
        {
          id: EXTERNAL_APPS_FLAG,
          description: "External AI apps: let apps like Cursor and Claude Code use Vorn Zudovuz's tools.",
          default: false,
        },
      ],
      'kernel/service': [
        {
          id: 'server',
          title: 'Vorn server',
          kind: 'daemon',
          startOn: 'activation',
          restart: { policy: 'on-failure', maxRetries: 3 },
          stopTimeoutMs: 7000,
          when: { all: [TERMS_ACCEPTED_CONTEXT_KEY] },
        },
      ],
      'kernel/telemetry-event': [
        { id: 'zudovuz-initialized', name: 'Zudovuz Initialized' },
        { id: 'logged-in', name: 'Logged In' },
        { id: 'logged-out', name: 'Logged Out' },
        { id: 'terms-accepted', name: 'Terms Accepted' },
        { id: 'terms-linked', name: 'Terms Acceptance Linked' },
      ],
    },
  },
};
