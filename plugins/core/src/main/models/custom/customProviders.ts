/*
 * Carries a custom provider between the form's shape and the agent's global configuration. Saving
 * reads the present entry, builds the new one from it, stores the key, patches the configuration
 * and disposes the instances last. Loading joins the entry with whether the agent lists a key for
 * it.
 */
import { isRecord } from '@vorn/kernel';
import { STORED_API_KEY_MASK, type CustomAiProvider } from '../../../contracts';
import type { ModelsClient } from '../ModelsClient';
import { buildCustomProviderEntry } from './buildCustomProviderEntry';
import { buildMergePatch } from './buildMergePatch';
import { readCustomProvider } from './readCustomProvider';

/** Stores what the user entered. Nothing is written when any of it is wrong. */
export async function saveCustomProvider(client: ModelsClient, provider: CustomAiProvider): Promise<void> {
  const { aiProviderId, apiKey } = provider;
  const existing = entryOf((await client.readGlobalConfig()).provider, aiProviderId);
  // Has to come before the first write: when it throws, neither key nor configuration has changed.
  const entry = buildCustomProviderEntry(provider, existing);
  // Undefined and the mask both leave the stored key alone, while '  ' trims to '' and removes it.
  if (apiKey !== undefined && apiKey !== STORED_API_KEY_MASK) {
    const key = apiKey.trim();
    await (key ? client.setApiKey(aiProviderId, key) : client.removeApiKey(aiProviderId));
  }
  await client.updateGlobalConfig({ provider: { [aiProviderId]: buildMergePatch(entry, existing) } });
  await client.disposeInstances();
}

export async function loadCustomProvider(client: ModelsClient, aiProviderId: string): Promise<CustomAiProvider | null> {
  const [config, { all }] = await Promise.all([client.readGlobalConfig(), client.listAiProviders()]);
  const hasStoredKey = all.some(({ id, key }) => id === aiProviderId && Boolean(key));
  return readCustomProvider(aiProviderId, entryOf(config.provider, aiProviderId), hasStoredKey);
}

/** The configuration's entry for a provider, or undefined. */
export function entryOf(section: unknown, aiProviderId: string): unknown {
  // An id such as "constructor" would find an inherited member without the own-property check.
  return isRecord(section) && Object.hasOwn(section, aiProviderId) ? section[aiProviderId] : undefined;
}
