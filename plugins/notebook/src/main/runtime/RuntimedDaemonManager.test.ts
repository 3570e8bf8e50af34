/*
 * Runs the manager against fake processes and a probe whose answer is switched by hand. The list
 * started holds the processes spawned so far and isAnswered what the probe says; both are shared
 * by the tests and set back before each one. A usual course is to ask for the daemon, wait for the
 * spawn, let the probe answer and move the clock on by one poll of 150 ms. Timers are faked, but
 * sockets are real.
 */
import type { ChildProcess } from 'node:child_process';
import { EventEmitter, once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RuntimedDaemonManager, type RuntimedDaemonManagerOptions } from './RuntimedDaemonManager';
import { runtimedSocketPath } from './runtimedSocketPath';

/** A daemon's process, as far as the manager sees it. */
class FakeDaemon extends EventEmitter {
  readonly signals: string[] = [];
  constructor(readonly pid = 100) {
    super();
  }
  /**
   * Notes the signal and no more. The process does not exit from it, so a test that wants an end
   * emits 'exit' itself.
   */
  kill(signal: string) {
    this.signals.push(signal);
    return true;
  }
}

const started: FakeDaemon[] = [];
let isAnswered = false;

/**
 * Nothing listens on the default path, so a manager whose probe gets no answer goes on to spawn.
 */
const manage = (options: Partial<RuntimedDaemonManagerOptions> = {}) =>
  new RuntimedDaemonManager({
    executablePath: '/opt/runtimed',
    socketPath: '/nowhere/socket',
    probe: async () => isAnswered,
    authenticatePeer: async () => ({ trusted: true }),
    spawn: () => {
      // Counted before the push: the first gets pid 100, the second 101.
      const daemon = new FakeDaemon(100 + started.length);
      started.push(daemon);
      return daemon as unknown as ChildProcess;
    },
    ...options,
  });

beforeEach(() => {
  // What is not named here stays real, so sockets work while the clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  started.length = 0;
  isAnswered = false;
});
afterEach(() => vi.useRealTimers());

const whenStarted = (count: number) => vi.waitFor(() => expect(started).toHaveLength(count));

test('the daemon is started when none answers, and one start serves all who ask', async () => {
  const manager = manage();
  const states = Promise.all([manager.ensureAvailable(), manager.ensureAvailable()]);
  // If the probe answered before the spawn, the manager would take the daemon for somebody else's
  // and report 'external'.
  await whenStarted(1);
  isAnswered = true;
  await vi.advanceTimersByTimeAsync(150);
  expect(await states).toEqual([
    { status: 'bundled', pid: 100 },
    { status: 'bundled', pid: 100 },
  ]);
});

test('a daemon that runs already is used only when it is trusted, and is never ended', async () => {
  isAnswered = true;
  const trusted = manage();
  expect(await trusted.ensureAvailable()).toEqual({ status: 'external' });
  await trusted.dispose();
  const refusing = manage({ authenticatePeer: async () => ({ trusted: false, reason: 'Not this one.' }) });
  expect(await refusing.ensureAvailable()).toEqual({ status: 'failed', reason: 'Not this one.' });
  expect(started).toEqual([]);
});

test('a daemon that runs already has company for as long as the program uses it', async () => {
  const socketPath = join(mkdtempSync(join(tmpdir(), 'runtimed-')), 'socket');
  // Without resume() the server would not read the end of the connection, and the count would stay
  // at 1.
  const daemon = createServer((socket) => socket.resume()).listen(socketPath);
  await once(daemon, 'listening');
  const connections = () => new Promise((count) => daemon.getConnections((_error, number) => count(number)));
  isAnswered = true;
  const manager = manage({ socketPath });
  expect(await manager.ensureAvailable()).toEqual({ status: 'external' });
  await vi.waitFor(async () => expect(await connections()).toBe(1));
  await manager.dispose();
  await vi.waitFor(async () => expect(await connections()).toBe(0));
  daemon.close();
});

test('a daemon that ends while it is looked at is followed by another one', async () => {
  isAnswered = true;
  const manager = manage({
    async authenticatePeer({ spawnedPid }) {
      // No spawnedPid means that a daemon found running is looked at. Silencing the probe lets it
      // vanish at that moment, so the manager starts its own.
      if (spawnedPid === undefined) isAnswered = false;
      return spawnedPid === undefined ? { trusted: false, reason: 'Nobody is there.' } : { trusted: true };
    },
  });
  const state = manager.ensureAvailable();
  await whenStarted(1);
  isAnswered = true;
  await vi.advanceTimersByTimeAsync(150);
  expect(await state).toEqual({ status: 'bundled', pid: 100 });
});

test('a daemon that still takes connections but answers none is followed by another one once it has ended', async () => {
  const socketPath = join(mkdtempSync(join(tmpdir(), 'runtimed-')), 'socket');
  const ending = createServer((socket) => socket.destroy()).listen(socketPath);
  await once(ending, 'listening');
  const state = manage({ socketPath }).ensureAvailable();
  // The clock must not move before a timer waits, or the 150 ms would pass without firing
  // anything.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  ending.close();
  await vi.advanceTimersByTimeAsync(150);
  await whenStarted(1);
  isAnswered = true;
  await vi.advanceTimersByTimeAsync(150);
  expect(await state).toEqual({ status: 'bundled', pid: 100 });
});

