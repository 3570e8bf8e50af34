/*
 * Keeps one agent server running as a child process on the loopback address and hands its callers
 * a shared connection. A launch prepares folders and environment, spawns the program, waits for
 * its address, probes its health and checks its version before the connection is published.
 * Callers look for a connection, then a launch, then a restart under way, so that those who ask
 * together join one server. A child is forgotten before it is stopped on purpose, and that is how
 * its exit handler tells a wanted end from a crash. Launch errors have their secrets taken out
 * before they reach status, log or caller.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdir } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { KernelError, type Logger, messageOf } from '@vorn/kernel';
import { DEFAULT_API_URL, type ServerConnection } from '../../../contracts';
import { AGENT_VERSION, type VornInstallation } from '../installation/resolveVornInstallation';
import type { ContributedEnvManager } from '../contributions/ContributedEnvManager';
import { findStateFolder } from './findStateFolder';
import { exitReason, waitForListeningAddress } from './listeningAddress';
import { probeHealth } from './probeHealth';
import {
  buildInlineConfig,
  buildServerEnvironment,
  isReservedVariable,
  listManagedPluginFiles,
} from './serverEnvironment';
import { StartupError } from './StartupError';
import { StartupStderrCollector } from './StartupStderrCollector';
import { stopProcess } from './stopProcess';
import { waitForSilence } from './waitForSilence';
import { onOff, TelemetryConsent } from './TelemetryConsent';

const USERNAME = 'vorn';
const SHUT_DOWN = 'Vorn Code has shut down.';

const TIMEOUTS = {
  startupTimeoutMs: 60_000,
  healthTimeoutMs: 10_000,
  healthRequestTimeoutMs: 3000,
  healthRetryDelayMs: 250,
  shutdownTimeoutMs: 5000,
  telemetryTimeoutMs: 3000,
  watchPauseMs: 15_000,
  watchAnswerMs: 15_000,
};

export type ServerProcessStatus =
  | { status: 'stopped' | 'starting' }
  | { status: 'ready'; baseUrl: string; version: string }
  | { status: 'error'; message: string; detail?: string };

interface ToolEndpoint {
  url: string;
  token: string;
}

export interface VornServerOptions extends Partial<typeof TIMEOUTS> {
  /** Looked up when a launch begins. */
  installation: () => VornInstallation;
  runtimeDirectory: string;
  configDirectory: string;
  managedPluginDirectory: string;
  stateDirectory: string;
  installationId?: string | undefined;
  /** The program's own tool endpoint, while it is up. */
  webMcpEndpoint: () => ToolEndpoint | undefined;
  /** What plugins add to the server's environment. */
  contributedEnv: Pick<ContributedEnvManager, 'getMergedEnv'>;
  /** The origins of the program's windows, which call the server too. */
  corsOrigins: readonly string[];
  environment?: NodeJS.ProcessEnv;
  fetch: typeof fetch;
  logger: Logger;
  onStatusChange: (status: ServerProcessStatus) => void;
}

const authorizationFor = (password: string) => `Basic ${Buffer.from(`${USERNAME}:${password}`).toString('base64')}`;

/** Runs the agent as a server on this computer: starts it, watches over it, restarts and stops it. */
export class VornServerManager {
  readonly #options: VornServerOptions & typeof TIMEOUTS;
  readonly #environment: NodeJS.ProcessEnv;
  readonly #telemetry: TelemetryConsent;
  /** Processes whose end is no surprise. */
  readonly #stopped = new WeakSet<ChildProcess>();
  #status: ServerProcessStatus = { status: 'stopped' };
  #child?: ChildProcess | undefined;
  #connection?: ServerConnection | undefined;
  #launch?: Promise<ServerConnection> | undefined;
  /** A restart that still stops the old server. */
  #restarting?: Promise<ServerConnection> | undefined;
  #isDisposed = false;
  /**
   * What the last launch was given, kept to compare with what a new one would get.
   */
  #launchedWith: { environment?: Record<string, string>; webMcpEndpoint?: ToolEndpoint | undefined } = {};

