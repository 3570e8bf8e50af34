/*
 * Runs the backend against the built bridge, with faults planned by method: a late answer, none at
 * all, or an exit. Two tests put another command in its place, and the last checks only the
 * environment that a bridge would get, without a process. What happened inside is read from the
 * log, so the tests depend on the wording of its lines.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { bridgeFolder, createHome, createLog } from '../testing/builtBridge';
import { bridgeEnvironment } from './bridgeEnvironment';
import { type BridgeOptions, SidecarCondaBackend } from './SidecarCondaBackend';

/**
 * Options of a test replace the defaults whole: one that passes `environment` must set HOME
 * itself. The backend is disposed even when the test fails. `starts` counts the starts that were
 * answered, not the attempts.
 */
function createBackend(options: Partial<BridgeOptions> = {}) {
  const { home, planFaults } = createHome();
  const { lines, logger } = createLog();
  const command = [join(bridgeFolder, 'bin/bridge')];
  const backend = new SidecarCondaBackend({ command, logger, environment: { HOME: home }, ...options });
  onTestFinished(() => backend.dispose());
  const starts = () => lines.filter((line) => line.includes('started and responding')).length;
  return { backend, home, planFaults, lines, starts };
}

test('a call that is cancelled fails as such, at the bridge too, which goes on', async () => {
  const { backend, planFaults, lines, starts } = createBackend();
  // Far longer than the test takes, so the call is still open when it is aborted.
  planFaults({ method: 'conda.info', delay: 60_000 });
  const controller = new AbortController();
  const call = backend.call('conda.info', {}, { signal: controller.signal });
  // The abort has to meet a call that was sent. The late call below comes with a signal that is
  // aborted already, so it is never sent and logs no cancelling.
  await vi.waitFor(() => expect(starts()).toBe(1));
  controller.abort();
  await expect(call).rejects.toThrow('JOB_CANCELLED: Operation was cancelled.');
  const late = backend.call('conda.info', {}, { signal: controller.signal });
  await expect(late).rejects.toThrow('JOB_CANCELLED: Operation was cancelled.');
  // Only what was sent is called off.
  expect(lines.filter((line) => line.includes('Cancelling call to conda.info'))).toHaveLength(1);
  // An answer with the count still at one shows that the same process went on.
  expect(await backend.call('conda_tools.list_channels', {})).toEqual({ channels: [{ name: 'defaults' }] });
  expect(starts()).toBe(1);
});

test('a bridge that does not answer is given up, and the next call starts another', async () => {
  const { backend, planFaults } = createBackend({ healthTimeoutMs: 2000 });
  // Silence differs from an unknown method: that would make the health check fall back to
  // `conda.info`, while here only the timeout can end it.
  planFaults({ method: 'bridge.ping', silent: true });
  const sentence = 'PROVIDER_NOT_READY: bridge failed to start: health check timed out after 2000ms';
  const start = backend.warmUp();
  // Also what is asked meanwhile waits for the first answer.
  await new Promise((done) => void setTimeout(done, 50));
  const calls = [start, backend.call('conda_tools.list_channels', {})];
  await Promise.all(calls.map((call) => expect(call).rejects.toThrow(sentence)));
  planFaults();
  // On a busy machine one start may take longer than that.
  await vi.waitFor(() => backend.warmUp());
});

test('a bridge that ends fails its calls, and the next call starts another', async () => {
  const { backend, planFaults, starts } = createBackend();
  planFaults({ method: 'conda_tools.list_channels', exit: true });
  // The last sentence is the one that `BridgeProcess.request` puts in place of the connection's
  // error once the process is no longer usable.
  const failure = 'PROVIDER_NOT_READY: fernhold-bridge-sidecar error: The bridge ended before it answered.';
  await expect(backend.call('conda_tools.list_channels', {})).rejects.toThrow(failure);
  planFaults();
  await backend.call('conda_tools.list_channels', {});
  expect(starts()).toBe(2);
});

