import type { ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { MessageChannel } from 'node:worker_threads';
import { createBufferedPort } from '@vorn/kernel';
import { queryDaemonInfo } from '@vorn/notebook-client';
import { type RunningDaemon, startDaemon } from '@vorn/stand-in-runtimed/daemon';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PageSession } from '../../page/session/PageSession';
import { RuntimedDaemonManager } from '../runtime/RuntimedDaemonManager';
import type { NotebookHostAdapter } from './createNotebookHostAdapter';
import { NotebookHostService, type RuntimeManager } from './NotebookHostService';

const notebookId = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
let folder: string;
let daemon: RunningDaemon;
let host: NotebookHostService;
/**
 * What the mocked save dialog answers; null means that it was cancelled. It is read at each call,
 * so a test can change it between two saves.
 */
let chosenFile: string | null;
const events = { dirtyChanged: vi.fn(), titleChanged: vi.fn(), placeChanged: vi.fn() };
const noteEdit = vi.fn();
const askForFile = vi.fn(async () => chosenFile);
const ensureAvailable = vi.fn(async () => ({ status: 'external' as const }));

/**
 * Uses the same socket and data folder each time, so a daemon started after a stop finds what the
 * one before it left on the disk.
 */
const start = async () => {
  daemon = (await startDaemon({ socketPath: join(folder, 's'), dataFolder: join(folder, 'data') }))!;
};

const createHost = (manager: RuntimeManager) =>
  new NotebookHostService({
    adapter: {
      logger: { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() },
      events,
      defaultSaveDirectory: () => folder,
      openFile: async () => null,
      saveFile: askForFile,
      openLink: async () => false,
      noteEdit,
      isFocused: () => true,
      onFocusChange: () => () => {},
    } as unknown as NotebookHostAdapter,
    socketPath: daemon.socketPath,
    manager,
    checkTyposquats: () => [],
    onNotebookConnected: vi.fn(),
    onNotebookDisconnected: vi.fn(),
  });

