/*
 * Offers a hook that initializes a repository in a folder, refreshes the queries this affects and
 * then calls back.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { repositoryObject } from '../contracts';
import { invalidateGitQueries } from './queries/gitQueries';

/** Makes a folder a repository. Git's own words say why that did not work. */
export function useInitRepository() {
  const sdk = useSdk();
  const queries = useQueryClient();
  const repository = useDomainObject(repositoryObject);
  const { isPending, mutateAsync } = useMutation({
    async mutationFn(directory: string) {
      // Thrown inside the mutation, so that an absent repository object takes the same path
      // through `runAction` as a failed init.
      if (!repository) throw new Error("Git isn't available.");
      await repository.methods.init({ directory });
      // Awaited, so `isPending` holds and `onDone` waits until the invalidation has finished.
      await invalidateGitQueries(queries, ['repositoryType', 'branches', 'statusSummary']);
    },
  });
  const init = async (directory: string, onDone?: () => void) => {
    if (await runAction(sdk, 'Could not initialize git', () => mutateAsync(directory))) onDone?.();
  };
  return { isPending, init };
}
