/*
 * Implements the provider methods of the models object: connecting by key or OAuth, disconnecting,
 * and saving or loading custom providers. Each method checks its caller first, and those that
 * start a sign-in or alter a provider also turn away the gateway and the ids that plugins
 * contribute. Changes run inside changeProviders, which hands them a client, whereas authorizing
 * and loading a custom provider open one directly. The OAuth methods and disconnecting share
 * signIns, so one call can stop a completion that another is waiting for.
 */
import { type CallerContext, createCallerGuard, KernelError, type MethodImplementations } from '@vorn/kernel';
import { type modelsObject, VORN_GATEWAY_PROVIDER_ID } from '../../contracts';
import { filledText } from '../validFields';
import { readCatalog } from './catalog/readCatalog';
import { isCustomProviderEntry } from './custom/customProviderEntry';
import { entryOf, loadCustomProvider, saveCustomProvider } from './custom/customProviders';
import type { ModelsClient } from './ModelsClient';
import type { ProviderSignIns } from './ProviderSignIns';

interface AiProviderMethodsOptions {
  /** The providers that plugins bring along. */
  contributedIds: () => readonly string[];
  openClient: () => Promise<ModelsClient>;
  /** Carries out a change, and reads the providers anew. */
  changeProviders: (change: (client: ModelsClient) => Promise<void>) => Promise<void>;
  signIns: ProviderSignIns;
  environment: NodeJS.ProcessEnv;
}

const requireCredentialsManager = createCallerGuard(
  ['vorn.core', 'vorn.shell'],
  'Only vorn.core and vorn.shell manage AI provider credentials.',
);

/** Connects the person's AI providers, and lets them go. */
export function aiProviderMethods({
  contributedIds,
  openClient,
  changeProviders,
  signIns,
  environment,
}: AiProviderMethodsOptions) {
  // contributedIds is asked on each check, so a plugin that came or went since the last call
  // counts.
  const requireChangeable = (aiProviderId: string, caller: CallerContext) => {
    requireCredentialsManager(caller);
    if (aiProviderId === VORN_GATEWAY_PROVIDER_ID) {
      throw new KernelError('BUSINESS', "Vorn's gateway is connected by signing in to Vorn.");
    }
    if (contributedIds().includes(aiProviderId)) {
      throw new KernelError('BUSINESS', `"${aiProviderId}" is managed by the plugin that provides it.`);
    }
  };

  return {
    async connectAiProvider({ aiProviderId, apiKey, metadata }, caller) {
      requireChangeable(aiProviderId, caller);
      await changeProviders(async (client) => {
        // Runs before the instances are disposed of; if setting the key fails, that step is
        // skipped and the error leaves through changeProviders.
        await client.setApiKey(aiProviderId, apiKey.trim(), filledAnswers(metadata));
        await client.disposeInstances();
      });
    },

    async authorizeAiProviderOAuth({ aiProviderId, method, inputs }, caller) {
      requireChangeable(aiProviderId, caller);
      return signIns.authorize(await openClient(), aiProviderId, method, filledAnswers(inputs));
    },

    async completeAiProviderOAuth({ aiProviderId, method, code }, caller) {
      requireChangeable(aiProviderId, caller);
      await changeProviders(async (client) => {
        // The change stays open for as long as the user takes to sign in. A cancelled sign-in
        // throws here, so no instances are disposed of.
        await signIns.complete(client, aiProviderId, method, filledText(code));
        await client.disposeInstances();
      });
    },

    // The caller check is enough here: nothing stored changes, and without a waiting sign-in the
    // call does nothing.
    cancelAiProviderOAuth({ aiProviderId }, caller) {
      requireCredentialsManager(caller);
      signIns.cancel(aiProviderId);
    },

    async disconnectAiProvider({ aiProviderId }, caller) {
      requireChangeable(aiProviderId, caller);
      // Ends a waiting completion first, so that it does not outlast the provider's credentials.
      signIns.cancel(aiProviderId);
      await changeProviders(async (client) => {
        const { provider } = await client.readGlobalConfig();
        await client.removeApiKey(aiProviderId);
        if (isCustomProviderEntry(entryOf(provider, aiProviderId))) {
          // Null takes the entry out of the merged configuration; without it a custom provider
          // would stay configured after losing its key. Entries not recognised as custom are kept.
          await client.updateGlobalConfig({ provider: { [aiProviderId]: null } });
        }
        await client.disposeInstances();
      });
    },

    async saveCustomAiProvider(provider, caller) {
      const { aiProviderId } = provider;
      requireChangeable(aiProviderId, caller);
      await changeProviders(async (client) => {
        // Asked of the server itself: what this object last read may be older than the provider.
        const { catalog, config } = await readCatalog(client, contributedIds);
        // Looked up through a Map because an id such as "constructor" would find an inherited
        // property on a plain object.
        const known = new Map(Object.entries(catalog.aiProviders)).get(aiProviderId);
        const entry = entryOf(config.provider, aiProviderId);
        // Saving over an existing custom provider passes. "openai" without a custom entry
        // conflicts even when the server lists nothing, since the catalog adds popular providers
        // with the source "api".
        if ((known && known.source !== 'custom') || (entry !== undefined && !isCustomProviderEntry(entry))) {
          throw new KernelError('CONFLICT', `"${aiProviderId}" is already an AI provider; choose another id.`);
        }
        await saveCustomProvider(client, provider);
      });
    },

    async customAiProvider({ aiProviderId }, caller) {
      requireCredentialsManager(caller);
      return loadCustomProvider(await openClient(), aiProviderId);
    },

    presentEnv({ names }, caller) {
      requireCredentialsManager(caller);
      // Answers with names, not values; a variable that is set but blank counts as absent.
      return { names: names.filter((name) => filledText(environment[name]) !== undefined) };
    },
  } satisfies Partial<MethodImplementations<typeof modelsObject>>;
}

/** What the user typed, without blanks around it and without what was left empty. */
function filledAnswers(answers: Record<string, string> = {}): Record<string, string> {
  // For example, { region: ' eu ', note: '  ' } becomes { region: 'eu' }, and missing answers
  // become an empty record.
  const filled = Object.entries(answers).flatMap(([key, value]) => {
    const text = filledText(value);
    return text === undefined ? [] : [[key, text]];
  });
  return Object.fromEntries(filled);
}
