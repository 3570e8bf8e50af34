/*
 * Starts daemons within the test's own process, all on one socket path in a temporary folder, and
 * checks that they take turns there. `start` uses the same paths at each call, so calls within a
 * test compete; one that finds a daemon answering gives undefined.
 */
import { linkSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { queryDaemonInfo } from '@vorn/notebook-client';
import { startDaemon } from './startDaemon';

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'nb-'))));
afterEach(() => rm(folder, { recursive: true, force: true }));

const start = () => startDaemon({ socketPath: join(folder, 's'), dataFolder: join(folder, 'data') });

/** A socket whose owner was killed. */
async function leaveSocket() {
  const owner = createServer();
  await new Promise<void>((resolve) => owner.listen(join(folder, 'old'), resolve));
  // Node removes `old` when its server closes. The second link stays, and leads to a socket on
  // which nobody listens.
  linkSync(join(folder, 'old'), join(folder, 's'));
  await new Promise((resolve) => owner.close(resolve));
}

test('of daemons that start at once over an old socket, one listens', async () => {
  await leaveSocket();
  const started = await Promise.all(
    Array.from({ length: 8 }, async (_, steps) => {
      // Each is a step behind the one before, so that they meet in all ways.
      for (let step = 0; step < steps; step++) await new Promise((resolve) => setImmediate(resolve));
      return start();
    }),
  );
  const listening = started.filter((daemon) => daemon !== undefined);
  expect(listening).toHaveLength(1);
  expect(await queryDaemonInfo({ socketPath: join(folder, 's') })).toBeDefined();
  await listening[0]!.stop();
});

test('a daemon begins when the one before it has ended', async () => {
  const events: string[] = [];
  const first = await start();
  // Not awaited, so that the next start meets a daemon that no longer listens but is still ending.
  const ending = first!.stop().then(() => events.push('ended'));
  const next = await start();
  events.push('begun');
  await ending;
  expect(events).toEqual(['ended', 'begun']);
  await next!.stop();
});

test('a daemon answers also those who ask in its first moment', async () => {
  for (let times = 0; times < 20; times++) {
    const starting = start();
    let info = undefined;
    // Asks again until there is an answer, so a connection can arrive before the daemon has
    // finished starting.
    while (!info) info = await queryDaemonInfo({ socketPath: join(folder, 's') });
    const daemon = await starting;
    expect(info).toMatchObject({ socketPath: daemon!.socketPath });
    await daemon!.stop();
  }
});
