import type { PluginSdk } from '@vorn/kernel';
import type { ContributedStore } from '@vorn/plugin-work-sessions/contracts';
import { openFilesObject } from '../../contracts';

/** The panes of all windows that hold unsaved changes. */
export function createUnsavedPanes(sdk: PluginSdk): ContributedStore<ReadonlySet<string>> {
  let panes: ReadonlySet<string> = new Set();
  const listeners = new Set<() => void>();
  const update = (ids: string[]) => {
    if (ids.length === panes.size && ids.every((id) => panes.has(id))) return;
    panes = new Set(ids);
    for (const listener of listeners) listener();
  };
  sdk.domainObjects.track(openFilesObject, {
    added(openFiles) {
      const read = () => update(openFiles.getState().documents.flatMap(({ paneId, dirty }) => (dirty ? [paneId] : [])));
      openFiles.subscribe(read);
      read();
    },
    removed: () => update([]),
  });
  return {
    get: () => panes,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
