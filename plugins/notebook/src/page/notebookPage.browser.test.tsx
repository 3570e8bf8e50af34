/*
 * Renders the whole notebook page in a browser with a session made by hand, and types into its
 * cell while the question about overwriting comes up. The text goes into a real `YNotebook`, so
 * the last check sees what was written and not just what is drawn.
 */
import { YNotebook } from '@jupyter/ydoc';
import { createValue } from '@vorn/kernel';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import './page.css';
import { NotebookPage } from './NotebookPage';
import type { PageSession } from './session/PageSession';

test('who saves in the middle of a sentence writes on in the cell before they choose a version of the file', async () => {
  const notebook = new YNotebook();
  notebook.addCell({ cell_type: 'code', source: 'one' });
  const client = {
    notebook,
    state: { path: '/numbers.ipynb', missingFile: null, lifecycle: 'Running', python: null, runs: {} },
    onStateChange: () => () => {},
    request: async () => undefined,
  };
  const state = createValue({ client, connection: { status: 'connecting' }, isAskingToOverwrite: false });
  const session = { subscribe: state.subscribe, getState: state.get } as unknown as PageSession;
  const { container } = await render(
    <NotebookPage session={session} bootstrap={{ outputDocumentUrl: 'about:blank' } as never} onReady={() => {}} />,
  );
  await expect.poll(() => container.querySelector('.cm-line')).not.toBeNull();
  await userEvent.click(container.querySelector('.cm-line')!);
  await userEvent.keyboard('{End} two');
  // The question comes between two strokes. No click precedes ` three`, so it reaches the cell
  // only if the dialog leaves the keyboard there.
  state.set({ ...state.get(), isAskingToOverwrite: true });
  await userEvent.keyboard(' three');
  await expect.element(page.getByRole('alertdialog', { name: 'File changed on disk' })).toBeVisible();
  expect(notebook.getCell(0).getSource()).toBe('one two three');
});
