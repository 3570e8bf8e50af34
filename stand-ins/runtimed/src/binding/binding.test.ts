/*
 * Starts a real daemon on a socket in a temporary folder, opens one notebook twice, and checks
 * that a cell run through the first copy shows its outputs in the second.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startDaemon, type RunningDaemon } from '../daemon';
import { openNotebook, queryDaemonInfo } from '.';

let folder: string;
let daemon: RunningDaemon;
const peer = () => ({ socketPath: daemon.socketPath, peerLabel: 'test' });

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'nb-'));
  daemon = (await startDaemon({ socketPath: join(folder, 's'), dataFolder: join(folder, 'data') }))!;
});
afterEach(async () => {
  // The daemon still writes to the folder while it stops, so the folder goes last.
  await daemon.stop();
  await rm(folder, { recursive: true, force: true });
});

test('a cell runs, and its output reaches every copy', async () => {
  expect(await queryDaemonInfo(daemon)).toMatchObject({ socketPath: daemon.socketPath });
  const id = crypto.randomUUID();
  const [one, other] = [await openNotebook(id, peer()), await openNotebook(id, peer())];
  const cell = one.client.notebook.getCell(0);
  cell.setSource('print("a")\n1 + 1');
  expect(await one.client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
  // The answer goes to the first copy only. The update reaches the second by itself, possibly
  // later, so the test polls.
  await expect
    .poll(() => other.client.notebook.getCell(0).toJSON())
    .toMatchObject({
      execution_count: 1,
      outputs: [
        { output_type: 'stream', text: 'a\n' },
        { output_type: 'execute_result', data: { 'text/plain': '2' } },
      ],
    });
  expect(one.client.state).toMatchObject({ lifecycle: 'Running', unsaved: true });
});
