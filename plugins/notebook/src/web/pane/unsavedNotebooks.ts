import type { DomainObjectHandle, PluginSdk } from '@vorn/kernel';
import { type ContributedStore, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND, notebooksObject, paneNotebookId } from '../../contracts';

/** The panes whose notebooks hold unsaved changes; their tabs show it. */
export function createUnsavedNotebooks(sdk: PluginSdk): ContributedStore<ReadonlySet<string>> {
  let unsaved: ReadonlySet<string> = new Set();
  let notebooks: DomainObjectHandle<typeof notebooksObject> | undefined;
  let panes: DomainObjectHandle<typeof panesObject> | undefined;
  const listeners = new Set<() => void>();

  const update = () => {
    const dirty = notebooks?.getState().dirty ?? {};
    const hasAny = Object.keys(dirty).length > 0;
    const sessions = hasAny ? Object.values(panes?.getState().byWorkSession ?? {}) : [];
    const ids = sessions
      .flatMap((session) => session.panes)
      .filter((pane) => pane.kind === NOTEBOOK_PANE_KIND && dirty[paneNotebookId(pane) ?? ''])
      .map(({ id }) => id);
    if (ids.length === unsaved.size && ids.every((id) => unsaved.has(id))) return;
    unsaved = new Set(ids);
    for (const listener of listeners) listener();
  };
  sdk.domainObjects.track(notebooksObject, {
    added(handle) {
      notebooks = handle;
      handle.subscribe(update);
      update();
    },
    removed() {
      notebooks = undefined;
      update();
    },
  });
  sdk.domainObjects.track(panesObject, {
    added(handle) {
      panes = handle;
      handle.subscribe(update);
      update();
    },
    removed: () => (panes = undefined),
  });
  return {
    get: () => unsaved,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
