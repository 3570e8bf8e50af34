import { kernelWindowsObject, type KvStore, type Logger, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import type { OpenWindowRequest } from '@vorn/kernel/main';
import type { OpenKvStore } from '../platform/featureKvStore';

/** The windows that were open beside the main one when the program started itself anew. */
export type KeptWindowsStore = KvStore<{ windows: OpenWindowRequest[] }>;

export function openKeptWindowsStore(openStore: OpenKvStore): KeptWindowsStore {
  const fields = { windows: kernelWindowsObject.methods.open.input.array() };
  return openRepairedStore({ kv: openStore }, { namespace: 'kept-windows', fields, defaults: { windows: [] } });
}

export async function reopenKeptWindows(
  store: KeptWindowsStore,
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  logger: Pick<Logger, 'warn'>,
): Promise<void> {
  const windows = store.get('windows');
  if (windows.length === 0) return;
  // First: a window that does harm must not come back with each start.
  store.set({ windows: [] });
  for (const window of windows) {
    await domainObjects
      .get(kernelWindowsObject)
      ?.methods.open(window)
      .catch((error: unknown) => logger.warn(`The window "${window.title}" could not be opened again`, error));
  }
}
