import { resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Client, Transport } from '@modelcontextprotocol/client';
import { type McpStatus, sendWithoutTimeout, unknownMcpKeys } from '@vorn/agent-client';
import { childEnvironment } from '../childEnvironment';
import { version } from '../version';
import { unlessAborted } from '../wait';
import { describeFailure } from './describeFailure';
import type { McpSignIns } from './McpSignIns';

type RemoteEntry = { type: 'remote'; url: string; headers?: Record<string, string>; oauth?: boolean };

export type McpEntry = { enabled?: boolean } & (
  | RemoteEntry
  | {
      type: 'local';
      command: string[];
      environment?: Record<string, string>;
      /** Where it starts, as seen from the folder that it is for. */
      cwd?: string;
    }
);

export type McpTool = Awaited<ReturnType<Client['listTools']>>['tools'][number];

/** A server may have to be installed first. */
const START_TIMEOUT_MS = 15 * 60_000;
const STATUS_PATIENCE_MS = 900;
const TURN_PATIENCE_MS = 15_000;
const SIGN_IN_TIMEOUT_MS = 5 * 60_000;
/** For so long a local server runs on without a turn that asks for its tools. */
const UNASKED_MS = 15 * 60_000;

/** How servers answer a connection that they do not know; they have not carried out the request then. */
const FORGOTTEN: (number | undefined)[] = [400, 404];
const REFUSED_BY_OLDER: (number | undefined)[] = [400, 404, 405];

const elapsed = (milliseconds: number) => wait(milliseconds, undefined, { ref: false });

/** The connection to one MCP server. It is made when it is first needed, and again after it broke. */
export class McpConnection {
  readonly #entry: McpEntry;
  readonly #directory: string;
  readonly #signIns: McpSignIns;
  #client: Promise<Client> | undefined;
  #transport: Transport | undefined;
  /** Ends when the start under way has ended, or when turns have waited long enough for it. */
  #patience: Promise<unknown> | undefined;
  /** How the start before this one failed. */
  #failure: McpStatus | undefined;
  /** What a local server wrote last beside its answers. */
  #complaint = '';
  #tools: McpTool[] = [];
  /** Settles when the tools are known that there are since the last call. */
  #listing: Promise<void> | undefined;
  #calls = 0;
  /** A server that has done something may hold more than its tools, such as an open browser. */
  #hasWorked = false;
  #ending: NodeJS.Timeout | undefined;
  #isClosed = false;
  /** It may have to be installed first, which takes minutes. */
  isStarting = false;

  constructor(entry: McpEntry, directory: string, signIns: McpSignIns) {
    this.#entry = entry;
    this.#directory = directory;
    this.#signIns = signIns;
  }

