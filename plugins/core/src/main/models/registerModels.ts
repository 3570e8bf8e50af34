/*
 * Fills in what provideModels needs from the running program: host storage and network, the
 * process environment and the system clock. Options from the caller are spread last, so each one
 * given replaces its default, even if given as undefined.
 */
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { createModelsClient } from './ModelsClient';
import { ModelPreferencesStore } from './preferences/ModelPreferencesStore';
import { provideModels, type ModelsOptions } from './provideModels';

const EMPTY_LIST_RETRY_MS = 1000;

/** The user's model preferences, then the providers and models of the agent. */
export function registerModels(sdk: PluginSdk, options: Partial<ModelsOptions> = {}): void {
  const { storage, net } = hostServicesOf(sdk);
  provideModels(sdk, {
    createClient: createModelsClient,
    preferences: new ModelPreferencesStore(storage),
    fetch: net.fetch,
    environment: process.env,
    now: Date.now,
    emptyListRetryMs: EMPTY_LIST_RETRY_MS,
    ...options,
  });
}
