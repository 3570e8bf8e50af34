import type { KvStore, PluginStorage } from '../sdk/hostServices';

/** A plugin's stores without a disk. What they hold can be given, and looked at, by namespace. */
export function memoryStorage(saved: Record<string, object> = {}): PluginStorage & { saved: Record<string, object> } {
  return {
    dir: '',
    saved,
    kv<T extends object>({ namespace = 'kv', defaults }: { namespace?: string; defaults: T }): KvStore<T> {
      const snapshot = () => structuredClone({ ...defaults, ...saved[namespace] });
      return {
        snapshot,
        get: (key) => snapshot()[key],
        set(partial) {
          saved[namespace] = structuredClone({ ...saved[namespace], ...partial });
          return snapshot();
        },
        clear: () => void (saved[namespace] = {}),
      };
    },
  };
}
