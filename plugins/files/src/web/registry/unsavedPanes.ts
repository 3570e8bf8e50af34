/*
 * Keeps a set of the ids of panes with unsaved changes, drawn from the open files object and
 * emptied when that object goes.
 */
import { createValue, type PluginSdk } from '@vorn/kernel';
import type { ContributedStore } from '@vorn/plugin-work-sessions/contracts';
import { openFilesObject } from '../../contracts';

/** The panes of all windows that hold unsaved changes. */
export function createUnsavedPanes(sdk: PluginSdk): ContributedStore<ReadonlySet<string>> {
  const panes = createValue<ReadonlySet<string>>(new Set());
  // The old set stays where the ids are the same, so a report that only changes a path brings no
  // new set.
  const update = (ids: string[]) =>
    panes.set((before) => (ids.length === before.size && ids.every((id) => before.has(id)) ? before : new Set(ids)));
  sdk.domainObjects.track(openFilesObject, {
    added(openFiles) {
      const read = () => update(openFiles.getState().documents.flatMap(({ paneId, dirty }) => (dirty ? [paneId] : [])));
      openFiles.subscribe(read);
      read();
    },
    removed: () => update([]),
  });
  return panes;
}
