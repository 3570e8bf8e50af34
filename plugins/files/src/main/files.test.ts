/*
 * Runs the plugin's main part as a whole against real files in a temporary folder, through the
 * objects that it provides. start joins it in one set of kernels with minimal neighbours that
 * record edits, toasts and trashed paths, and hands out helpers that change panes and sessions.
 * The tests then compare the answers with what lies on the disk. Where a failing disk or a badly
 * timed writer is needed, functions of node:fs/promises are replaced and put back when the test
 * finishes.
 */
import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import promises from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type DomainObjectProvider, kernelQuitDecision, kernelTrashObject, type PluginSdk } from '@vorn/kernel';
import { createJoinedKernels, memoryStorage } from '@vorn/kernel/testing';
import { corePlugin, serverObject, toolPoint } from '@vorn/plugin-core/contracts';
import { notificationsObject, shellPlugin } from '@vorn/plugin-shell/contracts';
import {
  EMPTY_SESSION_PANES,
  panesObject,
  sessionCleanupRulePoint,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { documentsObject, filesPlugin, openFilesObject } from '../contracts';
import { filesMainPlugin } from './entry';

let top: string;
let folder: string;
beforeEach(() => {
  // The system's temporary folder may itself lie behind a link. Whole paths are compared below, so
  // the real one is taken from the beginning.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'files-')));
  // The workspace is one level below top, which leaves room beside it for files that must count as
  // outside and for the plugin's storage.
  folder = join(top, 'app');
  mkdirSync(join(folder, 'src'), { recursive: true });
});
// What was kept last may still be on its way to the disk.
afterEach(() => rmSync(top, { recursive: true, force: true, maxRetries: 5 }));

/**
 * Makes no folders: apart from src, which is there for every test, the parent has to be made
 * first.
 */
const write = (path: string, text: string | Uint8Array) => writeFileSync(join(folder, path), text);
const read = (path: string) => readFileSync(join(folder, path), 'utf8');
/**
 * Throws when git ends with a failure, so a broken preparation stops the test there and not at
 * some later comparison.
 */
const git = (...args: string[]) =>
  execFileSync('git', ['-c', 'user.name=S', '-c', 'user.email=s@x.y', ...args], { cwd: folder, encoding: 'utf8' });

const workSession: WorkSession = {
  id: 's',
  title: 'Session',
  titleSource: 'default',
  pinned: false,
  archived: false,
  archiveChangedAt: 1,
  workspaceId: 'w',
  branch: null,
  directory: null,
  chatIds: [],
  createdAt: 1,
  updatedAt: 1,
};

/** Those that the program finds at its start. */
let workSessionsFound = [workSession];
// One test empties this list, which must not become the state in which the next one starts.
afterEach(() => (workSessionsFound = [workSession]));

/**
 * The ids are the whole list of the session. An empty list still leaves an entry for the session
 * s, which is not the same as a state that has no entry for it.
 */
const panesOf = (ids: string[]) => ({
  byWorkSession: {
    s: { ...EMPTY_SESSION_PANES, panes: ids.map((id) => ({ id, kind: 'k', title: id, metadata: {}, ordinal: 1 })) },
  },
});

/** The plugin's main part beside a workspace with the folder, and its window parts. */
async function start(...shownAtFirst: string[]) {
  // These two are filled in once provideNeighbours has run. The helpers below use them later to
  // play what a person does to panes and sessions.
  let panes: DomainObjectProvider<typeof panesObject> | undefined;
  let workSessions: DomainObjectProvider<typeof workSessionsObject> | undefined;
  const provideNeighbours = (sdk: PluginSdk) => {
    // Only the very path of folder is allowed. Its parent top is refused, although the workspace
    // lies in it, and one test depends on that.
    sdk.domainObjects.provide(workspacesObject, () => ({
      initialState: {
        workspaces: [
          {
            id: 'w',
            name: 'app',
            folders: [{ id: 'f', path: folder, isPrimary: true, position: 0 }],
            createdAt: 1,
            updatedAt: 1,
          },
        ],
        activeId: null,
        unavailableFolderIds: [],
      },
      methods: { authorize: ({ path }: { path: string }) => ({ allowed: path === folder }) } as never,
    }));
    workSessions = sdk.domainObjects.provide(workSessionsObject, () => ({
      initialState: { workSessions: workSessionsFound },
      methods: {} as never,
    }));
    // Started without ids, the panes have no entry for the session at all, which is how lost panes
    // look to the plugin.
    panes = sdk.domainObjects.provide(panesObject, () => ({
      initialState: shownAtFirst.length > 0 ? panesOf(shownAtFirst) : { byWorkSession: {} },
      methods: {
        openObject: () => ({ id: 'shown', kind: 'x', title: 'a', metadata: {}, ordinal: 1 }),
        // Adds the pane behind those that are shown, so a test can read from the state which panes
        // the plugin has opened by itself.
        open({ paneId }: { paneId: string }) {
          const shown = panes?.state.byWorkSession.s?.panes.map(({ id }) => id) ?? [];
          panes?.setState(panesOf([...shown, paneId]));
          return { id: paneId, kind: 'k', title: paneId, metadata: {}, ordinal: 1 };
        },
      } as never,
    }));
  };
  const toasts: string[] = [];
  const provideToasts = (sdk: PluginSdk) =>
    sdk.domainObjects.provide(notificationsObject, () => ({
      initialState: { notices: {} },
      methods: { toast: ({ title }: { title: string }) => void toasts.push(title) } as never,
    }));
  const edits: string[] = [];
  const provideServer = (sdk: PluginSdk) =>
    sdk.domainObjects.provide(serverObject, () => ({
      initialState: { status: 'ready' },
      methods: { noteEdit: ({ path }: { path: string }) => void edits.push(path) } as never,
    }));
  const { main, openWindow } = createJoinedKernels(
    [
      { ...corePlugin, main: (sdk) => void provideServer(sdk) },
      { ...shellPlugin, main: (sdk) => void provideToasts(sdk) },
      { ...workSessionsPlugin, main: provideNeighbours },
      { ...filesPlugin, main: filesMainPlugin.register },
    ],
    {
      webPlugins: ['vorn.files'],
      // The storage folder is below top and not in the workspace. A second start within one test
      // therefore finds what the first has written there, which is how a restart of the program is
      // played.
      hostServices: () => ({ storage: { ...memoryStorage(), dir: join(top, 'storage') } }) as never,
    },
  );
  await main.activate();
  const trashed: string[] = [];
  // Only notes the path and leaves the file where it is, so a test learns from trashed what was
  // handed over. It can be provided this late because the trash method looks the object up when it
  // is called.
  main.sdkFor('kernel').domainObjects.provide(kernelTrashObject, () => ({
    initialState: {},
    methods: { moveToTrash: ({ path }) => void trashed.push(path) },
  }));
  // Opens a window under the given id and returns the open files as that window sees them. Two ids
  // give two views of one main part.
  const openFilesIn = async (windowId: string) =>
    (await openWindow(windowId)).sdkFor('vorn.files').domainObjects.get(openFilesObject)!;
  const { methods } = main.sdkFor('vorn.files').domainObjects.get(documentsObject)!;
  const at = (relativePath: string) => ({ workspaceDirectory: folder, relativePath });
  // Throws for anything but text, which lets the tests use contents and revision without asking
  // for the kind again.
  const readText = async (path: string) => {
    const file = await methods.read(at(path));
    if (file.kind !== 'text') throw new Error(`${path} is ${file.kind}`);
    return file;
  };
  // Replaces the whole list, so a pane that is left out counts as closed.
  const showPanes = (...ids: string[]) => panes?.setState(panesOf(ids));
  // The session stays and merely loses its workspace; its panes are not touched.
  const deleteWorkspace = () => workSessions?.setState({ workSessions: [{ ...workSession, workspaceId: null }] });
  // Sends only the event. The session remains in the state, so what follows is the plugin's answer
  // to the event alone.
  const deleteSession = () => workSessions?.emit('deleted', { workSession });
  return {
    main,
    methods,
    at,
    edits,
    trashed,
    toasts,
    readText,
    openFilesIn,
    showPanes,
    deleteWorkspace,
    deleteSession,
  };
}

test('a save changes the letter that was typed and nothing else', async () => {
  const { methods, at, readText } = await start();
  // Three of the four lines end in CRLF and one in LF, so CRLF is the usual end, and a byte-order
  // mark comes before them.
  write('mixed.txt', '\uFEFFone\r\ntwo\nthree\r\nfour\r\n');
  write('run.sh', '#!/bin/sh\necho hi\n');
  chmodSync(join(folder, 'run.sh'), 0o755);
  symlinkSync('run.sh', join(folder, 'link.sh'));

  const mixed = await readText('mixed.txt');
  expect(mixed.contents).toBe('one\ntwo\nthree\nfour\n');
  // Has one changed line and one new line, both in the plain form that the reader gave out,
  // without mark or carriage returns.
  const edit = { contents: 'one\ntwo\nthree!\nnew\nfour\n', expectedRevision: mixed.revision! };
  const saved = await methods.write({ ...at('mixed.txt'), ...edit });
  // Lines one, two and four are unchanged and keep their own ends. The line three! takes the CRLF
  // of the line it replaces, and new, which replaces none, gets the CRLF that is usual in the
  // file.
  expect(read('mixed.txt')).toBe('\uFEFFone\r\ntwo\nthree!\r\nnew\r\nfour\r\n');
  expect(saved).toEqual({ status: 'saved', revision: (await readText('mixed.txt')).revision });

  const { revision } = await readText('link.sh');
  await methods.write({ ...at('link.sh'), contents: '#!/bin/sh\necho ho\n', expectedRevision: revision! });
  // The save went through link.sh, yet the text must arrive in run.sh, and the file must still be
  // executable. Putting a new file in the place of the link would fail the first, and a new file
  // with default rights the second.
  expect(read('run.sh')).toBe('#!/bin/sh\necho ho\n');
  expect(statSync(join(folder, 'run.sh')).mode & 0o777).toBe(0o755);
});

test('the agent learns what the person has saved', async () => {
  const { methods, at, edits } = await start();
  write('a.txt', 'old');
  const edit = { ...at('a.txt'), contents: 'new', expectedRevision: '0'.repeat(64) };
  const save = (force: boolean) => methods.write({ ...edit, force });
  // edits is one array that keeps growing, so it has to be compared before the second save. A
  // conflict must leave it empty.
  expect([await save(false), edits]).toMatchObject([{ status: 'conflict' }, []]);
  await save(true);
  expect(edits).toEqual([join(folder, 'a.txt')]);
});

test('a file whose name is as long as the disk allows is saved like any other', async () => {
  const { methods, at, readText } = await start();
  // The character takes three bytes in UTF-8, so the name has 83 * 3 + 3 = 252 bytes. Where 255
  // are allowed, a draft beside the file could not be named by adding more than three bytes to
  // this name.
  const name = `${'名'.repeat(83)}.ts`;
  write(name, 'old');
  chmodSync(join(folder, name), 0o640);
  symlinkSync(name, join(folder, 'link.ts'));
  for (const [path, contents] of [
    [name, 'new'],
    ['link.ts', 'newer'],
  ] as const) {
    const { revision: expectedRevision = '' } = await readText(path);
    await methods.write({ ...at(path), contents, expectedRevision });
    expect(read(name)).toBe(contents);
  }
  expect(statSync(join(folder, name)).mode & 0o777).toBe(0o640);
  // No draft has been left behind in the folder, and the link is still there under its name.
  expect(readdirSync(folder).toSorted()).toEqual(['link.ts', 'src', name]);
});

test('a file that was protected from writing keeps its words', async () => {
  const { methods, at, readText } = await start();
  write('a.txt', 'old');
  // On POSIX systems a file can be replaced by a rename with rights to its folder alone. Its own
  // mode would not stop that, so the save has to look at it.
  chmodSync(join(folder, 'a.txt'), 0o444);
  const { revision: expectedRevision = '' } = await readText('a.txt');
  // force passes over the comparison of revisions only, not over the protection of the file.
  const save = methods.write({ ...at('a.txt'), contents: 'new', expectedRevision, force: true });
  await expect(save).rejects.toThrow('No permission to write');
  expect(read('a.txt')).toBe('old');
});

test('what somebody else wrote is overwritten only when asked for, and saves do not overtake each other', async () => {
  const { methods, at, readText } = await start();
  write('a.txt', 'old');
  const { revision: expectedRevision = '' } = await readText('a.txt');
  const save = (contents: string, force = false) =>
    methods.write({ ...at('a.txt'), contents, expectedRevision, force });
  // Both saves expect the revision of old. The queue finishes the first before the second
  // compares, and by then the disk holds mine, which is neither what the second expects nor what
  // it wants to write. Side by side, both could have passed the comparison.
  const both = await Promise.all([save('mine'), save('yours')]);
  expect(both.map(({ status }) => status)).toEqual(['saved', 'conflict']);
  expect(read('a.txt')).toBe('mine');
  await save('forced', true);
  expect(read('a.txt')).toBe('forced');
  rmSync(join(folder, 'a.txt'));
  // A deleted file is a change by somebody else too, so it is not quietly made again without
  // force.
  expect(await save('again')).toMatchObject({ status: 'conflict' });
  await save('again', true);
  expect(read('a.txt')).toBe('again');
  // Neither gone nor deep exists. The check climbs up to the workspace folder, and only then are
  // the missing folders made.
  const inFolder = { ...at('gone/deep/a.txt'), contents: 'again', expectedRevision, force: true };
  expect(await methods.write(inFolder)).toMatchObject({ status: 'saved' });
  expect(read('gone/deep/a.txt')).toBe('again');
});

test('a save is in its file at once, and over only when the disk has it', async () => {
  const { methods, at, readText, edits } = await start();
  write('a.txt', 'old');
  const { revision: expectedRevision = '' } = await readText('a.txt');
  // Opened only to get at the prototype that file handles share, as node does not export their
  // class. Replacing sync there reaches the handle that the save will open.
  const handle = await promises.open(join(folder, 'a.txt'));
  // The executor of the promise runs at once, so finish is the real resolve before anything can
  // wait for flushed.
  let finish = () => {};
  const flushed = new Promise<void>((resolve) => (finish = resolve));
  const sync = vi.spyOn(Object.getPrototypeOf(handle), 'sync').mockReturnValue(flushed);
  onTestFinished(() => sync.mockRestore());
  await handle.close();
  const isOver = vi.fn();
  const saving = methods.write({ ...at('a.txt'), contents: 'new', expectedRevision }).then(isOver);
  await vi.waitFor(() => expect(sync).toHaveBeenCalled());
  // While sync hangs, the text is in the file and the edit is noted, but the call has not
  // answered. Noting the edit after the flush would leave the list empty here.
  expect([read('a.txt'), edits, isOver.mock.calls]).toEqual(['new', [join(folder, 'a.txt')], []]);
  finish();
  await saving;
});

test('who saves again, as the disk has failed, is not asked about a change by others', async () => {
  const { methods, at, readText } = await start();
  write('a.txt', 'old');
  const { revision: expectedRevision = '' } = await readText('a.txt');
  const handle = await promises.open(join(folder, 'a.txt'));
  const problem = Object.assign(new Error('No room'), { code: 'ENOSPC' });
  // Fails a single time, after the text has reached the file, and lets the next sync through.
  const sync = vi.spyOn(Object.getPrototypeOf(handle), 'sync').mockRejectedValueOnce(problem);
  onTestFinished(() => sync.mockRestore());
  await handle.close();
  const save = () => methods.write({ ...at('a.txt'), contents: 'new', expectedRevision });
  await expect(save()).rejects.toThrow();
  // The second try still expects the revision of old, while the disk has new already. It passes
  // because the disk holds exactly the text that is to be saved.
  expect(await save()).toMatchObject({ status: 'saved' });
});

test('what somebody writes into a file while its new text is on the way stays', async () => {
  const { methods, at, readText } = await start();
  write('a.txt', 'old');
  const { revision: expectedRevision = '' } = await readText('a.txt');
  const { writeFile } = promises;
  // The other writer comes in after the save has compared revisions and before its draft is
  // written. Only the second look, just before the file is replaced, can notice this.
  const writeAfterOthers: typeof writeFile = async (...draft) => {
    write('a.txt', 'theirs');
    await writeFile(...draft);
  };
  Object.assign(promises, { writeFile: writeAfterOthers });
  // Named imports of a builtin module do not see a property that was replaced on its default
  // export until this call brings them up to date. It is needed again when the original is put
  // back.
  syncBuiltinESMExports();
  onTestFinished(() => {
    Object.assign(promises, { writeFile });
    syncBuiltinESMExports();
  });
  const save = (force: boolean) => methods.write({ ...at('a.txt'), contents: 'new', expectedRevision, force });
  // The revision in the answer is that of theirs, not the one from the first look, so the caller
  // can decide about what is on the disk now.
  expect(await save(false)).toEqual({ status: 'conflict', diskRevision: (await readText('a.txt')).revision });
  expect([read('a.txt'), readdirSync(folder).toSorted()]).toEqual(['theirs', ['a.txt', 'src']]);
  // The other writer comes in between here as well, but with force the new text replaces theirs.
  await save(true);
  expect(read('a.txt')).toBe('new');
});

test("a save tells a deleted file from one whose disk was taken away, which leaves the workspace's folder empty", async () => {
  const { methods, at, readText } = await start();
  write('src/a.txt', 'a');
  write('b.txt', 'b');
  const { revision: expectedRevision = '' } = await readText('src/a.txt');
  const save = () => methods.write({ ...at('src/a.txt'), contents: 'new', expectedRevision });
  rmSync(join(folder, 'src/a.txt'));
  // The folder src and the file b.txt are still there, so only this one file counts as deleted.
  expect(await save()).toEqual({ status: 'conflict', diskRevision: '' });
  rmSync(join(folder, 'src'), { recursive: true });
  rmSync(join(folder, 'b.txt'));
  // The workspace folder itself remains but has no entries, as with the place of a disk that was
  // unmounted. That is what sets the flag.
  expect(await save()).toEqual({ status: 'conflict', diskRevision: '', isWorkspaceEmpty: true });
});

test('a file is text that can be edited, text to read, a picture, a table, or nothing to show', async () => {
  const { methods, at } = await start();
  // whole.txt has exactly this many bytes and is still complete, as only a longer file is cut.
  const limit = 1024 * 1024;
  writeFileSync(join(top, 'secret.txt'), 'outside');
  symlinkSync(join(top, 'secret.txt'), join(folder, 'way-out.txt'));
  // The é of long.txt takes two bytes, so the file has limit + 1 and the cut leaves half a letter,
  // which must vanish and not turn into a replacement character. A picture is told by its
  // extension alone, which is why the same bytes are a program in one row and an image in the
  // next. good.parquet has the 12 bytes that are the least for a table, and bad.parquet lacks the
  // mark at its end.
  const files: [string, string | Uint8Array, object][] = [
    ['whole.txt', 'a'.repeat(limit), { truncated: false, revision: expect.any(String) }],
    // The limit falls into the middle of the last letter.
    ['long.txt', `${'a'.repeat(limit - 1)}é`, { truncated: true, contents: 'a'.repeat(limit - 1) }],
    ['latin.txt', Buffer.from('caf\xe9', 'latin1'), { contents: 'café', readOnlyReason: 'encoding' }],
    ['windows.log', Buffer.from('\ufeffcafé', 'utf16le'), { contents: 'café', readOnlyReason: 'encoding' }],
    ['program', Buffer.from([1, 0, 2]), { kind: 'unsupported', reason: 'binary' }],
    ['dot.png', Buffer.from([1, 0, 2]), { kind: 'image', mimeType: 'image/png' }],
    ['good.parquet', 'PAR1....PAR1', { kind: 'table', format: 'parquet' }],
    ['bad.parquet', 'PAR1 or not?', { kind: 'unsupported', reason: 'invalid-table' }],
  ];
  for (const [path, contents, expected] of files) {
    write(path, contents);
    const result = await methods.read(at(path));
    expect(result).toMatchObject(expected);
    // A revision is what makes saving possible, so texts that were cut or decoded from another
    // encoding must come without one.
    if (result.kind === 'text' && path !== 'whole.txt') expect(result.revision).toBeUndefined();
  }
  // Nobody writes into this pipe. A plain open for reading would wait for a writer and hang the
  // test.
  execFileSync('mkfifo', [join(folder, 'pipe')]);
  expect(await methods.read(at('pipe'))).toMatchObject({ kind: 'unsupported' });
  const outside = await methods.read(at('way-out.txt'));
  expect(outside).toMatchObject({ contents: 'outside', readOnlyReason: 'outside' });
  expect(outside).not.toHaveProperty('revision');
  // Even force does not write through a link that leads out of the workspace.
  const save = methods.write({ ...at('way-out.txt'), contents: '', expectedRevision: '0'.repeat(64), force: true });
  await expect(save).rejects.toThrow('lies outside of the workspace');
});

test('nothing outside of the workspace is reached, and no name is taken away from another file', async () => {
  const { methods, at } = await start();
  write('src/a.ts', 'a');
  write('src/b.ts', 'b');
  const expectedRevision = '0'.repeat(64);
  // Some of these climb out or are absolute, while . and src/.. lead back to the workspace folder
  // itself, which is no entry in it and must not be replaced, renamed or trashed.
  for (const path of ['../x', '/etc/passwd', '.', 'src/..', 'src/../../x']) {
    await expect(methods.read(at(path))).rejects.toThrow('is not in the workspace folder');
    await expect(methods.write({ ...at(path), contents: '', expectedRevision })).rejects.toThrow('is not in');
    await expect(methods.trash(at(path))).rejects.toThrow();
    await expect(methods.rename({ ...at(path), newName: 'y' })).rejects.toThrow('is not in the workspace folder');
  }
  const relativePaths = ['../x', '/etc/passwd', 'src', 'gone', 'src/a.ts'];
  // Paths that other methods refuse are merely left out here, as are the folder src and the
  // missing file.
  expect(await methods.existingPaths({ workspaceDirectory: folder, relativePaths })).toEqual({ paths: ['src/a.ts'] });
  // The file exists and the relative path is a proper one, so only the unregistered folder can be
  // the reason for the refusal.
  const elsewhere = { workspaceDirectory: top, relativePath: 'app/src/a.ts' };
  await expect(methods.read(elsewhere)).rejects.toThrow('Workspace directory is not registered.');

  const rename = (newName: string) => methods.rename({ ...at('src/a.ts'), newName });
  await expect(rename('b.ts')).rejects.toThrow('"b.ts" already exists in this folder.');
  await expect(rename('../c.ts')).rejects.toThrow("can't be used as a name");
  expect([read('src/a.ts'), read('src/b.ts')]).toEqual(['a', 'b']);
  // Where case does not count, A.ts is found as the entry itself and must not be taken for another
  // file. Elsewhere the name is simply free, so the answer is the same on both kinds of disk.
  expect(await rename('A.ts')).toEqual({ relativePath: 'src/A.ts' });
});

test('whoever gives a file a name that the disk refuses reads that', async () => {
  const { methods, at } = await start();
  write('a.txt', '');
  const { rename } = promises;
  // The refusal is made by hand, since many disks accept a colon in a name. What is tested is that
  // the code EINVAL becomes a sentence for people.
  const refuse = () => Promise.reject(Object.assign(new Error('EINVAL: invalid argument, rename'), { code: 'EINVAL' }));
  Object.assign(promises, { rename: refuse });
  syncBuiltinESMExports();
  onTestFinished(() => {
    Object.assign(promises, { rename });
    syncBuiltinESMExports();
  });
  await expect(methods.rename({ ...at('a.txt'), newName: 'a: b.txt' })).rejects.toThrow('does not allow such a name');
});

test('what lies behind a linked folder is neither renamed nor deleted, but the link itself can be', async () => {
  const { methods, at, trashed } = await start();
  mkdirSync(join(top, 'other'));
  writeFileSync(join(top, 'other/a.txt'), 'theirs');
  symlinkSync(join(top, 'other'), join(folder, 'link'));
  // Here the parent is the link, which leads out of the workspace, so the entry belongs to
  // somebody else's folder.
  await expect(methods.rename({ ...at('link/a.txt'), newName: 'b.txt' })).rejects.toThrow('outside of the workspace');
  await expect(methods.trash(at('link/a.txt'))).rejects.toThrow('outside of the workspace');
  expect(existsSync(join(top, 'other/a.txt'))).toBe(true);
  // The parent of the link is the workspace folder, so the link can be renamed and trashed. Its
  // target is not touched by either.
  await methods.rename({ ...at('link'), newName: 'renamed' });
  await methods.trash(at('renamed'));
  // The path handed to the trash is that of the link and not the folder to which it leads.
  expect(trashed).toEqual([join(folder, 'renamed')]);
});

test('a link to a folder is a folder, whose files are listed when it is opened, also where it leads in a circle', async () => {
  const { methods, at } = await start();
  git('init', '-q');
  write('.gitignore', 'ignored\n');
  write('src/a.ts', '');
  // Leads from src back to the workspace folder. A walk that followed links would go through
  // src/up/src/up and on without end.
  symlinkSync('..', join(folder, 'src/up'));
  // Git ignores this one and names it without a slash, as it takes a link for a file. It must
  // appear once, as ignored/, and not a second time as a file.
  symlinkSync('src', join(folder, 'ignored'));
  symlinkSync('src/a.ts', join(folder, 'a.ts'));
  symlinkSync('nowhere', join(folder, 'broken'));
  const { paths, links } = await methods.list({ workspaceDirectory: folder });
  // A link to a file and a link to nothing are listed like plain files, without a slash at the
  // end.
  expect(paths.toSorted()).toEqual(['.gitignore', 'a.ts', 'broken', 'ignored/', 'src/', 'src/a.ts', 'src/up/']);
  expect(links.toSorted()).toEqual(['ignored/', 'src/up/']);
  // Opened by its own path, the folder behind the link is read, and the entries count from there.
  // The link in it is once more only named.
  expect(await methods.list(at('src/up/src/'))).toMatchObject({ paths: ['a.ts', 'up/'], links: ['up/'] });
});

test('a folder for which a long list had no room is listed when it is opened', async () => {
  const { methods, at } = await start();
  mkdirSync(join(folder, 'large/below'), { recursive: true });
  write('large/below/a.ts', '');
  // Gives large 24,997 files besides below. With large/ and src/ on the first level and
  // large/below/ on the second, that makes 25,000 entries, so the limit is met just before a.ts.
  execFileSync('sh', ['-c', 'seq 24997 | xargs touch'], { cwd: join(folder, 'large') });
  const { paths, unread, truncated } = await methods.list({ workspaceDirectory: folder });
  expect([paths.length, unread, truncated]).toEqual([25_000, ['large/below/'], true]);
  expect((await methods.list(at('large/below/'))).paths).toEqual(['a.ts']);
});

test('a folder that is gone is not said to be empty', async () => {
  const { methods } = await start();
  rmSync(folder, { recursive: true });
  // The path is still registered, so the refusal comes from looking at the folder before it is
  // walked. The walk alone would show a folder that it cannot read as empty.
  await expect(methods.list({ workspaceDirectory: folder })).rejects.toThrow('This folder is gone.');
});

test('neither a file nor what lies in a folder is said to be missing because a name is not UTF-8', async () => {
  // Written as Latin-1, é and ü are single bytes that are not valid UTF-8. The paths have to be
  // buffers, since a string would be encoded as UTF-8 again.
  const place = (name: string) => Buffer.concat([Buffer.from(`${folder}/`), Buffer.from(name, 'latin1')]);
  writeFileSync(place('caf\xe9.txt'), 'words');
  mkdirSync(place('men\xfc/soups'), { recursive: true });
  writeFileSync(place('men\xfc/soups/hot'), '');
  const { methods, at } = await start();
  const { paths } = await methods.list({ workspaceDirectory: folder });
  // The odd byte appears as the replacement character, from which the name on the disk cannot be
  // derived. That the file inside is found shows that the folder was looked up by its bytes.
  expect(paths).toContain('men\uFFFD/soups/hot');
  const path = paths.find((entry) => entry.endsWith('.txt'))!;
  // The entry stays in the list, but asking for it by its text is refused with the reason, not
  // with a claim that it is missing.
  await expect(methods.read(at(path))).rejects.toThrow("This name isn't written in UTF-8.");
});

test('what git ignores is listed last and is no file to mention; a link finds files by the end of their path', async () => {
  const { methods, at } = await start();
  git('init', '-q');
  write('.gitignore', 'out/\n*.log\n');
  mkdirSync(join(folder, 'out/deep'), { recursive: true });
  mkdirSync(join(folder, '.venv/lib'), { recursive: true });
  // Ignores everything beside it, itself included. Git then names both the folder and what is in
  // it, yet each may appear only once in the list.
  write('.venv/.gitignore', '*\n');
  // The copy for another session has the same files.
  write('.git/info/exclude', '.vorn/worktrees/\n');
  mkdirSync(join(folder, '.vorn/worktrees/vorn-a/src'), { recursive: true });
  for (const path of ['src/main.ts', 'a.log', 'out/deep/x', 'README.md']) write(path, '');
  write('.vorn/worktrees/vorn-a/src/main.ts', '');
  write('gone.ts', '');
  // Puts the file into the index, so git goes on naming it after it has been removed from the disk
  // below.
  git('add', 'gone.ts');
  rmSync(join(folder, 'gone.ts'));
  const { paths, truncated } = await methods.list({ workspaceDirectory: folder });
  const python = ['.venv/', '.venv/.gitignore', '.venv/lib/'];
  // Nothing of .vorn is expected, not even the folder, as it holds only copies.
  const all = ['.gitignore', 'README.md', 'a.log', 'out/', 'out/deep/', 'out/deep/x', 'src/', 'src/main.ts', ...python];
  expect(paths.toSorted()).toEqual(all.toSorted());
  // The comparison above sorts the paths and so says nothing about their order, which is looked at
  // here.
  expect([paths.indexOf('out/') > paths.indexOf('src/main.ts'), truncated]).toEqual([true, false]);
  const files = await methods.listFiles({ workspaceDirectory: folder });
  expect(files.paths.toSorted()).toEqual(['.gitignore', 'README.md', 'src/main.ts']);
  // The file of the same name in the copy is not offered, so one match is left.
  expect(await methods.resolveFileLink(at('main.ts'))).toMatchObject({ kind: 'matches', paths: ['src/main.ts'] });
  expect(await methods.resolveFileLink(at('src/main.ts'))).toMatchObject({ kind: 'exact' });
  // The letters do end a path, but they are not a whole name.
  expect(await methods.resolveFileLink(at('ain.ts'))).toMatchObject({ kind: 'none', paths: [] });
  expect(existsSync(join(folder, '.git'))).toBe(true);
});

test('an unsaved text outlives its view and its window, follows a rename, and goes with its pane or workspace', async () => {
  const { openFilesIn, showPanes, deleteWorkspace } = await start();
  showPanes('p', 'q');
  const [first, second] = [await openFilesIn('w1'), await openFilesIn('w2')];
  const pane = { workSessionId: 's', paneId: 'p' };
  const text = { path: '/a/src/x.ts', contents: 'new', originalContents: 'old', revision: 'r' };
  await first.methods.report({ ...pane, path: text.path, dirty: true, saving: false });
  await first.methods.report({ ...pane, paneId: 'q', path: '/a/y.ts', dirty: false, saving: false });
  await first.methods.keepText({ ...pane, text });
  // Drops what the first window has reported, but not the text that was kept for a pane.
  await first.methods.reset();
  // The move names the folder and not the file, so /a/src/x.ts has to become /a/lib/x.ts. It is
  // announced by the window that did not keep the text.
  await second.methods.announceMove({ workSessionId: 's', from: '/a/src', to: '/a/lib' });
  expect(await second.methods.keptText(pane)).toEqual({ ...text, path: '/a/lib/x.ts' });
  const { documents } = second.getState();
  // The clean file of pane q is gone after the reset, while the unsaved one remains with the id of
  // the window it came from.
  expect(documents).toEqual([{ ...pane, path: '/a/lib/x.ts', dirty: true, saving: false, windowId: 'w1' }]);

  // Leaves out p, which closes that pane and with it ends the reason to keep its text.
  showPanes('q');
  expect(await second.methods.keptText(pane)).toBeNull();

  // The pane stays, and shows no file any more.
  await second.methods.keepText({ ...pane, paneId: 'q', text });
  deleteWorkspace();
  expect(await second.methods.keptText({ ...pane, paneId: 'q' })).toBeNull();
  expect(second.getState().documents).toEqual([]);
});

/**
 * Turns the decision into JSON and takes out the sentence up to the next quotation mark. The
 * result is undefined when nothing unsaved is mentioned.
 */
async function questionAtQuitting({ sdkFor }: Awaited<ReturnType<typeof start>>['main']) {
  const outcome = await sdkFor('kernel').extensions.decide(kernelQuitDecision, {});
  return JSON.stringify(outcome).match(/Unsaved: [^"]*/)?.[0];
}

test('an unsaved text outlives the program, and keeps its session from being cleaned up before anybody opens it', async () => {
  const first = await start('p', 'saved');
  const { methods } = await first.openFilesIn('w');
  const pane = { workSessionId: 's', paneId: 'p' };
  const text = { path: '/a/x.ts', contents: 'new', originalContents: 'old', revision: 'r' };
  await methods.keepText({ ...pane, text });
  await methods.keepText({ ...pane, paneId: 'saved', text });
  // Inserts at position 3, the end of new, and replaces nothing, so the text becomes newer.
  await methods.changeKeptText({ ...pane, change: { start: 3, end: 3, insert: 'er' } });
  // A null text means that there is nothing to keep any more, so the file stored for this pane has
  // to go.
  await methods.keepText({ ...pane, paneId: 'saved', text: null });
  const unsaved = join(top, 'storage/unsaved');
  const stored = () => readdirSync(unsaved).map((name) => readFileSync(join(unsaved, name), 'utf8'));
  // Writing to the storage goes on after the calls have answered, so the folder is polled until
  // exactly one text is left, in its latest form.
  await expect.poll(stored).toEqual([expect.stringContaining('"newer"')]);

  const second = await start('p', 'saved');
  const openFiles = await second.openFilesIn('w');
  // No window has reported a file since the second start, so this entry can only come from the
  // storage.
  expect(openFiles.getState().documents).toMatchObject([{ ...pane, path: text.path, dirty: true }]);
  expect(await openFiles.methods.keptText(pane)).toEqual({ ...text, contents: 'newer' });
  const rule = second.main
    .sdkFor('vorn.work-sessions')
    .extensions.list(sessionCleanupRulePoint)
    .find(({ key }) => key === 'vorn.files/unsaved-files');
  // The rule is asked directly, with the panes not yet opened by anybody, and must already speak
  // for keeping the session.
  expect(rule?.implementation?.evaluate({ workSession, now: 1, userActivityAt: 1 })).toEqual({ verdict: 'keep' });
  expect(await questionAtQuitting(second.main)).toBe('Unsaved: x.ts. The text is kept for the next start.');
});

test('unsaved texts open anew where the panes of their session were lost, as with a damaged file', async () => {
  const first = await start('p', 'q');
  const { methods } = await first.openFilesIn('w');
  const text = { path: '/a/x.ts', contents: 'new', originalContents: 'old', revision: 'r' };
  for (const paneId of ['p', 'q']) await methods.keepText({ workSessionId: 's', paneId, text });

  // One start in which nothing of the sessions can be read does no harm.
  workSessionsFound = [];
  // Neither sessions nor panes are known in this start. The texts must still be counted and must
  // not be thrown away as belonging to nobody.
  expect(await questionAtQuitting((await start()).main)).toContain('Unsaved: x.ts, x.ts.');

  workSessionsFound = [workSession];
  const second = await start();
  const panes = second.main.sdkFor('vorn.files').domainObjects.get(panesObject)!;
  // The session is back, but its panes are not. The plugin opens them by itself under their old
  // ids, so that the kept texts find their places again.
  await expect
    .poll(() =>
      panes
        .getState()
        .byWorkSession.s?.panes.map(({ id }) => id)
        .toSorted(),
    )
    .toEqual(['p', 'q']);
  const openFiles = await second.openFilesIn('w');
  const lost = { workSessionId: 's', paneId: 'q' };
  expect(await openFiles.methods.keptText(lost)).toEqual(text);
  second.deleteSession();
  expect(await openFiles.methods.keptText(lost)).toBeNull();
});

test('an unsaved text that the disk refused is told of, and written once that works again', async () => {
  const unsaved = join(top, 'storage/unsaved');
  mkdirSync(join(top, 'storage'), { recursive: true });
  // A plain file stands where the folder for the texts should be, so writing into it fails until
  // the file is removed.
  writeFileSync(unsaved, 'in its place');
  const { main, openFilesIn, toasts } = await start('p');
  const { methods } = await openFilesIn('w');
  const pane = { workSessionId: 's', paneId: 'p' };
  await methods.keepText({ ...pane, text: { path: '/a/x.ts', contents: 'a', originalContents: '', revision: 'r' } });
  await methods.changeKeptText({ ...pane, change: { start: 1, end: 1, insert: 'b' } });
  // Two changes were kept while the disk refused, but the person is told once.
  await expect.poll(() => toasts).toEqual(["What you write isn't being saved"]);
  // The promise to keep the text for the next start would be untrue here, so the question has to
  // say the opposite.
  expect(await questionAtQuitting(main)).toContain('it will be lost');
  rmSync(unsaved);
  mkdirSync(unsaved);
  const stored = () => readdirSync(unsaved).map((name) => readFileSync(join(unsaved, name), 'utf8'));
  // No further change is made after the folder is there. The text must be tried again without one,
  // and what arrives is the latest state, a with b inserted behind it.
  await expect.poll(stored).toEqual([expect.stringContaining('"ab"')]);
});

test('a text that comes after its view has gone counts as unsaved, until it is saved or its pane is closed', async () => {
  const { openFilesIn, showPanes } = await start();
  showPanes('p');
  const { methods, getState } = await openFilesIn('w');
  const pane = { workSessionId: 's', paneId: 'p' };
  const text = { path: '/a/x.ts', contents: 'new', originalContents: 'old', revision: 'r' };
  await methods.report({ ...pane, path: text.path, dirty: false, saving: false });
  // The view is gone and had last reported a clean file, so only the text that arrives afterwards
  // can make the file count as unsaved.
  await methods.forget(pane);
  await methods.keepText({ ...pane, text });
  expect(getState().documents).toMatchObject([{ ...pane, path: text.path, dirty: true }]);
  await methods.keepText({ ...pane, text: null });
  expect(getState().documents.filter(({ dirty }) => dirty)).toEqual([]);
  showPanes();
  // The pane is closed already, so this late text has no place to return to and must not be kept.
  await methods.keepText({ ...pane, text });
  expect(getState().documents).toEqual([]);
  expect(await methods.keptText(pane)).toBeNull();
});

test('a text that was kept only because its file was gone goes once the file is back, and one with edits stays', async () => {
  const { openFilesIn, showPanes } = await start();
  showPanes('same', 'edited');
  const { methods, getState } = await openFilesIn('w');
  // The contents equal the original ones, so this text has no edits that could be lost.
  const text = { path: '/a/x.ts', contents: 'old', originalContents: 'old', revision: 'r' };
  const [same, edited] = ['same', 'edited'].map((paneId) => ({ workSessionId: 's', paneId }));
  await methods.keepText({ ...same!, text });
  await methods.keepText({ ...edited!, text: { ...text, contents: 'new' } });
  // Both panes get the same call, and the difference between contents and original alone decides
  // which text goes.
  for (const pane of [same!, edited!]) await methods.letGoOfUnedited(pane);
  expect(getState().documents.filter(({ dirty }) => dirty)).toMatchObject([edited!]);
  expect(await methods.keptText(same!)).toBeNull();
  expect(await methods.keptText(edited!)).toMatchObject({ contents: 'new' });
});

test('the agent shows only files of its chat, and reads in words why another one cannot be shown', async () => {
  const { main, showPanes } = await start();
  write('src/a.ts', '');
  showPanes();
  const { implementation } = main.sdkFor('vorn.files').extensions.list(toolPoint)[0]!;
  // The chat id stays null throughout, so the session id that open adds is the only thing that
  // says where the call comes from.
  const context = {
    chatId: null,
    workspaceId: null,
    callId: null,
    external: false,
    signal: new AbortController().signal,
  };
  const open = async (path: string, workSessionId: string | null = 's') =>
    implementation!.run({ path }, { ...context, workSessionId });
  await expect(open('src/a.ts', null)).rejects.toThrow('requires an originating Vorn chat session');
  await expect(open('.')).rejects.toThrow('"." is a folder, not a file.');
  // A folder in the workspace is reported like a missing file, whereas the workspace folder
  // itself, just above, has a sentence of its own.
  await expect(open('src')).rejects.toThrow('File not found (or not a file): "src".');
  await expect(open('/etc/hosts')).rejects.toThrow(`"/etc/hosts" is outside this chat's workspace folders: ${folder}.`);
  await expect(open('src/a.ts', 'unknown')).rejects.toThrow('has no workspace folders');
  // An absolute path is accepted when it lies in a folder of the workspace, and is answered as a
  // relative one. The pane id is the one that openObject above returns.
  expect(await open(join(folder, 'src/a.ts'))).toMatchObject({ paneId: 'shown', relativePath: 'src/a.ts' });
});
