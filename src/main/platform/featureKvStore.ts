import { join } from 'node:path';
import type { KvStore } from '@vorn/kernel';
import { readStoreFile, type JsonRecord, type StoreWarning, writeStoreFile } from './storeFiles';

const NAMESPACE = /^[A-Za-z0-9._-]+$/;

export type OpenKvStore = <T extends object>(options: { namespace?: string; defaults: T }) => KvStore<T>;

/** By file. All that open one share its record, so that the last write never drops what another one wrote. */
const records = new Map<string, JsonRecord>();

/** Opens the small JSON stores of one folder, each namespace a file of its own. */
export function featureKvStore(folder: string, warn: StoreWarning): OpenKvStore {
  return <T extends object>({ namespace = 'kv', defaults }: { namespace?: string; defaults: T }): KvStore<T> => {
    if (!NAMESPACE.test(namespace)) {
      throw new Error(
        `[featureKvStore] Invalid KV namespace "${namespace}": must match ${NAMESPACE.source}. Path separators, "..", and empty names would escape the feature's storage sandbox.`,
      );
    }
    const file = join(folder, `${namespace}.json`);
    const stored = () => {
      const known = records.get(file) ?? readStoreFile(file, warn);
      records.set(file, known);
      return known;
    };
    const snapshot = () => structuredClone({ ...defaults, ...stored() }) as T;
    const replace = (record: JsonRecord) => {
      writeStoreFile(file, record);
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
