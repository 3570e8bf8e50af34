/*
 * Edits notebooks through clients of a daemon, then checks what lands in `data/documents` and what
 * a second daemon makes of it. `daemon` is new for each test. `next`, started from the first one,
 * stands for the time after a sudden end. Words are kept some time after an edit, so tests poll
 * the kept file before they go on. That file is named by the notebook's id, so `id` serves both to
 * open a notebook and to find its file. Two tests use `DocumentStore` directly, to put down a
 * record or to make a write fail.
 */
import { execFileSync } from 'node:child_process';
import { createHash, randomUUID } from 'node:crypto';
import { chmod, mkdir, open, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { YNotebook } from '@jupyter/ydoc';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { encodeStateAsUpdate } from 'yjs';
import { listNotebooks, openNotebookById } from '@vorn/notebook-client';
import { NotebookClient, type FrameChannel } from '@vorn/notebook-client/protocol';
import { TestDaemon } from '../../testing/testDaemon';
import { DocumentStore } from './DocumentStore';

let daemon: TestDaemon;
let next: TestDaemon | undefined;
const id = randomUUID();

beforeEach(async () => {
  daemon = await TestDaemon.start();
  // Otherwise the second daemon of an earlier test would be stopped once more after a test that
  // starts none.
  next = undefined;
});
afterEach(async () => {
  await daemon.stop();
  await next?.stop();
});

const texts = ({ notebook }: NotebookClient) => notebook.cells.map((cell) => cell.getSource());
/**
 * Latin-1 turns each byte into one character, so the binary content can be searched for plain
 * words, and its length is that in bytes. This rejects while the file is missing, and
 * `expect.poll` then tries again.
 */
const kept = async () => (await readFile(join(daemon.folder, 'data/documents', id))).toString('latin1');

test('words outlive a daemon that is killed', async () => {
  const { client } = await daemon.open(id);
  expect(client.state.unsaved).toBe(false);
  client.notebook.getCell(0).setSource('words');
  // The next daemon has the words from what was kept, so they must be there before it starts.
  await expect.poll(kept).toContain('words');
  next = await TestDaemon.start(daemon);
  const again = await next.open(id);
  expect(texts(again.client)).toEqual(['words']);
  expect(again.client.state.unsaved).toBe(true);
});

test('no cell holds a `\\r`, whether it was kept with one or somebody writes one', async () => {
  const older = new YNotebook();
  older.addCell({ cell_type: 'code', source: 'one\r\ntwo\rthree' });
  const record = { lineage: randomUUID(), path: null, workingDir: null, unsaved: true, fileDigest: null };
  // Written straight into the store, so that the daemon meets a `\r` that was there before it
  // opened the notebook.
  await new DocumentStore(join(daemon.folder, 'data')).write(id, record, encodeStateAsUpdate(older.ydoc));
  const [one, other] = [(await daemon.open(id)).client, (await daemon.open(id)).client];
  // `\r\n` becomes one line break and not two, and a lone `\r` becomes one as well.
  expect(texts(one)).toEqual(['one\ntwo\nthree']);
  one.notebook.getCell(0).updateSource(3, 3, '\r\nmore');
  for (const copy of [one, other]) await expect.poll(() => texts(copy)).toEqual(['one\nmore\ntwo\nthree']);
  // Words that are written between two of them meanwhile stay in their place.
  const [cell, end] = [one.notebook.getCell(0), texts(one)[0]!.length];
  // Both reach the others as one change. The end is written first: `end` is 18 here, and the seven
  // characters of `start\r\n` would shift it.
  one.notebook.transact(() => {
    cell.updateSource(end, end, '\r\nend');
    cell.updateSource(0, 0, 'start\r\n');
  });
  // Nothing was awaited since the transaction, so this copy still has the old text, in which 8 is
  // the place right after `one\nmore`.
  other.notebook.getCell(0).updateSource(8, 8, '!');
  for (const copy of [one, other]) await expect.poll(() => texts(copy)).toEqual(['start\none\nmore!\ntwo\nthree\nend']);
});

test('words that cannot be kept are told of, and kept once that works again', async () => {
  const { client } = await daemon.open(id);
  // The folder has to exist by now, as `rm` without `force` fails on a missing one.
  await expect.poll(kept).toBeTruthy();
  const documents = join(daemon.folder, 'data/documents');
  await rm(documents, { recursive: true });
  // With a plain file under the folder's name, nothing can be written below it, whatever rights
  // the process has.
  await writeFile(documents, 'in its place');
  client.notebook.getCell(0).setSource('words');
  await expect.poll(() => client.state.keepProblem).toBeTruthy();
  // For the question at quitting, also without a page.
  expect(await listNotebooks(daemon.peer)).toMatchObject([{ unsaved: true, keepProblem: client.state.keepProblem }]);
  await rm(documents);
  await expect.poll(() => client.state.keepProblem).toBeNull();
  expect(await kept()).toContain('words');
});

test('unsaved words outlive their file, too', async () => {
  const path = join(daemon.folder, 'a.ipynb');
  await writeFile(path, '{"cells":[],"metadata":{},"nbformat":4,"nbformat_minor":5}');
  const client = await daemon.openFile(path);
  client.notebook.addCell({ cell_type: 'code', source: 'words' });
  const documents = join(daemon.folder, 'data/documents');
  // The notebook was opened by its path, so the test doesn't know its id and reads the first entry
  // of the folder. While the folder is missing or empty this throws, and is tried again.
  await expect
    .poll(async () => (await readFile(join(documents, (await readdir(documents))[0]!))).toString('latin1'))
    .toContain('words');
  await rm(path);
  next = await TestDaemon.start(daemon);
  const again = await next.openFile(path);
  expect(texts(again)).toEqual(['words']);
  await again.request('save', { overwrite: true });
  expect(await readFile(path, 'utf8')).toContain('words');
  // The counterpart: a path that has neither a file nor kept words is refused.
  await expect(next.openFile(join(daemon.folder, 'b.ipynb'))).rejects.toThrow('Notebook file not found');
});

test('what a removal left behind does not mix with the next notebook of its id', async () => {
  const documents = join(daemon.folder, 'data/documents');
  await mkdir(documents);
  // A `.base` without the main file beside it. The notebook opened next has the same id and must
  // still begin with one empty cell.
  await writeFile(join(documents, `${id}.base`), 'left');
  await daemon.open(id);
  await expect.poll(kept).toBeTruthy();
  next = await TestDaemon.start(daemon);
  expect(texts((await next.open(id)).client)).toEqual(['']);
});

test('nothing is left of a notebook that is saved and closed, also where a sudden end cut off a write', async () => {
  const documents = join(daemon.folder, 'data/documents');
  const { client, close } = await daemon.open(id);
  await expect.poll(kept).toBeTruthy();
  // Unfinished writes under names of their own. They must go along with the notebook's files, as
  // the folder has to be empty in the end.
  for (const part of ['base', 'unsent']) await writeFile(join(documents, `${id}.${part}.123`), 'half');
  client.notebook.getCell(0).setSource('words');
  await client.request('save', { path: join(daemon.folder, 'a.ipynb') });
  await close();
  await expect.poll(() => readdir(documents)).toEqual([]);
});

test('a notebook goes on with a file that was renamed, and another file gets the old name', async () => {
  const [old, renamed] = ['old.ipynb', 'new.ipynb'].map((name) => join(daemon.folder, name)) as [string, string];
  await writeFile(old, '');
  const client = await daemon.openFile(old);
  client.notebook.getCell(0).setSource('words');
  // The daemon has no part in the renaming. `move` tells it the new place, and the `save` without
  // a path must then go there.
  await rename(old, renamed);
  await client.request('move', { path: renamed });
  await client.request('save', {});
  expect(await readFile(renamed, 'utf8')).toContain('words');
  expect(await readdir(daemon.folder)).not.toContain('old.ipynb');
  // Now both paths are open at once, and the old one must lead to a notebook of its own.
  await writeFile(old, '');
  expect(texts(await daemon.openFile(old))).toEqual(['']);
  expect(texts(await daemon.openFile(renamed))).toEqual(['words']);
});

test('so do those in a notebook with large results', async () => {
  const { client } = await daemon.open(id);
  const large = { output_type: 'stream', name: 'stdout', text: 'x'.repeat(1_000_000) };
  client.notebook.insertCell(1, { cell_type: 'code', source: 'print', outputs: [large] });
  // The million characters bring a second file into the folder. The edit below lands in the one
  // named `id`, which stays under 10,000 bytes, so a single word doesn't write the output there
  // again.
  await expect.poll(async () => (await readdir(join(daemon.folder, 'data/documents'))).length).toBe(2);
  client.notebook.getCell(0).setSource('words');
  await expect.poll(kept).toContain('words');
  expect((await kept()).length).toBeLessThan(10_000);
  next = await TestDaemon.start(daemon);
  expect(texts((await next.open(id)).client)).toEqual(['words', 'print']);
});

test('a page that outlives the daemon and the next daemon merge what each has', async () => {
  // Lets the connection be exchanged beneath the page: `send` looks up `relay` at each call, and
  // the listeners are remembered so that they can be put on the next one.
  let listeners: ((frame: Uint8Array) => void)[] = [];
  let relay = await openNotebookById({ ...daemon.peer, notebookId: id, ephemeral: false, packageManager: 'conda' });
  const channel: FrameChannel = {
    send: (frame) => relay.send(frame),
    onFrame: (listener) => {
      listeners.push(listener);
      return relay.onFrame(listener);
    },
  };
  const page = new NotebookClient(channel);
  await page.synced;
  page.notebook.getCell(0).setSource('one');
  await expect.poll(kept).toContain('one');
  next = await TestDaemon.start(daemon);
  // From here on the page is cut off. ` two` exists in its copy alone, while the next daemon has
  // `one` from the kept file.
  relay.close();
  page.notebook.getCell(0).updateSource(3, 3, ' two');

  relay = await openNotebookById({ ...next.peer, notebookId: id, ephemeral: false, packageManager: 'conda' });
  for (const listener of listeners) relay.onFrame(listener);
  page.reconnected();
  const other = await next.open(id);
  await expect.poll(() => texts(other.client)).toEqual(['one two']);
  expect(page.isReplaced).toBe(false);
  expect(page.notebook.cells).toHaveLength(1);
});

test('two people write in one cell at the same time, and no letter is lost', async () => {
  const [one, other] = [(await daemon.open(id)).client, (await daemon.open(id)).client];
  one.notebook.getCell(0).setSource('middle');
  await expect.poll(() => texts(other)).toEqual(['middle']);
  // Both edits are made against `middle`, before either copy hears of the other. Place 6 is its
  // end in the second copy, and becomes 12 once `start ` stands before it.
  one.notebook.getCell(0).updateSource(0, 0, 'start ');
  other.notebook.getCell(0).updateSource(6, 6, ' end');
  await expect.poll(() => texts(one)).toEqual(['start middle end']);
  await expect.poll(() => texts(other)).toEqual(['start middle end']);
});

test('a new notebook keeps its name when it becomes a file, and needs no copy once it is saved', async () => {
  const path = join(daemon.folder, 'new.ipynb');
  const session = await daemon.open(id);
  await expect(session.client.request('save', {})).rejects.toMatchObject({ code: 'NO_FILE' });
  session.client.notebook.getCell(0).setSource('1');
  const taken = join(daemon.folder, 'taken.ipynb');
  await writeFile(taken, 'words');
  await expect(session.client.request('save', { path: taken })).rejects.toThrow('taken.ipynb exists already');
  expect(await session.client.request('save', { path })).toEqual({ path });
  await session.close();
  await expect.poll(() => listNotebooks(daemon.peer)).toEqual([]);
  // `kept` rejects when the file is gone, so that is turned into a value to compare with.
  await expect.poll(() => kept().catch(() => 'gone')).toBe('gone');

  const byFile = await daemon.openFile(path);
  expect(texts(byFile)).toEqual(['1']);
  expect(await listNotebooks(daemon.peer)).toEqual([
    { notebookId: id, path, unsaved: false, keepProblem: null, busy: false },
  ]);
});

test('a save that its disk never took passes for no change by others, neither then nor after a sudden end', async () => {
  const path = join(daemon.folder, 'a.ipynb');
  const { client } = await daemon.open(id);
  await client.request('save', { path });
  // Node exports no `FileHandle` class from this module, so an opened file gives access to the
  // prototype.
  const file = await open(path);
  await file.close();
  let fail!: (problem: Error) => void;
  const busy = new Promise<void>((_done, reject) => (fail = reject));
  // The next `sync` of a file handle hangs until `fail` is called, and those after it work as
  // usual.
  vi.spyOn(Object.getPrototypeOf(file) as typeof file, 'sync').mockReturnValueOnce(busy);
  onTestFinished(() => void vi.restoreAllMocks());
  client.notebook.getCell(0).setSource('words');
  const saved = client.request('save', {});
  await expect.poll(() => readFile(path, 'utf8')).toContain('words');
  // The digest of the new content is kept while the save still hangs. By it the next daemon can
  // tell that the file holds its own words and not somebody else's.
  await expect.poll(kept).toContain(
    createHash('sha256')
      .update(await readFile(path))
      .digest('hex'),
  );
  next = await TestDaemon.start(daemon);
  expect((await next.open(id)).client.state).toMatchObject({ unsaved: true, changedOnDisk: false });
  fail(Object.assign(new Error(), { code: 'ENOSPC' }));
  await expect(saved).rejects.toThrow('The disk is full.');
  // The failed save has left new content in the file, which must not count as a change by others
  // here either.
  expect(await client.request('save', {})).toEqual({ path });
});

test('a write-protected notebook is not replaced', async () => {
  const path = join(daemon.folder, 'given.ipynb');
  const session = await daemon.open(id);
  await session.client.request('save', { path });
  const given = await readFile(path, 'utf8');
  await chmod(path, 0o444);
  session.client.notebook.getCell(0).setSource('1');
  // On POSIX systems, renaming a new file onto this one takes rights to the folder, not to the
  // file, so a rename alone would not be refused.
  await expect(session.client.request('save', {})).rejects.toThrow('no permission');
  expect(await readFile(path, 'utf8')).toBe(given);
});

test.runIf(process.platform === 'linux')('a notebook that finds no room on the disk stays as it was kept', async () => {
  const store = new DocumentStore(join(daemon.folder, 'data'));
  const record = { lineage: randomUUID(), path: null, workingDir: null, unsaved: true, fileDigest: null };
  await store.write(id, record, Buffer.from('old'));
  // Sets the soft limit and leaves the hard one open, since a process without privileges could not
  // raise that again.
  const limitFiles = (bytes: string) => execFileSync('prlimit', [`--pid=${process.pid}`, `--fsize=${bytes}:unlimited`]);
  // It would end this process.
  const ignore = () => {};
  process.on('SIGXFSZ', ignore);
  limitFiles('4096');
  // The 9000 bytes don't fit into 4096. The limit holds for the whole process, so it is lifted as
  // soon as the write ends, also when that fails.
  const failed = store.write(id, record, Buffer.alloc(9000)).finally(() => limitFiles('unlimited'));
  await expect(failed).rejects.toThrow('EFBIG');
  process.off('SIGXFSZ', ignore);
  expect((await store.read(id))?.updates.map(String)).toEqual(['old']);
});
