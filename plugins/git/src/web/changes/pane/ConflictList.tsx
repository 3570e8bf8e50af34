import { useQueryClient } from '@tanstack/react-query';
import { requireObject } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { Button, PathLabel, VirtualList } from '@vorn/ui';
import { Check, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { repositoryObject, type StatusSummary } from '../../../contracts';
import { invalidateGitQueries } from '../../queries/gitQueries';

interface ConflictListProps {
  folder: string;
  paths: readonly string[];
  deletedOn: StatusSummary['deletedOn'];
}

/** The files in conflict. One that shall stay as it is, such as a picture, has nothing to edit: here it is settled. */
export function ConflictList({ folder, paths, deletedOn }: ConflictListProps) {
  const sdk = useSdk();
  const queries = useQueryClient();
  /** The files as they were when the pointer came, and those that were marked here. */
  const [pointed, setPointed] = useState<ReadonlySet<string>>();
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  const open = new Set(paths);
  // One that was settled by being saved keeps its place under the pointer: else a click would settle the next one.
  const shown =
    pointed && paths.every((path) => pointed.has(path))
      ? [...pointed].filter((path) => open.has(path) || !marked.has(path))
      : paths;
  const resolve = (path: string) =>
    runAction(sdk, `Could not mark ${path} as resolved`, async () => {
      const git = requireObject(sdk.domainObjects, repositoryObject, "Git isn't available.");
      await git.methods.resolveConflict({ directory: folder, path });
      setMarked((others) => new Set([...others, path]));
      await invalidateGitQueries(queries, ['statusSummary']);
    });
  return (
    <VirtualList
      role="group"
      aria-label="Files in conflict"
      className="max-h-32 flex-none border-y border-border-subtle py-1"
      onPointerEnter={() => setPointed(open)}
      onPointerLeave={() => setPointed(undefined)}
      count={shown.length}
      estimateSize={() => 28}
      // The next file takes the place of the one that is marked, and the keyboard stays there.
      renderRow={(place) => {
        const path = shown[place]!;
        const isOpen = open.has(path);
        const side = deletedOn?.[path];
        return (
          <div className="flex h-7 items-center gap-2 pr-1.5 pl-3 text-xs">
            {isOpen ? <TriangleAlert className="flex-none text-warning" /> : <Check className="flex-none" />}
            <PathLabel steps={path.split('/')} title={path} />
            {side && <span className="flex-none text-muted-foreground">deleted {side}</span>}
            <Button
              size="xs"
              variant="ghost"
              className="aria-disabled:opacity-50"
              aria-label={`${isOpen ? 'Mark as resolved' : 'Resolved'}: ${path}`}
              aria-disabled={!isOpen}
              // Who clicks twice means this file only.
              onClick={({ detail }) => isOpen && detail < 2 && void resolve(path)}
            >
              {isOpen ? 'Mark as resolved' : 'Resolved'}
            </Button>
          </div>
        );
      }}
    />
  );
}
