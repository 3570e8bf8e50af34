import { type YCodeCell, YNotebook } from '@jupyter/ydoc';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { CellOutputs } from './CellOutputs';

test('a result that code changes in its place shows as it is now', async () => {
  const outputs = [{ output_type: 'display_data', data: { 'text/plain': 'one' }, metadata: {} }];
  const notebook = YNotebook.create({
    data: {
      cells: [{ cell_type: 'code', id: 'a', source: '', metadata: {}, outputs, execution_count: 1 }],
      metadata: {},
      nbformat: 4,
      nbformat_minor: 5,
    } as never,
  });
  const cell = notebook.getCell(0) as YCodeCell;
  const view = await render(<CellOutputs cell={cell} isRunning />);
  await expect.element(view.getByText('one')).toBeVisible();
  const output = cell.youtputs.get(0) as { set(key: string, value: object): void };
  output.set('data', { 'text/plain': 'two' });
  await expect.element(view.getByText('two')).toBeVisible();
});
