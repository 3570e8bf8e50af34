import { warnOnce } from './checks';

/** How long a module that failed to load is left alone. */
export const MODULE_RETRY_MS = 5000;

const loadsInFlight = new Set<Promise<unknown>>();

/** Code that is fetched when it is first wanted. Nothing waits for it: what it draws is left out until it is there. */
export function lazyModule<Module>(
  feature: string,
  load: () => Promise<Module>,
): (onLoaded: (module: Module) => void) => void {
  const state = { busy: false, loaded: false, failedAt: -Infinity };
  const run = async (onLoaded: (module: Module) => void): Promise<void> => {
    try {
      const module = await load();
      state.loaded = true;
      onLoaded(module);
    } catch (error) {
      state.failedAt = performance.now();
      const reason = error instanceof Error ? error.message : String(error);
      const text = `its code couldn't be loaded (${reason}) - left out for now, and tried again when next wanted`;
      warnOnce(state, `${feature}: ${text}`);
    } finally {
      state.busy = false;
    }
  };
  return (onLoaded) => {
    if (state.busy || state.loaded || performance.now() - state.failedAt < MODULE_RETRY_MS) return;
    state.busy = true;
    const loading = run(onLoaded).finally(() => loadsInFlight.delete(loading));
    loadsInFlight.add(loading);
  };
}

/** Settles when everything that is being fetched now has come or failed; null when nothing is. */
export function pendingLazyLoads(): Promise<unknown> | null {
  return loadsInFlight.size === 0 ? null : Promise.all(loadsInFlight);
}
