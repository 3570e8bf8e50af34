/*
 * Joins catalog reader, gateway details, preferences and sign-ins into one state with its methods.
 * Changes of the server, the account or the contributed providers and the user's own calls all ask
 * the same reader, whose result enters the state through begin(). A change to a provider goes to
 * the agent first and is followed by a forced reading. Refusals are shown as the state's problem;
 * background failures are logged.
 */
import type { PluginSdk } from '@vorn/kernel';
import { modelsObject, serverObject, type ServerConnection } from '../../contracts';
import { aiProviderMethods } from './aiProviderMethods';
import { CatalogReader } from './catalog/CatalogReader';
import {
  contributedProviderIds,
  followAccount,
  followContributedProviders,
  followServer,
} from './catalog/followSources';
import { readCatalog } from './catalog/readCatalog';
import { createGatewayCatalog } from './gateway/createGatewayCatalog';
import { connectToServer } from './globalAgentClient';
import type { ModelsClient } from './ModelsClient';
import type { ModelPreferencesStore } from './preferences/ModelPreferencesStore';
import { ProviderSignIns } from './ProviderSignIns';
import { passRefusal, refusalOf } from './toBusinessError';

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
    // A count, not a flag, so that a reading can tell whether the account changed after it began.
    // One that began at 0 and ends at 1 leaves followingAccount true; the next begins at 1, ends
    // at 1 and clears it.
    let accountChanges = 0;
    let isConnecting = false;

    // Opened anew for each use, since a kept client could hold an old address and password.
    const openClient = async () => createClient(await connectToServer(domainObjects));
    const contributedIds = () => contributedProviderIds(context);

    const reader = new CatalogReader({
      emptyListRetryMs: options.emptyListRetryMs,
      onRetryFailed: warnOfFailure,
      async read(forced) {
        // A reading nobody forced must not start the server, so it answers null until the server
        // is ready.
        if (!forced && domainObjects.get(serverObject)?.getState().status !== 'ready') return null;
        isConnecting = true;
        // Cleared after a failure too; otherwise later news of the server would be ignored.
        const client = await openClient().finally(() => (isConnecting = false));
        return readCatalog(client, contributedIds);
      },
      begin() {
        // Taken when the reading begins, and compared only when its catalog arrives.
        const changesBefore = accountChanges;
        return (catalog) =>
          context.update(({ configuredModel: _model, problem: _problem, ...state }) => ({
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
    const tellRefusal = (error: unknown) => {
      const problem = refusalOf(error)?.message;
      if (problem !== undefined) context.update((state) => ({ ...state, problem }));
    };
    // Nobody awaits this reading, so its errors have to end here.
    const follow = () =>
      void reader.request(false).catch((error: unknown) => {
        tellRefusal(error);
        warnOfFailure(error);
      });
    // Unlike follow, this lets the caller know of the failure as well.
    const refresh = () =>
      reader.request(true).catch((error: unknown) => {
        tellRefusal(error);
        return passRefusal(error);
      });

    const gatewayCatalog = createGatewayCatalog({
      fetch: options.fetch,
      now: options.now,
      read: () => context.state.gatewayCatalog,
      write: (catalog) => context.update((state) => ({ ...state, gatewayCatalog: catalog })),
    });
    const showPreferences = (changed: ModelPreferencesStore['preferences']) =>
      context.update((state) => ({ ...state, preferences: changed }));

    const changeProviders = async (change: (client: ModelsClient) => Promise<void>) => {
      await change(await openClient()).catch(passRefusal);
      // By now the change is made, so a failed reading is only logged and does not make the change
      // look failed.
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
          // Has to precede follow(), whose reading could otherwise note the old count and leave
          // followingAccount true.
          accountChanges += 1;
          context.update((state) => ({ ...state, followingAccount: true }));
          follow();
        });
        followContributedProviders(context, follow);
      },

      methods: {
        refresh,
        async reload() {
          // Comes before the reading, so that the agent takes up an edited configuration first.
          await (await openClient()).disposeInstances();
          await refresh();
        },
        refreshGatewayCatalog: () => gatewayCatalog.refresh(),

        remember: ({ agent, model, variant }) => showPreferences(preferences.remember(agent, model, variant)),
        recordRecent: (model) => showPreferences(preferences.recordRecent(model)),
        setFavorite: ({ favorite, ...model }) => showPreferences(preferences.setFavorite(model, favorite)),
        setAutoFreeModels: ({ enabled }) => showPreferences(preferences.setAutoFreeModels(enabled)),

        ...aiProviderMethods({ contributedIds, openClient, changeProviders, signIns, environment }),
      },
    };
  });
}
