/*
 * Runs the session manager against real bash shells in a temporary folder and watches it through
 * fake page ports. A test gets a manager from createManager, attaches the port of an openPage to
 * it, types as a person would, and waits until the page has seen or heard the expected answer.
 * Shells answer in their own time, so checks on them poll instead of looking once. Managers are
 * collected as they are made, because their shells and histories must be finished before the
 * folder is deleted.
 */
import { existsSync, mkdirSync, mkdtempSync, realpathSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BufferedPort } from '@vorn/kernel';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TerminalConnectArgs, TerminalUpdate } from '../../contracts';
import { historyFile } from './TerminalHistory';
import { TerminalSessionManager, type TerminalSessionManagerOptions } from './TerminalSessionManager';
import { isRunning } from '../../../../../tests/support/isRunning';

let folder: string;
let managers: TerminalSessionManager[];
const key = { sessionId: 's', terminalId: 't' };
/**
 * Names no folder, so attaching with these leaves a terminal where it is; tests about moving add a
 * cwd.
 */
const args: TerminalConnectArgs = { protocolVersion: 4, ...key, cols: 120, rows: 30, initialLabel: 'Terminal 1' };

beforeEach(() => {
  // The real path is needed because one test compares what pwd prints with a path built from this
  // folder, and the temporary folder may lie behind a symbolic link.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'vorn-terminal-')));
  managers = [];
});
afterEach(async () => {
  // Disposing saves histories and ends shells, so it must be over before the folder goes.
  await Promise.all(managers.map((manager) => manager.dispose()));
  rmSync(folder, { recursive: true, force: true });
});

function createManager(options: Partial<TerminalSessionManagerOptions> = {}): TerminalSessionManager {
  const manager = new TerminalSessionManager({
    storageFolder: join(folder, 'storage'),
    resolveCwd: async (cwd) => cwd ?? folder,
    // With HOME in the temporary folder, bash reads its personal startup file from there, which
    // lets a test supply one.
    environment: () => ({ PATH: process.env.PATH, HOME: folder, SHELL: '/bin/bash', PS1: '$ ' }),
    firstSizeMs: 10,
    ...options,
  });
  managers.push(manager);
  return manager;
}

/** A terminal page that keeps what it is told. */
function openPage({ draws = true } = {}) {
  const updates: TerminalUpdate[] = [];
  const listeners: ((message: unknown) => void)[] = [];
  const closeListeners: (() => void)[] = [];
  let output = '';
  const say = (message: object) => listeners.forEach((listener) => listener(message));
  const port: BufferedPort = {
    postMessage(message) {
      const update = message as TerminalUpdate;
      updates.push(update);
      // A snapshot is appended like output, so a page that joins late can also be searched for
      // what was said before it came.
      if (update.type === 'snapshot') output += update.history;
      if (update.type !== 'output') return;
      output += update.data;
      // Answers after postMessage has returned, as a real page would. A page opened with draws set
      // to false leaves its output unacknowledged.
      if (draws) queueMicrotask(() => say({ type: 'drawn', count: update.data.length }));
    },
    onMessage(listener) {
      listeners.push(listener);
      return () => {};
    },
    onClose(listener) {
      closeListeners.push(listener);
      return () => {};
    },
    close: () => closeListeners.forEach((listener) => listener()),
  };
  const type = (data: string) => say({ type: 'input', requestId: 'r', data });
  const sees = (text: string) => vi.waitFor(() => expect(output).toContain(text));
  // Searches everything since the page opened, so an older update that fits is accepted at once.
  // Give a restart its own requestId to tell its ack from others.
  const hears = (type_: TerminalUpdate['type'], part: object = {}) =>
    vi.waitFor(() => expect(updates).toContainEqual(expect.objectContaining({ type: type_, ...part })));
  return { port, updates, say, type, sees, hears, output: () => output };
}

test('two pages that open at once show one shell, and both see what one of them types', async () => {
  const manager = createManager();
  const [one, two] = [openPage(), openPage()];
  // Both calls start before a session exists; the second must find the creation that is pending
  // and not start another.
  await Promise.all([manager.attach(one.port, args), manager.attach(two.port, args)]);
  // The shell replaces $$ with its process id, while the echo of the typed line keeps the two
  // signs. A pattern with digits therefore matches the answer and not the echo.
  one.type('echo pid-$$-\r');
  await Promise.all([one.sees('pid-'), two.hears('input-accepted', { count: 1 })]);
  await vi.waitFor(() => expect(two.output()).toMatch(/pid-\d+-/));
  two.type('echo pid-$$-\r');
  await vi.waitFor(() => expect(two.output().match(/pid-\d+-/g)).toHaveLength(2));
  expect(new Set(two.output().match(/pid-\d+-/g)).size).toBe(1);
});

