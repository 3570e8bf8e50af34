import { type DraftFile, type DraftFileStore, toDraftFile } from './DraftFiles';

/** What each draft has, and the bytes of each file under its id. */
const STORES = ['draft-files', 'file-bytes'] as const;

const settled = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The window has no storage.'));
  });

/** A storage that refuses access does so at once, or when it is opened. */
async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('vorn.chat', 2);
  request.onupgradeneeded = () => {
    const { result } = request;
    for (const name of STORES) if (!result.objectStoreNames.contains(name)) result.createObjectStore(name);
  };
  return settled(request);
}

/** Keeps the files of drafts in the window's storage, which is shared by all windows and outlives the program. */
export function createFileStore(): DraftFileStore {
  const database = openDatabase();
  // Whoever needs it learns of a failure.
  database.catch(() => {});
  const open = async (mode: IDBTransactionMode) => {
    const transaction = (await database).transaction(STORES, mode);
    return STORES.map((name) => transaction.objectStore(name)) as [drafts: IDBObjectStore, bytes: IDBObjectStore];
  };
  return {
    async load() {
      const [drafts, bytes] = await open('readonly');
      const [keys, values] = await Promise.all([settled(drafts.getAllKeys()), settled(drafts.getAll())]);
      const withFile = async (kept: DraftFile): Promise<DraftFile> => {
        const file = kept.content ? undefined : ((await settled(bytes.get(kept.id))) as File | undefined);
        return file ? { ...kept, file } : kept;
      };
      const found = await Promise.all((values as DraftFile[][]).map((files) => Promise.all(files.map(withFile))));
      // Earlier versions kept a file as the text of a data URL.
      const files = found.map((ofDraft) => ofDraft.map(toDraftFile));
      return keys.map((key, index) => [
        key as string,
        (files[index] ?? []).filter(({ file, content }) => file ?? content),
      ]);
    },
    async save(key, files) {
      const [drafts, bytes] = await open('readwrite');
      const store = async ({ id, file }: DraftFile) => {
        if (file && (await settled(bytes.count(id))) === 0) await settled(bytes.put(file, id));
      };
      const kept = files.map(({ file: _stored, ...rest }) => rest);
      await Promise.all([
        ...files.map(store),
        files.length > 0 ? settled(drafts.put(kept, key)) : settled(drafts.delete(key)),
      ]);
      // Another window may have moved a file to a draft that this one has not heard of.
      const [held, stored] = await Promise.all([settled(drafts.getAll()), settled(bytes.getAllKeys())]);
      const wanted = new Set<IDBValidKey>((held as DraftFile[][]).flat().map(({ id }) => id));
      await Promise.all(stored.filter((id) => !wanted.has(id)).map((id) => settled(bytes.delete(id))));
    },
  };
}
