/*
 * Runs the manager against real Node.js processes, whose scripts are written to temporary folders,
 * and compares what callers receive with the statuses and log sentences collected on the way. The
 * cases cover normal running, crashes, hangs, failed launches and what is left behind after a
 * stop. The last group starts no process and calls the functions that build the environment
 * directly.
 */
import { chmodSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { temporaryFolder } from '../../testing/startCore';
import { AGENT_VERSION } from '../installation/resolveVornInstallation';
import { buildServerEnvironment, type ServerEnvironmentInput, withLoopbackNoProxy } from './serverEnvironment';
import { type ServerProcessStatus, VornServerManager, type VornServerOptions } from './VornServerManager';
import { isRunning } from '../../../../../../tests/support/isRunning';

/** A server that announces itself, answers its health and acknowledges the telemetry setting. */
const SERVER = `
const { createServer } = require('node:http');
const wanted = Number(process.argv.find((one) => one.startsWith('--port=')).slice(7));
const server = createServer((request, response) => {
  const expected = 'Basic ' + Buffer.from('vorn:' + process.env.VORN_SERVER_PASSWORD).toString('base64');
  if (request.headers.authorization !== expected) return response.writeHead(401).end();
  if (request.url === '/crash') process.exit(7);
  if (request.url === '/hang') for (;;);
  if (request.url === '/telemetry/setEnabled') return response.end(process.env.DEAF ? 'false' : 'true');
  response.end(JSON.stringify({ healthy: true, version: process.env.AGENT_VERSION || '${AGENT_VERSION}' }));
});
server.listen(wanted, '127.0.0.1', () => console.log('listening on http://127.0.0.1:' + server.address().port + '.'));
`;

/**
 * The defaults come first, so a test replaces a whole option: one that passes environment has to
 * give PATH again. With custom false the version check applies.
 */
function startManager(script = SERVER, options: Partial<VornServerOptions> = {}, custom = false) {
  const folder = temporaryFolder();
  const executablePath = join(folder, 'agent.cjs');
  // The shebang names the very Node.js that runs the tests. The file must be executable, as the
  // manager spawns it directly.
  writeFileSync(executablePath, `#!${process.execPath}\n${script}`);
  chmodSync(executablePath, 0o755);
  const log: string[] = [];
  const write = (sentence: string) => void log.push(sentence);
  const statuses: ServerProcessStatus[] = [];
  const manager = new VornServerManager({
    installation: () => ({ executablePath, treeSitterWasmDirectory: folder, custom }),
    runtimeDirectory: join(folder, 'runtime'),
    configDirectory: join(folder, 'config'),
    managedPluginDirectory: join(folder, 'plugins'),
    stateDirectory: join(folder, 'state'),
    webMcpEndpoint: () => undefined,
    contributedEnv: { getMergedEnv: () => ({}) },
    corsOrigins: [],
    environment: { PATH: process.env.PATH },
    fetch,
    logger: { debug: write, info: write, warn: write, error: write },
    onStatusChange: (status) => void statuses.push(status),
    ...options,
  });
  // Runs for failed tests too, so that no server outlives its test.
  onTestFinished(() => manager.stop());
  return { manager, log, statuses };
}

/**
 * Gives undefined when the promise fulfils, so an unexpected success fails the comparison with a
 * message.
 */
const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => undefined,
    (error: Error) => error.message,
  );

