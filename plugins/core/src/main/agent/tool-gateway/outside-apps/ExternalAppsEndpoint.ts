/*
 * Keeps an MCP server listening while the stored setting, the feature and the endpoint's own
 * lifetime allow it, and manages the apps that may call it. Public changes run one at a time: each
 * updates the store, brings the server in line where needed and then publishes the new state.
 * Requests arrive outside that queue through `#authorize`, which finds the app by the hash of its
 * token and notes the time of use. The app's id serves as the principal of its sessions, and by it
 * `revokeClient` finds the ones to close.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { createQueue, KernelError, type Logger, messageOf } from '@vorn/kernel';
import type { ExternalAppsListener, ExternalAppsState, PairedApp } from '../../../../contracts';
import { newToken } from '../VornToolEndpoint';
import { type Authorization, bearerOf, MCP_HOST, MCP_PATH, McpHttpServer, UNAUTHORIZED } from '../http/McpHttpServer';
import type { ToolSurface } from '../toolSurfaces';
import type { ExternalAppsStore, StoredApp } from './externalAppsStore';

/** The time of an app's last call is written at most this often. */
const LAST_USE_INTERVAL_MS = 60_000;

interface ExternalAppsOptions {
  surface: ToolSurface;
  store: ExternalAppsStore;
  defaultPort: number;
  /**
   * Asked when an operation runs and not watched; after a change someone has to call
   * `refreshAvailability`.
   */
  isAvailable: () => boolean;
  onChange: (state: ExternalAppsState) => void;
  logger: Logger;
  now?: () => number;
}

/**
 * Yields 64 lowercase hex digits, the form that the store's schema demands.
 */
const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');

/**
 * `port` is the one that was asked for, as a failed start has no actual one.
 */
function listenFailure(error: unknown, port: number): string {
  const { code } = error as NodeJS.ErrnoException;
  if (code === 'EADDRINUSE') return `Port ${port} is already in use. Choose another port.`;
  if (code === 'EACCES') return `Port ${port} is not available. Choose another port.`;
  return messageOf(error);
}

const unavailable = () => new KernelError('BUSINESS', 'External AI apps are not available.');

/** Lets AI apps that the person has paired use some of the program's tools. */
export class ExternalAppsEndpoint {
  readonly #options: ExternalAppsOptions;
  readonly #server: McpHttpServer;
  readonly #inTurn = createQueue();
  /**
   * By app id. `at` is the latest call and may be ahead of the store; `persistedAt` is the clock
   * in milliseconds at the last write, 0 if there was none since the start.
   */
  readonly #lastUses = new Map<string, { at: string; persistedAt: number }>();
  readonly #now: () => number;
  /**
   * The port really in use, which `#authorize` compares with the Host header; it differs from the
   * configured one when that is 0.
   */
  #port?: number | undefined;
  #listener: ExternalAppsListener = { status: 'stopped' };
  #isDisposed = false;

  constructor(options: ExternalAppsOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
    this.#server = new McpHttpServer(options.surface, (request) => this.#authorize(request), options.logger);
  }