beforeEach(async () => {
  // This forgets the recorded calls; the mocks themselves are shared by all tests, and counts such
  // as that of the save dialog would otherwise carry over.
  vi.clearAllMocks();
  // The temporary folder can lie behind a symbolic link, as on macOS. The real path is taken
  // because the tests compare paths exactly.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'nb-')));
  chosenFile = join(folder, 'a');
  await start();
  host = createHost({ ensureAvailable, noteLost: async () => {}, dispose: async () => {} });
});
afterEach(async () => {
  // The host goes first, while its daemon still runs, and the folder last, because both have their
  // socket and data in it.
  await host.dispose();
  await daemon.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** A notebook page, without its views. */
async function openPage(notebookPath?: string) {
  const connect = async () => {
    const { port1, port2 } = new MessageChannel();
    // The page is declared further down. That works because connect is first awaited after the
    // page has been constructed.
    page.connect(port1 as unknown as MessagePort);
    const port = createBufferedPort({
      start: () => {},
      postMessage: (message) => port2.postMessage(message),
      close: () => port2.close(),
      onMessage: (listener) => port2.on('message', listener),
      onClose: (listener) => port2.on('close', listener),
    });
    // Pages opened in one test share this pane id, so a second page asks for the same notebook as
    // the first.
    await host.connect(port, { notebookId, workSessionId: 's', title: 'Notebook 2', notebookPath }, 'w');
  };
  // The page calls back when it wants a new connection, and each one gets its own message channel.
  const page: PageSession = new PageSession(() => void connect());
  await connect();
  // The helpers below take the client for granted, so it must be there before they are handed out.
  await vi.waitFor(() => expect(page.state.client).toBeDefined());
  const text = () => page.state.client!.notebook.cells.map(({ source }) => source).join('|');
  const write = (source: string) => page.state.client!.notebook.getCell(0).setSource(source);
  return { page, text, write };
}

test('a runtime that ends while it is asked how it is gives way to the next one', async () => {
  // The first answer claims that the runtime is there although it has just been stopped. Only the
  // second call starts it again, so the status can be "available" only if the host asks the
  // manager once more after the failure.
  ensureAvailable.mockImplementationOnce(async () => {
    await daemon.stop();
    return { status: 'external' };
  });
  ensureAvailable.mockImplementationOnce(async () => {
    await start();
    return { status: 'external' };
  });
  expect(await host.status()).toMatchObject({ availability: { status: 'available' } });
});

test('a new notebook is unsaved once something stands in it, and the pane learns which file it became', async () => {
  const { write } = await openPage();
  await vi.waitFor(() =>
    expect(events.dirtyChanged).toHaveBeenLastCalledWith(expect.objectContaining({ dirty: false })),
  );
  expect(await host.save(notebookId)).toEqual({ outcome: 'saved' });
  write('1 + 1');
  await vi.waitFor(() =>
    expect(events.dirtyChanged).toHaveBeenLastCalledWith(expect.objectContaining({ dirty: true })),
  );

  chosenFile = null;
  expect(await host.save(notebookId)).toEqual({ outcome: 'cancelled' });
  chosenFile = join(folder, 'a');
  // Both saves are asked for before either has ended, and both must learn the same outcome.
  const saves = await Promise.all([host.save(notebookId), host.save(notebookId)]);
  expect(saves).toEqual([{ outcome: 'saved' }, { outcome: 'saved' }]);
  // One question for the cancelled save and one for the two joint saves. The first save, of the
  // empty notebook, asked for no file.
  expect(askForFile).toHaveBeenCalledTimes(2);
  // The dialog answered with the bare name "a"; the extension is added on the way to the disk.
  const path = join(folder, 'a.ipynb');
  expect(readFileSync(path, 'utf8')).toContain('"1 + 1"');
  await vi.waitFor(() =>
    expect(events.placeChanged).toHaveBeenLastCalledWith({ paneNotebookId: notebookId, notebookId, path }),
  );
  await vi.waitFor(() =>
    expect(events.titleChanged).toHaveBeenLastCalledWith(expect.objectContaining({ title: 'a.ipynb' })),
  );
  // The agent takes it for its own otherwise.
  await vi.waitFor(() => expect(noteEdit).toHaveBeenLastCalledWith(path));
});

test('a text shows the pictures beside its notebook, and no other file', async () => {
  const own = join(folder, 'own');
  mkdirSync(join(own, 'photos'), { recursive: true });
  for (const name of ['own/photos/a.png', 'own/notes.txt', 'outside.png']) writeFileSync(join(folder, name), 'hi');
  // The link lies inside the notebook's folder but leads out of it, so it must be refused like the
  // file it leads to.
  symlinkSync(join(folder, 'outside.png'), join(own, 'link.png'));
  writeFileSync(join(own, 'a.ipynb'), '{"cells":[],"metadata":{},"nbformat":4,"nbformat_minor":5}');
  const { page } = await openPage(join(own, 'a.ipynb'));
  // "aGk=" is "hi" in base64, the content that each of the files was given.
  expect(await page.readPicture('photos/a.png')).toBe('data:image/png;base64,aGk=');
  for (const path of ['../outside.png', 'link.png', 'notes.txt', 'gone.png', join(folder, 'outside.png')])
    expect(await page.readPicture(path)).toBeUndefined();
});

test('another window takes the notebook, and gives it back with the words of both', async () => {
  const one = await openPage();
  one.write('one');
  const other = await openPage();
  // Opening the second page is what takes the notebook away from the first; nothing else in the
  // test tells that page to let go.
  await vi.waitFor(() => expect(one.page.state.connection.status).toBe('elsewhere'));
  await vi.waitFor(() => expect(other.text()).toBe('one'));
  other.page.state.client!.notebook.addCell({ cell_type: 'code', source: 'other' });
  // Who writes there means that one.
  one.write('one, alone');
  // The text joins the cells with a bar. The first page's new words and the cell that the other
  // page added must both be there, and neither may replace the other.
  await vi.waitFor(() => expect(one.text()).toBe('one, alone|other'));
  await vi.waitFor(() => expect(other.page.state.connection.status).toBe('elsewhere'));
});

test('what is written while the runtime is gone is there when it is back', async () => {
  const { page, write, text } = await openPage();
  const documents = join(folder, 'data/documents');
  // The files are binary. Latin-1 gives one character for each byte, so plain ASCII words can be
  // searched for in them.
  const kept = () => readdirSync(documents).map((name) => readFileSync(join(documents, name), 'latin1'));
  await daemon.stop();
  // The page must have noticed the loss before it writes, as writing while offline is what this
  // test is about.
  await vi.waitFor(() => expect(page.state.connection.status).toBe('offline'));
  write('written meanwhile');
  await start();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('online'));
  await expect.poll(() => host.hasUnsavedChanges({ notebookId })).toBe(true);
  // A page that another window replaces sooner keeps its words to itself until somebody turns to it.
  await expect.poll(() => kept().join()).toContain('written meanwhile');
  // This page has no words of its own, so equal texts show that those of the first page went
  // through the daemon.
  const second = await openPage();
  expect(second.text()).toBe(text());
});

test('what is written while the runtime is gone outlives the page, too', async () => {
  const { page, write } = await openPage();
  write('one');
  await daemon.stop();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('offline'));
  const unsentFile = join(folder, `data/documents/${notebookId}.unsent`);
  const isKept = (word: string) => vi.waitFor(() => expect(readFileSync(unsentFile, 'latin1')).toContain(word));
  write('one two');
  await isKept('two');
  // As a fault of the disk leaves it.
  writeFileSync(unsentFile, '');
  // The unsent file is empty now. The page must still be able to add to it, and the full text at
  // the end shows that the words from before the damage are not lost either.
  write('one two three');
  await isKept('three');
  // With this host gone, the next page can build only on what lies in the data folder.
  await host.dispose();
  await start();
  const next = await openPage();
  expect(next.text()).toBe('one two three');
  expect(next.page.isUnsaved).toBe(true);
});