describe('a running agent server', () => {
  it('is started once for all who ask, and again at the same address with the same password', async () => {
    const { manager, statuses } = startManager();
    const [first, second] = await Promise.all([manager.ensureRunning(), manager.ensureRunning()]);
    expect(second).toBe(first);
    // Both restarts share one stop and one launch. ensureRunning is called before either has begun
    // to stop anything, so it gets the connection that is still there.
    const next = await Promise.all([manager.restart(), manager.restart(), manager.ensureRunning()]);
    expect(next).toEqual([first, first, first]);
    await manager.stop();
    expect(statuses.map(({ status }) => status)).toEqual([
      'starting',
      'ready',
      'stopped',
      'starting',
      'ready',
      'stopped',
    ]);
    await expect(fetch(first.baseUrl)).rejects.toThrow();
  });

  it('may have any version when the user named it', async () => {
    // The same script without custom is refused for its version further down.
    const { manager } = startManager(`process.env.AGENT_VERSION = '7.8.39'; ${SERVER}`, {}, true);
    expect(await manager.ensureRunning()).toMatchObject({ version: '7.8.39' });
  });

  it('is missed when it ends by itself', async () => {
    const { manager, statuses } = startManager();
    const { baseUrl, username, password } = await manager.ensureRunning();
    const Authorization = `Basic ${btoa(`${username}:${password}`)}`;
    // The request fails along with the server, which is expected here.
    await fetch(`${baseUrl}/crash`, { headers: { Authorization } }).catch(() => {});
    await vi.waitFor(() =>
      expect(statuses.at(-1)).toEqual({
        status: 'error',
        message: 'Vorn server exited unexpectedly (exit code 7).',
      }),
    );
    // The crash cleared the connection, so nothing is carried over and the new launch draws its
    // own password.
    expect((await manager.ensureRunning()).password).not.toBe(password);
  });

  it('is ended when it hangs', async () => {
    const { manager, log, statuses } = startManager(SERVER, { watchPauseMs: 1, watchAnswerMs: 200 });
    const { baseUrl, username, password } = await manager.ensureRunning();
    const Authorization = `Basic ${btoa(`${username}:${password}`)}`;
    // The endless loop blocks the server's event loop, so health requests go unanswered too. This
    // request ends when the manager kills the process, and the sentence is logged before the kill,
    // so the next line needs no waiting.
    await fetch(`${baseUrl}/hang`, { headers: { Authorization } }).catch(() => {});
    expect(log).toContain('Vorn server no longer answers.');
    await vi.waitFor(() => expect(statuses.at(-1)).toMatchObject({ status: 'error' }));
  });

  it('is started anew when it does not hear that data may no longer be collected', async () => {
    const { manager, log } = startManager(SERVER, { environment: { PATH: process.env.PATH, DEAF: '1' } });
    // With no server yet this just stores the wish, which the launch then takes up.
    await manager.setTelemetryEnabled(true);
    await manager.ensureRunning();
    await expect(manager.setTelemetryEnabled(true)).rejects.toThrow(
      "Could not update Vorn's data collection setting. Retry the change.",
    );
    // The failed switch-on left the server's state unknown, so the failed switch-off leads to a
    // restart. The new server is deaf as well, but it was launched without telemetry, and the call
    // succeeds.
    await manager.setTelemetryEnabled(false);
    expect(log).toContainEqual(expect.stringContaining('restarting it'));
    expect(manager.isRunning).toBe(true);
  });
});

