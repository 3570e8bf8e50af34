/*
 * Runs Python cells through a daemon started anew for each test, and checks what reaches the
 * client's copy of the notebook and its state. `beforeEach` fills the shared `daemon`, `session`
 * and `client`; `run` replaces the cells and asks for their execution, and `outputs` reads what a
 * cell shows by then. The answer to a request does not promise that the outputs have arrived, so
 * they are mostly polled. Where timing matters, a cell loops until the test writes a file, or the
 * test waits for a state before its next step. The last two tests call `kernelEnvironment` and
 * `writeText` directly.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listNotebooks, type NotebookSession } from '@vorn/notebook-client';
import type { NotebookClient } from '@vorn/notebook-client/protocol';
import { TestDaemon } from '../../testing/testDaemon';
import { NO_TEXT, writeText } from './CellOutput';
import { kernelEnvironment } from './kernelEnvironment';

/**
 * A test that closes its session finds the same notebook again by this id.
 */
const id = randomUUID();
let daemon: TestDaemon;
let session: NotebookSession;
let client: NotebookClient;
beforeEach(async () => {
  daemon = await TestDaemon.start();
  session = await daemon.open(id);
  ({ client } = session);
});
afterEach(() => daemon.stop());

/** Gives the notebook these cells, and runs them. */
function run(...sources: string[]) {
  // Index 0 is thus the first source of the latest call, and outputs of earlier cells are gone
  // with them. Python itself is not restarted, so variables last from one call to the next.
  client.notebook.deleteCellRange(0, client.notebook.cells.length);
  client.notebook.insertCells(
    0,
    sources.map((source) => ({ cell_type: 'code', source })),
  );
  // The ids exist only once the cells are inserted. One answer covers them all: `ok`, `error` when
  // a cell fails, `aborted` when Python goes away.
  return client.request('execute', { cells: client.notebook.cells.map((cell) => ({ id: cell.getId() })) });
}
const outputs = (index: number) => (client.notebook.getCell(index).toJSON() as { outputs: object[] }).outputs;

test('cells run in order with one Python, and the first result is not lost', async () => {
  expect(await run('print("a")\nx = 1', 'x + 1')).toEqual({ status: 'ok' });
  await expect.poll(() => outputs(0)).toMatchObject([{ output_type: 'stream', text: 'a\n' }]);
  await expect.poll(() => outputs(1)).toMatchObject([{ output_type: 'execute_result', data: { 'text/plain': '2' } }]);
  expect(client.state).toMatchObject({ lifecycle: 'Running', unsaved: true });
});

test('a large plot shows, also below more text than that', async () => {
  // Both the printed text and the HTML exceed 5 MB. Only the text may be cut for it: the notice
  // comes second among the outputs, and the plot still follows as the third.
  await run('from IPython.display import HTML\nprint(6_000_000 * "x")\nHTML("plot" + 6_000_000 * "x")');
  const plot = { data: { 'text/html': expect.stringContaining('plotx') } };
  await expect.poll(() => outputs(0)).toMatchObject([{}, { text: expect.stringContaining('longer than 5 MB') }, plot]);
});

test('a result that is too long costs none of those after it', async () => {
  // With its first four characters this comes to 30,000,004, just past the limit for a result.
  await run('from IPython.display import HTML', 'HTML("NaN " + 30_000_000 * "x")', 'float("nan")');
  await expect.poll(() => outputs(1)).toMatchObject([{ text: expect.stringContaining('longer than 30 MB') }]);
  await expect.poll(() => outputs(2)).toMatchObject([{ data: { 'text/plain': 'nan' } }]);
});

test('a cell that is stopped ends with KeyboardInterrupt, those after it do not run, and the next one does', async () => {
  // The flushed `a` shows that the loop is about to begin. The second cell waits behind it and
  // must stay without outputs.
  const running = run('print("a", flush=True)\nwhile True: pass', '1');
  // Stopped before its first line it would end without an error.
  await expect.poll(() => outputs(0)).toHaveLength(1);
  await client.request('interrupt');
  expect(await running).toEqual({ status: 'error' });
  await expect.poll(() => outputs(0)).toMatchObject([{ text: 'a\n' }, { ename: 'KeyboardInterrupt' }]);
  expect(outputs(1)).toEqual([]);
  expect(await run('2')).toEqual({ status: 'ok' });
});

