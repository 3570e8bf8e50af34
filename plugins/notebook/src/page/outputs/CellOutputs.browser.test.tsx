import { type YCodeCell, YNotebook } from '@jupyter/ydoc';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import '../page.css';
import { CellOutputs } from './CellOutputs';

function cellWith(output: object): YCodeCell {
  const notebook = YNotebook.create({
    data: {
      cells: [{ cell_type: 'code', id: 'a', source: '', metadata: {}, outputs: [output], execution_count: 1 }],
      metadata: {},
      nbformat: 4,
      nbformat_minor: 5,
    } as never,
  });
  return notebook.getCell(0) as YCodeCell;
}

test('a result that code changes in its place shows as it is now', async () => {
  const cell = cellWith({ output_type: 'display_data', data: { 'text/plain': 'one' }, metadata: {} });
  const view = await render(<CellOutputs cell={cell} isRunning />);
  await expect.element(view.getByText('one')).toBeVisible();
  const output = cell.youtputs.get(0) as { set(key: string, value: object): void };
  output.set('data', { 'text/plain': 'two' });
  await expect.element(view.getByText('two')).toBeVisible();
});

test('of a long error the message at its end is shown first', async () => {
  const traceback = [...Array.from({ length: 100 }, (_, line) => `File ${line}`), '\x1b[31mKeyError\x1b[0m: no depth'];
  const cell = cellWith({ output_type: 'error', ename: 'KeyError', evalue: 'no depth', traceback });
  const view = await render(<CellOutputs cell={cell} isRunning={false} />);
  const box = view.container.querySelector('pre')!;
  await expect.poll(() => box.clientHeight > 0 && box.scrollHeight > box.clientHeight).toBe(true);
  expect(box.scrollTop + box.clientHeight).toBeGreaterThan(box.scrollHeight - 8);
});
