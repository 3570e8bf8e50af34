/*
 * Draws single cell outputs in a browser and checks what depends on real layout, frames and
 * clicks. `cellWith` puts one output into a notebook and hands back its cell. The tests with a
 * frame supply the page's parts by hand and load the real output document from a blob address;
 * content in that frame can report only through messages, which are caught at the top window.
 */
import { type YCodeCell, YNotebook } from '@jupyter/ydoc';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import outputDocument from '../output-frame.html?raw';
import '../page.css';
import { type NotebookPageParts, NotebookPageProvider } from '../useNotebookPage';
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
  // The output is changed inside the shared document and nothing is rendered again from here, so
  // `two` appears only if the component follows changes within an output.
  const output = cell.youtputs.get(0) as { set(key: string, value: object): void };
  output.set('data', { 'text/plain': 'two' });
  await expect.element(view.getByText('two')).toBeVisible();
});

test('of a long error the message at its end is shown first', async () => {
  // These 101 lines are fewer than the 500 drawn at once, so the box holds the whole text and its
  // scroll position alone decides what is seen.
  const traceback = [...Array.from({ length: 100 }, (_, line) => `File ${line}`), '\x1b[31mKeyError\x1b[0m: no depth'];
  const cell = cellWith({ output_type: 'error', ename: 'KeyError', evalue: 'no depth', traceback });
  const view = await render(<CellOutputs cell={cell} isRunning={false} />);
  const box = view.container.querySelector('pre')!;
  await expect.poll(() => box.clientHeight > 0 && box.scrollHeight > box.clientHeight).toBe(true);
  // The component allows the same 8 pixels when it decides whether the box is at its end.
  expect(box.scrollTop + box.clientHeight).toBeGreaterThan(box.scrollHeight - 8);
});

test('a plot of plotly is drawn by the script that comes with the package', async () => {
  // Nobody sees into the frame, so the script tells what it was given.
  const script = 'window.Plotly = { newPlot: (place, { data }) => top.postMessage({ drawn: data }, "*") }';
  const parts = {
    client: { request: async () => script },
    outputDocumentUrl: URL.createObjectURL(new Blob([outputDocument], { type: 'text/html' })),
  } as unknown as NotebookPageParts;
  // Listening starts before the render, because the frame may report as soon as it has the script.
  const drawn = new Promise((resolve) =>
    window.top!.addEventListener('message', ({ data }) => data.drawn && resolve(data.drawn)),
  );
  const figure = { data: [{ type: 'bar', y: [1, 3] }], layout: {} };
  const cell = cellWith({
    output_type: 'display_data',
    data: { 'application/vnd.plotly.v1+json': figure, 'text/html': '<script>require(["plotly"])</script>' },
    metadata: {},
  });
  await render(
    <NotebookPageProvider value={parts}>
      <CellOutputs cell={cell} isRunning={false} />
    </NotebookPageProvider>,
  );
  expect(await drawn).toEqual(figure.data);
});

test('a result opens a link when the person clicks on it, and none by itself when they click beside it', async () => {
  const opened: string[] = [];
  const parts = {
    session: { openLink: (url: string) => opened.push(url) },
    outputDocumentUrl: URL.createObjectURL(new Blob([outputDocument], { type: 'text/html' })),
  } as unknown as NotebookPageParts;
  const html = `<a href="https://chosen.example/" style="display: block">link</a><script>
    addEventListener('message', () => {
      parent.postMessage({ type: 'open', url: 'https://stranger.example/' }, '*');
      top.postMessage('asked', '*');
    });
  </script>`;
  const cell = cellWith({ output_type: 'display_data', data: { 'text/html': html }, metadata: {} });
  const view = await render(
    <NotebookPageProvider value={parts}>
      <button>beside</button>
      <CellOutputs cell={cell} isRunning={false} />
    </NotebookPageProvider>,
  );
  const frame = view.getByTitle('Result');
  // This click gives the page a user activation but leaves the focus outside the frame.
  // `OutputFrame` wants both before it opens an address, so the script's request has to fail on
  // the focus.
  await userEvent.click(view.getByRole('button'));
  let hasAsked = false;
  window.top!.addEventListener('message', ({ data }) => (hasAsked ||= data === 'asked'));
  // The content may not be listening yet, so the message is sent again until `asked` comes back.
  await expect
    .poll(() => {
      (frame.element() as HTMLIFrameElement).contentWindow?.postMessage('go on', '*');
      return hasAsked;
    })
    .toBe(true);
  expect(opened).toEqual([]);
  // Now the focus moves into the frame along with the click, and the link's address is let
  // through. The exact list also shows that the script's address was not opened.
  await userEvent.click(frame, { position: { x: 5, y: 5 } });
  await expect.poll(() => opened).toEqual(['https://chosen.example/']);
});