test('a cell that is run again before its turn runs as it is then, and one that is deleted before does not run', async () => {
  // The first cell loops until this file exists, so the test decides when the others get their
  // turn.
  const mayEnd = join(daemon.folder, 'may-end');
  const wait = `import os, time
x = 0
while not os.path.exists(${JSON.stringify(mayEnd)}): time.sleep(0.02)`;
  const running = run(wait, 'x += 1', 'x += 10', 'x');
  // All four must be queued before anything changes, or the edit and the deletion would not meet
  // waiting cells.
  await expect.poll(() => Object.keys(client.state.runs)).toHaveLength(4);
  const changed = client.notebook.getCell(1);
  changed.setSource('x += 2');
  const again = client.request('execute', { cells: [{ id: changed.getId() }] });
  client.notebook.deleteCell(2);
  // The answer itself is not used. Waiting for it lets the daemon deal with the new request and
  // the deletion before the first cell may end.
  await client.request('dependencies');
  writeFileSync(mayEnd, '');
  expect(await again).toEqual({ status: 'ok' });
  await running;
  // The last cell has moved from index 3 to 2. With `x += 2` in place of `x += 1`, and `x += 10`
  // deleted, x is 0 + 2 = 2. The old source would give 1, and the deleted cell would add 10.
  await expect.poll(() => outputs(2)).toMatchObject([{ data: { 'text/plain': '2' } }]);
});

test('a cell runs however soon it comes after one that failed', async () => {
  const cell = client.notebook.getCell(0);
  const runNow = (source: string) => {
    cell.setSource(source);
    return client.request('execute', { cells: [{ id: cell.getId() }] });
  };
  // A failure drops the cells that wait, and a request that comes right after it must not be
  // dropped with them. That depends on timing, hence the many rounds.
  for (let times = 0; times < 100; times++) {
    expect(await runNow('1 / 0')).toEqual({ status: 'error' });
    expect(await runNow('1')).toEqual({ status: 'ok' });
  }
});

