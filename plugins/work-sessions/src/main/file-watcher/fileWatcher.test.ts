/*
 * Tests the file watching at three levels: the watcher class on real folders or with a scripted
 * subscription, the choice of folders to watch, and the service inside joined kernels. Most tests
 * wait until a folder is active, change something on disk and wait for the change to be told. They
 * share a temporary folder that is made anew for each test, and a list of watchers that are
 * disposed of before it is removed. Tests about retries use fake timers and never touch the real
 * file system.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import fs, {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import promises, { realpath } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { constants, tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { type ChatRecord, chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
import koffi from 'koffi';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  EMPTY_SESSION_PANES,
  fileWatcherObject,
  panesObject,
  type WatchedFolder,
  workSessionsPlugin,
  workspacesObject,
} from '../../contracts';
import { chat } from '../../testing/sessionFixtures';
import { foldersToWatch } from './foldersToWatch';
import { provideFileWatcher } from './provideFileWatcher';
import { type TreeCallback, watchTree } from './watchTree';
import { WorkspaceWatcher, type WorkspaceWatcherOptions } from './WorkspaceWatcher';

let top: string;
const watchers: WorkspaceWatcher[] = [];
beforeEach(() => {
  // The temporary directory can itself lie behind a link, as on macOS. With the resolved path, the
  // paths in the events equal those the tests build.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'watcher-')));
});
afterEach(async () => {
  vi.useRealTimers();
  // The watchers go before the folder does, or its removal would be reported as a change and start
  // retries.
  await Promise.all(watchers.splice(0).map((watcher) => watcher.dispose()));
  rmSync(top, { recursive: true, force: true });
});

function create(subscribe: WorkspaceWatcherOptions['subscribe'] = watchTree, retryDelayMs?: number) {
  // Changes are a set, so a change told of twice counts once and the order does not matter. For
  // the folders only the latest status is kept.
  const seen = { changes: new Set<string>(), folders: [] as WatchedFolder[], log: [] as string[] };
  const log = (message: string) => void seen.log.push(message);
  const watcher = new WorkspaceWatcher({
    subscribe,
    // Under fake timers the path is given back as it is, so that no disk access has to finish
    // between two steps of the clock.
    realPath: async (path) => (vi.isFakeTimers() ? path : realpath(path)),
    logger: { warn: log, error: log },
    onChanges: ({ changes }) => changes.forEach(({ path, type }) => seen.changes.add(`${type} ${path}`)),
    onStatus: (folders) => void (seen.folders = folders),
    ...(retryDelayMs !== undefined && { retryDelayMs }),
  });
  watchers.push(watcher);
  return { watcher, seen };
}

/** The system has no watches left for as long as the test runs. */
function leaveNoWatches() {
  const { watch } = fs;
  const refuse = () => {
    throw Object.assign(new Error('System limit for number of file watchers reached'), { code: 'ENOSPC' });
  };
  // Replacing the function on the default export is not enough for modules that import it by name.
  // The sync afterwards carries the change over to them, and the cleanup does both again to
  // restore it.
  Object.assign(fs, { watch: refuse });
  syncBuiltinESMExports();
  onTestFinished(() => {
    Object.assign(fs, { watch });
    syncBuiltinESMExports();
  });
}

/**
 * The check of the length matters: every is true for an empty list, so a watcher that has told
 * nothing yet would pass as active.
 */
const isActive = (folders: readonly WatchedFolder[]) =>
  folders.length > 0 && folders.every((f) => f.state === 'active');

test('tells of changes in folders that came at once or were moved in, under the path that people know', async () => {
  mkdirSync(join(top, 'real'));
  symlinkSync(join(top, 'real'), join(top, 'link'));
  mkdirSync(join(top, 'outside', 'deep', 'er'), { recursive: true });
  const { watcher, seen } = create();
  // The folder is given as a link. A change in real/a/b/c therefore has to arrive as link/a/b/c.
  watcher.reconcile(new Set([join(top, 'link')]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));

  mkdirSync(join(top, 'real', 'a', 'b', 'c'), { recursive: true });
  // The inner folders were there before the move, so the system reports only the moved folder
  // itself. The watcher has to find the rest by looking.
  renameSync(join(top, 'outside'), join(top, 'real', 'moved'));
  await vi.waitFor(() => {
    expect(seen.changes).toContain(`create ${join(top, 'link', 'a', 'b', 'c')}`);
    expect(seen.changes).toContain(`create ${join(top, 'link', 'moved', 'deep', 'er')}`);
  });
  // Shows that the folders found this way are also watched, not only told of once.
  writeFileSync(join(top, 'real', 'a', 'b', 'c', 'new'), '');
  writeFileSync(join(top, 'real', 'moved', 'deep', 'er', 'new'), '');
  await vi.waitFor(() => {
    expect(seen.changes).toContain(`create ${join(top, 'link', 'a', 'b', 'c', 'new')}`);
    expect(seen.changes).toContain(`create ${join(top, 'link', 'moved', 'deep', 'er', 'new')}`);
  });
  watcher.reconcile(new Set());
  expect(seen.folders).toEqual([]);
});

