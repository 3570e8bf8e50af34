/*
 * Compares the folders a workspace has with those it is to have, and counts the tabs with unsaved
 * changes whose file lies in the former but not in the latter. It draws nothing when there are
 * none.
 */
import { useDomainState, useSdk } from '@vorn/kernel/react';
import {
  resolveWorkspacePath,
  type Workspace,
  type WorkspaceFolderInput,
  workSessionFolders,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { filePathOfPane } from '../../panes/paneFiles';
import { useUnsavedPanes } from '../../panes/useUnsavedPanes';

interface RemovedFoldersWarningProps {
  workspace: Workspace;
  /** Those that the workspace is to have. */
  folders: readonly WorkspaceFolderInput[];
}

/** Says which unsaved changes could not be saved any more. */
export function RemovedFoldersWarning({ workspace, folders }: RemovedFoldersWarningProps) {
  const sdk = useSdk();
  const sessions = useDomainState(workSessionsObject, ({ workSessions }) => workSessions) ?? [];
  const unavailableIds = useDomainState(workspacesObject, (state) => state.unavailableFolderIds) ?? [];
  const ids = sessions.filter(({ workspaceId }) => workspaceId === workspace.id).map(({ id }) => id);
  // A moved folder takes them along to its new place.
  const hasNewPlace = folders.some(({ path }) => !workspace.folders.some((folder) => folder.path === path));
  // Without a path that is new, an unavailable folder counts as removed. With '/a' unavailable and
  // replaced by '/b', '/b' is new, so '/a' stays in the comparison and its files are not counted.
  const moved = hasNewPlace ? workspace.folders.filter(({ id }) => unavailableIds.includes(id)) : [];
  const { length: count } = useUnsavedPanes(ids).unsaved.filter(({ workSessionId, pane, implementation }) => {
    // A pane without a file path is inside nothing, fails the first test below and is not counted.
    const path = filePathOfPane(pane, implementation);
    const isIn = (places: readonly WorkspaceFolderInput[]) => path && resolveWorkspacePath(places, path);
    return (
      isIn(workSessionFolders(sdk, workSessionId)) &&
      !isIn([...workSessionFolders(sdk, workSessionId, folders), ...moved])
    );
  });
  if (count === 0) return null;
  return (
    <p role="status" className="text-xs text-warning">
      {count === 1 ? '1 tab has' : `${count} tabs have`} unsaved changes to files in a removed folder. They can only be
      saved once the folder is added again.
    </p>
  );
}
