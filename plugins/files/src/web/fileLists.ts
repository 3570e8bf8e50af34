import { isCancelledError, type QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { watchFileChanges } from '@vorn/plugin-work-sessions/contracts';
import { documentsObject, type FileList } from '../contracts';

const FRESH_MS = 30_000;
const KEPT_MS = 300_000;
const FILE_LISTS = ['vorn.files', 'file-lists'];
const noFiles: FileList = { paths: [], truncated: false };

/** The files of a folder that people mean when they name one. */
export const fileListQuery = ({ domainObjects }: Pick<PluginSdk, 'domainObjects'>, folder: string) => ({
  queryKey: [...FILE_LISTS, folder],
  queryFn: async () =>
    (await domainObjects.get(documentsObject)?.methods.listFiles({ workspaceDirectory: folder })) ?? noFiles,
  staleTime: FRESH_MS,
  gcTime: KEPT_MS,
  structuralSharing: false,
});

export async function fetchFileList(sdk: PluginSdk, queries: QueryClient, folder: string): Promise<FileList> {
  const query = fileListQuery(sdk, folder);
  return queries.fetchQuery(query).catch((error: unknown) => {
    if (!isCancelledError(error)) throw error;
    // A file came or went meanwhile. While a build writes, that goes on: what is listed now is answered, and not kept.
    return query.queryFn();
  });
}

/** A list in which a file is missing, or one too many, is known no more. */
export const forgetChangedLists = (sdk: PluginSdk, queries: QueryClient): (() => void) =>
  watchFileChanges(sdk, { types: ['create', 'delete'] }, (changes) => {
    const hasChanged = (folder: string) => changes.some(({ path }) => path === folder || path.startsWith(`${folder}/`));
    queries.removeQueries({ queryKey: FILE_LISTS, predicate: ({ queryKey }) => hasChanged(String(queryKey.at(-1))) });
  });
