import type { PluginSdk } from '@vorn/kernel';
import { generationObject } from '@vorn/plugin-core/contracts';
import { expect, test } from 'vitest';
import { repositoryObject } from '../../contracts';
import { createGitQueryClient } from '../queries/gitQueries';
import { RepositoryActionProgress } from './RepositoryActionProgress';
import { runRepositoryAction } from './runRepositoryAction';

test.each([
  ['switched to another one', ['feat', 'main'], 0],
  ['given another name', ['main'], 1],
])('a branch is %s while the commit message is written', async (_, branches, commits) => {
  let currentBranch = 'feat';
  const committed: unknown[] = [];
  const objects = new Map<unknown, object>([
    [
      repositoryObject,
      {
        status: async () => ({ currentBranch }),
        branches: async () => ({ branches: branches.map((name) => ({ name })) }),
        stageChanges: async () => ({ statusSummary: '', diffPatch: '', recentCommitSubjects: [] }),
        commit: async (commit: unknown) => void committed.push(commit),
      },
    ],
    [
      generationObject,
      {
        async generate() {
          currentBranch = 'main';
          return { message: 'Add a file' };
        },
      },
    ],
  ]);
  const get = (object: unknown) => objects.has(object) && { methods: objects.get(object) };
  const context = {
    sdk: { domainObjects: { get: (object: unknown) => get(object) || undefined } } as unknown as PluginSdk,
    queries: createGitQueryClient(),
    progress: new RepositoryActionProgress(),
    directory: '/demo',
    defaultBranch: 'main',
  };
  const failure = await runRepositoryAction(context, 'commit', (flows) => flows.commit());
  expect(committed).toHaveLength(commits);
  expect(failure?.details).toBe(
    commits === 0 ? 'The folder was on "feat" and is on "main" now. Nothing was committed.' : undefined,
  );
});
