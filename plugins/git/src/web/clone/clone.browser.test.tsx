import { QueryClientProvider } from '@tanstack/react-query';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register, type TestPlugin } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import type { NewFolderFormProps, WorkspaceSourceImplementation } from '@vorn/plugin-work-sessions/contracts';
import { LoadingContext, TooltipProvider } from '@vorn/ui';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '@vorn/ui/styles.css';
import {
  cloneObject,
  type GitHubRepository,
  githubRepositoriesObject,
  gitPlugin,
  repositoryObject,
} from '../../contracts';
import { createGitQueryClient } from '../queries/gitQueries';
import { GitHubCloneSource } from './GitHubCloneSource';
import { registerCloneSources } from './registerCloneSources';

/**
 * The name is the part that varies: "demo" becomes "acme/demo", which is also how the request
 * refers to it.
 */
const repository = (name: string): GitHubRepository => ({
  nameWithOwner: `acme/${name}`,
  name,
  description: null,
  isPrivate: false,
  isArchived: false,
  url: `https://example.com/acme/${name}`,
  pushedAt: null,
});

/** Has nothing to ask: its button names what was chosen, and creates the workspace. */
const NewFolderForm = ({ choice, suggestedName = '', create }: NewFolderFormProps) => (
  <button type="button" onClick={() => void create({ name: suggestedName, color: '', parentPath: '/home' })}>
    {`Clone ${choice?.label}`}
  </button>
);

test('the repository that was chosen is cloned', async () => {
  // Filled on the main side and read by the assertion at the end.
  const cloned: unknown[] = [];
  const plugin: TestPlugin = {
    manifest: { ...gitPlugin.manifest, requires: {}, contributes: {} },
    definitions: gitPlugin.definitions,
    main({ domainObjects }) {
      // Each object gets an empty state and just the methods this test needs; the cast lets such a
      // partial set pass the types.
      const provide = (object: Parameters<typeof domainObjects.provide>[0], methods: object) =>
        domainObjects.provide(object, () => ({ initialState: {}, methods: methods as never }));
      // Without "ready" the list of repositories is not to be asked for.
      provide(repositoryObject, { githubCliStatus: () => ({ status: 'ready' }) });
      const repositories = ['demo', 'other'].map(repository);
      // With refreshing false, the query asks once and sets no interval for asking again.
      provide(githubRepositoriesObject, { list: () => ({ repositories, fetchedAt: 0, refreshing: false }) });
      // It takes longer than the test.
      provide(cloneObject, { cloneWorkspace: (request: unknown) => new Promise(() => cloned.push(request)) });
    },
  };
  const { main, transport } = createJoinedKernels([plugin]);
  // The main kernel is activated first, so that the objects are provided before the renderer asks
  // for them.
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register([plugin], 'web'),
  });
  await kernel.activate();
  await render(
    <KernelProvider kernel={kernel} as="vorn.git">
      <QueryClientProvider client={createGitQueryClient()}>
        <TooltipProvider>
          <GitHubCloneSource onCreated={() => {}} appearance="outlined" NewFolderForm={NewFolderForm}>
            {({ body }) => body}
          </GitHubCloneSource>
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>,
  );
  // The second entry is chosen, so that a view that took the first one regardless would fail.
  await page.getByRole('option', { name: 'other' }).click();
  await page.getByRole('button', { name: 'Clone acme/other' }).click();
  // The request crosses from one kernel to the other asynchronously, hence the polling.
  // toMatchObject passes over fields that aren't named here, such as the random requestId.
  await expect
    .poll(() => cloned)
    .toMatchObject([{ source: { kind: 'github', repository: 'acme/other' }, name: 'other', parentPath: '/home' }]);
});

test('a way to begin is there at once when it is chosen: a field that came later would not get the keyboard', async () => {
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: createJoinedKernels([]).transport.connectRenderer('w'),
    registrations: [],
  });
  // Collects what registerCloneSources implements, so that the test can prepare and render it as a
  // dialog would.
  const sources: WorkspaceSourceImplementation[] = [];
  const extensions = { implement: (_point: unknown, source: WorkspaceSourceImplementation) => sources.push(source) };
  // Since get finds no domain object, prepare for GitHub returns right after its preload, before
  // any query.
  registerCloneSources({ extensions, domainObjects: { get: () => undefined } } as never, createGitQueryClient());
  expect(sources).toHaveLength(2);
  const Loading = vi.fn(() => null);
  for (const { prepare, Component } of sources) {
    // This has to finish before the render: the test is about views whose code has been loaded by
    // then.
    await prepare?.();
    await render(
      <KernelProvider kernel={kernel}>
        <LoadingContext value={<Loading />}>
          <Component onCreated={() => {}} appearance="outlined" NewFolderForm={NewFolderForm}>
            {({ body }) => body}
          </Component>
        </LoadingContext>
      </KernelProvider>,
    );
  }
  // Checked after both renders, so a single loading view in either source fails the test.
  expect(Loading).not.toHaveBeenCalled();
});