  constructor(options: VornServerOptions) {
    // Leave an option out rather than pass undefined, which the spread would put over the default
    // timeout.
    this.#options = { ...TIMEOUTS, ...options };
    this.#environment = options.environment ?? process.env;
    this.#telemetry = new TelemetryConsent({
      fetch: options.fetch,
      timeoutMs: this.#options.telemetryTimeoutMs,
      connection: () => (this.#isDisposed ? undefined : this.#connection),
      authorization: ({ password }) => authorizationFor(password),
      info: (sentence) => options.logger.info(sentence),
    });
  }

  get status(): ServerProcessStatus {
    return { ...this.#status };
  }

  get isRunning(): boolean {
    return this.#connection !== undefined;
  }

  /**
   * False as well while a restart is still stopping the old server, since #launch is set when the
   * new start begins.
   */
  get isStarting(): boolean {
    return this.#launch !== undefined;
  }

  /** The running server; starts one when there is none. */
  async ensureRunning(): Promise<ServerConnection> {
    this.#requireAlive();
    // During a restart the connection is already gone and the new launch not yet there, which is
    // the gap #restarting fills. #start sets #launch before it returns, so a second caller finds
    // it.
    return this.#connection ?? this.#launch ?? this.#restarting ?? this.#start();
  }

  /** Starts the server anew, where it can be at the same address with the same password. */
  async restart(): Promise<ServerConnection> {
    this.#requireAlive();
    // Whoever wanted that start hears how it ended.
    await this.#launch?.catch(() => {});
    // Callers that arrive while the old server is stopping share one restart. #stopAndStart pauses
    // at least once before it clears the field, so the assignment here comes first.
    return (this.#restarting ??= this.#stopAndStart());
  }

  async stop(): Promise<void> {
    // Whoever wanted that start hears how it ended.
    await (this.#restarting ?? this.#launch)?.catch(() => {});
    await this.#stopCurrent();
  }

  /**
   * Does not wait for the process to end. A launch under way is cut short by the #requireAlive
   * calls in #run, and its caller gets the shut-down error.
   */
  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = true;
    const child = this.#forgetChild();
    this.#setStatus({ status: 'stopped' });
    if (child) void this.#stopChild(child);
  }

  async setTelemetryEnabled(isEnabled: boolean): Promise<void> {
    // Kept even when sending fails, because the next launch builds its environment from it. With
    // no server running, the send returns without a request and the call succeeds.
    this.#telemetry.isWanted = isEnabled;
    try {
      await this.#applyTelemetry();
    } catch (error) {
      this.#options.logger.warn(`Could not set Vorn CLI telemetry to ${onOff(isEnabled)}: ${messageOf(error)}`);
      throw new KernelError('BUSINESS', "Could not update Vorn's data collection setting. Retry the change.");
    }
  }

  /** Whether a server launched now would see another environment of the plugins. */
  contributedEnvChangedSinceSpawn(): boolean {
    // Without a server the answer is yes, as the next launch reads the current values anyway; the
    // endpoint check below answers no in the same case.
    if (!this.isRunning && !this.isStarting) return true;
    return !isDeepStrictEqual(this.#contributedEnv(), this.#launchedWith.environment);
  }

  webMcpEndpointChangedSinceSpawn(): boolean {
    if (!this.isRunning && !this.isStarting) return false;
    return !isDeepStrictEqual(this.#options.webMcpEndpoint(), this.#launchedWith.webMcpEndpoint);
  }

  #requireAlive(): void {
    if (this.#isDisposed) throw new KernelError('BUSINESS', SHUT_DOWN);
  }

  #setStatus(status: ServerProcessStatus): void {
    if (isDeepStrictEqual(status, this.#status)) return;
    this.#status = status;
    this.#options.onStatusChange({ ...status });
  }

  async #stopAndStart(): Promise<ServerConnection> {
    const { baseUrl, password } = this.#connection ?? {};
    const port = Number(baseUrl && new URL(baseUrl).port);
    try {
      await this.#stopCurrent();
    } finally {
      // Right before the launch below, so that nobody finds neither the one nor the other and starts a second server.
      this.#restarting = undefined;
    }
    // The manager may have been disposed while the old server was stopping, and a server started
    // now would have nobody to stop it.
    this.#requireAlive();
    return port > 0 ? this.#start({ port, password }) : this.#start();
  }

  // --- starting -----------------------------------------------------------------------------------------------------

  #start(preferred?: { port: number; password?: string | undefined }): Promise<ServerConnection> {
    const launch = (preferred ? this.#relaunch(preferred) : this.#run()).finally(() => {
      if (this.#launch === launch) this.#launch = undefined;
    });
    this.#launch = launch;
    return launch;
  }

  /**
   * The old port may have been taken meanwhile. The second try passes nothing on, so it draws a
   * new password as well, and if it succeeds listeners have seen starting, error, starting, ready.
   */
  async #relaunch(preferred: { port: number; password?: string | undefined }): Promise<ServerConnection> {
    try {
      return await this.#run(preferred);
    } catch (error) {
      if (this.#isDisposed) throw error;
      this.#options.logger.warn(
        `Vorn server failed to start on preferred port ${preferred.port}; retrying once on a new OS-assigned port.`,
      );
      return this.#run();
    }
  }

  /**
   * Port 0 lets the system choose a free one, and 32 random bytes give a password of 64 hex
   * digits. A password passed as undefined takes the default too.
   */
  async #run({ port = 0, password = randomBytes(32).toString('hex') } = {}): Promise<ServerConnection> {
    this.#setStatus({ status: 'starting' });
    const authorization = authorizationFor(password);
    let child: ChildProcess | undefined;
    let output: StartupStderrCollector | undefined;
    try {
      const installation = this.#options.installation();
      const environment = await this.#prepareEnvironment(installation, password);
      // A dispose during the preparation found no child to stop, so the launch has to end before
      // it spawns one.
      this.#requireAlive();
      const startedAt = performance.now();
      child = this.#spawn(installation, port, environment);
      output = new StartupStderrCollector(child);
      // Rejects on the child's error event, so a missing program fails here at once rather than
      // after the startup timeout.
      await once(child, 'spawn');
      const baseUrl = await waitForListeningAddress(child, this.#options.startupTimeoutMs);
      const listeningAt = performance.now();
      output.stop();
      const version = await this.#probe(baseUrl, authorization);
      this.#requireAlive();
      // #onExit forgets a child that ends during the probe; without this check a connection to a
      // dead server would be handed out.
      if (this.#child !== child) throw new StartupError('Vorn server exited before becoming ready.');
      if (!installation.custom && version !== AGENT_VERSION) {
        throw new StartupError(`Vorn server version mismatch: expected ${AGENT_VERSION}, got ${version}.`);
      }
      const healthyAt = performance.now();
      const connection = this.#accept({ baseUrl, password, version }, environment);
      void this.#watch(child, baseUrl);
      // performance.now() counts from the start of this program, so the third figure is the whole
      // time since then: spawn at 2000, listening at 2600 and healthy at 2650 give 600, 50 and
      // 2650.
      const waits = [listeningAt - startedAt, healthyAt - listeningAt, healthyAt].map(Math.round);
      this.#options.logger.info(
        `Ready at ${baseUrl} (version ${version}): listening ${waits[0]} ms after spawn, ` +
          `healthy ${waits[1]} ms later; ${waits[2]} ms after launch.`,
      );
      return connection;
    } catch (error) {
      output?.stop();
      if (child) await this.#stopChild(child);
      throw this.#failure(error, output?.text ?? '', [authorization, password]);
    }
  }

  async #prepareEnvironment(installation: VornInstallation, password: string): Promise<Record<string, string>> {
    const { runtimeDirectory, configDirectory, stateDirectory, managedPluginDirectory, logger } = this.#options;
    await Promise.all(
      [runtimeDirectory, configDirectory, stateDirectory].map((folder) => mkdir(folder, { recursive: true })),
    );
    const stateHome = this.#environment.XDG_STATE_HOME;
    const stateFolder = await findStateFolder({ stateDirectory, runtimeDirectory, stateHome, logger });
    const inlineConfig = buildInlineConfig(this.#apiUrl, await listManagedPluginFiles(managedPluginDirectory));
    const webMcpEndpoint = this.#options.webMcpEndpoint();
    const contributed = this.#contributedEnv();
    this.#launchedWith = { environment: contributed, webMcpEndpoint };
    return buildServerEnvironment({
      inherited: this.#environment,
      contributed,
      platform: process.platform,
      password,
      hasTelemetry: this.#telemetry.isWanted,
      installationId: this.#options.installationId,
      apiUrl: this.#apiUrl,
      treeSitterWasmDirectory: installation.treeSitterWasmDirectory,
      configDirectory,
      stateDirectory,
      stateFolder,
      webMcpEndpoint,
      inlineConfig,
    });
  }

  #spawn({ executablePath }: VornInstallation, port: number, env: Record<string, string>): ChildProcess {
    const origins = this.#options.corsOrigins.map((origin) => `--cors=${origin}`);
    const child = spawn(executablePath, ['serve', '--hostname=127.0.0.1', `--port=${port}`, ...origins], {
      cwd: this.#options.runtimeDirectory,
      env,
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
      // A group of its own, so that what the agent starts ends with it.
      detached: process.platform !== 'win32',
    });
    this.#child = child;
    child.on('exit', (code, signal) => this.#onExit(child, code, signal));
    // That it could not be started, the launch reports itself.
    child.on('error', (error) => {
      // The listener stays for the child's whole life, because Node.js throws an error event that
      // nobody listens to. A child with a pid did start, so its error comes from a later step such
      // as a failed kill.
      if (child.pid !== undefined) this.#options.logger.warn(`Failed to force-stop Vorn: ${error.message}.`);
    });
    return child;
  }

  #probe(baseUrl: string, authorization: string): Promise<string> {
    const { healthTimeoutMs, healthRequestTimeoutMs, healthRetryDelayMs } = this.#options;
    return probeHealth(baseUrl, {
      fetch: this.#options.fetch,
      authorization,
      timeoutMs: healthTimeoutMs,
      requestTimeoutMs: healthRequestTimeoutMs,
      retryDelayMs: healthRetryDelayMs,
    });
  }

  /** Kills a server that hangs, as it would leave every chat at work for good. `#onExit` sees to the rest. */
  async #watch(child: ChildProcess, baseUrl: string): Promise<void> {
    const { fetch, watchPauseMs: pauseMs, watchAnswerMs: answerMs } = this.#options;
    const ended = new AbortController();
    child.once('exit', () => ended.abort());
    if (!(await waitForSilence(baseUrl, { fetch, pauseMs, answerMs, signal: ended.signal }))) return;
    this.#options.logger.warn('Vorn server no longer answers.');
    // Not through #stopChild: that forgets the child first, so #onExit would return early and no
    // error status would follow.
    child.kill('SIGKILL');
  }

  #accept(
    { baseUrl, password, version }: Pick<ServerConnection, 'baseUrl' | 'password' | 'version'>,
    environment: Record<string, string>,
  ): ServerConnection {
    const connection: ServerConnection = {
      baseUrl,
      username: USERNAME,
      password,
      version,
      globalDirectory: this.#options.runtimeDirectory,
      gatewayOrigin: this.#apiUrl,
    };
    // Has to come before #applyTelemetry, whose send does nothing without a connection.
    this.#connection = connection;
    // Taken from the launch environment, so that a failed opt-out needs no restart when the server
    // began with telemetry off.
    this.#telemetry.inForce = environment.VORN_TELEMETRY_LEVEL !== 'off';
    this.#setStatus({ status: 'ready', baseUrl, version });
    // Not awaited, because the restart this may lead to waits for the launch that is still
    // finishing here; each would wait for the other.
    void this.#applyTelemetry().catch((error: unknown) => {
      const reason = redactLaunchSecrets(messageOf(error), [authorizationFor(password), password]);
      this.#options.logger.warn(`Could not sync telemetry preference: ${reason}`);
    });
    return connection;
  }

  #failure(error: unknown, startupOutput: string, secrets: readonly string[]): KernelError {
    if (this.#isDisposed) {
      this.#setStatus({ status: 'stopped' });
      return new KernelError('BUSINESS', SHUT_DOWN);
    }
    const { logger } = this.#options;
    const reason = redactLaunchSecrets(messageOf(error) || 'Vorn server failed.', secrets);
    const detail = redactLaunchSecrets(startupOutput, secrets);
    // The sentence of a StartupError is fit to be shown; for other errors the person gets the
    // general one and the log gets the reason.
    const message = error instanceof StartupError ? reason : 'Vorn server failed to start.';
    this.#setStatus({ status: 'error', message, ...(detail && { detail }) });
    if (detail) logger.error(detail);
    logger.error(reason);
    return new KernelError('BUSINESS', message, detail ? { detail } : {});
  }

  get #apiUrl(): string {
    return this.#environment.VORN_API_URL || DEFAULT_API_URL;
  }

  /**
   * Used for the launch and for the later comparison, so both sides are filtered alike. The
   * warning is repeated with each call.
   */
  #contributedEnv(): Record<string, string> {
    const entries = Object.entries(this.#options.contributedEnv.getMergedEnv());
    const allowed = entries.filter(([name]) => {
      const isReserved = isReservedVariable(name);
      if (isReserved) {
        this.#options.logger.warn(`Contributed env key ${JSON.stringify(name)} is reserved and will be ignored.`);
      }
      return !isReserved;
    });
    return Object.fromEntries(allowed);
  }

  // --- telemetry ----------------------------------------------------------------------------------------------------

  /** A server that does not hear that data may no longer be collected is started anew without it. */
  async #applyTelemetry(): Promise<void> {
    try {
      await this.#telemetry.send();
    } catch (error) {
      // Looks at the newest wish, not at the one that failed. A server that could not be switched
      // on goes on running, and the caller hears of it.
      if (this.#telemetry.isWanted) throw error;
      // No restart when there is no server left to stop or it is known to be off already. An
      // unknown state counts as on: a failed switch-on followed by a failed switch-off does
      // restart.
      if (this.#isDisposed || !this.isRunning || this.#telemetry.inForce === false) return;
      this.#options.logger.warn(`Could not opt the Vorn CLI out of telemetry (${messageOf(error)}); restarting it.`);
      await this.restart();
    }
  }

  // --- ending -------------------------------------------------------------------------------------------------------

  #forgetChild(): ChildProcess | undefined {
    const child = this.#child;
    this.#child = undefined;
    this.#connection = undefined;
    return child;
  }

  async #stopCurrent(): Promise<void> {
    const child = this.#forgetChild();
    // Without a child the status stays as it was, so the error of a crash is not replaced by
    // stopped.
    if (!child) return;
    await this.#stopChild(child);
    if (!this.#isDisposed) this.#setStatus({ status: 'stopped' });
  }

  #stopChild(child: ChildProcess): Promise<void> {
    this.#stopped.add(child);
    if (this.#child === child) this.#forgetChild();
    return stopProcess(child, this.#options.shutdownTimeoutMs);
  }

  #onExit(child: ChildProcess, code: number | null, signal: NodeJS.Signals | null): void {
    // stop, dispose and a failed launch let go of the child first, so the exits they cause end
    // here.
    if (this.#child !== child) return;
    // Read now, because #forgetChild clears the connection it depends on.
    const wasRunning = this.isRunning;
    this.#forgetChild();
    if (this.#stopped.has(child) || this.#isDisposed) return;
    // What the agent started has nobody left who watches over it.
    void stopProcess(child, this.#options.shutdownTimeoutMs);
    // A launch that is under way reports the exit itself, with what the server wrote.
    if (!wasRunning) return;
    const reason = signal ? `signal ${signal}` : exitReason(code, null, 'exit code');
    const message = `Vorn server exited unexpectedly (${reason}).`;
    this.#options.logger.warn(message);
    this.#setStatus({ status: 'error', message });
  }
}

/** The password of a launch stands in no log, status or error. */
function redactLaunchSecrets(text: string, secrets: readonly string[]): string {
  // Secrets are matched as plain text, not as patterns, which matters as base64 may hold a plus
  // sign. With the password ab12, "secret ab12" becomes "secret [REDACTED]".
  return secrets.reduce((result, secret) => result.replaceAll(secret, '[REDACTED]'), text);
}
