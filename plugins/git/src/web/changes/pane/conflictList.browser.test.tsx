import { QueryClientProvider } from '@tanstack/react-query';
import type { MethodImplementations } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register, type TestPlugin } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { gitPlugin, repositoryObject } from '../../../contracts';
import { createGitQueryClient } from '../../queries/gitQueries';
import { ConflictList } from './ConflictList';

test('a click settles the file that it was meant for, also where that was saved a moment ago', async () => {
  const settled: string[] = [];
  const resolveConflict = ({ path }: { path: string }) => void settled.push(path);
  const { manifest, definitions } = gitPlugin;
  const plugin: TestPlugin = {
    manifest: { ...manifest, requires: {}, contributes: {} },
    definitions,
    // Only `resolveConflict` is provided, hence the double cast. A list that called another method
    // of the repository would fail here.
    main: ({ domainObjects }) =>
      void domainObjects.provide(repositoryObject, () => ({
        initialState: {},
        methods: { resolveConflict } as Partial<
          MethodImplementations<typeof repositoryObject>
        > as MethodImplementations<typeof repositoryObject>,
      })),
  };
  const { main, transport } = createJoinedKernels([plugin]);
  await main.activate();
  const registrations = register([plugin], 'web');
  const connected = transport.connectRenderer('w');
  const kernel = createRendererKernel({ windowId: 'w', platform: 'linux', transport: connected, registrations });
  await kernel.activate();
  const queries = createGitQueryClient();
  // Kernel and query client are shared by all renders, so a rerender changes only `paths` and the
  // mounted list keeps its state.
  const listOf = (...paths: string[]) => (
    <KernelProvider kernel={kernel} as="vorn.git">
      <QueryClientProvider client={queries}>
        <ConflictList folder="/demo" paths={paths} deletedOn={{ 'b.png': 'there' }} />
      </QueryClientProvider>
    </KernelProvider>
  );

  const view = await render(listOf('a.txt', 'b.png', 'c.png'));
  const first = page.getByRole('listitem').first();
  await first.getByRole('button').hover();
  await view.rerender(listOf('b.png', 'c.png'));
  // The pointer still rests on the first row, which keeps showing a.txt although b.png is now
  // first in `paths`. `force` clicks without waiting for the button to be ready.
  await first.getByRole('button').click({ force: true });
  await expect.element(first).toHaveTextContent('a.txtResolved');
  await expect.element(page.getByRole('listitem').nth(1)).toHaveTextContent('b.pngdeleted thereMark as resolved');

  await userEvent.unhover(first);
  await expect.element(first).toHaveTextContent(/^b\.png/);

  // Who marks one after the other finds the next one in the same place.
  await page.getByRole('button', { name: 'b.png' }).click();
  // The exact list also proves that the forced click above settled nothing, neither a.txt nor
  // b.png.
  await expect.poll(() => settled).toEqual(['b.png']);
  await view.rerender(listOf('c.png'));
  // Enter goes to whatever has the focus, and nothing was clicked since b.png, so this passes only
  // if the focus is on the button for c.png.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => settled).toEqual(['b.png', 'c.png']);
});
