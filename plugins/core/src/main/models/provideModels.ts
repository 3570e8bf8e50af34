import { KernelError, type CallerContext, type PluginSdk } from '@vorn/kernel';
import { modelsObject, serverObject, VORN_GATEWAY_PROVIDER_ID, type ServerConnection } from '../../contracts';
import { CatalogReader } from './catalog/CatalogReader';
import { deriveCatalog } from './catalog/deriveCatalog';
import {
  contributedProviderIds,
  followAccount,
  followContributedProviders,
  followServer,
} from './catalog/followSources';
import { isCustomProviderEntry } from './custom/customProviderEntry';
import { entryOf, loadCustomProvider, saveCustomProvider } from './custom/customProviders';
import { createGatewayCatalog } from './gateway/createGatewayCatalog';
import { connectToServer } from './globalAgentClient';
import type { ModelsClient } from './ModelsClient';
import type { ModelPreferencesStore } from './preferences/ModelPreferencesStore';
import { ProviderSignIns } from './ProviderSignIns';
import { requireOwnPlugin } from './requireOwnPlugin';
import { filledText } from '../validFields';

export interface ModelsOptions {
  createClient: (connection: ServerConnection) => ModelsClient;
  preferences: ModelPreferencesStore;
  fetch: typeof fetch;
  environment: NodeJS.ProcessEnv;
  now: () => number;
  emptyListRetryMs: number;
}

/** Provides `vorn.core/models`. The agent server knows the truth about providers; every change goes through it. */
export function provideModels(sdk: PluginSdk, options: ModelsOptions): void {
  const { createClient, preferences, environment } = options;

  sdk.domainObjects.provide(modelsObject, (context) => {
    const { domainObjects, logger, onDispose } = context;
    const signIns = new ProviderSignIns();
    let accountChanges = 0;
    let isConnecting = false;

    const openClient = async () => createClient(await connectToServer(domainObjects));
    const readCatalog = async (client: ModelsClient) => {
      const [list, config, authMethods] = await Promise.all([
        client.listAiProviders(),
        client.readGlobalConfig(),
        client.listAiProviderAuthMethods(),
      ]);
      const contributedIds = new Set(contributedProviderIds(context));
      return {
        catalog: deriveCatalog({ list, config, authMethods, contributedIds }),
        config,
        isEmptyList: list.all.length === 0,
      };
    };

    const reader = new CatalogReader({
      emptyListRetryMs: options.emptyListRetryMs,
      onRetryFailed: warnOfFailure,
      async read(forced) {
        if (!forced && domainObjects.get(serverObject)?.getState().status !== 'ready') return null;
        isConnecting = true;
        const client = await openClient().finally(() => (isConnecting = false));
        return readCatalog(client);
      },
      begin() {
        const changesBefore = accountChanges;
        return (catalog) =>
          context.update(({ configuredModel: _before, ...state }) => ({
            ...state,
            ...catalog,
            ready: true,
            followingAccount: state.followingAccount && accountChanges !== changesBefore,
          }));
      },
    });
    function warnOfFailure(error: unknown): void {
      logger.warn('Could not read the AI providers', error);
    }
    const follow = () => void reader.request(false).catch(warnOfFailure);

    const gatewayCatalog = createGatewayCatalog({
      fetch: options.fetch,
      now: options.now,
      read: () => context.state.gatewayCatalog,
      write: (catalog) => context.update((state) => ({ ...state, gatewayCatalog: catalog })),
    });
    const showPreferences = (changed: ModelPreferencesStore['preferences']) =>
      context.update((state) => ({ ...state, preferences: changed }));

    const requireCredentialsManager = (caller: CallerContext) =>
      requireOwnPlugin(caller, 'Only vorn.core and vorn.shell manage AI provider credentials.');
    const requireChangeable = (aiProviderId: string, caller: CallerContext) => {
      requireCredentialsManager(caller);
      if (aiProviderId === VORN_GATEWAY_PROVIDER_ID) {
        throw new KernelError('BUSINESS', "Vorn's gateway is connected by signing in to Vorn.");
      }
      if (contributedProviderIds(context).includes(aiProviderId)) {
        throw new KernelError('BUSINESS', `"${aiProviderId}" is managed by the plugin that provides it.`);
      }
    };
    const changeProviders = async (change: (client: ModelsClient) => Promise<void>) => {
      await change(await openClient());
      await reader
        .request(true)
        .catch((error: unknown) => logger.warn('Could not read the AI providers after a change', error));
    };

    return {
      initialState: {
        ready: false,
        followingAccount: false,
        aiProviders: {},
        models: {},
        defaults: {},
        preferences: preferences.preferences,
        gatewayCatalog: { details: [], fetchedAt: null },
      },

      start() {
        onDispose(() => {
          reader.dispose();
          signIns.cancelAll();
        });
        followServer(context, () => {
          // The reading that has just started the server goes on with it.
          if (!isConnecting) follow();
        });
        followAccount(context, () => {
          accountChanges += 1;
          context.update((state) => ({ ...state, followingAccount: true }));
          follow();
        });
        followContributedProviders(context, follow);
      },

      methods: {
        refresh: () => reader.request(true),
        refreshGatewayCatalog: () => gatewayCatalog.refresh(),

        remember: ({ agent, model, variant }) => showPreferences(preferences.remember(agent, model, variant)),
        recordRecent: (model) => showPreferences(preferences.recordRecent(model)),
        setFavorite: ({ favorite, ...model }) => showPreferences(preferences.setFavorite(model, favorite)),
        setAutoFreeModels: ({ enabled }) => showPreferences(preferences.setAutoFreeModels(enabled)),

        async connectAiProvider({ aiProviderId, apiKey, metadata }, caller) {
          requireChangeable(aiProviderId, caller);
          await changeProviders(async (client) => {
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
            await signIns.complete(client, aiProviderId, method, filledText(code));
            await client.disposeInstances();
          });
        },

        cancelAiProviderOAuth({ aiProviderId }, caller) {
          requireCredentialsManager(caller);
          signIns.cancel(aiProviderId);
        },

        async disconnectAiProvider({ aiProviderId }, caller) {
          requireChangeable(aiProviderId, caller);
          signIns.cancel(aiProviderId);
          await changeProviders(async (client) => {
            const { provider } = await client.readGlobalConfig();
            await client.removeApiKey(aiProviderId);
            if (isCustomProviderEntry(entryOf(provider, aiProviderId))) {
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
            const { catalog, config } = await readCatalog(client);
            const known = new Map(Object.entries(catalog.aiProviders)).get(aiProviderId);
            const entry = entryOf(config.provider, aiProviderId);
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
          return { names: names.filter((name) => filledText(environment[name]) !== undefined) };
        },
      },
    };
  });
}

/** What the user typed, without blanks around it and without what was left empty. */
function filledAnswers(answers: Record<string, string> = {}): Record<string, string> {
  const filled = Object.entries(answers).flatMap(([key, value]) => {
    const text = filledText(value);
    return text === undefined ? [] : [[key, text]];
  });
  return Object.fromEntries(filled);
}
