/*
 * Runs the takeover of older preferences against real files in a temporary folder and a store in
 * memory. The helper lays out one folder per earlier plugin, lets a test make choices in the store
 * first, and returns the store with the warnings that were logged.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/startCore';
import { memoryStorage } from '@vorn/kernel/testing';
import { adoptLegacyPreferences } from './adoptLegacyPreferences';
import { ModelPreferencesStore } from '../models/preferences/ModelPreferencesStore';

async function adopt(files: Record<string, unknown>, before?: (store: ModelPreferencesStore) => void) {
  const folder = temporaryFolder();
  for (const [plugin, content] of Object.entries(files)) {
    const file = join(folder, plugin, 'model-preferences.json');
    // A folder in the file's place makes reading fail with an error other than a missing file,
    // which is the case that is tried again.
    mkdirSync(content === 'a folder' ? file : join(folder, plugin), { recursive: true });
    if (content !== 'a folder') writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content));
  }
  const store = new ModelPreferencesStore(memoryStorage());
  before?.(store);
  const warnings: string[] = [];
  await adoptLegacyPreferences(store, folder, { warn: (message) => void warnings.push(message) });
  return { store, warnings };
}

const earlier = (id: string) => ({ providerID: 'p', modelID: id });
const now = (id: string) => ({ aiProviderId: 'p', modelId: id });
/**
 * The empty record and the number 1 do not fit their schemas and must be left out.
 */
const chatFile = { recentModels: [earlier('c'), {}, earlier('x')], variantSelections: { k: 'high', n: 1 } };
const olderFile = {
  recentModels: [earlier('o'), earlier('c')],
  preferred: { ...earlier('o'), variant: 'low' },
  autoFreeModelsEnabled: false,
};

test('choices made here come first, then those of the chat plugin, then those of the app before it', async () => {
  const { store, warnings } = await adopt({ 'vorn.chat': chatFile, 'vorn-ui': olderFile }, (preferences) =>
    preferences.recordRecent(now('h')),
  );
  expect(warnings).toEqual([]);
  expect(store.adopted).toBe(true);
  // The store has h, the chat plugin adds c and x, and the older app adds o; its c is a repeat and
  // keeps the earlier place.
  expect(store.preferences).toMatchObject({
    recent: ['h', 'c', 'x', 'o'].map(now),
    preferred: { ...now('o'), variant: 'low' },
    variants: { k: 'high' },
    autoFreeModels: false,
  });
});

test('free models stay as the user has set them here', async () => {
  const { store } = await adopt({ 'vorn-ui': olderFile }, (preferences) => preferences.setAutoFreeModels(true));
  expect(store.preferences.autoFreeModels).toBe(true);
});

test('a file that already holds the older choices is enough', async () => {
  // The mark means that the older app's file is not read at all. Otherwise the folder there would
  // stop the takeover.
  const { store } = await adopt({ 'vorn.chat': { ...chatFile, importedFromOrigin: true }, 'vorn-ui': 'a folder' });
  expect(store.preferences.recent).toEqual(['c', 'x'].map(now));
});

test('a file that cannot be read now is tried again at the next launch, a damaged one is not', async () => {
  const unreadable = await adopt({ 'vorn.chat': chatFile, 'vorn-ui': 'a folder' });
  // The chat file was read well, yet nothing of it is taken, so the next launch can merge both
  // files in the right order.
  expect(unreadable.store).toMatchObject({ adopted: false, preferences: { recent: [] } });
  expect(unreadable.warnings).toEqual(["Could not read origin's model preferences; will try again next launch"]);
  // Damaged JSON counts as no file, so the other one is still adopted.
  const damaged = await adopt({ 'vorn.chat': '{', 'vorn-ui': olderFile });
  expect(damaged.store).toMatchObject({ adopted: true, preferences: { recent: [now('o'), now('c')] } });
  expect(damaged.warnings).toEqual([expect.stringMatching(/^Saved model preferences in .* are unreadable$/)]);
});