test('output without end is cut, and the cell can still be stopped', async () => {
  const running = run('while True: print("x" * 1000)');
  await expect.poll(() => JSON.stringify(outputs(0).at(-1))).toContain('longer than 5 MB');
  // On a busy machine, reading what is left out would take longer than printing it.
  const parse = vi.spyOn(JSON, 'parse');
  // Looks at the first 200 characters only, as the texts can be huge. Headers of stream messages
  // must still be parsed, which shows that output keeps coming, while their contents, which begin
  // with `name`, must not be.
  const read = (start: RegExp) => parse.mock.calls.filter(([text]) => start.test(text.slice(0, 200)));
  await expect.poll(() => read(/"msg_type": ?"stream"/).length).toBeGreaterThan(3);
  expect(read(/^{"name": ?"stdout"/)).toHaveLength(0);
  parse.mockRestore();
  await client.request('interrupt');
  await running;
  expect(JSON.stringify(outputs(0)).length).toBeLessThan(6_000_000);
});

test('a bar of a long training leaves room for what is said after it', async () => {
  // Seven bars of a million characters would pass 5 MB if they added up, but each `\r` lets the
  // next one cover the last. `done` then covers four of the 1,000,000 sixes, which leaves 999,996.
  // At most 99 characters may stand before it, so there is no room for an earlier bar.
  await run('for step in range(7): print("\\r" + 1_000_000 * str(step), end="", flush=True)\nprint("\\rdone")');
  await expect.poll(() => JSON.stringify(outputs(0))).toMatch(/^.{0,99}done6{999996}\\n"\}\]$/);
});

test('what a thread says after its cell has ended still shows there', async () => {
  const mayEnd = join(daemon.folder, 'may-end');
  await run(
    `import os, threading, time
def speak():
  while not os.path.exists(${JSON.stringify(mayEnd)}): time.sleep(0.02)
  print("late")
threading.Thread(target=speak).start()`,
  );
  // Gives Python another request between the end of the cell and the words of the thread, so that
  // the cell is no longer what it dealt with last.
  await client.request('complete', { code: 'spe', cursor: 3 });
  writeFileSync(mayEnd, '');
  await expect.poll(() => outputs(0)).toMatchObject([{ output_type: 'stream', text: 'late\n' }]);
});

test('a result that is changed later is changed wherever it shows, also in a cell that was moved', async () => {
  // Neither cell shows the handle that `display` returns: the first assigns it, and the semicolon
  // hides the second. Each therefore has exactly one output.
  await run('shown = display("one", display_id="a")', 'display("two", display_id="a");', '1');
  client.notebook.moveCell(0, 2);
  // After the move the order is second, third, first, so this is the cell that held `1`, and the
  // two displays are at 0 and 2.
  const cell = client.notebook.getCell(1);
  cell.setSource('shown.update("three")');
  await client.request('execute', { cells: [{ id: cell.getId() }] });
  await expect
    .poll(() => [outputs(0), outputs(2)])
    .toMatchObject([[{ data: { 'text/plain': "'three'" } }], [{ data: { 'text/plain': "'three'" } }]]);
});

test('what Python tells of a name stands below the cell that asked', async () => {
  await run('def double(x):\n  "Twice as much."', 'double?');
  await expect.poll(() => JSON.stringify(outputs(1))).toContain('Twice as much.');
});

test('%load puts the code of a file into its cell, and code for the next cell gets one', async () => {
  const file = join(daemon.folder, 'a.py');
  writeFileSync(file, 'x = 7\n');
  // The new cell must come directly after the one that asked for it, before `2`, and not at the
  // end.
  await run(`%load ${file}`, 'get_ipython().set_next_input("x + 1")', '2');
  const sources = () => client.notebook.cells.map((cell) => cell.getSource());
  await expect
    .poll(sources)
    .toEqual([`# %load ${file}\nx = 7\n`, 'get_ipython().set_next_input("x + 1")', 'x + 1', '2']);
});

test('of the modules beside a notebook, only those run that its cells import', async () => {
  const file = (name: string) => join(daemon.folder, name);
  // Each of these leaves a file whose name ends in `ran` if its code is executed, even when the
  // import comes from Python's own start and not from a cell.
  for (const name of ['ctypes', 'storemagic', 'zmq']) writeFileSync(file(`${name}.py`), `open("${name} ran", "w")`);
  writeFileSync(file('own.py'), 'x = 7');
  // An empty place in it is the folder in which Python starts.
  vi.stubEnv('PYTHONPATH', ':/none');
  await client.request('save', { path: file('a.ipynb') });
  await run('import own, ctypes, zmq; own.x');
  vi.unstubAllEnvs();
  await expect.poll(() => outputs(0)).toMatchObject([{ data: { 'text/plain': '7' } }]);
  expect(readdirSync(daemon.folder).filter((name) => name.endsWith('ran'))).toEqual([]);
});

test('a bar for notebooks is one of text, as nothing draws widgets', async () => {
  mkdirSync(join(daemon.folder, 'tqdm'));
  writeFileSync(join(daemon.folder, 'tqdm/__init__.py'), '');
  writeFileSync(join(daemon.folder, 'tqdm/std.py'), 'class tqdm(list): pass');
  writeFileSync(join(daemon.folder, 'tqdm/notebook.py'), 'tqdm = "widget"');
  await client.request('save', { path: join(daemon.folder, 'a.ipynb') });
  await run(
    'import tqdm.notebook\nfrom tqdm.autonotebook import trange\ntqdm.notebook.tqdm("ab"), trange(2, ncols="100%")',
  );
  await expect.poll(() => outputs(0)).toMatchObject([{ data: { 'text/plain': "(['a', 'b'], [0, 1])" } }]);
});

test('packages such as tqdm see that they run in a notebook', async () => {
  await run('"IPKernelApp" in get_ipython().config');
  await expect.poll(() => outputs(0)).toMatchObject([{ data: { 'text/plain': 'True' } }]);
});

test('a Python that ends takes its variables and the waiting cells along, and no cell', async () => {
  expect(await run('import os; os._exit(1)', '1')).toEqual({ status: 'aborted' });
  await expect.poll(() => client.state).toMatchObject({ lifecycle: 'Ended', runs: {} });
  expect(client.notebook.cells).toHaveLength(2);
  expect(await run('1')).toEqual({ status: 'ok' });
  await client.request('restart');
  // In IPython `_` is the last result, which would be 1 if the old Python were still there.
  expect(await run('_')).toEqual({ status: 'ok' });
  await expect.poll(() => outputs(0)).toMatchObject([{ data: { 'text/plain': "''" } }]);
});

test('a notebook whose cells ran before the runtime was restarted says that its variables are gone', async () => {
  await run('x = 1');
  await client.request('save', { path: join(daemon.folder, 'a.ipynb') });
  await session.close();
  await expect.poll(() => listNotebooks(daemon.peer)).toMatchObject([{ busy: false }]);
  // Ends only the inner daemon; `daemon.stop()` is left to `afterEach`, after the next one has
  // opened the file in this folder.
  await daemon.daemon.stop();
  const next = await TestDaemon.start(daemon);
  const { state } = await next.openFile(join(daemon.folder, 'a.ipynb'));
  expect(state.lifecycle).toBe('Ended');
  await next.stop();
});

test('cells that are run while Python restarts run with the new one, however often that is asked for', async () => {
  const running = run('import time; time.sleep(60)');
  await expect.poll(() => Object.values(client.state.runs)).toMatchObject([{ status: 'running' }]);
  const restarts = [client.request('restart'), client.request('restart')];
  // This also deletes the sleeping cell from the notebook, yet the request that started it must
  // still be answered.
  const next = run('1');
  expect(await running).toEqual({ status: 'aborted' });
  expect(await next).toEqual({ status: 'ok' });
  await Promise.all(restarts);
  expect(client.state.lifecycle).toBe('Running');
  await client.request('restart');
  expect(await run('2')).toEqual({ status: 'ok' });
});

test('a cell that is run right after a restart keeps its time', async () => {
  await run('1');
  const restart = client.request('restart');
  await run('2');
  await restart;
  expect(Object.values(client.state.runs)).toMatchObject([{ status: 'done' }]);
});

test('a cell that is run after a start was given up for another one runs with that one', async () => {
  // Listens before the first restart is sent, as `Starting` could otherwise pass unseen and the
  // test would wait forever.
  const isStarting = new Promise<void>((resolve) => {
    client.onStateChange(() => client.state.lifecycle === 'Starting' && resolve());
  });
  const first = client.request('restart');
  await isStarting;
  const second = client.request('restart');
  expect(await run('1')).toEqual({ status: 'ok' });
  await Promise.all([first, second]);
  expect(client.state.lifecycle).toBe('Running');
});

test('a cell runs on when nobody has the notebook open, and Python keeps its variables', async () => {
  const mayEnd = join(daemon.folder, 'may-end');
  const running = run(
    `import os, time\nwhile not os.path.exists(${JSON.stringify(mayEnd)}): time.sleep(0.02)\nx = 7; print("done")`,
  );
  await expect.poll(() => Object.values(client.state.runs)).toMatchObject([{ status: 'running' }]);
  await session.close();
  await expect(running).rejects.toThrow('closed');
  expect(await listNotebooks(daemon.peer)).toMatchObject([{ notebookId: id, busy: true }]);
  writeFileSync(mayEnd, '');
  await expect.poll(() => listNotebooks(daemon.peer)).toMatchObject([{ notebookId: id, busy: false }]);
  // `run` and `outputs` read the shared `client`, so it has to be the new connection from here on.
  ({ client } = await daemon.open(id));
  expect(outputs(0)).toMatchObject([{ text: 'done\n' }]);
  await run('x');
  await expect.poll(() => outputs(0)).toMatchObject([{ data: { 'text/plain': '7' } }]);
});

test('a notebook without a file that is discarded takes its running cell along', async () => {
  const running = run('while True: pass');
  await expect.poll(() => Object.values(client.state.runs)).toMatchObject([{ status: 'running' }]);
  await client.request('discard');
  expect(await running).toEqual({ status: 'aborted' });
  await session.close();
  await expect.poll(() => listNotebooks(daemon.peer)).toEqual([]);
});

test('what a person agreed to is what runs', async () => {
  const cell = client.notebook.getCell(0);
  cell.setSource('2');
  const cells = [{ id: cell.getId(), code: '1' }];
  await expect(client.request('execute', { cells })).rejects.toMatchObject({ code: 'CHANGED' });
});

test('completions count characters as JavaScript does', async () => {
  await run('value_of_mine = 1');
  // The emoji takes two characters in JavaScript, so `value_o` reaches from 6 to 13. Python counts
  // it as one and would say 5 to 12.
  expect(await client.request('complete', { code: "'😀'; value_o", cursor: 13 })).toEqual({
    matches: ['value_of_mine'],
    start: 6,
    end: 13,
  });
});

test('what a module says when somebody writes its name stands below no cell', async () => {
  writeFileSync(join(daemon.folder, 'warning.py'), 'import warnings; warnings.warn("old"); answer = 42');
  await client.request('save', { path: join(daemon.folder, 'a.ipynb') });
  await run('1');
  const code = 'from warning import ans';
  expect(await client.request('complete', { code, cursor: code.length })).toMatchObject({ matches: ['answer'] });
  // Completing the import runs the module, which warns. Another cell runs afterwards, so a warning
  // that went to either cell would be a second output there.
  const next = client.notebook.addCell({ cell_type: 'code', source: '2' });
  await client.request('execute', { cells: [{ id: next.getId() }] });
  await expect
    .poll(() => [outputs(0), outputs(1)])
    .toMatchObject([[{ data: { 'text/plain': '1' } }], [{ data: { 'text/plain': '2' } }]]);
});

test("plots look as the person's own style says, where there is one", () => {
  const python = { name: 'Python', version: '3.11', executable: 'python3', environment: null };
  const styleOf = () => kernelEnvironment(python, daemon.folder).MATPLOTLIBRC;
  vi.stubEnv('MPLCONFIGDIR', join(daemon.folder, 'none'));
  expect(styleOf()).toBe(join(daemon.folder, 'matplotlibrc'));
  // This folder now holds a `matplotlibrc`, the one named above, which here plays the person's
  // own. The two halves must therefore keep their order.
  vi.stubEnv('MPLCONFIGDIR', daemon.folder);
  expect(styleOf()).toBeUndefined();
  vi.unstubAllEnvs();
});

// Text after `\r` covers only as much as it is long: the `2` replaces the `1` of `100%`, which
// gives `200%`. A `\r` at the very end stays, because what comes next may still cover that line.
test.each([
  ['10%\r20%', '20%'],
  ['100%\r2', '200%'],
  ['a\r\nb\r', 'a\nb\r'],
  ['ab\b\bcd', 'cd'],
  ['outer 0%\n\rinner 0%\x1b[A\n\rinner 9%\x1b[A\router 5%\n\r        \r\x1b[A\n', 'outer 5%\n        \r'],
  ['a\nb\nc\n\x1b[2AB\x1b[2Bd', 'a\nB\nc\nd'],
  ['10 of 20\r\x1b[Kdone', '\x1b[Kdone'],
])('%j shows as %j', (text, shown) => {
  expect(writeText(NO_TEXT, text).lines.join('\n')).toBe(shown);
});
