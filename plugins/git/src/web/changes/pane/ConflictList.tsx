import { useQueryClient } from '@tanstack/react-query';
import { requireObject } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { Button, PathLabel, VirtualList } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { repositoryObject } from '../../../contracts';
import { invalidateGitQueries } from '../../queries/gitQueries';

/** The files in conflict. One that shall stay as it is, such as a picture, has nothing to edit: here it is settled. */
export function ConflictList({ folder, paths }: { folder: string; paths: readonly string[] }) {
  const sdk = useSdk();
  const queries = useQueryClient();
  const resolve = (path: string) =>
    runAction(sdk, `Could not mark ${path} as resolved`, async () => {
      const git = requireObject(sdk.domainObjects, repositoryObject, "Git isn't available.");
      await git.methods.resolveConflict({ directory: folder, path });
      await invalidateGitQueries(queries, ['statusSummary']);
    });
  return (
    <VirtualList
      role="group"
      aria-label="Files in conflict"
      className="max-h-32 flex-none border-y border-border-subtle py-1"
      count={paths.length}
      estimateSize={() => 28}
      // The next file takes the place of the one that is settled, and the keyboard stays there.
      renderRow={(place) => {
        const path = paths[place]!;
        return (
          <div className="flex h-7 items-center gap-2 pr-1.5 pl-3 text-xs">
            <TriangleAlert className="flex-none text-warning" />
            <PathLabel steps={path.split('/')} title={path} />
            <Button
              size="xs"
              variant="ghost"
              aria-label={`Mark as resolved: ${path}`}
              // Who clicks twice, or holds the key, means this file only.
              onClick={({ detail }) => detail < 2 && void resolve(path)}
              onKeyDown={(event) => event.repeat && event.preventDefault()}
            >
              Mark as resolved
            </Button>
          </div>
        );
      }}
    />
  );
}