  /**
   * `port` is the configured number, while the listener's URL holds the one in use.
   */
  get state(): ExternalAppsState {
    const { enabled, port, clients } = this.#options.store.snapshot();
    const { defaultPort } = this.#options;
    return {
      enabled,
      port: port ?? defaultPort,
      defaultPort,
      listener: this.#listener,
      apps: clients.map((app) => this.#publicRecord(app)),
    };
  }

  /** Starts or stops listening, as the person and the feature have it. */
  refreshAvailability(): Promise<void> {
    return this.#operation(() => this.#apply());
  }

  setEnabled(enabled: boolean): Promise<void> {
    return this.#operation(async () => {
      const { store, isAvailable } = this.#options;
      // No change means no restart, and no complaint about a missing feature either.
      if (store.get('enabled') === enabled) return;
      // Availability matters for turning on only, so the person can turn the setting off at any
      // time.
      if (enabled && !isAvailable()) throw unavailable();
      // Stored first, because `#apply` reads the setting from the store.
      store.set({ enabled });
      await this.#apply();
    });
  }

  setPort(port: number | null): Promise<void> {
    return this.#operation(async () => {
      this.#options.store.set({ port });
      // `#apply` leaves a running server as it is, so without this stop the old port would stay in
      // use.
      if (this.#shouldListen) await this.#stopListening();
      await this.#apply();
    });
  }

  /** The token is answered here and never again. */
  createClient(name: string): Promise<{ app: PairedApp; token: string }> {
    return this.#operation(async () => {
      const { store, isAvailable } = this.#options;
      if (!isAvailable()) throw unavailable();
      if (!store.get('enabled')) {
        throw new KernelError('BUSINESS', 'Turn on Allow external AI apps before pairing an app.');
      }
      const token = newToken();
      const createdAt = new Date(this.#now()).toISOString();
      const app: StoredApp = { id: randomUUID(), name: name.trim(), tokenHash: hashOf(token), createdAt };
      store.set({ clients: [...store.get('clients'), app] });
      // The public record leaves out the hash, so that it reaches neither the caller nor the
      // published state.
      return { app: this.#publicRecord(app), token };
    });
  }

  revokeClient(id: string): Promise<void> {
    return this.#operation(async () => {
      const { store } = this.#options;
      // The app leaves the store before its sessions close; a request that comes in between
      // already gets 401. An unknown id changes nothing.
      store.set({ clients: store.get('clients').filter((app) => app.id !== id) });
      this.#lastUses.delete(id);
      await this.#server.closeSessions((principal) => principal === id);
    });
  }

  dispose(): Promise<void> {
    // Set at once and not in turn: operations still waiting in the queue then find `#shouldListen`
    // false and cannot start the server again.
    this.#isDisposed = true;
    return this.#operation(() => this.#stopListening());
  }

  /** One after the other; each that succeeds shows in the state. */
  #operation<Result>(run: () => Promise<Result>): Promise<Result> {
    // A failing `run` rejects to its caller and publishes nothing. `run` must not await another
    // public operation of this class, which would be queued behind it.
    return this.#inTurn(async () => {
      const result = await run();
      this.#options.onChange(this.state);
      return result;
    });
  }

  get #shouldListen(): boolean {
    return !this.#isDisposed && this.#options.isAvailable() && this.#options.store.get('enabled');
  }

  async #apply(): Promise<void> {
    if (!this.#shouldListen) return this.#stopListening();
    if (this.#server.isListening) return undefined;
    const { store, defaultPort, logger } = this.#options;
    const port = store.get('port') ?? defaultPort;
    // A failed start ends up in the listener's state, so the operation succeeds and the stored
    // choice remains for the next attempt.
    try {
      this.#port = await this.#server.listen(port);
      const url = `http://${MCP_HOST}:${this.#port}${MCP_PATH}`;
      this.#listener = { status: 'running', url };
      logger.info(`External AI apps endpoint listening on ${url}.`);
    } catch (error) {
      const message = listenFailure(error, port);
      this.#port = undefined;
      this.#listener = { status: 'error', message };
      logger.warn(`External AI apps endpoint not started: ${message}`);
    }
    return undefined;
  }

  async #stopListening(): Promise<void> {
    // Writes the uses that the interval has held back, which would otherwise be lost when the
    // program ends.
    this.#storeLastUses(true);
    await this.#server.stop();
    this.#port = undefined;
    // Also clears an earlier 'error' when no server was running.
    this.#listener = { status: 'stopped' };
  }

  #authorize(request: IncomingMessage): Authorization {
    const hosts = [MCP_HOST, 'localhost'].map((host) => `${host}:${this.#port}`);
    if (this.#port === undefined || !hosts.includes(request.headers.host ?? '')) return { status: 403 };
    const token = bearerOf(request);
    const tokenHash = hashOf(token ?? '');
    const app = this.#options.store.get('clients').find((one) => one.tokenHash === tokenHash);
    if (!app) return UNAUTHORIZED;
    // Carried over from the previous use, so that a new call does not restart the interval.
    const persistedAt = this.#lastUses.get(app.id)?.persistedAt ?? 0;
    this.#lastUses.set(app.id, { at: new Date(this.#now()).toISOString(), persistedAt });
    this.#storeLastUses(false);
    return { principal: app.id };
  }

  /**
   * With a last write at 0 s, a call at 20 s stays in memory and one at 61 s is written. An app's
   * first use is written at once, since its `persistedAt` is 0. Nothing is awaited between reading
   * the clients and writing them, so no queued operation can change the list in between and have
   * its change undone.
   */
  #storeLastUses(isForced: boolean): void {
    const { store } = this.#options;
    let hasChanged = false;
    const clients = store.get('clients').map((app) => {
      const use = this.#lastUses.get(app.id);
      if (!use || use.at === app.lastUsedAt) return app;
      if (!isForced && this.#now() - use.persistedAt < LAST_USE_INTERVAL_MS) return app;
      use.persistedAt = this.#now();
      hasChanged = true;
      return { ...app, lastUsedAt: use.at };
    });
    if (!hasChanged) return;
    store.set({ clients });
    // Called directly, as requests do not pass through `#operation`.
    this.#options.onChange(this.state);
  }

  #publicRecord({ id, name, createdAt, lastUsedAt }: StoredApp): PairedApp {
    // The time in memory is at least as recent as the stored one. An app that has not called yet
    // gets no `lastUsedAt` at all.
    const last = this.#lastUses.get(id)?.at ?? lastUsedAt;
    return { id, name, createdAt, ...(last !== undefined && { lastUsedAt: last }) };
  }
}