test('so does what was written before a runtime that ended again at once', async () => {
  const { page, write } = await openPage();
  const [documents, left] = ['data/documents', 'left'].map((name) => join(folder, name)) as [string, string];
  const unsent = () => readFileSync(join(documents, `${notebookId}.unsent`), 'latin1');
  const endWith = async (words: string) => {
    await daemon.stop();
    await vi.waitFor(() => expect(page.state.connection.status).toBe('offline'));
    write(words);
    // Waits for the newest word only, "three" for "one two three", which shows that the latest
    // change has reached the file.
    await vi.waitFor(() => expect(unsent()).toContain(words.split(' ').at(-1)));
  };
  await endWith('one two');
  // This copy holds the state after the first end. Put back later, it undoes on the disk what
  // happened since, although the page has already been online with the second runtime.
  cpSync(documents, left, { recursive: true });
  await start();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('online'));
  await endWith('one two three');
  // A daemon that is killed has not kept what it got.
  cpSync(left, documents, { recursive: true });
  // The unsent file is back at the words "one two", so "three" is left to the page. The full text
  // can come out at the end only if the page hands over more than its newest change.
  write('one two three four');
  await vi.waitFor(() => expect(unsent()).toContain('four'));
  await host.dispose();
  await start();
  expect((await openPage()).text()).toBe('one two three four');
});

test('a runtime that ended with another program is followed by one that nobody has to ask for', async () => {
  const { socketPath } = daemon;
  // Here the host gets the real manager, with its probe, peer check and spawning replaced.
  host = createHost(
    new RuntimedDaemonManager({
      executablePath: 'runtimed',
      socketPath,
      probe: async () => (await queryDaemonInfo({ socketPath })) !== undefined,
      authenticatePeer: async () => ({ trusted: true }),
      spawn() {
        void start();
        const process = new EventEmitter();
        return Object.assign(process, { pid: 1, kill: () => process.emit('exit', 0, null) }) as unknown as ChildProcess;
      },
    }),
  );
  const { page, write } = await openPage();
  await daemon.stop();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('offline'));
  write('written meanwhile');
  // The test body does not start a daemon itself, so the page can come online again only through
  // the manager's spawn.
  await vi.waitFor(() => expect(page.state.connection.status).toBe('online'));
  await expect.poll(() => host.hasUnsavedChanges({ notebookId })).toBe(true);
});