test('a bridge that answers and then ends is given up, and the next call starts it once more', async () => {
  // A connection of vscode-jsonrpc numbers its requests from 0, so this answers the first one, the
  // ping of the health check. The text is plain ASCII, so its length in characters is also the
  // length in bytes that the header needs.
  const answer = JSON.stringify({ jsonrpc: '2.0', id: 0, result: {} });
  // It ends when the test says so: else it may be gone before its answer is read.
  const script = `process.stdin.once('data', () => {
    process.stdout.write(${JSON.stringify(`Content-Length: ${answer.length}\r\n\r\n${answer}`)});
    setInterval(() => require('fs').existsSync(process.env.HOME + '/end') && process.exit(), 5);
  })`;
  const { backend, home, lines } = createBackend({
    command: [process.execPath, '-e', script],
    firstRestartDelayMs: 1,
  });
  const count = (words: string) => lines.filter((line) => line.includes(words)).length;
  await backend.warmUp();
  writeFileSync(join(home, 'end'), '');
  await vi.waitFor(() => expect(count('Giving up')).toBe(1));
  // The first process and three restarts: each answers its ping, finds the file and ends.
  expect(count('Starting bridge process')).toBe(4);
  // Removed before the next start, so that this process lives until the test writes the file
  // again.
  rmSync(join(home, 'end'));
  await backend.warmUp();
  writeFileSync(join(home, 'end'), '');
  await vi.waitFor(() => expect(count('Giving up')).toBe(2));
  // One more than the four before: after giving up, the new process gets no restarts of its own.
  expect(count('Starting bridge process')).toBe(5);
});

test('a program that cannot be started says why, and is given up', async () => {
  const { backend, lines } = createBackend({ command: ['/nowhere/bridge'], firstRestartDelayMs: 1 });
  // A missing program never exits, so the reason comes from the child's error event, which ends
  // the health check before its timeout.
  await expect(backend.warmUp()).rejects.toThrow(/^PROVIDER_NOT_READY: bridge failed to start: spawn .*ENOENT/);
  await vi.waitFor(() => expect(lines.join('\n')).toContain('Giving up'));
});

test('another choice on telemetry waits for the calls and then takes a new process', async () => {
  const { backend, planFaults, lines, starts } = createBackend({ telemetry: { enabled: true } });
  // Keeps the call open while the choice changes; that it then succeeds shows that its process was
  // not stopped under it.
  planFaults({ method: 'conda.info', delay: 300 });
  const call = backend.call('conda.info', {});
  await vi.waitFor(() => expect(starts()).toBe(1));
  backend.setTelemetryEnabled(false);
  await call;
  await vi.waitFor(() => expect(starts()).toBe(2));
  // The change of process is deliberate and does not go through the restarts that follow a crash.
  expect(lines.filter((line) => line.includes('Scheduling restart'))).toEqual([]);
});

test('a backend that was given up leaves no process behind', async () => {
  const { backend, lines } = createBackend();
  await backend.warmUp();
  await backend.dispose();
  // The exit is logged before `dispose` settles, so it did wait for the process to end.
  expect(lines.at(-1)).toContain('Process exited');
  await expect(backend.warmUp()).rejects.toThrow('PROVIDER_NOT_READY: SidecarCondaBackend has been disposed.');
});

test('the bridge hears of telemetry only from the program', () => {
  // The lower-case name shows that inherited settings are dropped whatever their case. The old
  // machine id goes too, and the new one is passed on only when telemetry is enabled.
  const inherited = { bridge_telemetry_enabled: '1', BRIDGE_TELEMETRY_MACHINE_ID: 'old', PATH: '/bin' };
  const telemetry = { env: 'development', machineId: 'id' };
  const common = { PATH: '/bin', BRIDGE_PROTECT_STDIO: '1', BRIDGE_TELEMETRY_ENV: 'development' };
  expect(bridgeEnvironment(inherited, {}, { enabled: false, ...telemetry })).toEqual({
    ...common,
    BRIDGE_TELEMETRY_ENABLED: '0',
  });
  expect(bridgeEnvironment(inherited, {}, { enabled: true, ...telemetry })).toEqual({
    ...common,
    BRIDGE_TELEMETRY_ENABLED: '1',
    BRIDGE_TELEMETRY_MACHINE_ID: 'id',
  });
});
