import { type FileDiffMetadata, hydratePartialDiff } from '@pierre/diffs';
import { messageOf } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { useCallback } from 'react';
import { repositoryObject } from '../../../contracts';
import { toastError } from '../../toastError';
import type { StreamedWorkingTreeDiff } from '../stream/StreamedWorkingTreeDiff';
import { filesOfDiff, isDiffBetween } from './diffFileLoader';

/** Loads the texts of a file whose unchanged lines are asked for. */
export function useUnchangedLines(directory: string, diff: StreamedWorkingTreeDiff) {
  const sdk = useSdk();
  return useCallback(
    async (fileDiff: FileDiffMetadata) => {
      const { name, prevName } = fileDiff;
      const load = async () => {
        const repository = sdk.domainObjects.get(repositoryObject);
        if (!repository) throw new Error("Git isn't available.");
        return repository.methods.getDiffContents({ directory, path: name, ...(prevName && { oldPath: prevName }) });
      };
      try {
        const contents = await load();
        if (!isDiffBetween(fileDiff, contents)) {
          // The file has changed since. Its lines belong to the diff of now, which takes the place of this one.
          await diff.refresh();
          const latest = await load();
          diff.changeFileDiff(name, (fresh) =>
            fresh.isPartial && isDiffBetween(fresh, latest)
              ? hydratePartialDiff('clone', fresh, filesOfDiff(fresh, latest))
              : fresh,
          );
        }
        return filesOfDiff(fileDiff, contents);
      } catch (error) {
        toastError(sdk, "Couldn't show the unchanged lines", messageOf(error));
        throw error;
      }
    },
    [sdk, diff, directory],
  );
}