describe('a server that does not come up', () => {
  /** Starts a server that notes the id of its process. */
  function startNoting(script: string) {
    const idFile = join(temporaryFolder(), 'id');
    const noting = `require('node:fs').writeFileSync(${JSON.stringify(idFile)}, String(process.pid));\n${script}`;
    const processId = () => {
      const id = Number(readFileSync(idFile, 'utf8'));
      // A missing file makes the read throw, and a file not yet filled reads as 0; vi.waitFor
      // tries again after either.
      if (id === 0) throw new Error('The server has not noted its id yet.');
      return id;
    };
    return { ...startManager(noting), processId };
  }

  it.each([
    {
      name: 'listens to other machines',
      script: "console.log('on http://0.0.0.0:4096'); setInterval(() => {}, 99)",
      message: 'Vorn reported a non-loopback listening URL: http://0.0.0.0:4096',
    },
    { name: 'ends at once', script: 'process.exit(3)', message: 'Vorn server exited before becoming ready (code 3).' },
    {
      name: 'has another version',
      script: `process.env.AGENT_VERSION = '7.8.39'; ${SERVER}`,
      message: 'Vorn server version mismatch: expected 7.8.40, got 7.8.39.',
    },
    {
      name: 'does not know its password',
      script: `process.env.VORN_SERVER_PASSWORD = ''; ${SERVER}`,
      message: 'Vorn server rejected its per-launch credentials.',
    },
  ])('says so when it $name, and is gone', async ({ script, message }) => {
    const { manager, statuses, processId } = startNoting(script);
    expect(await failureOf(manager.ensureRunning())).toBe(message);
    expect(statuses.at(-1)).toMatchObject({ status: 'error', message });
    // No waiting is needed here, because the launch rejects after it has waited for the process to
    // be stopped.
    expect(isRunning(processId())).toBe(false);
  });

  it('says so when it says nothing for too long, and is gone', async () => {
    // The other timer functions and the server's own process keep real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const { manager, processId } = startNoting('setInterval(() => {}, 99)');
    const failure = failureOf(manager.ensureRunning());
    // Shows that the process is up before the clock moves, so its absence afterwards means
    // something.
    const id = await vi.waitFor(processId);
    // The default startupTimeoutMs, passed in one step.
    vi.advanceTimersByTime(60_000);
    expect(await failure).toBe('Vorn server did not report a listening URL before startup timed out.');
    expect(isRunning(id)).toBe(false);
  });

  it('fails in a sentence when the program is missing', async () => {
    // A spawn error is not a StartupError, so the general sentence appears instead of its text.
    const installation = () => ({ executablePath: '/nowhere/vorn', treeSitterWasmDirectory: '', custom: true });
    const { manager } = startManager(SERVER, { installation });
    expect(await failureOf(manager.ensureRunning())).toBe('Vorn server failed to start.');
  });

  it('leaves its password in no message', async () => {
    // The pause before the exit gives the manager time to read the line.
    const { manager, log, statuses } = startManager(
      'console.error("secret " + process.env.VORN_SERVER_PASSWORD); setTimeout(() => process.exit(1), 100)',
    );
    await failureOf(manager.ensureRunning());
    expect(statuses.at(-1)).toMatchObject({ detail: 'secret [REDACTED]' });
    // The password is 32 random bytes in hex, so 64 digits in a row would give it away.
    expect(log.join()).not.toMatch(/[0-9a-f]{64}/);
  });

  it('leaves nothing running that it started', async () => {
    const portFile = join(temporaryFolder(), 'port');
    // A process started by the server, which ignores SIGTERM and so outlives a polite request to
    // end.
    const stubborn = `process.on('SIGTERM', () => {});
      const server = require('node:http').createServer((request, response) => response.end('alive'));
      server.listen(0, '127.0.0.1', () => require('node:fs').writeFileSync(process.env.PORT_FILE, String(server.address().port)));`;
    const { manager } = startManager(
      `require('node:child_process').spawn(process.execPath, ['-e', ${JSON.stringify(stubborn)}]);\n${SERVER}`,
      { environment: { PATH: process.env.PATH, PORT_FILE: portFile } },
    );
    await manager.ensureRunning();
    const port = await vi.waitFor(() => {
      const noted = readFileSync(portFile, 'utf8');
      // The file can exist before its text does.
      expect(noted).not.toBe('');
      return noted;
    });
    const url = `http://127.0.0.1:${port}`;
    expect(await (await fetch(url)).text()).toBe('alive');
    await manager.stop();
    // A refused address shows that the server's own child is gone, not just the server.
    await expect(fetch(url)).rejects.toThrow();
  });
});

describe("the server's environment", () => {
  const build = (inherited: Record<string, string>, more: Partial<ServerEnvironmentInput> = {}) =>
    buildServerEnvironment({
      inherited,
      contributed: {},
      platform: 'linux',
      password: 'p',
      hasTelemetry: false,
      apiUrl: 'https://api',
      treeSitterWasmDirectory: '/t',
      configDirectory: '/c',
      stateDirectory: '/s',
      stateFolder: '/s/vorn',
      inlineConfig: '{}',
      ...more,
    });

  it('holds nothing that would change how the agent starts, and no credentials of others', () => {
    const inherited = {
      PATH: '/bin',
      VORN_API_KEY: 'k',
      vorn_config_content: 'x',
      LD_PRELOAD: 'l',
      NODE_OPTIONS: '--inspect',
      VORN_MACHINE_ID: 'other',
      xdg_config_home: '/home/config',
      Vorn_Config_Dir: '/mine',
    };
    const environment = build(inherited);
    // Names count whatever their case: xdg_config_home comes out in capitals, and the config
    // folder is the /c given to the builder, not the inherited /mine.
    expect(environment).toMatchObject({ PATH: '/bin', XDG_CONFIG_HOME: '/home/config', VORN_CONFIG_DIR: '/c' });
    expect(environment.VORN_NODE_OPTIONS).toBe('--inspect');
    const kept = new Set(Object.keys(environment));
    // Looks for the inherited spellings, so a variable carried on under another name does not
    // count as kept.
    expect(Object.keys(inherited).filter((name) => kept.has(name))).toEqual(['PATH']);
  });

  it('reaches programs on this computer directly', () => {
    expect(withLoopbackNoProxy(' corp.example , ,localhost')).toBe('corp.example,localhost,127.0.0.1');
  });

  it.each(['NO_PROXY', 'no_proxy'])('leads to the hosts of %s directly, whichever spelling a program reads', (name) => {
    const direct = 'corp.example,127.0.0.1,localhost';
    expect(build({ [name]: 'corp.example' })).toMatchObject({ NO_PROXY: direct, no_proxy: direct });
  });
});
