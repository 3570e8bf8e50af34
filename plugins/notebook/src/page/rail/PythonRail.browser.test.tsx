/*
 * Renders the rail with a hand-made client and checks that it asks for the packages again as runs
 * start and end. The client has just the state, the subscription and the request that the rail
 * uses.
 */
import type { CellRun } from '@vorn/notebook-client/protocol';
import { Listeners } from '@vorn/kernel';
import { TooltipProvider } from '@vorn/ui';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type NotebookPageParts, NotebookPageProvider } from '../useNotebookPage';
import { PythonRail } from './PythonRail';

test('a package that a cell has installed is in the list', async () => {
  const listeners = new Listeners();
  let requests = 0;
  const installed = [{ name: 'numpy', version: '2.0' }];
  const client = {
    state: { lifecycle: 'Running', python: null, runs: {} },
    onStateChange: (listener: () => void) => listeners.add(listener),
    request: async () => {
      requests += 1;
      // A copy, so that the later push can't change the list that the rail already holds.
      return [...installed];
    },
  };
  await render(
    <NotebookPageProvider value={{ client } as unknown as NotebookPageParts}>
      <TooltipProvider>
        <PythonRail side="right" onClose={() => {}} />
      </TooltipProvider>
    </NotebookPageProvider>,
  );
  await expect.element(page.getByText('numpy')).toBeVisible();
  const tell = (status: CellRun['status']) => {
    client.state = { ...client.state, runs: { cell: { status } } };
    listeners.notify();
  };
  tell('running');
  // An installation takes its time.
  await expect.poll(() => requests).toBe(2);
  installed.push({ name: 'pandas', version: '3.0' });
  tell('done');
  await expect.element(page.getByText('pandas')).toBeVisible();
});
