import { QueryClient, queryOptions } from '@tanstack/react-query';
import type { DomainObjectHandle } from '@vorn/kernel';
import type { z } from 'zod';
import type { repositoryObject } from '../../contracts';

type Repository = DomainObjectHandle<typeof repositoryObject>;

/** The window's answers about repositories. Git works without a network, so nothing waits for one. */
export const createGitQueryClient = () =>
  new QueryClient({
    defaultOptions: { queries: { retry: false, networkMode: 'always' }, mutations: { networkMode: 'always' } },
  });

/** The key of an answer about a folder; without a folder, how all keys of its kind begin. */
export const gitQueryKey = (kind: string, directory?: string): readonly unknown[] =>
  directory === undefined ? ['git', kind] : ['git', kind, { directory }];

type FolderQuestion =
  | 'repositoryType'
  | 'branches'
  | 'defaultBranch'
  | 'statusSummary'
  | 'originUrl'
  | 'workingTreeStats'
  | 'worktrees';

type Answer<Question extends FolderQuestion> = z.output<(typeof repositoryObject)['methods'][Question]['output']>;

interface Freshness {
  staleTime?: number;
  refetchOnWindowFocus?: 'always';
}

/** Asks the repository object about a folder. An empty one stands for no folder yet. */
const folderQuery =
  <Question extends FolderQuestion>(kind: Question, freshness: Freshness = {}) =>
  (repository: Repository | undefined, directory: string) =>
    queryOptions({
      ...freshness,
      queryKey: gitQueryKey(kind, directory),
      enabled: repository !== undefined && directory !== '',
      queryFn: async () => {
        if (!repository) throw new Error("Git isn't available.");
        type Ask = (folder: { directory: string }) => Promise<Answer<Question>>;
        return (repository.methods[kind] as Ask)({ directory });
      },
    });

export const repositoryTypeQuery = folderQuery('repositoryType');
export const branchesQuery = folderQuery('branches');
export const defaultBranchQuery = folderQuery('defaultBranch');
export const statusQuery = folderQuery('statusSummary');
export const originUrlQuery = folderQuery('originUrl');
export const workingTreeStatsQuery = folderQuery('workingTreeStats');
export const worktreesQuery = folderQuery('worktrees', { staleTime: 60_000, refetchOnWindowFocus: 'always' });

/** Marks the answers of these kinds out of date, for all folders. Resolves when those in view are there anew. */
export async function invalidateGitQueries(queries: QueryClient, kinds: readonly FolderQuestion[]): Promise<void> {
  await Promise.all(kinds.map((kind) => queries.invalidateQueries({ queryKey: gitQueryKey(kind) })));
}
