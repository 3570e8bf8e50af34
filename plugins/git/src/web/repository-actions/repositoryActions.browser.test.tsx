/*
 * Renders the actions bar in a browser against two joined kernels: the main one provides the
 * repository and the notifications, and the renderer one reaches them through the transport.
 * openBar sets this up for a repository that is one commit ahead, and each test overrides just the
 * methods it is about. The tests then use the bar as a person would, and look at its buttons and
 * dialogs or at the toasts and notices collected on the main side.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { KernelError, type MethodImplementations } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register, type TestPlugin } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { notificationsObject, shellPlugin } from '@vorn/plugin-shell/contracts';
import { TooltipProvider } from '@vorn/ui';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render, type RenderResult } from 'vitest-browser-react';
import { gitPlugin, repositoryObject, type StatusSummary } from '../../contracts';
import { createGitQueryClient } from '../queries/gitQueries';
import { RepositoryActionProgress } from './RepositoryActionProgress';
import { RepositoryActionRequests } from './RepositoryActionRequests';
import { RepositoryActionsBar } from './RepositoryActionsBar';

/**
 * One commit ahead of its upstream with nothing changed, which makes the bar offer "Push". Tests
 * that need "Commit" drop the ahead count and the origin URL.
 */
const status: StatusSummary = {
  currentBranch: 'feat',
  currentUpstreamBranch: 'origin/feat',
  branchAheadBehind: { ahead: 1, behind: 0 },
  exists: true,
  filesChanged: 0,
  conflicts: [],
};

/**
 * Empties what the manifest requires and contributes, so that these two plugins can run without
 * the others they would ask for.
 */
const alone = ({ manifest, definitions }: typeof gitPlugin | typeof shellPlugin) => ({
  manifest: { ...manifest, requires: {}, contributes: {} },
  definitions,
});

type Methods = MethodImplementations<typeof repositoryObject>;

/**
 * Puts a focused text field next to the bar, outside what React renders there. What matters is
 * that the focus has left the bar.
 */
function writeBeside(container: Element): void {
  const composer = document.createElement('textarea');
  container.append(composer);
  composer.focus();
}

/** The bar of a repository that answers as the test says. */
async function openBar(methods: Partial<Methods>, folderName?: string) {
  // Filled by the notification methods below and returned to the test, which sees later entries
  // too because it holds the same array and map.
  const toasts: unknown[] = [];
  const notices = new Map<string | undefined, unknown>();
  const queries = createGitQueryClient();
  const plugins: TestPlugin[] = [
    {
      ...alone(shellPlugin),
      main: ({ domainObjects }) =>
        void domainObjects.provide(notificationsObject, () => ({
          initialState: { notices: {} },
          methods: {
            toast: (toast) => void toasts.push(toast),
            // Kept by id: posting again under an id replaces the notice, and dismiss removes it,
            // so the map holds what could still be read.
            post: ({ id, ...notice }) => (notices.set(id, notice), ''),
            dismiss: ({ id }) => void notices.delete(id),
          },
        })),
    },
    {
      ...alone(gitPlugin),
      main: ({ domainObjects }) =>
        void domainObjects.provide(repositoryObject, () => ({
          initialState: {},
          methods: {
            // These answers come before the spread of methods, so a test's own method wins. A
            // method that neither names is absent, which the cast hides from the type checker.
            statusSummary: () => status,
            repositoryType: () => ({ kind: 'regular', topLevelWorkingDirectory: '/demo', gitDir: '/demo/.git' }),
            branches: () => ({ branches: [], defaultBranch: 'main', recentBranches: [] }),
            originUrl: () => 'git@example.com:demo.git',
            workingTreeStats: () => ({ additions: 0, deletions: 0, moves: 0 }),
            fetch() {},
            ...methods,
          } as Partial<Methods> as Methods,
        })),
    },
  ];
  const { main, transport } = createJoinedKernels(plugins);
  // The main side is activated before the renderer kernel is made, so the repository is provided
  // by the time the bar asks for it.
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register(plugins, 'web'),
  });
  await kernel.activate();
  const bar = await render(
    <KernelProvider kernel={kernel} as="vorn.git">
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          <RepositoryActionsBar
            directory="/demo"
            folderName={folderName}
            progress={new RepositoryActionProgress()}
            requests={new RepositoryActionRequests()}
            onOpenChanges={() => {}}
          />
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>,
  );
  // Progress, requests and query client are new for each call, so tests share no state through
  // them. The position of the mouse is not reset.
  return { bar, toasts, notices, queries };
}

