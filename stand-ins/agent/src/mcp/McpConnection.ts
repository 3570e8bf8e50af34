import type { Client } from '@modelcontextprotocol/client';
import type { McpStatus } from '@vorn/agent-client';
import { childEnvironment } from '../childEnvironment';
import { version } from '../version';
import type { McpSignIns } from './McpSignIns';

export type McpEntry = { enabled?: boolean } & (
  | { type: 'remote'; url: string; headers?: Record<string, string>; oauth?: boolean }
  | { type: 'local'; command: string[]; environment?: Record<string, string> }
);

export type McpTool = Awaited<ReturnType<Client['listTools']>>['tools'][number];

const CONNECT_TIMEOUT_MS = 15_000;

/** How servers answer a connection that they do not know; they have not carried out the request then. */
const FORGOTTEN: (number | undefined)[] = [400, 404];

/** The connection to one MCP server. It is made when it is first needed, and again after it broke. */
export class McpConnection {
  readonly #entry: McpEntry;
  readonly #directory: string;
  readonly #signIns: McpSignIns;
  #client: Promise<Client> | undefined;
  #tools: McpTool[] = [];
  #calls = 0;
  #isClosed = false;

  constructor(entry: McpEntry, directory: string, signIns: McpSignIns) {
    this.#entry = entry;
    this.#directory = directory;
    this.#signIns = signIns;
  }

  async status(): Promise<McpStatus> {
    if (this.#entry.enabled === false) return { status: 'disabled' };
    try {
      await this.client();
      return { status: 'connected' };
    } catch (error) {
      return statusOf(error);
    }
  }

  /** Lets the person sign in with the browser, when the server wants that. */
  async signIn(signal: AbortSignal): Promise<McpStatus> {
    const status = await this.status();
    const entry = this.#entry;
    if (status.status !== 'needs_auth' || entry.type !== 'remote') return status;
    const { StreamableHTTPClientTransport, auth } = await import('@modelcontextprotocol/client');
    const { provider, answer } = this.#signIns.begin(entry.url);
    try {
      if ((await auth(provider, { serverUrl: entry.url })) === 'REDIRECT') {
        const left = new Promise<never>((_, stop) => signal.addEventListener('abort', () => stop(signal.reason)));
        const transport = new StreamableHTTPClientTransport(new URL(entry.url), { authProvider: provider });
        await transport.finishAuth(await Promise.race([answer, left]));
      }
    } catch (error) {
      return statusOf(error);
    }
    return this.status();
  }

  /** The server's tools as they are now; none while it cannot be reached. */
  async tools(): Promise<McpTool[]> {
    return (await this.status()).status === 'connected' ? this.#tools : [];
  }

  /** Works with the server; connects anew when it has forgotten the connection. */
  async use<Result>(work: (client: Client) => Promise<Result>): Promise<Result> {
    this.#calls += 1;
    try {
      return await work(await this.client());
    } catch (error) {
      if (!FORGOTTEN.includes(httpStatusOf(error))) throw error;
      await this.#disconnect();
      return await work(await this.client());
    } finally {
      this.#calls -= 1;
      if (this.#isClosed) await this.close();
    }
  }

  client(): Promise<Client> {
    this.#client ??= this.#connect().catch((error: unknown) => {
      this.#client = undefined;
      throw error;
    });
    return this.#client;
  }

  /** Ends the connection, as soon as its calls have ended. */
  async close(): Promise<void> {
    this.#isClosed = true;
    if (this.#calls === 0) await this.#disconnect();
  }

  async #disconnect(): Promise<void> {
    const closing = this.#client;
    this.#client = undefined;
    const client = await closing?.catch(() => undefined);
    await client?.close().catch(() => {});
  }

  async #connect(): Promise<Client> {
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
    await client.connect(await this.#createTransport(), { timeout: CONNECT_TIMEOUT_MS });
    const connection = this.#client;
    client.onclose = () => {
      if (this.#client === connection) this.#client = undefined;
    };
    this.#tools = client.getServerCapabilities()?.tools ? (await client.listTools()).tools : [];
    return client;
  }

  async #createTransport() {
    const entry = this.#entry;
    if (entry.type === 'remote') {
      const { StreamableHTTPClientTransport } = await import('@modelcontextprotocol/client');
      return new StreamableHTTPClientTransport(new URL(entry.url), {
        requestInit: { headers: entry.headers },
        authProvider: entry.oauth === false ? undefined : this.#signIns.known(entry.url),
      });
    }
    const { StdioClientTransport } = await import('@modelcontextprotocol/client/stdio');
    const [command = '', ...args] = entry.command;
    return new StdioClientTransport({
      command,
      args,
      cwd: this.#directory,
      env: { ...childEnvironment(), ...entry.environment },
      stderr: 'ignore',
    });
  }
}

function statusOf(error: unknown): McpStatus {
  const { name, message } = error instanceof Error ? error : new Error(String(error));
  if (name === 'UnauthorizedError' || httpStatusOf(error) === 401) return { status: 'needs_auth' };
  const needsRegistration = name === 'RegistrationRejectedError';
  return { status: needsRegistration ? 'needs_client_registration' : 'failed', error: message };
}

const httpStatusOf = (error: unknown) => (error as { data?: { status?: number } } | undefined)?.data?.status;
