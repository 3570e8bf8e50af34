/*
 * Renders the notebook pane and its frame in a browser, on a window kernel joined to a main kernel
 * with a stubbed notebooks object. The tests play the outside world themselves: one rewrites the
 * pane's record the way an attempt to open a file would, the other dispatches the messages of an
 * embedded page. Each then checks what the person sees.
 */
import { buildRegistrations, definePlugin } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { Activity } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  DEFAULT_NOTEBOOK_SETTINGS,
  NOTEBOOK_EDITABLE_MESSAGE,
  NOTEBOOK_FRAME_PROTOCOL_VERSION,
  NOTEBOOK_PANE_KIND,
  notebookPlugin,
  notebooksObject,
} from '../../contracts';
import { NotebookCloseGuards } from './NotebookCloseGuards';
import { NotebookFrame } from './NotebookFrame';
import { NotebookPane } from './NotebookPane';
import { PAGE_ORIGIN } from './pageOrigin';

async function startKernel(resolvePane: () => void) {
  const notebook = definePlugin({
    register(sdk) {
      // The stub has just the methods needed here, hence the cast. Its status is available at
      // once, and `resolvePane` comes from the test, which can count the calls.
      sdk.domainObjects.provide(notebooksObject, () => ({
        initialState: { settings: DEFAULT_NOTEBOOK_SETTINGS, dirty: {} },
        methods: {
          status: () => ({ availability: { status: 'available' } }),
          resolvePane,
        } as never,
      }));
    },
  });
  const registrations = buildRegistrations({ 'vorn.notebook': notebook }, [notebookPlugin]);
  const { main, transport } = createJoinedKernels([], { registrations });
  await main.activate();
  // The window's registrations carry the plugin's declaration without an implementation, so the
  // pane's calls go over the transport to the stub on the main side.
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    transport: transport.connectRenderer('main'),
    registrations: buildRegistrations({}, [notebookPlugin]),
  });
  await kernel.activate();
  return kernel;
}

test('a damaged notebook is opened once, and again when the person tries again', async () => {
  let attempts = 0;
  const kernel = await startKernel(() => void (attempts += 1));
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
  // Plays one failed attempt. Waiting for the text of each state makes sure the pane has rendered
  // "opening" before the error replaces it.
  const fail = async () => {
    await rerender(pane({ notebookOpenState: 'opening' }));
    await expect.element(page.getByText('Opening notebook…')).toBeInTheDocument();
    await rerender(pane({ notebookOpenState: 'error', notebookOpenError: 'No notebook.' }));
    await expect.element(page.getByText('No notebook.')).toBeVisible();
  };
  await fail();
  // This one call comes from mounting. The error in the record must not set off another; the click
  // below does that and brings the count to 2.
  await expect.poll(() => attempts).toBe(1);
  await page.getByRole('button', { name: 'Try again' }).click();
  await fail();
  await expect.poll(() => attempts).toBe(2);
});

test('a notebook that was left while its page loaded is there when one comes back to it', async () => {
  const kernel = await startKernel(() => {});
  // A hidden `Activity` cleans up the effects of its children but keeps their state and DOM, so
  // the iframe remains the same element.
  const view = (mode: 'visible' | 'hidden') => (
    <KernelProvider kernel={kernel} as="vorn.notebook">
      <Activity mode={mode}>
        <NotebookFrame
          workSessionId="s"
          pane={{ id: 'p', kind: NOTEBOOK_PANE_KIND, title: 'Notebook', metadata: {}, ordinal: 1 }}
          directory="/w"
          keyboardRef={() => {}}
          notebookId="n"
          mode="dark"
        />
      </Activity>
    </KernelProvider>
  );
  const { rerender, container } = await render(view('visible'));
  // The frame takes messages only from its own iframe's window and from the page's origin, so the
  // event is given both.
  const tell = (data: object) => {
    const source = container.querySelector('iframe')?.contentWindow ?? null;
    window.dispatchEvent(new MessageEvent('message', { source, origin: PAGE_ORIGIN, data }));
  };
  // Being ready earns the page a port, but the loading screen stays until the page is editable or
  // reports a problem.
  tell({ type: 'nteract:electron-host-ready', protocolVersion: NOTEBOOK_FRAME_PROTOCOL_VERSION });
  await expect.element(page.getByLabelText('Opening notebook')).toBeVisible();
  await rerender(view('hidden'));
  // No listener is attached while the frame is hidden, so this message is lost and is not
  // repeated. The loading screen can still go, because the cleanup saw that a port had been handed
  // over.
  tell({ type: NOTEBOOK_EDITABLE_MESSAGE });
  await rerender(view('visible'));
  await expect.element(page.getByLabelText('Opening notebook')).not.toBeInTheDocument();
});
