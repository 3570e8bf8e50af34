import type { Client } from '@modelcontextprotocol/client';
import type { McpStatus } from '@vorn/agent-client';
import { version } from '../version';

export type McpEntry = { enabled?: boolean } & (
  | { type: 'remote'; url: string; headers?: Record<string, string>; oauth?: unknown }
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
  #client: Promise<Client> | undefined;
  #tools: McpTool[] = [];

  constructor(entry: McpEntry, directory: string) {
    this.#entry = entry;
    this.#directory = directory;
  }

  async status(): Promise<McpStatus> {
    if (this.#entry.enabled === false) return { status: 'disabled' };
    try {
      await this.client();
      return { status: 'connected' };
    } catch (error) {
      if (isRefusedWithoutSignIn(error)) return { status: 'needs_auth' };
      return { status: 'failed', error: error instanceof Error ? error.message : String(error) };
    }
  }

  /** The server's tools as they are now; none while it cannot be reached. */
  async tools(): Promise<McpTool[]> {
    return (await this.status()).status === 'connected' ? this.#tools : [];
  }

  /** Works with the server; connects anew when it has forgotten the connection. */
  async use<Result>(work: (client: Client) => Promise<Result>): Promise<Result> {
    try {
      return await work(await this.client());
    } catch (error) {
      if (!FORGOTTEN.includes(httpStatusOf(error))) throw error;
      await this.close();
      return work(await this.client());
    }
  }

  client(): Promise<Client> {
    this.#client ??= this.#connect().catch((error: unknown) => {
      this.#client = undefined;
      throw error;
    });
    return this.#client;
  }

  async close(): Promise<void> {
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
      return new StreamableHTTPClientTransport(new URL(entry.url), { requestInit: { headers: entry.headers } });
    }
    const { StdioClientTransport } = await import('@modelcontextprotocol/client/stdio');
    const [command = '', ...args] = entry.command;
    const inherited = Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('VORN_')));
    return new StdioClientTransport({
      command,
      args,
      cwd: this.#directory,
      env: { ...(inherited as Record<string, string>), ...entry.environment },
      stderr: 'ignore',
    });
  }
}

function isRefusedWithoutSignIn(error: unknown): boolean {
  return (error instanceof Error && error.name === 'UnauthorizedError') || httpStatusOf(error) === 401;
}

const httpStatusOf = (error: unknown) => (error as { data?: { status?: number } } | undefined)?.data?.status;
