/*
 * Runs repository actions without a kernel, against plain objects whose methods record what was
 * called. contextOf builds the context with a repository, a writer of texts and a real progress
 * object, and a test that needs more objects wraps its lookup. The tests check the order of the
 * steps, the answer of runRepositoryAction and what happens when something changes or stops
 * midway.
 */
import { type PluginSdk, silentLogger } from '@vorn/kernel';
import { generationObject } from '@vorn/plugin-core/contracts';
import { openFilesObject } from '@vorn/plugin-files/contracts';
import { NOTEBOOK_PANE_KIND, notebooksObject } from '@vorn/plugin-notebook/contracts';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { repositoryObject } from '../../contracts';
import { createGitQueryClient } from '../queries/gitQueries';
import { RepositoryActionProgress } from './RepositoryActionProgress';
import { runRepositoryAction } from './runRepositoryAction';

/** What an action needs, with these methods of the repository and this writer of texts. */
function contextOf(repository: object, generate: () => Promise<unknown>) {
  const objects = new Map<unknown, object>([
    [repositoryObject, repository],
    [generationObject, { generate }],
  ]);
  // An unknown object gives false here, which the caller turns into undefined. The code under test
  // relies on that: optional chaining stops at undefined but would read on from false and throw.
  const get = (object: unknown) => objects.has(object) && { methods: objects.get(object) };
  return {
    sdk: {
      logger: silentLogger,
      domainObjects: { get: (object: unknown) => get(object) || undefined },
    } as unknown as PluginSdk,
    queries: createGitQueryClient(),
    progress: new RepositoryActionProgress(),
    directory: '/demo',
    defaultBranch: 'main',
  };
}
/**
 * Has no message of its own, so the commit flow has to ask the writer for one.
 */
const staged = { statusSummary: '', diffPatch: '', recentCommitSubjects: [], leftOut: [] };

test('an action that was stopped goes no further, whatever is written for it afterwards', async () => {
  // Takes over the resolve function once the writer is called, so that the test can answer after
  // the stop.
  let write: (answer: object) => void = () => {};
  const done: string[] = [];
  const repository = {
    statusSummary: async () => ({ currentBranch: 'feat' }),
    stageChanges: async () => staged,
    commit: async () => void done.push('commit'),
    stop: async () => void done.push('stop'),
  };
  const context = contextOf(repository, () => new Promise((resolve) => (write = resolve)));
  const running = runRepositoryAction(context, 'commit', (flows) => flows.commit());
  const progress = () => context.progress.get().get('/demo');
  // The label is set in the same run of code that calls the writer, so once it is seen, write is
  // the real one.
  await expect.poll(() => progress()?.label).toBe('Generating commit message...');
  progress()?.stop?.();
  // The stop wins the race although the writer has not answered, and an action that was stopped
  // reports no failure.
  expect(await running).toBeNull();
  expect(progress()).toBeUndefined();
  write({ message: 'Add a file' });
  // Gives the abandoned flow time to go on. It gets as far as announcing the commit step, which
  // throws after a stop, so "commit" is never recorded.
  await new Promise((resolve) => setTimeout(resolve));
  expect(done).toEqual(['stop']);
});

test('a commit that fails says so before a large repository was looked through again', async () => {
  const repository = {
    statusSummary: async () => ({ currentBranch: 'feat' }),
    stageChanges: async () => staged,
    commit: () => Promise.reject(new Error('Author identity unknown')),
  };
  const context = contextOf(repository, async () => ({ message: 'Add a file' }));
  // A refresh that never settles: if the answer waited for it, this test would hang.
  context.queries.invalidateQueries = () => new Promise(() => {});
  const failure = await runRepositoryAction(context, 'commit', (flows) => flows.commit());
  expect(failure).toEqual({ operation: 'commit', details: 'Author identity unknown' });
});

// The branch list tells the cases apart. With "feat" still listed the folder was switched and
// nothing may be committed; with only "main" left, "feat" was renamed and the commit goes on.
test.each([
  ['switched to another one', ['feat', 'main'], 0],
  ['given another name', ['main'], 1],
])('a branch is %s while the commit message is written', async (_, branches, commits) => {
  let currentBranch = 'feat';
  const committed: unknown[] = [];
  const repository = {
    statusSummary: async () => ({ currentBranch }),
    branches: async () => ({ branches: branches.map((name) => ({ name })) }),
    stageChanges: async () => staged,
    commit: async (commit: unknown) => void committed.push(commit),
  };
  const context = contextOf(repository, async () => {
    // Changes the branch while the message is written, after the flow has noted "feat" and before
    // it compares.
    currentBranch = 'main';
    return { message: 'Add a file' };
  });
  const failure = await runRepositoryAction(context, 'commit', (flows) => flows.commit());
  expect(committed).toHaveLength(commits);
  expect(failure?.details).toBe(
    commits === 0 ? 'The folder was on "feat" and is on "main" now. Nothing was committed.' : undefined,
  );
});

test('who commits while a file and a notebook of the folder are unsaved reads so before anything is committed', async () => {
  const told: string[] = [];
  const repository = {
    statusSummary: async () => ({ currentBranch: 'feat' }),
    stageChanges: async () => staged,
    commit: async () => void told.push('committed'),
  };
  const context = contextOf(repository, async () => ({ message: 'Add a file' }));
  const { get } = context.sdk.domainObjects;
  // Only the first of these counts. The second is saved, the third merely shares the beginning of
  // the folder's name, and the fourth lies in the copy of another session.
  const documents = [
    { path: '/demo/a.md', dirty: true },
    { path: '/demo/b.md', dirty: false },
    { path: '/demolition/c.md', dirty: true },
    { path: '/demo/.vorn/worktrees/other/a.md', dirty: true },
  ];
  const [saved, unsaved] = [crypto.randomUUID(), crypto.randomUUID()];
  // Both notebooks are open in panes, but only one is marked dirty. With a.md that makes the two
  // files of the warning.
  const panes = [saved, unsaved].map((notebookId) => ({
    kind: NOTEBOOK_PANE_KIND,
    metadata: { notebookId, notebookPath: `/demo/${notebookId}.ipynb` },
  }));
  const others = new Map<unknown, object>([
    [notebooksObject, { getState: () => ({ dirty: { [unsaved]: true } }) }],
    [panesObject, { getState: () => ({ byWorkSession: { one: { panes } } }) }],
    [openFilesObject, { getState: () => ({ documents }) }],
    [notificationsObject, { methods: { toast: async ({ title }: { title: string }) => void told.push(title) } }],
  ]);
  // Uses the lookup taken out above; calling it through domainObjects here would call this very
  // function again without end.
  context.sdk.domainObjects.get = ((object: never) => others.get(object) ?? get(object)) as typeof get;
  await runRepositoryAction(context, 'commit', (flows) => flows.commit());
  // The order is the point: the warning comes while the commit can still be stopped.
  expect(told).toEqual(['2 files have unsaved changes', 'committed', 'Committed']);
});
