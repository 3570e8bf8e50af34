/*
 * Runs the packaged daemon without the program's window, and checks when a manager starts it,
 * joins it or replaces it. The tests meet at one socket in a temporary folder, so each has to end
 * its daemon before the next begins. A manager stands for a program: with the plain resources it
 * is of the same release, with those of `otherRelease` of another, while `startLeft` leaves a
 * daemon whose program is dead.
 */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { appendFileSync, cpSync, mkdtempSync, readFileSync, readlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { silentLogger } from '@vorn/kernel';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createDaemonManager } from '../../plugins/notebook/src/main/runtime/createDaemonManager';
import { openNotebook, openNotebookById, queryDaemonInfo } from '@vorn/notebook-client';
import { isRunning } from '../support/isRunning';

const resources = join(import.meta.dirname, '../../dist/resources/runtimed');
const TARGET = `${process.platform}-${process.arch}`;
const folder = mkdtempSync(join(tmpdir(), 'nb-'));
beforeAll(() => {
  // Keeps the daemon in the temporary folder, where `socketPath` expects its socket, and apart
  // from one that the person running the tests may use.
  vi.stubEnv('XDG_CACHE_HOME', folder);
  vi.stubEnv('XDG_DATA_HOME', folder);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await removeFolder(folder);
});

const socketPath = join(folder, 'runt/runtimed.sock');
const peer = { socketPath, peerLabel: 'test' };

const createManager = (folderOfRelease = resources) =>
  createDaemonManager({ resources: folderOfRelease, logger: silentLogger });

test('the packaged daemon runs cells, serves a second program, and ends with the one that started it', async () => {
  const [first, second] = [createManager(), createManager()];
  try {
    const { status, pid = 0 } = await first.ensureAvailable();
    expect(status).toBe('bundled');
    expect(readlinkSync(`/proc/${pid}/exe`)).toContain('runtimed');
    expect(await second.ensureAvailable()).toEqual({ status: 'external' });

    const notebookId = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
    const relay = await openNotebookById({ ...peer, notebookId, ephemeral: false, packageManager: 'conda' });
    const { client } = await openNotebook(notebookId, peer);
    const cell = client.notebook.getCell(0);
    cell.setSource('6 * 7');
    await client.request('execute', { cells: [{ id: cell.getId() }] });
    // Only a result can match, as the source, `6 * 7`, holds no 42.
    await expect.poll(() => JSON.stringify(cell.toJSON())).toContain('"42"');
    relay.close();

    await first.dispose();
    expect(isRunning(pid)).toBe(false);
    expect(await second.ensureAvailable()).toEqual({ status: 'bundled', pid: expect.any(Number) });
  } finally {
    // After a pass `first` has been disposed once already, so `dispose` has to bear a second call.
    await Promise.all([first.dispose(), second.dispose()]);
  }
});

/** The same daemon, which counts as another version. */
function otherRelease(name: string): string {
  const other = join(folder, name);
  const [executable, release] = ['runtimed', 'release.json'].map((file) => join(other, TARGET, file));
  cpSync(resources, other, { recursive: true });
  // The added bytes change the checksum, so it has to be computed after them for release.json to
  // fit the file.
  appendFileSync(executable!, 'other');
  writeFileSync(
    release!,
    JSON.stringify({ sha256: createHash('sha256').update(readFileSync(executable!)).digest('hex') }),
  );
  return other;
}

/** Starts a daemon whose program is killed then. */
async function startLeft(life = 'read end', work = async () => {}) {
  // `$0` is the path of the daemon, and `$$` the process of the shell, which the daemon is told is
  // its parent. `&` puts the daemon in the background, and `read end` then keeps the shell waiting
  // on its open input until it is killed.
  const program = spawn('sh', ['-c', `VORN_PARENT_PID=$$ "$0" & ${life}`, join(resources, TARGET, 'runtimed')]);
  await expect.poll(() => queryDaemonInfo({ socketPath })).toBeDefined();
  await work();
  // Reaches the shell and not the daemon, which runs on and has to report `isLeft` by itself.
  program.kill('SIGKILL');
  await expect.poll(() => queryDaemonInfo({ socketPath })).toMatchObject({ isLeft: true });
}

test.each([
  ['killed', 'read end'],
  ['killed before its daemon ran', ''],
])('a daemon whose program was %s gives way to that of another version', async (_, life) => {
  await startLeft(life);
  const manager = createManager(otherRelease(`other ${life}`));
  try {
    await expect.poll(() => manager.ensureAvailable()).toEqual({ status: 'bundled', pid: expect.any(Number) });
  } finally {
    await manager.dispose();
  }
});

test('cells of a program that was killed run on until the next one ends, which another version says', async () => {
  await startLeft('read end', async () => {
    const notebookId = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e50';
    const relay = await openNotebookById({ ...peer, notebookId, ephemeral: false, packageManager: 'conda' });
    const { client } = await openNotebook(notebookId, peer);
    const cell = client.notebook.getCell(0);
    cell.setSource('import time; time.sleep(600)');
    // Not awaited, as the cell sleeps for 600 seconds. The catch takes the rejection if the daemon
    // ends before it answers.
    client.request('execute', { cells: [{ id: cell.getId() }] }).catch(() => {});
    await expect.poll(() => client.state.runs[cell.getId()]?.status).toBe('running');
    relay.close();
  });
  const [other, next] = [createManager(otherRelease('busy')), createManager()];
  expect(await other.ensureAvailable()).toEqual({
    status: 'failed',
    reason: expect.stringContaining('a new notebook'),
  });
  expect(await next.ensureAvailable()).toEqual({ status: 'external' });
  // `next` did not start this daemon, yet its end is the daemon's end too, as the program that did
  // start it is dead. After that `other` can start its own.
  await next.dispose();
  expect(await queryDaemonInfo({ socketPath })).toBeUndefined();
  expect(await other.ensureAvailable()).toEqual({ status: 'bundled', pid: expect.any(Number) });
  await other.dispose();
});
