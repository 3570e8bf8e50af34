import { kernelWindowsObject, openRepairedStore, type PluginSdk, type WindowRecord } from '@vorn/kernel';
import type { OpenWindowRequest } from '@vorn/kernel/main';
import type { OpenKvStore } from '../platform/stores/featureKvStore';

/** Hidden windows come last. */
const rankOf = (window: WindowRecord | undefined) => Number(window?.hidden ?? false);

/** Brings the windows beside the main one over a start that the program makes by itself. */
export class KeptWindows {
  readonly #store;

  constructor(
    openStore: OpenKvStore,
    private readonly kernelSdk: Pick<PluginSdk, 'domainObjects' | 'logger'>,
  ) {
    const fields = { windows: kernelWindowsObject.methods.open.input.array() };
    const defaults = { windows: [] as (OpenWindowRequest & { key?: string | undefined })[] };
    this.#store = openRepairedStore({ kv: openStore }, { namespace: 'kept-windows', fields, defaults });
  }

  keep(requests: ReadonlyMap<string, OpenWindowRequest>): void {
    const { windows = {} } = this.#windows?.getState() ?? {};
    // The main window goes to the session of the first one.
    const ids = Array.from(requests.keys()).toSorted((one, other) => rankOf(windows[one]) - rankOf(windows[other]));
    try {
      this.#store.set({ windows: ids.map((id) => ({ ...requests.get(id)!, key: windows[id]?.key })) });
    } catch (error) {
      this.kernelSdk.logger.warn('Only the main window will open again', error);
    }
  }

  async reopen(): Promise<void> {
    const windows = this.#store.get('windows');
    if (windows.length === 0) return;
    const warn = (error: unknown) => this.kernelSdk.logger.warn('Not all windows could be opened again', error);
    try {
      // First: a window that does harm must not come back with each start.
      this.#store.set({ windows: [] });
      // The plugin of one may be gone, and the others still open.
      for (const window of windows) await this.#windows?.methods.open(window).catch(warn);
    } catch (error) {
      warn(error);
    }
  }

  get #windows() {
    return this.kernelSdk.domainObjects.get(kernelWindowsObject);
  }
}
