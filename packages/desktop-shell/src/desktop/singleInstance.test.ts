import { lutimesSync, mkdirSync, mkdtempSync, readdirSync, readlinkSync, rmSync, symlinkSync } from 'node:fs';
import { link } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { becomeSingleInstance, type SecondStart } from './singleInstance';

// As on a full disk, where a name still finds its place but a folder does not.
vi.mock('node:fs/promises', async (original) => ({
  ...(await original<object>()),
  mkdir: () => Promise.reject(Object.assign(new Error('no space left on device'), { code: 'ENOSPC' })),
}));

vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  const NFS = 0x6969;
  return { ...fs, statfsSync: (path: string) => (path.endsWith('/drive') ? { type: NFS } : fs.statfsSync(path)) };
});

const folder = mkdtempSync(join(tmpdir(), 'instance-'));
const dataFolder = join(folder, 'a name that is far too long for the path of a socket '.repeat(3));
mkdirSync(dataFolder);
afterAll(() => rmSync(folder, { recursive: true }));

const start = (...words: string[]): SecondStart => ({ arguments: words, folder: '/home/someone' });

test('a second start hands over its arguments, and can be the first once that one has let go', async () => {
  const first = await becomeSingleInstance(dataFolder, start());
  expect(await becomeSingleInstance(dataFolder, start('scheme://early'))).toBeUndefined();
  const taken: SecondStart[] = [];
  first?.onSecondStart((second) => taken.push(second));
  expect(await becomeSingleInstance(dataFolder, start('scheme://late', 'ü'))).toBeUndefined();
  expect(taken).toEqual([start('scheme://early'), start('scheme://late', 'ü')]);

  const elsewhere = await becomeSingleInstance(join(folder, 'other'), start());
  expect(elsewhere).toBeDefined();
  await first?.release();
  const next = await becomeSingleInstance(dataFolder, start());
  expect(next).toBeDefined();
  await Promise.all([next?.release(), elsewhere?.release()]);
  expect(readdirSync(dataFolder)).toEqual([]);
});

test('a start that finds one which is ending takes its place', async () => {
  const first = await becomeSingleInstance(dataFolder, start());
  const taken: SecondStart[] = [];
  first?.onSecondStart((second) => taken.push(second));
  first?.retire();
  const next = becomeSingleInstance(dataFolder, start());
  expect(await Promise.race([next, wait(100, 'waits')])).toBe('waits');
  await first?.release();
  expect(await next).toBeDefined();
  expect(taken).toEqual([]);
  await (await next)?.release();
});

test('of many starts at once, after one that was killed, exactly one is the first', async () => {
  for (let round = 0; round < 10; round++) {
    // What a killed process leaves: a name with nobody behind it.
    const server = createServer();
    await new Promise<void>((resolve) => server.listen(join(folder, 'left'), resolve));
    await link(join(folder, 'left'), join(dataFolder, 'instance.sock'));
    await new Promise((resolve) => server.close(resolve));

    const starts = await Promise.all(Array.from({ length: 8 }, () => becomeSingleInstance(dataFolder, start())));
    const firsts = starts.filter((instance) => instance !== undefined);
    expect(firsts).toHaveLength(1);
    await firsts[0]?.release();
  }
});

test('a home on a network drive has one program at a time, also on several computers', async () => {
  const drive = join(folder, 'drive');
  const sign = join(drive, 'computer');
  const [runtime, other] = ['runtime', 'other-runtime'].map((name) => join(folder, name));
  mkdirSync(runtime!);
  vi.stubEnv('XDG_RUNTIME_DIR', runtime);
  onTestFinished(() => void vi.unstubAllEnvs());
  const starts = await Promise.all(Array.from({ length: 8 }, () => becomeSingleInstance(drive, start())));
  const [first, ...further] = starts.filter((instance) => instance !== undefined);
  expect(further).toEqual([]);
  // A terminal may name another place for sockets.
  vi.stubEnv('XDG_RUNTIME_DIR', other);
  expect(await becomeSingleInstance(drive, start('second'))).toBeUndefined();
  // It may be unable to hold a socket.
  expect(readdirSync(drive)).toEqual(['computer', 'sockets']);
  first?.retire();
  const next = becomeSingleInstance(drive, start());
  await first?.release();
  await next;
  expect(readdirSync(drive)).toEqual(['computer', 'sockets']);
  await (await next)?.release();
  expect(readdirSync(drive)).toEqual(['sockets']);

  symlinkSync('laboratory-7', sign);
  await expect(becomeSingleInstance(drive, start())).rejects.toThrow('on the computer "laboratory-7"');
  expect(readdirSync(drive)).toEqual(['computer', 'sockets']);
  // It was switched off.
  const anHourAgo = new Date(Date.now() - 3_600_000);
  lutimesSync(sign, anHourAgo, anHourAgo);
  await (await becomeSingleInstance(drive, start()))!.release();
});

test('a computer that slept hears that another one has worked with the folder, and leaves it to that one', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const drive = join(folder, 'shared', 'drive');
  const sign = join(drive, 'computer');
  const first = await becomeSingleInstance(drive, start());
  rmSync(sign);
  symlinkSync('laboratory-7', sign);
  vi.advanceTimersByTime(60_000);
  await first?.taken;
  await first?.release();
  expect(readlinkSync(sign)).toBe('laboratory-7');
});
