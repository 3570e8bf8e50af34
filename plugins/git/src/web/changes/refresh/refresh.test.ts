/*
 * Checks the two halves of auto refresh apart from the hook: which paths count as a change, and
 * when changes lead to a refresh. The first runs real filters over the scopes; the second drives a
 * cycle on fake timers and records the seconds of its refreshes.
 */
import { createFileWatchFilter } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RepositoryKind } from '../../../contracts';
import { changesWatchScopes } from './changesWatchScopes';
import { RefreshCycle } from './RefreshCycle';

const repository = (top: string, gitDir = `${top}/.git`): RepositoryKind => ({
  kind: 'regular',
  topLevelWorkingDirectory: top,
  gitDir,
});

// The brackets in '/r [x]' must be taken literally: read as a glob class they would match '/r
// x/a'. The worktree's git folder is b1 though its own folder is b, so the name has to come from
// gitDir.
test.each<[string, RepositoryKind | undefined, string[], string[]]>([
  [
    'a folder below the top of its repository',
    repository('/r [x]'),
    ['/r [x]/a', '/r [x]/.gitignore', '/r [x]/.git/HEAD', '/r [x]/.git/index', '/r [x]/.git/logs/HEAD'],
    [
      '/r x/a',
      '/r [x]/.git/index.lock',
      '/r [x]/.git/FETCH_HEAD',
      '/r [x]/.git/objects/1',
      '/r [x]/.git/logs/refs/heads/a',
      '/r [x]/.vorn/worktrees/b/a',
    ],
  ],
  [
    'a worktree',
    repository('/copies/b', '/main/.git/worktrees/b1'),
    ['/copies/b/a', '/main/.git/worktrees/b1/HEAD', '/main/.git/worktrees/b1/logs/HEAD'],
    ['/main/a', '/main/.git/HEAD', '/main/.git/worktrees/b/HEAD'],
  ],
  [
    'a folder that is not known yet',
    undefined,
    ['/w/folder/a', '/w/folder/.git/HEAD', '/main/.git/worktrees/folder/HEAD'],
    ['/w/folder2/a', '/w/a'],
  ],
])('what counts for %s', (_, kind, counted, ignored) => {
  const filters = changesWatchScopes('/w/folder', kind).map(createFileWatchFilter);
  const counts = (path: string) => filters.some((filter) => filter([{ path, type: 'update' }]).length > 0);
  // Comparing lists of the paths that went wrong lets a failure name them.
  expect(counted.filter((path) => !counts(path))).toEqual([]);
  expect(ignored.filter(counts)).toEqual([]);
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The seconds at which a diff is refreshed while changes come in. */
async function refreshes(changes: number[], { until = 20, visibleFrom = 0 } = {}) {
  const found: number[] = [];
  const start = Date.now();
  const seconds = () => Math.round((Date.now() - start) / 100) / 10;
  const cycle = new RefreshCycle({
    refresh: async () => void found.push(seconds()),
    // Resolves at the second visibleFrom, or at once when that has passed, and also on abort, so a
    // disposed cycle is not left waiting.
    whenVisible: (signal) =>
      new Promise((resolve) => {
        signal.addEventListener('abort', () => resolve());
        setTimeout(resolve, Math.max(0, visibleFrom - seconds()) * 1000);
      }),
  });
  for (const at of changes) setTimeout(() => cycle.changed(), at * 1000);
  await vi.advanceTimersByTimeAsync(until * 1000);
  cycle.dispose();
  // Another minute shows whether anything still pending would refresh after the disposal.
  await vi.advanceTimersByTimeAsync(60_000);
  return found;
}

test.each([
  ['none', [], {}, []],
  ['one', [1], {}, [2]],
  ['each half second until 5', [1, 1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5], {}, [6]],
  ['every two seconds', [1, 3, 5, 7, 9, 11, 13], {}, [2, 7, 12, 17]],
  ['some while out of view', [1, 3, 5], { visibleFrom: 10 }, [10]],
  ['one that comes as the pane goes', [19.5], {}, []],
])('changes: %s', async (_, changes, options, expected) => {
  expect(await refreshes(changes, options)).toEqual(expected);
});
