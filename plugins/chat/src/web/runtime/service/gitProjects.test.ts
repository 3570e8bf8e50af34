/*
 * Checks that a cached "not a git project" answer is marked stale by the right file change and
 * left alone by others. File events go through a hand-made watcher into `followGitProjects`, and
 * the query cache shows the outcome.
 */
import { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import type { FileChange } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { followGitProjects, gitProjectKey } from './gitProjects';

test('whether a folder is a git project is asked again once it becomes one', () => {
  let tell: (event: { root: string; changes: FileChange[] }) => void = () => {};
  const watcher = { on: (_name: string, listener: typeof tell) => void (tell = listener) };
  // Hands over the watcher immediately, so `tell` is already the real listener when
  // `followGitProjects` returns.
  const track = (_object: unknown, { added }: { added(handle: typeof watcher): void }) => added(watcher);
  const queries = new QueryClient();
  // The answer has to be in the cache first: without an entry there is no state to mark. Nothing
  // observes the query, so the mark stays to be read.
  queries.setQueryData(gitProjectKey('/app'), false);
  followGitProjects({ domainObjects: { track } } as unknown as PluginSdk, queries);
  const isAskedAgain = () => queries.getQueryState(gitProjectKey('/app'))?.isInvalidated;
  // A file called HEAD outside `.git` must not count; the name alone is not enough.
  tell({ root: '/app', changes: [{ path: '/app/src/HEAD', type: 'create' }] });
  expect(isAskedAgain()).toBe(false);
  tell({ root: '/app', changes: [{ path: '/app/.git/HEAD', type: 'create' }] });
  expect(isAskedAgain()).toBe(true);
});
