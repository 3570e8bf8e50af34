import { useMutation, useQueryClient } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { repositoryObject } from '../contracts';
import { invalidateGitQueries } from './queries/gitQueries';
import { toastError } from './toastError';

/** Makes a folder a repository. Git's own words say why that did not work. */
export function useInitRepository() {
  const sdk = useSdk();
  const queries = useQueryClient();
  const repository = useDomainObject(repositoryObject);
  const { isPending, mutateAsync } = useMutation({
    async mutationFn(directory: string) {
      if (!repository) throw new Error("Git isn't available.");
      await repository.methods.init({ directory });
      await invalidateGitQueries(queries, ['repositoryType', 'branches', 'status']);
    },
  });
  const init = async (directory: string, onDone?: () => void) => {
    try {
      await mutateAsync(directory);
    } catch (error) {
      toastError(sdk, 'Could not initialize git', messageOf(error, 'Unknown git error.'));
      return;
    }
    onDone?.();
  };
  return { isPending, init };
}
