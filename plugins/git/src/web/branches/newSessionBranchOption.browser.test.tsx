/*
 * Runs the branch option in a real browser against two joined kernels, with a small in-memory
 * repository in place of git. The fake's current branch is the one piece of shared state:
 * checkouts from the component and from the test both change it, and the queries read it back. The
 * tests then drive the control by role and name, as a user would.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { KernelError, type MethodImplementations } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register, type TestPlugin } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { type WorkSession, workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { TooltipProvider } from '@vorn/ui';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '@vorn/ui/styles.css';
import { gitPlugin, repositoryObject } from '../../contracts';
import { createGitQueryClient } from '../queries/gitQueries';
import { NewSessionBranchOption } from './NewSessionBranchOption';

const COPY = '/demo/.vorn/worktrees/vorn-fix';

/**
 * Built to be easy to miss: it is archived, works in a subfolder of the worktree, and names a
 * branch that the folder no longer has. It must still count as one session that uses the folder.
 */
const session: WorkSession = {
  id: 's',
  title: 'Fix',
  titleSource: 'user',
  pinned: false,
  archived: true,
  archiveChangedAt: 0,
  workspaceId: 'w',
  branch: 'vorn/fix',
  directory: `${COPY}/packages/ui`,
  chatIds: [],
  createdAt: 0,
  updatedAt: 0,
};

/**
 * Drops what the plugins require and contribute, so that each can be activated without the other
 * plugins it normally lives with.
 */
const alone = ({ manifest, definitions }: typeof gitPlugin | typeof workSessionsPlugin) => ({
  manifest: { ...manifest, requires: {}, contributes: {} },
  definitions,
});

/** The choice of a branch in a worktree that one session began to use on another branch. */
async function openOption() {
  // Read by `branches` on each call, so a refetch after a checkout sees the new value.
  let currentBranch = 'main';
  const queries = createGitQueryClient();
  const repository: Partial<MethodImplementations<typeof repositoryObject>> = {
    repositoryType: () => ({ kind: 'regular', topLevelWorkingDirectory: COPY, gitDir: '/demo/.git' }),
    // No worktree holds another branch, so a choice leads to the question and not to a change of
    // isolation.
    worktrees: () => [],
    branches: () => ({
      currentBranch,
      branches: ['main', 'dev'].map((name) => {
        return { name, kind: 'local' as const, upstream: null, tip: { sha: '1' }, ref: `refs/heads/${name}` };
      }),
      recentBranches: [],
    }),
    checkout({ branch, create }) {
      // Each creation fails, whatever the name, and before the current branch is touched.
      if (create) throw new KernelError('BUSINESS', 'There is such a branch.');
      currentBranch = branch;
    },
  };
  const plugins: TestPlugin[] = [
    {
      ...alone(workSessionsPlugin),
      main: ({ domainObjects }) =>
        void domainObjects.provide(workSessionsObject, () => ({
          initialState: { workSessions: [session] },
          methods: {} as never,
        })),
    },
    {
      ...alone(gitPlugin),
      main: ({ domainObjects }) =>
        void domainObjects.provide(repositoryObject, () => ({ initialState: {}, methods: repository as never })),
    },
  ];
  const { main, transport } = createJoinedKernels(plugins);
  // The main side provides both domain objects, so it is activated before the renderer kernel
  // connects to it.
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register(plugins, 'web'),
  });
  await kernel.activate();
  // Collects what the component hands to `onChanging`, so that a test can await those promises as
  // the parent would.
  const changes: Promise<unknown>[] = [];
  await render(
    <KernelProvider kernel={kernel} as="vorn.git">
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          <NewSessionBranchOption
            workspaceId="w"
            repositoryDirectory="/demo"
            directory={COPY}
            onIsolationChange={() => {}}
            onChanging={(change) => void changes.push(change)}
            onChanged={() => {}}
            disabled={false}
          />
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>,
  );
  // Changes the branch behind the component's back. The invalidation makes the queries read again,
  // and the returned promise lets the test wait for that.
  const checkoutElsewhere = (branch: string) => {
    currentBranch = branch;
    return queries.invalidateQueries();
  };
  return { checkoutElsewhere, changes };
}

test('a folder that sessions use asks before each switch, and shows the branch that it has', async () => {
  const { checkoutElsewhere } = await openOption();
  // Two rounds, because one yes must not count for the next switch. The second also starts from
  // the label that the first one left.
  for (const [from, to] of [
    ['main', 'dev'],
    ['dev', 'main'],
  ]) {
    await page.getByRole('button', { name: `Branch ${from}` }).click();
    await page.getByRole('option', { name: to }).click();
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('used by 1 session.');
    await page.getByRole('button', { name: 'Switch anyway' }).click();
    await expect.element(page.getByRole('button', { name: `Branch ${to}` })).toBeVisible();
  }
  // After two switches from the control itself, this shows that the label follows the folder and
  // does not stick to the last chosen branch.
  await checkoutElsewhere('made-in-a-terminal');
  await expect.element(page.getByRole('button', { name: 'Branch made-in-a-terminal' })).toBeVisible();
});

test('who gives up a branch that could not be created can go on with the one that is there', async () => {
  const { changes } = await openOption();
  await page.getByRole('button', { name: 'Branch main' }).click();
  await page.getByRole('button', { name: 'Create branch' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('taken');
  // Submits through the form, without a click on the button.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('There is such a branch.')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  // Would reject if the failed creation had been handed on as it is. The parent must see a settled
  // change, since the folder is still on a usable branch.
  await Promise.all(changes);
  // Without this the line above would also pass with an empty array, when no change had been
  // announced at all.
  expect(changes).toHaveLength(1);
});
