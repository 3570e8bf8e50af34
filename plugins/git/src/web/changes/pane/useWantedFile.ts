import { useQuery } from '@tanstack/react-query';
import { useDomainObject } from '@vorn/kernel/react';
import {
  PaneMemory,
  type PaneProps,
  resolveWorkspacePath,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { CHANGES_PANE_METADATA_KEYS, repositoryObject } from '../../../contracts';
import { repositoryTypeQuery } from '../../queries/gitQueries';
import type { StreamedWorkingTreeDiff } from '../stream/StreamedWorkingTreeDiff';

/** What the agent's tool asks the pane to show. */
function useRequestedFile({ metadata }: PaneProps['pane'], folders: readonly WorkspacePathFolder[]) {
  const folder = metadata[CHANGES_PANE_METADATA_KEYS.workspaceDirectory];
  const path = metadata[CHANGES_PANE_METADATA_KEYS.revealPath];
  const request = metadata[CHANGES_PANE_METADATA_KEYS.revealRequest];
  return useMemo(
    () => ({ request, folder: folders.find((known) => known.path === folder)?.path, path: request && path }),
    [request, folder, path, folders],
  );
}

/** What the agent asked panes to show last, and has been shown. */
const shownRequests = new PaneMemory<string | undefined>(100);

/** The folders that panes showed last. */
const shownFolders = new PaneMemory<string | undefined>(100, 'changed-folders');

/** The folder that the pane shows, and the file in it that the agent wants to be seen. */
export function useWantedFile(pane: PaneProps['pane'], folders: readonly WorkspacePathFolder[], primaryFolder: string) {
  const requested = useRequestedFile(pane, folders);
  const [lastRequest, setLastRequest] = useState(requested.request);
  const [isShown] = useState(() => shownRequests.recall(pane.id) === requested.request);
  const [chosenFolder, setChosenFolder] = useState(
    () => (isShown ? shownFolders.recall(pane.id) : undefined) ?? requested.folder,
  );
  const [wantedPath, setWantedPath] = useState(isShown ? undefined : requested.path);
  useEffect(() => shownFolders.keep(pane.id, chosenFolder), [pane.id, chosenFolder]);
  if (requested.request !== lastRequest) {
    setLastRequest(requested.request);
    setWantedPath(requested.path);
    if (requested.folder) setChosenFolder(requested.folder);
  }
  const folder = folders.find(({ path }) => path === chosenFolder)?.path ?? primaryFolder;
  return {
    folder,
    chooseFolder: setChosenFolder,
    wanted: { path: wantedPath, request: lastRequest },
    forgetWanted: useCallback(() => setWantedPath(undefined), []),
  };
}

interface Reveal extends Pick<ReturnType<typeof useWantedFile>, 'folder' | 'wanted' | 'forgetWanted'> {
  diff: StreamedWorkingTreeDiff;
  paneId: string;
}

/** Where the wanted file stands among the changes, until it has been shown. The diff is to be open already. */
export function useReveal({ diff, paneId, folder, wanted, forgetWanted }: Reveal) {
  const { path, request } = wanted;
  const { data: repository } = useQuery(repositoryTypeQuery(useDomainObject(repositoryObject), folder));
  const top = repository?.kind === 'regular' ? repository.topLevelWorkingDirectory : undefined;
  const reveal = useMemo(() => {
    if (!path || top === undefined) return undefined;
    // The patch counts from the top of the repository.
    const place = resolveWorkspacePath([{ path: top, isPrimary: true }], `${folder}/${path}`);
    return { path: place?.relativePath ?? path, request };
  }, [path, top, folder, request]);
  useEffect(() => {
    if (!reveal) return undefined;
    let isLatest = true;
    // A file without changes is not waited for: the list would jump to it whenever it gets some.
    void diff.settle().then(() => {
      if (!isLatest) return;
      shownRequests.keep(paneId, reveal.request);
      forgetWanted();
    });
    return () => void (isLatest = false);
  }, [diff, paneId, reveal, forgetWanted]);
  return reveal;
}
