/*
 * Joins a main and a renderer kernel, mounts the auto refresh hook in the renderer, and emits the
 * focus event from the main side. No file is changed, so the refresh that follows can come only
 * from the return to the window.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { kernelSystemObject } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { gitPlugin } from '../../../contracts';
import { createGitQueryClient } from '../../queries/gitQueries';
import { useChangesAutoRefresh } from './useChangesAutoRefresh';
import { VisibilityTracker } from './VisibilityTracker';

test('who comes back to the window sees what others have changed on a network drive', async () => {
  const { manifest, definitions } = gitPlugin;
  // With requirements and contributions emptied, the plugin's definitions are registered without
  // what its manifest otherwise asks for.
  const plugins = [{ manifest: { ...manifest, requires: {}, contributes: {} }, definitions }];
  const { main, transport } = createJoinedKernels(plugins);
  const state = { online: true, appearance: 'light', appFocused: true, suspended: false } as const;
  // Does nothing until the provider below hands over its emit.
  let comeBack = () => {};
  main.kernelSdk.domainObjects.provide(kernelSystemObject, ({ emit }) => {
    comeBack = () => emit('app-focused');
    return { initialState: state, methods: {} };
  });
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register(plugins, 'web'),
  });
  await kernel.activate();
  const refresh = vi.fn(async () => {});
  // Attached to no element, it stays at its initial value of in view, so the cycle does not wait
  // for visibility.
  const visibility = new VisibilityTracker();
  const Changes = () => {
    useChangesAutoRefresh({ directory: '/app', refresh, paused: false, visibility });
    return null;
  };
  await render(
    <KernelProvider kernel={kernel} as="vorn.git">
      <QueryClientProvider client={createGitQueryClient()}>
        <Changes />
      </QueryClientProvider>
    </KernelProvider>,
  );
  expect(refresh).not.toHaveBeenCalled();
  comeBack();
  // The cycle lets a quiet second pass first, and timers are real here, so the call is polled for.
  await vi.waitFor(() => expect(refresh).toHaveBeenCalledOnce());
});