test('a folder counts as changed once it is watched, also when it was deleted and is there again', async () => {
  const folder = join(top, 'folder');
  mkdirSync(folder);
  // Half a second before the retry leaves time to see the retrying state and to put the folder
  // back.
  const { watcher, seen } = create(watchTree, 500);
  watcher.reconcile(new Set([folder]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  // Nothing was written yet. The one change is the folder itself, told of when the watching
  // begins, because what happened before is unknown.
  expect(seen.changes).toEqual(new Set([`create ${folder}`]));
  seen.changes.clear();
  renameSync(folder, join(top, 'elsewhere'));
  await vi.waitFor(() => expect(seen.folders).toEqual([{ path: folder, state: 'retrying' }]));
  renameSync(join(top, 'elsewhere'), folder);
  // This comes from the new subscription after the retry, by the same rule as at the beginning.
  await vi.waitFor(() => expect(seen.changes).toContain(`create ${folder}`));
  writeFileSync(join(folder, 'new'), '');
  await vi.waitFor(() => expect(seen.changes).toContain(`create ${join(folder, 'new')}`));
});

// The two cases differ in what is replaced: the watched folder itself, which makes the watcher
// subscribe anew, or a folder inside it.
test.each(['folder', 'folder/inner'])('a folder that is made anew at once is watched on: %s', async (name) => {
  const folder = join(top, 'folder');
  mkdirSync(join(folder, 'inner'), { recursive: true });
  const { watcher, seen } = create(watchTree, 50);
  watcher.reconcile(new Set([folder]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  seen.changes.clear();
  rmSync(join(top, name), { recursive: true });
  mkdirSync(join(top, name));
  // The file bears the name of the folder it lies in, as in folder/inner/inner, so an event that
  // gives only a name could mean either.
  writeFileSync(join(top, name, basename(name)), '');
  await vi.waitFor(() => expect(seen.changes).toContain(`create ${join(top, name)}`));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  writeFileSync(join(top, name, 'new'), '');
  await vi.waitFor(() => expect(seen.changes).toContain(`create ${join(top, name, 'new')}`));
});

test('in a container, where the first change gives a folder another time of birth, it is still there', async () => {
  const { watcher, seen } = create();
  watcher.reconcile(new Set([top]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  seen.changes.clear();
  const { stat } = promises;
  // Each stat now reports another time of birth than at the start. Judged by that alone, the
  // folder would seem to have been replaced.
  const withOtherBirth = async (path: string) => Object.assign(await stat(path), { birthtimeMs: 7 });
  Object.assign(promises, { stat: withOtherBirth });
  syncBuiltinESMExports();
  onTestFinished(() => {
    Object.assign(promises, { stat });
    syncBuiltinESMExports();
  });
  writeFileSync(join(top, 'new'), '');
  // The exact set matters: a create or delete of the folder itself would mean that it was taken
  // for another one.
  await vi.waitFor(() => expect(seen.changes).toEqual(new Set([`create ${join(top, 'new')}`])));
});

test('a file that is replaced is told of as a new one, and as gone where it is deleted at once', async () => {
  for (const name of ['file', 'gone']) writeFileSync(join(top, name), '');
  const { watcher, seen } = create();
  watcher.reconcile(new Set([top]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  seen.changes.clear();
  for (const name of ['file', 'gone']) {
    writeFileSync(join(top, 'new'), '');
    // Renaming over an existing file replaces it without a deletion in between, so the name is
    // there all the time.
    renameSync(join(top, 'new'), join(top, name));
  }
  rmSync(join(top, 'gone'));
  await vi.waitFor(() => {
    expect(seen.changes).toContain(`create ${join(top, 'file')}`);
    expect(seen.changes).toContain(`delete ${join(top, 'gone')}`);
  });
});

test('a folder fails as a whole once the system has no watches left for a new one in it', async () => {
  const { watcher, seen } = create();
  watcher.reconcile(new Set([top]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  // Only now, with the folder already active, so that it is the new folder inside it that gets no
  // watch.
  leaveNoWatches();
  mkdirSync(join(top, 'new'));
  await vi.waitFor(() => expect(seen.folders).toEqual([{ path: top, state: 'failed' }]));
});

test('a folder that is deleted while a shell stands in it counts as gone', async () => {
  const folder = join(top, 'folder');
  mkdirSync(folder);
  writeFileSync(join(folder, 'a'), '');
  // The shell prints a line and then waits for input that does not come, which keeps it in the
  // folder. The first output shows that it has started there.
  const shell = spawn('sh', ['-c', 'echo; read line'], { cwd: folder, stdio: ['pipe', 'pipe', 'ignore'] });
  onTestFinished(() => void shell.kill());
  await once(shell.stdout, 'data');
  const { watcher, seen } = create();
  watcher.reconcile(new Set([folder]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));
  // The system keeps a deleted folder in being while a process has it as its working directory, so
  // the end of the folder itself may not be reported.
  rmSync(folder, { recursive: true });
  await vi.waitFor(() => expect(seen.folders).toEqual([{ path: folder, state: 'retrying' }]));
});

test('watches the copies and git directories that lie outside of the workspaces', async () => {
  const repository = join(top, 'repository');
  const copy = join(top, 'copy');
  const ownGit = join(repository, '.git', 'worktrees', 'copy');
  mkdirSync(ownGit, { recursive: true });
  mkdirSync(join(repository, 'app', 'inner'), { recursive: true });
  mkdirSync(copy);
  writeFileSync(join(copy, '.git'), `gitdir: ${ownGit}\n`);
  // Resolved from repository/.git/worktrees/copy, two levels up is repository/.git, the directory
  // shared by all copies.
  writeFileSync(join(ownGit, 'commondir'), '../..\n');
  const workspace = (path: string) => ({ id: path, folders: [{ id: 'f', path, isPrimary: true, position: 0 }] });
  const at = (directory: string, workspaceId: string | null) => ({ directory, workspaceId });

  const app = join(repository, 'app');
  const sessions = [at(copy, app), at(join(app, 'inner'), app), at(join(top, 'unknown'), null)];
  // The inner folder is missing because app already covers it, and the unknown one because its
  // session has no workspace. The git directory is added because it lies above app.
  expect(await foldersToWatch([workspace(app)], sessions)).toEqual(new Set([app, copy, join(repository, '.git')]));
  // Here the git directory lies inside the workspace, so it needs no watch of its own.
  expect(await foldersToWatch([workspace(repository)], [])).toEqual(new Set([repository]));
});

test('a pipe in the place of a repository holds up nothing', async () => {
  // Opening a pipe to read blocks until someone writes to it. Code that took it for a git file
  // would never come back, and the test would run out of time.
  execFileSync('mkfifo', [join(top, '.git')]);
  const workspaces = [{ id: 'w', folders: [{ id: 'f', path: top, isPrimary: true, position: 0 }] }];
  expect(await foldersToWatch(workspaces, [])).toEqual(new Set([top]));
});

test('starts again what fails, five times, and at once gives up where the system has no watches left', async () => {
  vi.useFakeTimers();
  const attempts: string[] = [];
  const { watcher, seen } = create(async (folder) => {
    attempts.push(folder);
    throw new Error(folder === '/full' ? 'inotify_add_watch: No space left on device' : 'gone');
  });
  watcher.reconcile(new Set(['/full', '/gone']));
  // One millisecond before the first retry, which is due after the default 5000. The full folder
  // has failed by now without any retry.
  await vi.advanceTimersByTimeAsync(4999);
  expect(seen.folders.map(({ state }) => state)).toEqual(['failed', 'retrying']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(seen.folders.map(({ state }) => state)).toEqual(['failed', 'failed']);
  // The first attempt and five retries, at 5, 10, 15, 20 and 25 seconds, all within the minute
  // that has passed.
  expect(attempts.filter((folder) => folder === '/gone')).toHaveLength(6);
  expect(seen.log.at(-1)).toContain('Watcher for /gone failed after 5 retries.');
});

test('where the system has no watches left, changes show once the agent is done, or the person leaves a terminal', async () => {
  leaveNoWatches();
  const folders = [{ id: 'f', path: top, isPrimary: true, position: 0 }];
  const workspaces = [{ id: 'w', name: 'app', folders, createdAt: 0, updatedAt: 0 }];
  type Status = ChatRecord['activity']['status'];
  // Both are replaced when the plugins below are set up, and then let the test change the status
  // of a chat and the active pane.
  let become = (_before: Status, _after: Status) => {};
  let turnTo = (_paneId: string) => {};
  let fileWatcher: ReturnType<typeof provideFileWatcher> | undefined;
  const { main } = createJoinedKernels([
    shellPlugin,
    {
      ...corePlugin,
      main: ({ domainObjects }) =>
        void domainObjects.provide(chatsObject, ({ emit }) => {
          become = (before, after) =>
            emit('updated', { before: chat('c', { status: before }), after: chat('c', { status: after }) });
          return { initialState: { ready: true, chats: {}, declinedSignInTools: [] }, methods: {} as never };
        }),
    },
    {
      ...workSessionsPlugin,
      main(sdk) {
        const initialState = { workspaces, activeId: null, unavailableFolderIds: [] };
        sdk.domainObjects.provide(workspacesObject, () => ({ initialState, methods: {} as never }));
        const panes = sdk.domainObjects.provide(panesObject, () => ({
          initialState: { byWorkSession: {} },
          methods: {} as never,
        }));
        turnTo = (activePaneId) => panes.setState({ byWorkSession: { s: { ...EMPTY_SESSION_PANES, activePaneId } } });
        fileWatcher = provideFileWatcher(sdk);
      },
    },
  ]);
  await main.activate();
  const watcher = main.kernelSdk.domainObjects.get(fileWatcherObject)!;
  const changed = vi.fn();
  watcher.on('changed', changed);
  await fileWatcher?.start();
  onTestFinished(() => fileWatcher?.stop());
  await vi.waitFor(() => expect(watcher.getState().watched).toEqual([{ path: top, state: 'failed' }]));
  // The start of a turn tells nothing. Only the way from busy back to idle does, since by then the
  // agent may have written files.
  become('idle', 'busy');
  expect(changed).not.toHaveBeenCalled();
  become('busy', 'idle');
  expect(changed).toHaveBeenCalledExactlyOnceWith({ root: top, changes: [{ path: top, type: 'create' }] });
  turnTo('terminal');
  // Forgets what was told so far, so that the count below covers only the step away from the
  // terminal.
  changed.mockClear();
  turnTo('file');
  expect(changed).toHaveBeenCalledOnce();
});

test.runIf(process.platform === 'linux')('no signal interrupts the watching', async () => {
  const ignore = () => {};
  // Without a listener the system discards this signal. With one it is delivered, and can
  // interrupt a system call in which a thread waits.
  process.on('SIGWINCH', ignore);
  onTestFinished(() => void process.off('SIGWINCH', ignore));
  const { watcher, seen } = create();
  watcher.reconcile(new Set([top]));
  await vi.waitFor(() => expect(isActive(seen.folders)).toBe(true));

  // A signal to the process reaches just one of its threads. This call addresses a single thread,
  // so the loop can reach each of them, also the one that waits for file events.
  const sendToThread = koffi.load(null).func('int tgkill(int process, int thread, int signal)');
  for (const thread of readdirSync('/proc/self/task')) {
    sendToThread(process.pid, Number(thread), constants.signals.SIGWINCH);
  }
  writeFileSync(join(top, 'new'), '');
  await vi.waitFor(() => expect(seen.changes).toContain(`create ${join(top, 'new')}`));
  // An empty log shows that the watching went on, and was not merely started again after a
  // failure.
  expect(seen.log).toEqual([]);
});

test('goes on for good where the watching is interrupted now and then, as when a computer wakes', async () => {
  vi.useFakeTimers();
  let tell: TreeCallback = () => {};
  const { watcher, seen } = create(async (_folder, callback) => {
    // Each new subscription puts its own callback here. One from an earlier attempt would be
    // ignored by the watcher.
    tell = callback;
    return { unsubscribe: async () => {} };
  });
  watcher.reconcile(new Set([top]));
  // Eight interruptions are more than the five retries allowed in a row. Each time the folder has
  // been active for 55 seconds or more, past the 10 after which the count goes back to zero, so it
  // never gets beyond one.
  for (let time = 0; time < 8; time++) {
    await vi.advanceTimersByTimeAsync(60_000);
    expect(isActive(seen.folders)).toBe(true);
    tell(new Error('Unable to poll: Interrupted system call'), []);
  }
  // The last interruption is followed by one more retry, due after 5000 milliseconds.
  await vi.advanceTimersByTimeAsync(5000);
  expect(isActive(seen.folders)).toBe(true);
});
