import type { Query, QueryClient } from '@tanstack/react-query';
import type { Disposer, DomainObjectHandle } from '@vorn/kernel';
import { createFileWatchFilter, type fileWatcherObject, toSlashPath } from '@vorn/plugin-work-sessions/contracts';
import { gitQueryKey } from './gitQueries';

const QUIET_MS = 75;
const LONGEST_WAIT_MS = 1000;

/** Files that change all the time without changing any answer. */
const NOISE = [
  '**/node_modules/**',
  '**/.git/lfs/**',
  '**/.git/logs/**',
  '**/.git/worktrees/*/logs/**',
  '**/.git/objects/**',
  '**/.git/subtree-cache/**',
  '**/.git/**/*.lock',
  '**/.git/**/FETCH_HEAD',
  '**/.git/**/ORIG_HEAD',
  '**/.git/**/COMMIT_EDITMSG',
  '**/.git/**/fsmonitor--daemon/**',
  '**/*.watchman-cookie-*',
];

const WORKING_TREE_KINDS = ['statusSummary', 'workingTreeStats'];
const ALL_KINDS = [...WORKING_TREE_KINDS, 'branches', 'defaultBranch', 'repositoryType', 'worktrees'];

/** Git's own folder may have any name, such as that of a bare repository with worktrees. What lies in it tells then. */
const GIT_METADATA = /(?:^|[\\/])(?:\.git(?:[\\/]|$)|(?:HEAD|index|packed-refs)$|refs[\\/](?:heads|remotes)[\\/])/;

/** Two spellings of one path become the same text. */
function comparablePath(path: string): string {
  const plain = toSlashPath(path).replace(/\/+$/, '');
  return /^[a-z]:\//i.test(plain) ? plain.toLowerCase() : plain;
}

function directoryOf({ queryKey }: Query): string | undefined {
  const { directory } = (queryKey[2] ?? {}) as { directory?: unknown };
  return typeof directory === 'string' ? comparablePath(directory) : undefined;
}

interface Batch {
  since?: number;
  gitMetadata: boolean;
  paths: Set<string>;
}

/** Marks answers about repositories out of date as their files change. */
export function watchGitQueryInvalidation(
  queries: QueryClient,
  watcher: Pick<DomainObjectHandle<typeof fileWatcherObject>, 'on'>,
): Disposer {
  const cache = queries.getQueryCache();
  const withoutNoise = createFileWatchFilter({ excludes: NOISE });
  const newBatch = (): Batch => ({ gitMetadata: false, paths: new Set() });
  /** Queries that were being asked when their files changed: their answer may be from before. */
  const askAgain = new Set<string>();
  let batch = newBatch();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const invalidate = ({ queryKey }: Query) =>
    void queries.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false });

  function flush(): void {
    const { gitMetadata, paths } = batch;
    batch = newBatch();
    const isTouched = (query: Query) => {
      const directory = directoryOf(query);
      if (gitMetadata || directory === undefined) return true;
      return [...paths].some((path) => path === directory || path.startsWith(`${directory}/`));
    };
    for (const kind of gitMetadata ? ALL_KINDS : WORKING_TREE_KINDS) {
      for (const query of cache.findAll({ queryKey: gitQueryKey(kind) })) {
        if (!isTouched(query)) continue;
        if (query.state.fetchStatus === 'idle') invalidate(query);
        else askAgain.add(query.queryHash);
      }
    }
  }

  const stopListening = watcher.on('changed', ({ root, changes }) => {
    const wanted = withoutNoise(changes);
    if (wanted.length === 0) return;
    for (const { path } of wanted) {
      // A whole folder that goes or comes back takes its repository along.
      if (path === root || GIT_METADATA.test(path)) batch.gitMetadata = true;
      else batch.paths.add(comparablePath(path));
    }
    const now = performance.now();
    batch.since ??= now;
    clearTimeout(timer);
    timer = setTimeout(flush, Math.max(0, Math.min(QUIET_MS, LONGEST_WAIT_MS - (now - batch.since))));
  });
  const stopFollowing = cache.subscribe(({ type, query }) => {
    const hasEnded = type === 'removed' || query.state.fetchStatus === 'idle';
    if (!hasEnded || !askAgain.delete(query.queryHash)) return;
    if (type !== 'removed') invalidate(query);
  });
  return () => {
    clearTimeout(timer);
    stopFollowing();
    void stopListening();
  };
}
