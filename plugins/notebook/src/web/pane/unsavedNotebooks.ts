/*
 * Joins the notebooks' dirty marks with the panes of all work sessions into a set of pane ids. A
 * state change of either object recomputes the whole set from the handles held here, so it does
 * not matter which of the two appears first.
 */
import { createValue, type DomainObjectHandle, type PluginSdk } from '@vorn/kernel';
import { type ContributedStore, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND, notebooksObject, paneNotebookId } from '../../contracts';

/** The panes whose notebooks hold unsaved changes; their tabs show it. */
export function createUnsavedNotebooks(sdk: PluginSdk): ContributedStore<ReadonlySet<string>> {
  const unsaved = createValue<ReadonlySet<string>>(new Set());
  let notebooks: DomainObjectHandle<typeof notebooksObject> | undefined;
  let panes: DomainObjectHandle<typeof panesObject> | undefined;

  const update = () => {
    const dirty = notebooks?.getState().dirty ?? {};
    const hasAny = Object.keys(dirty).length > 0;
    // With nothing dirty the panes are not walked at all, and the set comes out empty.
    const sessions = hasAny ? Object.values(panes?.getState().byWorkSession ?? {}) : [];
    const ids = sessions
      .flatMap((session) => session.panes)
      .filter((pane) => pane.kind === NOTEBOOK_PANE_KIND && dirty[paneNotebookId(pane) ?? ''])
      .map(({ id }) => id);
    // Hands back the same set object when the ids have not changed, so that a new object means new
    // content.
    unsaved.set((before) => (ids.length === before.size && ids.every((id) => before.has(id)) ? before : new Set(ids)));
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
  return unsaved;
}
