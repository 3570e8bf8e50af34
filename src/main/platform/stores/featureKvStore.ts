import { join } from 'node:path';
import type { KvStore } from '@vorn/kernel';
import { isForeignFolder } from '../foreignFolder';
import { readStoreFile, type JsonRecord, type StoreWarning, writeStoreFile } from './storeFiles';

const NAMESPACE = /^[A-Za-z0-9._-]+$/;

export type OpenKvStore = <T extends object>(options: { namespace?: string; defaults: T }) => KvStore<T>;

/** By file. All that open one share its record, so that the last write never drops what another one wrote. */
const records = new Map<string, JsonRecord>();

/** The folders that are closed to the person, of which they have been told. */
const foreignFolders = new Map<string, boolean>();

/** Whether nothing can be kept there. `warn` hears of it once. */
export function isClosedFolder(folder: string, warn: StoreWarnings['folder']): boolean {
  const known = foreignFolders.get(folder);
  if (known !== undefined) return known;
  const found = isForeignFolder(folder);
  foreignFolders.set(folder, found);
  if (found) warn(folder);
  return found;
}

interface StoreWarnings {
  file: StoreWarning;
  /** Nothing can be kept there. */
  folder: (folder: string) => void;
}

/**
 * Opens the small JSON stores of one folder, each namespace a file of its own. Where the folder belongs to somebody else,
 * they hold what they are given for as long as the program runs.
 */
export function featureKvStore(folder: string, warn: StoreWarnings): OpenKvStore {
  const isForeign = () => isClosedFolder(folder, warn.folder);
  return <T extends object>({ namespace = 'kv', defaults }: { namespace?: string; defaults: T }): KvStore<T> => {
    if (!NAMESPACE.test(namespace)) {
      throw new Error(
        `[featureKvStore] Invalid KV namespace "${namespace}": must match ${NAMESPACE.source}. Path separators, "..", and empty names would escape the feature's storage sandbox.`,
      );
    }
    const file = join(folder, `${namespace}.json`);
    const stored = () => {
      const known = records.get(file) ?? (isForeign() ? {} : readStoreFile(file, warn.file));
      records.set(file, known);
      return known;
    };
    const snapshot = () => structuredClone({ ...defaults, ...stored() }) as T;
    const replace = (record: JsonRecord) => {
      if (!isForeign()) writeStoreFile(file, record);
      records.set(file, record);
    };
    return {
      snapshot,
      get: (key) => snapshot()[key],
      set: (partial) => {
        const present = Object.entries(partial).filter(([, value]) => value !== undefined);
        replace(structuredClone({ ...stored(), ...Object.fromEntries(present) }));
        return snapshot();
      },
      clear: () => replace({}),
    };
  };
}
