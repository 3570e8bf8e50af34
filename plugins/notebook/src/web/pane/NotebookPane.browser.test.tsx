import { buildRegistrations, definePlugin } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DEFAULT_NOTEBOOK_SETTINGS, NOTEBOOK_PANE_KIND, notebookPlugin, notebooksObject } from '../../contracts';
import { NotebookCloseGuards } from './NotebookCloseGuards';
import { NotebookPane } from './NotebookPane';

test('a damaged notebook is opened once, and again when the person tries again', async () => {
  let attempts = 0;
  const notebook = definePlugin({
    register(sdk) {
      sdk.domainObjects.provide(notebooksObject, () => ({
        initialState: { settings: DEFAULT_NOTEBOOK_SETTINGS, dirty: {} },
        methods: {
          status: () => ({ availability: { status: 'available' } }),
          resolvePane: () => void (attempts += 1),
        } as never,
      }));
    },
  });
  const registrations = buildRegistrations({ 'vorn.notebook': notebook }, [notebookPlugin]);
  const { main, transport } = createJoinedKernels([], { registrations });
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    transport: transport.connectRenderer('main'),
    registrations: buildRegistrations({}, [notebookPlugin]),
  });
  await kernel.activate();
  const guards = new NotebookCloseGuards(kernel.sdkFor('vorn.notebook'));
  const object = { type: 'vorn.work-sessions/file', id: '/w/damaged.ipynb' };
  /** As the pane's record is while its file is opened. */
  const pane = (metadata: Record<string, string>) => (
    <KernelProvider kernel={kernel} as="vorn.notebook">
      <NotebookPane
        workSessionId="s"
        pane={{ id: 'p', kind: NOTEBOOK_PANE_KIND, title: 'damaged.ipynb', object, metadata, ordinal: 1 }}
        workspaceId={null}
        directory="/w"
        visible
        keyboardRef={() => {}}
        guards={guards}
      />
    </KernelProvider>
  );
  const { rerender } = await render(pane({}));
  const fail = async () => {
    await rerender(pane({ notebookOpenState: 'opening' }));
    await expect.element(page.getByText('Opening notebook…')).toBeInTheDocument();
    await rerender(pane({ notebookOpenState: 'error', notebookOpenError: 'No notebook.' }));
    await expect.element(page.getByText('No notebook.')).toBeVisible();
  };
  await fail();
  await expect.poll(() => attempts).toBe(1);
  await page.getByRole('button', { name: 'Try again' }).click();
  await fail();
  await expect.poll(() => attempts).toBe(2);
});
