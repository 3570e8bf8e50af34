/*
 * Runs the agent's notebook tools against a test daemon, with a second session in the role of the
 * person who has the same notebook open. Each test gets a new daemon and new tools, and so tools
 * that know no cell yet; `ask` stands for the permission question and agrees unless a test says
 * otherwise. A tool call opens and closes a session of its own, so what one side writes reaches
 * the other with a delay, and the tests poll where they need to see it.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openNotebook, type NotebookSession } from '@vorn/notebook-client';
import { TestDaemon } from '../testing/testDaemon';
import { createTools, type PluginTool } from './tools';

let daemon: TestDaemon;
let session: NotebookSession;
let tools: Record<string, PluginTool>;
const notebook_id = randomUUID();
const ask = vi.fn<Parameters<PluginTool['execute']>[1]['ask']>();

beforeEach(async () => {
  daemon = await TestDaemon.start();
  session = await daemon.open(notebook_id);
  tools = createTools((id) => openNotebook(id, daemon.peer));
  // Also drops a `mockImplementationOnce` that a failed test left unused, which the next test
  // would otherwise run into.
  ask.mockReset().mockResolvedValue();
});
afterEach(() => daemon.stop());

const call = async (name: string, args: object, sessionID = 'chat', abort = new AbortController().signal) =>
  (await tools[name]!.execute({ notebook_id, ...args }, { sessionID, directory: daemon.folder, ask, abort })).output;
const sources = () => session.client.notebook.cells.map((cell) => cell.getSource());

test('the agent writes cells and runs them, once a person saw the code', async () => {
  // The chat has not read cell 1, but `KnownCells` lets a blank cell be replaced unread.
  await call('notebooks_edit', { action: 'replace', cell: 1, source: 'x = 20' });
  await call('notebooks_edit', { action: 'insert', cell: 2, source: '# Sum', cell_type: 'markdown' });
  await call('notebooks_edit', { action: 'insert', cell: 3, source: 'x + 1' });
  await expect.poll(sources).toEqual(['x = 20', '# Sum', 'x + 1']);

  ask.mockRejectedValueOnce(new Error('Rejected.'));
  await expect(call('notebooks_execute', { all: true })).rejects.toThrow('Rejected.');
  // There are no runs yet: the refusal came before anything was sent to Python.
  expect(session.client.state.runs).toEqual({});

  expect(await call('notebooks_execute', { all: true })).toContain('<output>\n21\n</output>');
  // Cell 2 is Markdown and left out, yet the others keep their numbers in the notebook: 1 and 3,
  // not 1 and 2.
  expect(ask.mock.lastCall![0]).toMatchObject({
    permission: 'notebooks_execute',
    metadata: { action: 'execute', all_cells: true, cell_numbers: [1, 3], code: 'x = 20\n\nx + 1' },
  });
  // Three cells are there, so the new code becomes cell 4; `x` is still 20 from the run before,
  // hence the 40 below.
  expect(await call('notebooks_execute', { code: 'x * 2' })).toContain('<cell number="4" type="code">');
  expect(await call('notebooks_read', { cells: [4] })).toContain('40');
});

test('the agent runs and changes again what it wrote with the line ends of Windows', async () => {
  expect(await call('notebooks_execute', { code: 'x = 2\r\nx' })).toContain('<output>\n2\n</output>');
  await call('notebooks_edit', { action: 'replace', cell: 1, source: 'a\r\nb' });
  await session.client.request('dependencies');
  await call('notebooks_edit', { action: 'replace', cell: 1, source: 'b\r\nc' });
  await expect.poll(sources).toEqual(['b\nc', 'x = 2\nx']);
});

test('code that was changed while the person was asked does not run', async () => {
  // The change comes while the question is open. Polling through a tool waits until a fresh
  // session sees it, so it is there before the person's answer.
  ask.mockImplementationOnce(async () => {
    session.client.notebook.getCell(0).setSource('other');
    await expect.poll(() => call('notebooks_read', { cells: [1] })).toContain('other');
  });
  await expect(call('notebooks_execute', { cells: [1] })).rejects.toThrow('changed meanwhile');
});

test('who stops the agent stops its cells, and not their own', async () => {
  const { client } = session;
  const own = client.notebook.getCell(0);
  own.setSource('import time\nwhile True: time.sleep(0.02)');
  // Not awaited here, since the loop runs until the interrupt at the end; it keeps Python busy, so
  // that the agent's cell has to wait behind it.
  const running = client.request('execute', { cells: [{ id: own.getId() }] });
  await expect.poll(() => client.state.runs[own.getId()]?.status).toBe('running');

  const stop = new AbortController();
  const agent = call('notebooks_execute', { code: '1' }, 'chat', stop.signal);
  await expect.poll(() => Object.values(client.state.runs)).toHaveLength(2);
  stop.abort();
  expect(await agent).toContain('Not all cells ran');
  expect(client.state.runs).toMatchObject({ [own.getId()]: { status: 'running' } });

  await client.request('interrupt');
  await running;
});

test('an edit never replaces what a person has written since the agent read the notebook', async () => {
  const { notebook } = session.client;
  notebook.getCell(0).setSource('a');
  notebook.addCell({ cell_type: 'code', source: 'b' });
  await expect.poll(() => call('notebooks_read', {})).toContain('b');
  const edit = (action: string, cell: number, source?: string) => call('notebooks_edit', { action, cell, source });

  // Its own changes move the numbers as it expects.
  await edit('insert', 1, 'new');
  // After the insertion `a` and `b` are cells 2 and 3, so this hits `b`; deleting cell 1 then
  // takes away `new` and moves them back.
  await edit('replace', 3, 'B');
  await edit('delete', 1);
  await expect.poll(sources).toEqual(['a', 'B']);

  notebook.insertCell(0, { cell_type: 'code', source: 'mine' });
  // The other chat's reading shows that the change has arrived without teaching this chat about
  // it: for this one, cell 1 is still `a`.
  await expect.poll(() => call('notebooks_read', {}, 'another chat')).toContain('mine');
  for (const action of ['replace', 'delete']) await expect(edit(action, 1, 'A')).rejects.toThrow('Read it again');
  await call('notebooks_read', {});
  await edit('replace', 2, 'A');
  await expect.poll(sources).toEqual(['mine', 'A', 'B']);

  // What one chat has read does not count for another, though both share the tools and the
  // notebook.
  for (const action of ['replace', 'delete']) {
    const unread = call('notebooks_edit', { action, cell: 1, source: 'A' }, 'a new chat');
    await expect(unread).rejects.toThrow('Read it first');
  }

  // The check against what the chat knows has passed when the question comes; only the second
  // comparison after it can notice this change.
  ask.mockImplementationOnce(async () => {
    notebook.getCell(1).setSource('A and more');
    await expect.poll(() => call('notebooks_read', {}, 'another chat')).toContain('more');
  });
  await expect(edit('replace', 2, 'C')).rejects.toThrow('changed meanwhile');
  expect(sources()).toEqual(['mine', 'A and more', 'B']);
});

test.each([
  ['a notebook without a file', undefined, undefined],
  ['one of the project', 'project/.env.ipynb', '.env.ipynb'],
  ['one beside the project', 'a.ipynb', 'OUTSIDE/a.ipynb'],
  ['one beside it that a link of the project leads to', 'project/link/a.ipynb', 'OUTSIDE/a.ipynb'],
])('the agent asks for the file of %s as for any other', async (_, path, shownName) => {
  const directory = join(daemon.folder, 'project');
  await mkdir(directory);
  // `..` is resolved from the folder that holds the link, so `project/link/a.ipynb` is the
  // `a.ipynb` beside the project.
  await symlink('..', join(directory, 'link'));
  if (path) await session.client.request('save', { path: join(daemon.folder, path) });
  const name = shownName?.replace('OUTSIDE', daemon.folder);
  // A file outside the project is shown by its whole path, and there the folder is asked about
  // first.
  const place = name?.startsWith('/') ? [['external_directory', name]] : [];
  const askedFor = async (tool: string, args: object) => {
    ask.mockClear();
    await tools[tool]!.execute(
      { notebook_id, ...args },
      { sessionID: 'chat', directory, ask, abort: new AbortController().signal },
    );
    return ask.mock.calls.map(([{ permission, patterns, onlyLooks }]) => [
      permission,
      ...patterns,
      ...(onlyLooks ? ['to look'] : []),
    ]);
  };

  expect(await askedFor('notebooks_read', {})).toEqual([
    ...place.map((asked) => [...asked, 'to look']),
    ...(name ? [['read', name]] : []),
  ]);
  // A notebook without a file can still be edited, and the question then names its id.
  const edit = ['edit', name ?? `notebook ${notebook_id}`];
  expect(await askedFor('notebooks_edit', { action: 'replace', cell: 1, source: '1' })).toEqual([...place, edit]);
  expect(await askedFor('notebooks_execute', { all: true })).toEqual([...place, ['notebooks_execute', notebook_id]]);
  if (name) expect(await askedFor('notebooks_save', {})).toEqual([...place, ['notebooks_save', name]]);
});

test('the agent hears which packages the person has to install first', async () => {
  const { client } = session;
  // The first look at what the notebook needs has ended.
  await expect.poll(() => client.state.python).not.toBeNull();
  client.notebook.setMetadata('conda', { dependencies: ['no-such-package'] });
  await client.request('dependencies');
  // With no waiting time the tools give up at once instead of after ten seconds.
  tools = createTools((id) => openNotebook(id, daemon.peer), 0);
  await expect(call('notebooks_execute', { code: '1' })).rejects.toThrow('needs no-such-package');
  await expect.poll(() => client.state.runs).toEqual({});
  expect(await call('notebooks_restart', {})).toContain('needs no-such-package');
});

test('what does not exist is told', async () => {
  await expect(call('notebooks_read', { cells: [7] })).rejects.toThrow('the notebook has 1');
  await expect(call('notebooks_read', { notebook_id: randomUUID() })).rejects.toThrow('No notebook with this id');
});
