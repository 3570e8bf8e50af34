import type { DraftFileStore } from './DraftFiles';

const STORE = 'draft-files';

const settled = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The window has no storage.'));
  });

/** A storage that refuses access does so at once, or when it is opened. */
async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('vorn.chat', 1);
  request.onupgradeneeded = () => void request.result.createObjectStore(STORE);
  return settled(request);
}

/** Keeps the files of drafts in the window's storage, which is shared by all windows and outlives the program. */
export function createFileStore(): DraftFileStore {
  const database = openDatabase();
  // Whoever needs it learns of a failure.
  database.catch(() => {});
  const store = async (mode: IDBTransactionMode) => (await database).transaction(STORE, mode).objectStore(STORE);
  return {
    async load() {
      const files = await store('readonly');
      const [keys, values] = await Promise.all([settled(files.getAllKeys()), settled(files.getAll())]);
      return keys.map((key, index) => [key as string, values[index]]);
    },
    async save(key, files) {
      const kept = await store('readwrite');
      if (files.length > 0) await settled(kept.put(files, key));
      else await settled(kept.delete(key));
    },
  };
}
