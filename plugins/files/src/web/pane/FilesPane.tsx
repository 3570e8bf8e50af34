/*
 * Shows what a session's pane asks for: one file, or the tree of a folder. The session's folders
 * are read from the shared state and go into targetOfPane together with the pane's record, and the
 * target that comes back decides between FileView and FilesExplorer. Both get the same query
 * client. A session without a folder gets the empty state before either is considered.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import {
  type PaneProps,
  primaryFolderOf,
  workSessionFolders,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { EmptyState } from '@vorn/ui';
import { FolderX } from 'lucide-react';
import { useMemo, useState } from 'react';
import { FilesExplorer } from '../explorer/FilesExplorer';
import { useFilesServices } from '../services';
import { FileView } from './FileView';
import { targetOfPane } from './paneLocation';

/** The folders that the session works in. They keep their identity until one of them changes. */
function useSessionFolders(workSessionId: string) {
  const { sdk } = useFilesServices();
  const session = useDomainState(workSessionsObject, ({ workSessions }) =>
    workSessions.find(({ id }) => id === workSessionId),
  );
  const workspace = useDomainState(workspacesObject, ({ workspaces }) =>
    workspaces.find(({ id }) => id === session?.workspaceId),
  );
  // The text serves as the memo's key: equal folders give equal text, so the parsed array stays
  // the same object and the target that is memoized on it is not worked out again.
  const folders = JSON.stringify(session && workspace ? workSessionFolders(sdk, workSessionId) : []);
  return useMemo(() => JSON.parse(folders) as ReturnType<typeof workSessionFolders>, [folders]);
}

/** A file, or without one the tree of a folder. */
export function FilesPane({ workSessionId, pane, keyboardRef }: PaneProps) {
  const { queries } = useFilesServices();
  const folders = useSessionFolders(workSessionId);
  const target = useMemo(() => targetOfPane(pane, folders), [pane, folders]);
  const [chosen, setChosen] = useState(pane.metadata.workspaceDirectory);
  // A choice counts only as long as the session has that folder. With '/a' chosen and only '/b'
  // left, the primary folder is shown.
  const folder = folders.find(({ path }) => path === chosen)?.path ?? primaryFolderOf(folders)?.path;

  if (!folder) {
    return (
      <EmptyState
        className="h-full"
        icon={<FolderX />}
        title="No workspace selected"
        description="Choose a workspace for this session to browse its files."
      />
    );
  }
  // The explorer has the folder as its key, so another folder starts a new explorer and no state
  // of the old tree is carried over.
  return (
    <QueryClientProvider client={queries}>
      {target.file || target.isOutside ? (
        <FileView {...{ workSessionId, pane, folders, target, keyboardRef }} />
      ) : (
        <FilesExplorer
          key={folder}
          {...{ workSessionId, pane, folders, folder, keyboardRef }}
          onFolderChange={setChosen}
        />
      )}
    </QueryClientProvider>
  );
}
