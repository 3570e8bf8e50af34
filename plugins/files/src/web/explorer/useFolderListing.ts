import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { pathGlob, watchFileChanges, watchReturns } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState } from 'react';
import type { FileGitStatusEntry, FileTreeList } from '../../contracts';
import { folderQuery, requireDocuments, useFilesServices } from '../services';
import type { ExplorerTree } from './ExplorerTree';

const QUIET_MS = 300;
const KEPT = { staleTime: 30_000, gcTime: 300_000, refetchOnMount: 'always', refetchOnWindowFocus: 'always' } as const;
/** To look for equal entries in a long list takes longer than to draw what differs. */
const LONG = { structuralSharing: false } as const;

type FileStatuses = { entries: FileGitStatusEntry[] } | null | undefined;

/** Nothing is drawn anew for a change that git says the same of. */
function keepSameStatus(before: unknown, after: unknown): unknown {
  const [known, entries] = [before, after].map((status) => (status as FileStatuses)?.entries);
  const isSame = ({ path, status }: FileGitStatusEntry, index: number) =>
    known?.[index]?.path === path && known[index].status === status;
  return known?.length === entries?.length && entries?.every(isSame) ? before : after;
}

/** The folder's entries and what git says of them, as they are on disk. */
export function useFolderListing(folder: string, tree: ExplorerTree) {
  const { sdk, queries } = useFilesServices();
  const workspaceDirectory = folder;
  const [openLinks, setOpenLinks] = useState(tree.openLinks);
  const list = useQuery({
    ...KEPT,
    ...LONG,
    placeholderData: keepPreviousData,
    queryKey: [...folderQuery('workspace-list', folder), openLinks],
    queryFn: async () => {
      const { list: read } = requireDocuments(sdk);
      const linked = openLinks.map(async (link): Promise<FileTreeList> => {
        // One that is gone, or cannot be read, is shown empty.
        const none = { paths: [], links: [], unread: [], truncated: false };
        const below = await read({ workspaceDirectory, relativePath: link }).catch(() => none);
        const fromTop = (paths: readonly string[]) => paths.map((path) => link + path);
        return { ...below, paths: fromTop(below.paths), links: fromTop(below.links), unread: fromTop(below.unread) };
      });
      const lists = await Promise.all([read({ workspaceDirectory }), ...linked]);
      return {
        paths: [...new Set(lists.flatMap(({ paths }) => paths))],
        links: lists.flatMap(({ links }) => links),
        unread: lists.flatMap(({ unread }) => unread),
        truncated: lists.some(({ truncated }) => truncated),
      };
    },
  });
  const { links, unread } = list.data ?? {};
  useEffect(() => {
    const { model } = tree;
    const known = new Set([...(links ?? []), ...(unread ?? [])]);
    const isClosed = (link: string) => {
      const entry = model.getItem(link);
      return !entry || !('isExpanded' in entry) || !entry.isExpanded();
    };
    const look = () => {
      // Whoever opens a folder is on it. To look at all links, of which installed packages have thousands, takes long.
      const current = model.getFocusedPath() ?? '';
      const candidates = known.has(current) && !isClosed(current) ? [...tree.openLinks, current] : tree.openLinks;
      // A search closes folders for as long as it lasts, and looks through what was listed of them.
      const closed = model.getSearchValue() === '' ? candidates.filter(isClosed) : [];
      const open = [...new Set(candidates)].filter((link) => !closed.some((above) => link.startsWith(above)));
      if (open.join('\0') === tree.openLinks.join('\0')) return;
      tree.openLinks = open;
      setOpenLinks(open);
    };
    return known.size > 0 ? model.subscribe(look) : undefined;
  }, [tree, links, unread]);
  const status = useQuery({
    ...KEPT,
    structuralSharing: keepSameStatus,
    queryKey: folderQuery('git-status', folder),
    queryFn: async () => requireDocuments(sdk).gitStatus({ workspaceDirectory }),
  });

  useEffect(() => {
    const timers = new Map<string, ReturnType<typeof setTimeout>>();
    const markStale = (kind: 'workspace-list' | 'git-status') => {
      clearTimeout(timers.get(kind));
      const asked = { queryKey: folderQuery(kind, folder) };
      const ask = () => queries.invalidateQueries(asked, { cancelRefetch: false });
      const mark = async () => {
        // That answer may be from before the change.
        if (queries.isFetching(asked) > 0) await ask();
        await ask();
      };
      timers.set(
        kind,
        setTimeout(() => void mark(), QUIET_MS),
      );
    };
    // A commit changes none of the files, and git's own data may lie elsewhere: that of a worktree does.
    const includes = [pathGlob(folder, { withContents: true }), '**/.git/**/index'];
    const stop = watchFileChanges(sdk, { includes }, (changes) => {
      markStale('git-status');
      if (changes.some(({ type }) => type !== 'update')) markStale('workspace-list');
    });
    // The library itself hears only of a window that was hidden.
    const stopReturns = watchReturns(sdk, () => queries.getQueryCache().onFocus());
    return () => {
      void stopReturns();
      for (const timer of timers.values()) clearTimeout(timer);
      void stop();
    };
  }, [sdk, queries, folder]);

  return { list, status };
}