  /** Undefined while the server is starting for the first time. */
  async status(): Promise<McpStatus | undefined> {
    return Promise.race([this.#settledStatus(), elapsed(STATUS_PATIENCE_MS).then(() => this.#failure)]);
  }

  async #settledStatus(): Promise<McpStatus> {
    if (this.#entry.enabled === false) return { status: 'disabled' };
    try {
      await this.client();
      return { status: 'connected' };
    } catch (error) {
      return this.#statusOf(error);
    }
  }

  /** Lets the person sign in with the browser, when the server wants that. */
  async signIn(signal: AbortSignal): Promise<McpStatus> {
    const status = await this.#settledStatus();
    const entry = this.#entry;
    if (status.status !== 'needs_auth' || entry.type !== 'remote') return status;
    const { StreamableHTTPClientTransport, auth } = await import('@modelcontextprotocol/client');
    const { provider, answer } = this.#signIns.begin(entry.url);
    try {
      if ((await auth(provider, { serverUrl: entry.url })) === 'REDIRECT') {
        const tooLate = elapsed(SIGN_IN_TIMEOUT_MS).then(() => {
          throw new Error('The sign-in was not finished in time.');
        });
        const transport = new StreamableHTTPClientTransport(new URL(entry.url), { authProvider: provider });
        await transport.finishAuth(await unlessAborted(Promise.race([answer, tooLate]), signal));
      }
    } catch (error) {
      return this.#statusOf(error);
    }
    return this.#settledStatus();
  }

  /**
   * The server's tools as they are now; none while it cannot be reached. A slow start is waited for only once, and hardly
   * at all when the one before it failed.
   */
  async tools(): Promise<McpTool[]> {
    if (this.#entry.enabled === false) return [];
    // The server's status tells why it cannot be reached.
    const start = this.client().catch(() => {});
    this.#patience ??= Promise.race([start, elapsed(this.#failure ? STATUS_PATIENCE_MS : TURN_PATIENCE_MS)]);
    await this.#patience;
    await Promise.race([this.#listing, elapsed(STATUS_PATIENCE_MS)]);
    this.#endUnlessAsked();
    return this.#tools;
  }

  /** Works with the server; connects anew when it has forgotten the connection. */
  async use<Result>(work: (client: Client) => Promise<Result>, { onlyReads = false } = {}): Promise<Result> {
    this.#calls += 1;
    try {
      const client = await this.client();
      this.#hasWorked ||= !onlyReads;
      const result = await work(client);
      // A call may bring tools that the next step needs, before the server tells of them.
      if (client.getServerCapabilities()?.tools?.listChanged) this.#listTools(client);
      return result;
    } catch (error) {
      if (!FORGOTTEN.includes(httpStatusOf(error))) throw error;
      await this.#disconnect();
      return await work(await this.client());
    } finally {
      this.#calls -= 1;
      this.#endUnlessAsked();
      if (this.#isClosed) await this.close();
    }
  }

  #listTools(client: Client): void {
    this.#listing = client.listTools().then(
      ({ tools }) => void (this.#tools = tools),
      () => {},
    );
  }

  client(): Promise<Client> {
    if (!this.#client) {
      this.#tools = [];
      this.#patience = undefined;
      this.isStarting = true;
      this.#client = this.#connect()
        .catch((error: unknown) => {
          this.#client = undefined;
          this.#failure = this.#statusOf(error);
          throw error;
        })
        .finally(() => (this.isStarting = false));
    }
    return this.#client;
  }

  /** Ends the connection, as soon as its calls have ended. A start is not broken off: half an installation is worse. */
  async close(): Promise<void> {
    this.#isClosed = true;
    if (this.#calls === 0) await this.#disconnect();
  }

  /** Ends the server, whatever it is at. One that has ended by itself is no failure. */
  async stop(): Promise<void> {
    await this.#transport?.close().catch(() => {});
  }

  /** Each folder that somebody has only looked at has servers of its own. */
  #endUnlessAsked(): void {
    clearTimeout(this.#ending);
    if (this.#entry.type !== 'local') return;
    this.#ending = setTimeout(() => {
      if (!this.#hasWorked && !this.isStarting && this.#calls === 0) void this.#disconnect();
    }, UNASKED_MS).unref();
  }

  async #disconnect(): Promise<void> {
    const closing = this.#client;
    this.#client = undefined;
    const client = await closing?.catch(() => undefined);
    // The server may have ended by itself.
    await client?.close().catch(() => {});
  }

  async #connect(): Promise<Client> {
    const client = await this.#open(await this.#createTransport()).catch((error: unknown) => this.#openOlder(error));
    const connection = this.#client;
    client.onclose = () => {
      if (this.#client === connection) this.#client = undefined;
    };
    this.#tools = client.getServerCapabilities()?.tools ? (await client.listTools()).tools : [];
    this.#failure = undefined;
    this.#hasWorked = false;
    this.#endUnlessAsked();
    return client;
  }

  async #open(transport: Transport): Promise<Client> {
    const { Client } = await import('@modelcontextprotocol/client');
    const client = new Client(
      { name: 'vorn', version },
      {
        listChanged: {
          tools: {
            debounceMs: 50,
            onChanged: (error, tools) => {
              if (!error && tools) this.#tools = tools;
            },
          },
        },
      },
    );
    this.#transport = transport;
    await client.connect(transport, { timeout: START_TIMEOUT_MS });
    return client;
  }

  /** A server that refuses the first request may know only the way before it, which begins with a stream of its own. */
  async #openOlder(refusal: unknown): Promise<Client> {
    const entry = this.#entry;
    if (entry.type !== 'remote' || !REFUSED_BY_OLDER.includes(httpStatusOf(refusal))) throw refusal;
    const { SSEClientTransport, SseError, UnauthorizedError } = await import('@modelcontextprotocol/client');
    const transport = new SSEClientTransport(new URL(entry.url), this.#optionsFor(entry));
    try {
      // Another one may open a stream and say nothing in it.
      const client = await unlessAborted(this.#open(transport), AbortSignal.timeout(TURN_PATIENCE_MS));
      // With a new stream it takes the client for one that has not begun yet.
      client.onerror = (error) => void (error instanceof SseError && client.close());
      return client;
    } catch (failure) {
      await transport.close();
      throw failure instanceof UnauthorizedError ? failure : refusal;
    }
  }

  #optionsFor({ url: address, headers, oauth }: RemoteEntry) {
    return {
      requestInit: { headers },
      fetch: (url: string | URL, init?: RequestInit) => sendWithoutTimeout(String(url), init),
      authProvider: oauth === false ? undefined : this.#signIns.known(address),
    };
  }

  async #createTransport(): Promise<Transport> {
    const entry = this.#entry;
    if (entry.type === 'remote') {
      const { StreamableHTTPClientTransport } = await import('@modelcontextprotocol/client');
      return new StreamableHTTPClientTransport(new URL(entry.url), this.#optionsFor(entry));
    }
    if (entry.type !== 'local' || !Array.isArray(entry.command)) {
      const unknown = unknownMcpKeys(entry).map((key) => `"${key}"`);
      throw new Error(
        unknown.length > 0 && ('command' in entry || 'url' in entry)
          ? `The configuration has ${unknown.join(', ')}, which cannot be heeded here. Without it the server starts.`
          : 'The configuration needs either a "command" or a "url".',
      );
    }
    const { StdioClientTransport } = await import('@modelcontextprotocol/client/stdio');
    const [command = '', ...args] = entry.command;
    const transport = new StdioClientTransport({
      command,
      args,
      cwd: resolve(this.#directory, entry.cwd ?? ''),
      env: { ...childEnvironment(), ...entry.environment },
      stderr: 'pipe',
    });
    this.#complaint = '';
    transport.stderr?.on('data', (text: Buffer) => {
      this.#complaint = (this.#complaint + text.toString()).slice(-2000);
    });
    return transport;
  }

  #statusOf(error: unknown): McpStatus {
    const name = error instanceof Error ? error.name : '';
    if (name === 'UnauthorizedError' || httpStatusOf(error) === 401) return { status: 'needs_auth' };
    const needsRegistration = name === 'RegistrationRejectedError';
    return {
      status: needsRegistration ? 'needs_client_registration' : 'failed',
      error: describeFailure(error, this.#entry, this.#complaint),
    };
  }
}

const httpStatusOf = (error: unknown) => (error as { data?: { status?: number } } | undefined)?.data?.status;
