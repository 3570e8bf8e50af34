import { KernelError, type PluginSdk } from '@vorn/kernel';
import { isSameSavedItem, SavedItem, type SavedItemInput, savedItemsObject, workSessionsObject } from '../../contracts';
import { openStore, type StoreOf } from '../storage/stores';

interface SavedState {
  items: SavedItem[];
  addedTotal: number;
}

export function loadSavedItems(store: StoreOf<'saved'>): SavedState {
  const stored = store.snapshot();
  const items = (Array.isArray(stored.items) ? stored.items : []).flatMap((item) => {
    const { success, data } = SavedItem.safeParse(item);
    return success ? [data] : [];
  });
  const { addedTotal } = stored;
  const isPlausible = Number.isInteger(addedTotal) && Number(addedTotal) >= items.length;
  return { items, addedTotal: isPlausible ? Number(addedTotal) : items.length };
}

/** Keeps what people saved from their sessions: whole chats and passages of text. */
export function provideSavedItems(sdk: PluginSdk, now: () => number = Date.now): void {
  const store = openStore(sdk, 'saved');
  let state = loadSavedItems(store);
  const workSessions = sdk.domainObjects.get(workSessionsObject);

  const object = sdk.domainObjects.provide(savedItemsObject, () => ({
    initialState: state,
    methods: {
      add: (input) => {
        const same = state.items.find((item) => isSameSavedItem(item, input));
        if (same) return { item: same, created: false };
        requireWorkSession(input);
        const item = { ...input, id: `saved_${crypto.randomUUID()}`, createdAt: now() };
        save({ items: [item, ...state.items], addedTotal: state.addedTotal + 1 });
        object.emit('added', { item });
        return { item, created: true };
      },
      remove: ({ id }) => {
        const removed = state.items.find((item) => item.id === id) ?? null;
        if (removed) {
          save({ ...state, items: state.items.filter((item) => item !== removed) });
          object.emit('removed', { item: removed });
        }
        return { removed };
      },
      restore: ({ item }) => {
        const known = state.items.find(({ id }) => id === item.id);
        if (known) return known;
        requireWorkSession(item);
        save({ ...state, items: [...state.items, item].sort((one, other) => other.createdAt - one.createdAt) });
        object.emit('added', { item });
        return item;
      },
    },
  }));

  /** Nothing could lead to what was saved from a deleted session. */
  function requireWorkSession({ workSessionId }: SavedItemInput): void {
    if (!workSessions?.lookup(workSessionId)) throw new KernelError('NOT_FOUND', 'That session no longer exists.');
  }

  function save(changed: SavedState): void {
    store.set(changed);
    state = changed;
    object.setState(state);
  }

  workSessions?.on('deleted', ({ workSession }) => {
    const items = state.items.filter(({ workSessionId }) => workSessionId !== workSession.id);
    if (items.length < state.items.length) save({ ...state, items });
  });
}
