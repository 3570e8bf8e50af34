/*
 * Fires two renames in a row while the first is held up in `move`, and checks that they are worked
 * off in order. Pane, SDK and runtime are fakes: `update` writes back into `pane`, from which the
 * second rename reads its starting path, and `list` names one notebook without a pane.
 */
import type { PluginSdk } from '@vorn/kernel';
import type { FileMove } from '@vorn/plugin-files/contracts';
import { EMPTY_SESSION_PANES, type Pane } from '@vorn/plugin-work-sessions/contracts';
import { expect, test, vi } from 'vitest';
import { NOTEBOOK_PANE_KIND } from '../../contracts';
import { followRenames } from './followRenames';
import type { PanesHandle } from './NotebookPaneResolver';

test('notebooks, open or closed, follow a file that is renamed again while the first rename still goes on', async () => {
  const notebookId = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
  const metadata = { notebookId, notebookPath: '/w/a.ipynb' };
  let pane: Pane = { id: 'p', kind: NOTEBOOK_PANE_KIND, title: 'a.ipynb', ordinal: 1, metadata };
  const panes = { getState: () => ({ byWorkSession: { s: { ...EMPTY_SESSION_PANES, panes: [pane] } } }) };
  let tell = (_move: FileMove) => {};
  const openFiles = { on: (_event: string, listener: typeof tell) => void (tell = listener) };
  const track = (_object: unknown, { added }: { added(handle: unknown): void }) => added(openFiles);

  const paths: string[] = [];
  let finish = () => {};
  followRenames({ domainObjects: { track } } as never as PluginSdk, () => panes as never as PanesHandle, {
    list: async () => [{ notebookId: 'closed', path: '/w/closed.ipynb' }],
    async move({ notebookPath }, path) {
      paths.push(`${notebookPath} ${path}`);
      // Only the first move waits, until the test calls `finish`.
      if (paths.length === 1) await new Promise<void>((resolve) => (finish = resolve));
    },
    update: async (_shown, changes) => void (pane = { ...pane, ...changes } as Pane),
  });
  tell({ workSessionId: 's', from: '/w/a.ipynb', to: '/w/b.ipynb' });
  // Handled at once, this would move `/w/a.ipynb` to `/new/a.ipynb` and lose the first rename.
  tell({ workSessionId: 's', from: '/w', to: '/new' });
  // `finish` does nothing until the first move has begun.
  await vi.waitFor(() => expect(paths).toHaveLength(1));
  finish();
  await vi.waitFor(() => expect(pane.metadata.notebookPath).toBe('/new/b.ipynb'));
  const closed = '/w/closed.ipynb /new/closed.ipynb';
  // The first rename leaves `/w/closed.ipynb` alone; the second moves it after the open one.
  await vi.waitFor(() => expect(paths).toEqual(['/w/a.ipynb /w/b.ipynb', '/w/b.ipynb /new/b.ipynb', closed]));
  // Else the file would open in a second tab.
  expect(pane.object?.id).toBe('/new/b.ipynb');
});