test('after a restart of the program the old output stands above a fresh shell', async () => {
  const first = createManager();
  const page = openPage();
  await first.attach(page.port, args);
  // Switches to the second screen and does not switch back, as a full-screen program would that
  // was cut off.
  page.type("printf 'before\\n\\033[?1049h'\r");
  await page.sees('before\r\n\x1b[?1049h');
  await first.dispose();

  const second = createManager();
  // Nothing has been attached to this manager yet, so the answer comes from the history file,
  // which knows neither label nor folder.
  expect(await second.read(key, 200)).toMatchObject({ status: 'closed', label: null, cwd: null });
  const later = openPage();
  await second.attach(later.port, args);
  expect(later.updates[0]).toMatchObject({ type: 'snapshot', status: 'starting' });
  await later.hears('status', { status: 'running' });
  // The second screen, on which the old program drew, is left before the new shell says anything.
  expect(later.output().lastIndexOf('\x1b[?1049l')).toBeGreaterThan(later.output().lastIndexOf('\x1b[?1049h'));
  later.type('echo after\r');
  await later.sees('after\r\n');
  expect((await second.read(key, 200))?.text).toMatch(/before[^]*after/);
  // The mask drops the file type bits; what remains says that the owner alone may read and write
  // the history.
  expect(statSync(historyFile(join(folder, 'storage'), key)).mode & 0o777).toBe(0o600);
});

test("the person's exit is told, our own kill is not, and background jobs end with their terminal", async () => {
  const onSessionExited = vi.fn();
  const manager = createManager({ onSessionExited });
  const page = openPage();
  await manager.attach(page.port, args);
  // $! is the process id of the background job, which the test needs to look for it outside the
  // shell.
  page.type('sleep 300 & echo job-$!-\r');
  await vi.waitFor(() => expect(page.output()).toMatch(/job-\d+-/));
  const job = Number(/job-(\d+)-/.exec(page.output())?.[1]);
  expect(isRunning(job)).toBe(true);
  page.say({ type: 'restart', requestId: 'again' });
  await page.hears('ack', { requestId: 'again', ok: true });
  await vi.waitFor(() => expect(isRunning(job)).toBe(false));
  expect(onSessionExited).not.toHaveBeenCalled();

  page.type('exit 3\r');
  await page.hears('status', { status: 'exited', exitCode: 3 });
  // A plain exit carries signal 0, not null: the adapter puts null only where the library gives no
  // signal.
  expect(onSessionExited).toHaveBeenCalledExactlyOnceWith(key, { exitCode: 3, signal: 0 });
});

test('a closed terminal leaves no history, and no late page brings it back', async () => {
  const manager = createManager();
  const page = openPage();
  await manager.attach(page.port, args);
  page.type('echo here\r');
  await page.sees('here\r\n');
  const file = historyFile(join(folder, 'storage'), key);
  // History is written after a short pause. Without this wait the file might not exist yet, and
  // its absence after closing would prove nothing.
  await vi.waitFor(() => expect(existsSync(file)).toBe(true));
  await manager.close(key, { deleteHistory: true });
  expect(page.updates.at(-1)).toMatchObject({ type: 'status', status: 'closed' });
  expect(existsSync(file)).toBe(false);
  await expect(manager.attach(openPage().port, args)).rejects.toThrow('Terminal session is closed.');
});

test('a page that names another folder gets a fresh shell there; one that names none keeps the shell', async () => {
  const manager = createManager();
  const page = openPage();
  await manager.attach(page.port, { ...args, cwd: folder });
  page.type('echo old\r');
  await page.sees('old\r\n');
  // No folder is asked for here, so the shell and its output must stay.
  await manager.attach(openPage().port, args);
  expect((await manager.read(key, 9))?.text).toContain('old');

  const other = join(folder, 'other');
  mkdirSync(other);
  const moved = openPage();
  await manager.attach(moved.port, { ...args, cwd: other });
  moved.type('pwd\r');
  await moved.sees(`${other}\r\n`);
  expect(moved.output()).not.toContain('old');
});

