/*
 * Checks the rollback of a bookmark replacement: the old one is removed, adding the new one fails,
 * and the old one has to be back afterwards.
 */
import type { PluginSdk } from '@vorn/kernel';
import { type SavedItem, savedItemsObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { SAVED_CHAT_SOURCE } from './anchors/savedAnchors';
import { SavedItemsService } from './SavedItemsService';

const bookmark: SavedItem = {
  id: 'old',
  source: SAVED_CHAT_SOURCE,
  workSessionId: 's',
  ref: { type: 'vorn.core/chat', id: 'c' },
  title: '',
  text: '',
  anchor: '{"v":1}',
  createdAt: 1,
};

test('a bookmark that cannot be replaced stays', async () => {
  // Reassigned by restore and emptied by remove, so getState has to read the variable at each call
  // instead of holding one array.
  let items = [bookmark];
  const store = {
    getState: () => ({ items, addedTotal: 1 }),
    methods: {
      add: () => Promise.reject(new Error('disk full')),
      remove: async () => ({ removed: items.pop() }),
      restore: async ({ item }: { item: SavedItem }) => (items = [item]),
    },
  };
  // Only the saved items have a store here. Other domain objects answer null, which leaves the
  // chat title empty.
  const sdk = {
    domainObjects: { get: ({ id }: { id: string }) => (id === savedItemsObject.id ? store : null) },
    logger: { warn: () => {} },
    onDispose: () => {},
  };
  const saved = new SavedItemsService(sdk as unknown as PluginSdk);
  expect(await saved.bookmark({ workSessionId: 's', chatId: 'c' })).toBeUndefined();
  expect(items).toEqual([bookmark]);
});
