/*
 * Builds the query options behind the choice of a GitHub repository: the status of the command
 * line tool, and the list of repositories, which waits until the caller says the tool is ready.
 */
import { queryOptions } from '@tanstack/react-query';
import type { DomainObjectHandle } from '@vorn/kernel';
import type { githubRepositoriesObject, repositoryObject } from '../../contracts';
import { gitQueryKey } from '../queries/gitQueries';

/** How often a list that is being fetched in the background is asked for again. */
const REFRESHING_MS = 5000;

export const githubCliStatusQuery = (repository: DomainObjectHandle<typeof repositoryObject> | undefined) =>
  queryOptions({
    queryKey: gitQueryKey('githubCliStatus'),
    enabled: repository !== undefined,
    staleTime: 60_000,
    // The assertion holds because enabled keeps the query idle without a handle;
    // registerCloneSources, which fetches directly, checks the handle itself.
    queryFn: async () => (await repository!.methods.githubCliStatus({})).status,
  });

export const githubRepositoriesQuery = (
  github: DomainObjectHandle<typeof githubRepositoriesObject> | undefined,
  isReady: boolean,
) =>
  queryOptions({
    queryKey: gitQueryKey('githubRepositories'),
    enabled: github !== undefined && isReady,
    queryFn: async () => github!.methods.list({}),
    // Asks every five seconds while the last answer says refreshing; the first answer that
    // doesn't, ends it.
    refetchInterval: ({ state }) => (state.data?.refreshing ? REFRESHING_MS : false),
  });
