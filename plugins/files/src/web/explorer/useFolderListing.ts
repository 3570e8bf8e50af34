import { useQuery } from '@tanstack/react-query';
import { pathGlob, watchFileChanges } from '@vorn/plugin-work-sessions/contracts';
import { useEffect } from 'react';
import { documentsObject } from '../../contracts';
import { folderQuery, useFilesServices } from '../services';

const QUIET_MS = 300;
const KEPT = { staleTime: 30_000, gcTime: 300_000, refetchOnMount: 'always', refetchOnWindowFocus: 'always' } as const;
/** To look for equal entries in a long list takes longer than to draw what differs. */
const LONG = { structuralSharing: false } as const;

/** The folder's entries and what git says of them, as they are on disk. */
export function useFolderListing(folder: string) {
  const { sdk, queries } = useFilesServices();
  const documents = () => {
    const object = sdk.domainObjects.get(documentsObject);
    if (!object) throw new Error('Files are unavailable.');
    return object.methods;
  };
  const workspaceDirectory = folder;
  const list = useQuery({
    ...KEPT,
    ...LONG,
    queryKey: folderQuery('workspace-list', folder),
    queryFn: async () => documents().list({ workspaceDirectory }),
  });
  const status = useQuery({
    ...KEPT,
    queryKey: folderQuery('git-status', folder),
    queryFn: async () => documents().gitStatus({ workspaceDirectory }),
  });

  useEffect(() => {
    const timers = new Map<string, ReturnType<typeof setTimeout>>();
    const markStale = (kind: 'workspace-list' | 'git-status') => {
      clearTimeout(timers.get(kind));
      const mark = () => void queries.invalidateQueries({ queryKey: folderQuery(kind, folder) });
      timers.set(kind, setTimeout(mark, QUIET_MS));
    };
    const stop = watchFileChanges(sdk, { includes: [pathGlob(folder, { withContents: true })] }, (changes) => {
      markStale('git-status');
      if (changes.some(({ type }) => type !== 'update')) markStale('workspace-list');
    });
    return () => {
      for (const timer of timers.values()) clearTimeout(timer);
      void stop();
    };
  }, [sdk, queries, folder]);

  return { list, status };
}
