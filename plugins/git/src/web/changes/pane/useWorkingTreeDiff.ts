/*
 * Gives a pane the diff object it showed last, or a new one if none is remembered, and keeps it
 * open for the folder while mounted. The component renders from the object's own store, so a
 * remembered diff has its state at the first render.
 */
import { requireObject } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { repositoryObject } from '../../../contracts';
import { StreamedWorkingTreeDiff } from '../stream/StreamedWorkingTreeDiff';

/** The changes as panes have shown them. */
const shownDiffs = new PaneMemory<StreamedWorkingTreeDiff>(3);

/** The changes of a folder, as long as the pane shows them. */
export function useWorkingTreeDiff(paneId: string, folder: string) {
  const sdk = useSdk();
  // Runs at the first render only: another pane id later would not swap the diff.
  const [diff] = useState(
    () =>
      shownDiffs.recall(paneId) ??
      new StreamedWorkingTreeDiff(async (file) => {
        return requireObject(sdk.domainObjects, repositoryObject, "Git isn't available.").methods.getDiffContents(file);
      }),
  );

  const [unlimitedFolder, setUnlimitedFolder] = useState<string>();
  // The wish counts for one folder: after going to another and back, the limit holds again.
  const unlimited = unlimitedFolder === folder;
  if (unlimitedFolder !== undefined && !unlimited) setUnlimitedFolder(undefined);

  const state = useSyncExternalStore(diff.subscribe, diff.getState);
  useEffect(() => {
    shownDiffs.keep(paneId, diff);
    diff.open({ directory: folder, unlimited });
    return () => diff.close();
  }, [diff, paneId, folder, unlimited]);

  return { diff, state, /** However many they are. */ showAnyway: () => setUnlimitedFolder(folder) };
}