test('a runtime that has lost everything gets the words back from the page', async () => {
  const { page, write, text } = await openPage();
  write('only here');
  await expect.poll(() => host.hasUnsavedChanges({ notebookId })).toBe(true);
  await daemon.stop();
  // Else the page may still count as online when the runtime is back, and another one comes first.
  await vi.waitFor(() => expect(page.state.connection.status).not.toBe('online'));
  // The next runtime finds no trace of the notebook, so the words are left in the open page alone.
  rmSync(join(folder, 'data'), { recursive: true });
  // Clients are compared by identity: another object means that the page has begun anew with the
  // next runtime.
  const before = page.state.client;
  await start();
  // Here, too, its words must have left the page.
  await vi.waitFor(() => expect(page.state.client).not.toBe(before));
  const second = await openPage();
  await vi.waitFor(() => expect(second.text()).toBe('only here'));
  expect(text()).toBe('only here');
});

const fileWith = (source: string) =>
  JSON.stringify({
    cells: [{ cell_type: 'code', id: 'a', execution_count: null, metadata: {}, outputs: [], source }],
    metadata: {},
    nbformat: 4,
    nbformat_minor: 5,
  });

test('a saved notebook stays saved when its runtime ends', async () => {
  const path = join(folder, 'b.ipynb');
  writeFileSync(path, fileWith('first'));
  const { page } = await openPage(path);
  await daemon.stop();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('offline'));
  await start();
  await vi.waitFor(() => expect(page.state.connection.status).toBe('online'));
  // Nobody edited the notebook, so losing and regaining the runtime must not mark it as unsaved by
  // itself.
  expect(page.isUnsaved).toBe(false);
});

test('unsaved words count as such also while another page of theirs opens', async () => {
  const path = join(folder, 'b.ipynb');
  writeFileSync(path, fileWith('first'));
  (await openPage(path)).write('mine');
  await vi.waitFor(() =>
    expect(events.dirtyChanged).toHaveBeenLastCalledWith(expect.objectContaining({ dirty: true })),
  );
  // Forgets the events of the first page, so the check below covers only what opening the second
  // one sets off.
  events.dirtyChanged.mockClear();
  await openPage(path);
  // At least one event has to arrive first; otherwise the negative check would pass because
  // nothing had happened yet.
  await vi.waitFor(() => expect(events.dirtyChanged).toHaveBeenCalled());
  expect(events.dirtyChanged).not.toHaveBeenCalledWith(expect.objectContaining({ dirty: false }));
});

test('a file that somebody else changed is not overwritten unasked, and discarding takes its content', async () => {
  const path = join(folder, 'b.ipynb');
  writeFileSync(path, fileWith('first'));
  // This gives the id that the host uses for the file; saving and discarding below go by it.
  const { notebookId: id } = await host.openFile(path);
  const { page, write, text } = await openPage(path);
  expect(text()).toBe('first');
  write('mine');
  await expect.poll(() => host.hasUnsavedChanges({ notebookId: id, notebookPath: path })).toBe(true);
  // The file changes on the disk while the page holds other unsaved words, which makes the
  // conflict for the save.
  writeFileSync(path, fileWith('theirs'));
  expect(await host.save(id)).toMatchObject({ outcome: 'failed', conflict: true });
  expect(page.state.isAskingToOverwrite).toBe(true);
  await host.discard(id);
  await vi.waitFor(() => expect(text()).toBe('theirs'));
  // Discarding reads the file but must not write it: its content is still exactly what the other
  // writer put there.
  expect(readFileSync(path, 'utf8')).toBe(fileWith('theirs'));
});

// In the second case the wrong extension is reported, not that the file is missing. In the third
// the upper-case extension is accepted, so the missing file is what remains to complain about.
test.each([
  ['a.ipynb', 'Notebook paths must be absolute.'],
  ['/nowhere/a.csv', 'Notebook files must use the .ipynb extension.'],
  ['/nowhere/a.IPYNB', 'Notebook file not found: /nowhere/a.IPYNB'],
])('the file %s cannot be opened', async (path, sentence) => {
  await expect(host.openFile(path)).rejects.toThrow(sentence);
});
