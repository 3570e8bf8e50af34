import { dirname } from 'node:path';
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { createModelsClient } from './ModelsClient';
import { adoptLegacyPreferences } from './preferences/adoptLegacyPreferences';
import { ModelPreferencesStore } from './preferences/ModelPreferencesStore';
import { provideModels, type ModelsOptions } from './provideModels';

const EMPTY_LIST_RETRY_MS = 1000;

/** The user's model preferences, then the providers and models of the agent. */
export async function registerModels(sdk: PluginSdk, options: Partial<ModelsOptions> = {}): Promise<void> {
  const { storage, net } = hostServicesOf(sdk);
  const preferences = new ModelPreferencesStore(storage);
  await adoptLegacyPreferences(preferences, dirname(storage.dir), sdk.logger);
  provideModels(sdk, {
    createClient: createModelsClient,
    preferences,
    fetch: net.fetch,
    environment: process.env,
    now: Date.now,
    emptyListRetryMs: EMPTY_LIST_RETRY_MS,
    ...options,
  });
}