test('the bar goes with the folder, and comes back with it', async () => {
  // Read at each call of statusSummary, so flipping it changes the next answer without a new bar.
  let isGone = false;
  const { queries } = await openBar({
    statusSummary() {
      if (isGone) throw new KernelError('NOT_FOUND', 'The folder is gone.');
      return status;
    },
  });
  const push = page.getByRole('button', { name: 'Push' });
  await expect.element(push).toBeVisible();
  isGone = true;
  // Makes the mounted queries ask again, so that the changed answer reaches the bar now.
  await queries.invalidateQueries();
  await expect.element(push).not.toBeInTheDocument();
  isGone = false;
  await queries.invalidateQueries();
  await expect.element(push).toBeVisible();
});

test('whoever goes to "Commit" can use it, also where nothing has told of the changes', async () => {
  let filesChanged = 0;
  await openBar({
    originUrl: () => null,
    statusSummary: () => ({ ...status, branchAheadBehind: undefined, filesChanged }),
  });
  const commit = page.getByRole('button', { name: 'Commit', exact: true });
  await expect.element(commit).toBeDisabled();
  // A test before may have left the mouse there.
  await commit.unhover();
  // Nothing is invalidated after this change: the hover itself has to bring the new status to the
  // bar.
  filesChanged = 1;
  // The button is still disabled when the mouse arrives, so force skips the checks that would
  // otherwise precede the hover.
  await commit.hover({ force: true });
  await expect.element(commit).toBeEnabled();
});

test('the hint of why nothing can be committed leaves the tabs below it to the mouse', async () => {
  await openBar({ originUrl: () => null, statusSummary: () => ({ ...status, branchAheadBehind: undefined }) });
  await page.getByRole('button', { name: 'Commit', exact: true }).hover({ force: true });
  const hint = page.getByText('Branch is up to date.');
  await expect.element(hint).toBeVisible();
  // Moves the mouse onto the hint itself. A hint that held the mouse would stay open and cover
  // what lies below it.
  await hint.hover({ force: true });
  await expect.element(hint).not.toBeInTheDocument();
});

test('where a session has several folders, the question before a push names the one that is pushed', async () => {
  // The default branch equals the current one, "feat", which is what brings up the question before
  // the push.
  await openBar({ branches: () => ({ branches: [], defaultBranch: 'feat', recentBranches: [] }) }, 'web');
  await page.getByRole('button', { name: 'Push' }).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('on "feat" of "web".');
});

test('a main branch counts also where only "git init" tells of it', async () => {
  // Here branches names no default, so "feat" can only come from the defaultBranch method. No
  // folder name is given either, and the sentence ends after the branch.
  await openBar({ branches: () => ({ branches: [], recentBranches: [] }), defaultBranch: () => 'feat' });
  await page.getByRole('button', { name: 'Push' }).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('on "feat".');
});

test.each([
  ['opened another session', (bar: RenderResult) => bar.unmount()],
  ['begun to write beside it', async ({ container }: RenderResult) => writeBeside(container)],
])('a push that fails when the person has %s opens nothing, and can be read later', async (_, goOn) => {
  // Does nothing until push has been called and has put its reject here. That is why the test
  // waits for "Pushing..." before it goes on.
  let fail = () => {};
  const { bar, toasts, notices } = await openBar({
    push: () => new Promise<void>((_, reject) => (fail = () => reject(new KernelError('BUSINESS', 'No such remote.')))),
  });
  await page.getByRole('button', { name: 'Push' }).click();
  await expect.element(page.getByRole('button', { name: 'Pushing...' })).toBeVisible();
  await goOn(bar);
  fail();
  // Polled, since the failure has to travel between the kernels first. The title names the folder,
  // the last part of "/demo", because the person is no longer looking at the bar.
  await expect
    .poll(() => toasts)
    .toMatchObject([{ level: 'error', title: 'Unable to push in demo', description: 'No such remote.' }]);
  await expect
    .poll(() => [...notices.values()])
    .toMatchObject([{ level: 'error', title: 'Unable to push in demo', detail: 'No such remote.' }]);
});

test('whoever waits for a push reads at once why it failed', async () => {
  // The counterpart of the test above: the person has stayed, so the failure opens a dialog, whose
  // title needs no folder.
  await openBar({ push: () => Promise.reject(new KernelError('BUSINESS', 'No such remote.')) });
  await page.getByRole('button', { name: 'Push' }).click();
  await expect.element(page.getByRole('dialog', { name: 'Unable to push' })).toHaveTextContent('No such remote.');
});
