/*
 * Fetches the three answers side by side and derives the catalog from them; if one request fails,
 * the whole reading fails.
 */
import type { ModelsClient } from '../ModelsClient';
import { deriveCatalog } from './deriveCatalog';

/** Asks the agent server for its providers and models. */
export async function readCatalog(client: ModelsClient, contributedIds: () => readonly string[]) {
  const [list, config, authMethods] = await Promise.all([
    client.listAiProviders(),
    client.readGlobalConfig(),
    client.listAiProviderAuthMethods(),
  ]);
  // The contributed ids are taken after the answers arrive, so they are current.
  return {
    catalog: deriveCatalog({ list, config, authMethods, contributedIds: new Set(contributedIds()) }),
    config,
    isEmptyList: list.all.length === 0,
  };
}