test('no daemon is started on an endpoint that a person chose', async () => {
  const state = await manage({ allowSpawn: false }).ensureAvailable();
  expect(state.reason).toMatch(/^The selected notebook runtime is not available\./);
  expect(started).toEqual([]);
});

test('another process that answers in its place is refused, and the daemon killed', async () => {
  const manager = manage({ authenticatePeer: async () => ({ trusted: false, reason: 'Another pid.' }) });
  const state = manager.ensureAvailable();
  await whenStarted(1);
  isAnswered = true;
  await vi.advanceTimersByTimeAsync(150);
  expect(await state).toEqual({ status: 'failed', reason: 'Another pid.' });
  expect(started[0]!.signals).toEqual(['SIGKILL']);
});

test('a daemon that gives way to another one is no failure', async () => {
  const state = manage().ensureAvailable();
  await whenStarted(1);
  // It exits before it was ready, so the manager does not restart it but goes on probing, and
  // attaches to the one that answers.
  started[0]!.emit('exit', 0, null);
  isAnswered = true;
  await vi.advanceTimersByTimeAsync(150);
  expect(await state).toEqual({ status: 'external' });
});

test('a daemon that ends is started again, later each time, and the sixth time no more', async () => {
  const manager = manage();
  const endLatest = () => {
    // Has to be off by the time the restart probes, or the manager would attach to a daemon
    // instead of spawning one.
    isAnswered = false;
    started.at(-1)!.emit('exit', null, 'SIGSEGV');
  };
  const answer = async () => {
    isAnswered = true;
    await vi.advanceTimersByTimeAsync(150);
    await vi.waitFor(() => expect(manager.state.status).toBe('bundled'));
  };
  void manager.ensureAvailable();
  await whenStarted(1);
  await answer();
  // The wait is 500 * 2 ** (attempt - 1), so the fifth is 8000, still below the limit of 10000.
  // Looking 1 ms before shows that none comes early.
  for (const [index, wait] of [500, 1000, 2000, 4000, 8000].entries()) {
    endLatest();
    expect(manager.state).toEqual({ status: 'restarting', attempt: index + 1 });
    await vi.advanceTimersByTimeAsync(wait - 1);
    expect(started).toHaveLength(index + 1);
    await vi.advanceTimersByTimeAsync(1);
    await whenStarted(index + 2);
    await answer();
  }
  endLatest();
  expect(manager.state).toEqual({ status: 'failed', reason: 'The bundled runtimed daemon exited 5 times.' });

  // Whoever asks again starts it, and after a minute its past is forgotten.
  void manager.ensureAvailable();
  await whenStarted(7);
  await answer();
  // Asking again did not set the count back: it is still 5. A minute of uptime does, so the next
  // end is attempt 1 instead of a failure.
  await vi.advanceTimersByTimeAsync(60_000);
  endLatest();
  expect(manager.state).toEqual({ status: 'restarting', attempt: 1 });
});

test('a daemon that never answers is killed, as is one that does not end when it should', async () => {
  const silent = manage().ensureAvailable();
  await whenStarted(1);
  // With a poll each 150 ms, the one at 19950 is still in time and pauses until 20100; only then
  // does the manager give up.
  await vi.advanceTimersByTimeAsync(20_200);
  expect((await silent).reason).toBe('The bundled runtimed daemon did not accept connections within 20000ms.');
  expect(started[0]!.signals).toEqual(['SIGKILL']);

  const manager = manage();
  const check = manager.ensureAvailable();
  // Two, since the silent daemon of the first half is still in the list.
  await whenStarted(2);
  const disposed = manager.dispose();
  expect(manager.dispose()).toBe(disposed);
  // SIGTERM goes out at once and SIGKILL after 2000 ms; the wait for an exit that never comes ends
  // at 2500.
  await vi.advanceTimersByTimeAsync(3_000);
  await disposed;
  expect(started[1]!.signals).toEqual(['SIGTERM', 'SIGKILL']);
  expect(await check).toEqual({ status: 'stopped' });
});

// A blank RUNTIMED_SOCKET_PATH counts as none and a filled one is trimmed; a relative
// XDG_CACHE_HOME such as 'c' gives way to .cache under the home.
test.each([
  [{}, '/h/.cache/runt/runtimed.sock'],
  [{ XDG_CACHE_HOME: '/c', RUNTIMED_SOCKET_PATH: '  ' }, '/c/runt/runtimed.sock'],
  [{ XDG_CACHE_HOME: 'c' }, '/h/.cache/runt/runtimed.sock'],
  [{ RUNTIMED_SOCKET_PATH: ' /s ' }, '/s'],
])('the endpoint with %j', (environment, expected) => {
  expect(runtimedSocketPath({ environment, platform: 'linux', home: '/h' })).toBe(expected);
});
