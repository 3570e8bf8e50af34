/*
 * Serves saved items from a stored list that runs from newest to oldest. Adding and restoring
 * first look for an item that is already there and only then require its session to exist, while
 * the deletion of a session drops its items. Changes are saved before their events go out.
 */
import { KernelError, type PluginSdk, provideFromStore } from '@vorn/kernel';
import { isSameSavedItem, type SavedItemInput, savedItemsObject, workSessionsObject } from '../../contracts';
import { openStore } from '../storage/stores';

/** Keeps what people saved from their sessions: whole chats and passages of text. */
export function provideSavedItems(sdk: PluginSdk): void {
  const store = openStore(sdk, 'saved');
  const { items, addedTotal } = store.snapshot();
  // Raises a total that is lower than the number of stored items: with 3 items and a total of 0 it
  // becomes 3. A higher total stays, since removing items never lowers it.
  if (addedTotal < items.length) store.set({ addedTotal: items.length });
  const workSessions = sdk.domainObjects.get(workSessionsObject);

  /** Nothing could lead to what was saved from a deleted session. */
  const requireWorkSession = ({ workSessionId }: SavedItemInput) => {
    if (!workSessions?.lookup(workSessionId)) throw new KernelError('NOT_FOUND', 'That session no longer exists.');
  };

  const saved = provideFromStore(sdk, savedItemsObject, store, (stored) => ({
    add: (input) => {
      const { state } = stored;
      const same = state.items.find((item) => isSameSavedItem(item, input));
      if (same) return { item: same, created: false };
      requireWorkSession(input);
      const item = { ...input, id: `saved_${crypto.randomUUID()}`, createdAt: Date.now() };
      stored.save({ items: [item, ...state.items], addedTotal: state.addedTotal + 1 });
      stored.emit('added', { item });
      return { item, created: true };
    },
    remove: ({ id }) => {
      const removed = stored.state.items.find((item) => item.id === id) ?? null;
      if (removed) {
        stored.save({ items: stored.state.items.filter((item) => item !== removed) });
        stored.emit('removed', { item: removed });
      }
      return { removed };
    },
    restore: ({ item }) => {
      const known = stored.state.items.find(({ id }) => id === item.id);
      if (known) return known;
      requireWorkSession(item);
      // Sorting by creation time puts the item back in its old place. The total is left alone, so
      // taking back a removal does not count as another addition.
      stored.save({ items: [...stored.state.items, item].sort((one, other) => other.createdAt - one.createdAt) });
      stored.emit('added', { item });
      return item;
    },
  }));

  workSessions?.on('deleted', ({ workSession }) => {
    const left = saved.state.items.filter(({ workSessionId }) => workSessionId !== workSession.id);
    // Saves only if something was dropped, and emits no 'removed' for these items.
    if (left.length < saved.state.items.length) saved.save({ items: left });
  });
}