test('a program that has the terminal is not ended for another folder; a job in the background is none', async () => {
  const manager = createManager();
  const page = openPage();
  await manager.attach(page.port, { ...args, cwd: folder });
  page.type('sleep 300 &\r');
  page.type('echo back\r');
  await page.sees('back\r\n');
  // While the shell waits for a command its own process group is in front, and a running
  // background job does not count.
  expect(await manager.programsInFront()).toEqual([]);

  page.type('cat | less\r');
  // Both parts of the pipeline share the group in front, so either name may be found first.
  await vi.waitFor(async () => expect(await manager.programInFront(key)).toMatch(/cat|less/));
  // Another folder is named, but the program in front prevents the move: the page joins the
  // terminal as it is.
  await manager.attach(openPage().port, { ...args, cwd: tmpdir() });
  expect((await manager.read(key, 9))?.text).toContain('back');
  expect(await manager.programsInFront()).toHaveLength(1);
});

test('a program that was stopped with Ctrl+Z would end with its terminal', async () => {
  const manager = createManager();
  const page = openPage();
  await manager.attach(page.port, args);
  page.type('cat\r');
  await vi.waitFor(async () => expect(await manager.programInFront(key)).toBe('cat'));
  // Ctrl+Z stops cat and brings the shell back to the front. The stopped program still counts,
  // since it would be lost with the terminal.
  page.type('\x1a');
  await page.sees('Stopped');
  page.type('echo back\r');
  await page.sees('back\r\n');
  expect(await manager.programsInFront()).toEqual(['cat']);
});

test('a shell that cannot start says why, and can be started again', async () => {
  const place = join(folder, 'place');
  // The folder is missing at first, so the start fails; creating it later lets the same session
  // start on request.
  const manager = createManager({ resolveCwd: async () => place });
  const page = openPage();
  await manager.attach(page.port, args);
  await page.hears('error', { message: `Could not start a shell: The folder "${place}" does not exist.` });
  page.type('ls\r');
  await page.hears('ack', { ok: false, error: 'The shell is not running.' });
  mkdirSync(place);
  page.say({ type: 'restart', requestId: 'again' });
  await page.hears('ack', { requestId: 'again', ok: true });
});

test('where the history cannot be written, a restart fails and the shell goes on', async () => {
  const manager = createManager();
  const page = openPage();
  await manager.attach(page.port, args);
  await page.hears('status', { status: 'running' });
  rmSync(join(folder, 'storage'), { recursive: true, force: true });
  // A plain file where the folder was makes writing below it fail, even for root, whom file
  // permissions would not stop.
  writeFileSync(join(folder, 'storage'), '');
  page.say({ type: 'restart', requestId: 'again' });
  await page.hears('ack', { requestId: 'again', ok: false });
  // The sum is worked out by the shell, so still-2 appears in its answer but not in the echo of
  // the typed line.
  page.type('echo still-$((1 + 1))\r');
  await page.sees('still-2');
});

test('a shell that its startup file ends stays to be read, and can be started again', async () => {
  const onSessionExited = vi.fn();
  const manager = createManager({ onSessionExited });
  const startupFile = join(folder, '.bashrc');
  // Bash runs this before its first prompt, so the shell ends with code 3 without having taken a
  // command.
  writeFileSync(startupFile, 'echo no such tool; exit 3\n');
  const page = openPage();
  await manager.attach(page.port, args);
  await page.hears('error', { message: 'The shell ended as soon as it started, with code 3.' });
  expect(page.output()).toContain('no such tool');
  // An end during startup is reported to the page as an error and not as an exit. The count of one
  // below therefore belongs to the typed exit.
  expect(onSessionExited).not.toHaveBeenCalled();
  rmSync(startupFile);
  page.say({ type: 'restart', requestId: 'again' });
  await page.hears('ack', { requestId: 'again', ok: true });
  page.type('exit 3\r');
  await vi.waitFor(() => expect(onSessionExited).toHaveBeenCalledOnce());
});

test('endless output waits for the page that draws it, and Ctrl+C ends it at once', async () => {
  const manager = createManager();
  const page = openPage({ draws: false });
  await manager.attach(page.port, args);
  page.type('yes\r');
  await vi.waitFor(() => expect(page.output().length).toBeGreaterThan(2_000_000));
  // Retries until the length has stood still for 100 ms, which shows that the output is held back
  // and not merely slow.
  const length = await vi.waitFor(async () => {
    const before = page.output().length;
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(page.output().length).toBe(before);
    return before;
  });
  expect(length).toBeLessThan(4_000_000);
  page.type('\x03');
  // Acknowledges the whole backlog at once, so that output can flow again and the echoed ^C can
  // reach the page.
  page.say({ type: 'drawn', count: length });
  await page.sees('^C');
});
