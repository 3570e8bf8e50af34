import { createHash } from 'node:crypto';
import { homedir } from 'node:os';
import { resolve } from 'node:path';
import { type McpStatus, toAgentMcpEntry } from '@vorn/agent-client';
import { startOf } from '../cutText';
import { innermostCause, notFound } from '../http/errors';
import type { Attachment, Tool, ToolContext, ToolResult } from '../tools/tool';
import { unlessAborted } from '../wait';
import type { McpConnection, McpEntry, McpTool } from './McpConnection';
import type { McpConnections } from './McpConnections';

const CALL_TIMEOUT_MS = 24 * 3_600_000;
const LONGEST_NAME = 64;
/** Windows show what a tool answers, and chats keep it. */
const LONGEST_TEXT = 1_000_000;
/** The program's own. It tells with the rules of each session which of its tools ask. */
const OWN_SERVER = 'zudovuz';

type Content = { type: string; text?: string; data?: string; mimeType?: string; resource?: { text?: string } };

/** The MCP servers of one folder. */
export class McpServers {
  readonly #connections = new Map<string, McpConnection>();
  readonly #giveBack: (() => void)[] = [];

  constructor(
    entries: Record<string, Record<string, unknown>>,
    directory: string,
    connections: McpConnections,
    /** The servers that were chosen for this folder alone. */
    ofProject: ReadonlySet<string>,
  ) {
    for (const [name, given] of Object.entries(entries)) {
      const entry = toAgentMcpEntry(given) as McpEntry;
      const { connection, giveBack } = connections.take(
        directory,
        name,
        ofProject.has(name) ? entry : fromHome(entry, directory),
      );
      this.#connections.set(name, connection);
      this.#giveBack.push(giveBack);
    }
  }

  /** Servers that are still starting are not among them. */
  async status(): Promise<Record<string, McpStatus>> {
    const statuses = await Promise.all(
      [...this.#connections].map(async ([name, connection]) => [name, await connection.status()] as const),
    );
    return Object.fromEntries(statuses.filter((entry): entry is [string, McpStatus] => entry[1] !== undefined));
  }

  /** The names of those that a turn may wait for now. */
  starting(): string[] {
    return [...this.#connections].flatMap(([name, { isStarting }]) => (isStarting && name !== OWN_SERVER ? name : []));
  }

  signIn(name: string, signal: AbortSignal): Promise<McpStatus> {
    return this.#connection(name).signIn(signal);
  }

  /** Every tool of every server, named after both. The program's own come first: some models take only so many. */
  async tools(): Promise<Tool[]> {
    const isOther = ([server]: [string, McpConnection]) => Number(server !== OWN_SERVER);
    const ownFirst = [...this.#connections].sort((one, other) => isOther(one) - isOther(other));
    const lists = ownFirst.map(async ([server, connection]) =>
      (await connection.tools()).map((tool) => this.#toolOf(server, tool)),
    );
    return (await Promise.all(lists)).flat();
  }

  async callTool(name: string, input: Record<string, unknown> = {}, server: string, signal?: AbortSignal) {
    const onlyReads = !(await this.asksByDefault(server, name));
    return this.#connection(server).use(
      (client) =>
        client.callTool({ name, arguments: input }, { signal, timeout: CALL_TIMEOUT_MS }).catch((error: unknown) => {
          throw onlyReads || signal?.aborted || !mayHaveWorked(error) ? error : unanswered(server, error);
        }),
      { onlyReads },
    );
  }

  async listResources(server?: string): Promise<{ resources: unknown[] }> {
    const lists = (await this.#named(server)).map((name) =>
      this.#connection(name).use(
        async (client) => (client.getServerCapabilities()?.resources ? (await client.listResources()).resources : []),
        { onlyReads: true },
      ),
    );
    const settled = await Promise.allSettled(lists);
    return { resources: settled.flatMap((list) => (list.status === 'fulfilled' ? list.value : [])) };
  }

  /** Reads a resource from the given server, else from the first one that has it. */
  async readResource(uri: string, server?: string) {
    for (const name of await this.#named(server)) {
      const reading = this.#connection(name).use((client) => client.readResource({ uri }), { onlyReads: true });
      const { contents } = await reading.catch((error: unknown) => {
        if (server !== undefined) throw error;
        return { contents: [] };
      });
      const [content] = contents;
      if (content) {
        const { _meta: meta, ...fields } = content;
        return { ...fields, ...(meta && { meta }) };
      }
    }
    throw notFound('Resource', uri);
  }

  close(): void {
    for (const giveBack of this.#giveBack) giveBack();
  }

  /** The given server, else all that can answer now. */
  async #named(server: string | undefined): Promise<string[]> {
    if (server !== undefined) return [server];
    const statuses = Object.entries(await this.status());
    return statuses.flatMap(([name, { status }]) => (status === 'connected' ? name : []));
  }

  #connection(name: string): McpConnection {
    const connection = this.#connections.get(name);
    if (!connection) throw notFound('MCP server', name);
    return connection;
  }

  /** The first server that has a tool of this name. */
  async serverWithTool(toolName: string): Promise<string> {
    for (const [server, connection] of this.#connections) {
      if ((await connection.tools()).some(({ name }) => name === toolName)) return server;
    }
    throw notFound('Tool', toolName);
  }

  /** Whether a tool asks where the person has said nothing of it. */
  async asksByDefault(server: string, toolName: string): Promise<boolean> {
    const tools = await this.#connection(server).tools();
    return mayChange(
      server,
      tools.find(({ name }) => name === toolName),
    );
  }

  #toolOf(server: string, tool: McpTool): Tool {
    const permission = `${server}_${tool.name}`;
    const app = appOf(server, tool);
    const asksByDefault = mayChange(server, tool);
    return {
      name: nameForModels(permission),
      description: tool.description ?? tool.title ?? tool.name,
      parameters: tool.inputSchema,
      permission,
      takesTurns: false,
      run: async (input, context: ToolContext) => {
        await context.require({ permission, patterns: ['*'], always: ['*'], asksByDefault });
        const { signal } = context;
        // The server may have ended while somebody was asked, and has to start first.
        const result = await unlessAborted(this.callTool(tool.name, input, server, signal), signal);
        return { ...resultOf(result.content as Content[], result.isError === true), metadata: app };
      },
    };
  }
}

/** Whether a tool may change something, perhaps of other people: one that does not say that it only reads. */
const mayChange = (server: string, tool: McpTool | undefined): boolean =>
  tool?.annotations?.readOnlyHint !== true && server !== OWN_SERVER;

/** Whether the server may have carried out a call: not where it has refused it, or could not be reached at all. */
function mayHaveWorked(error: unknown): boolean {
  const { name, data } = error as Error & { data?: { status?: number } };
  const { syscall, code } = innermostCause(error as Error) as NodeJS.ErrnoException;
  const isRefused = /^(Protocol|Unauthorized|OAuth)Error$/.test(name) || (data?.status ?? 500) < 500;
  const isUnsent = syscall === 'connect' || syscall === 'getaddrinfo' || code === 'UND_ERR_CONNECT_TIMEOUT';
  return !isRefused && !isUnsent;
}

/** The model would make the call again, and pay twice. */
const unanswered = (server: string, cause: unknown) =>
  new Error(
    `The answer of "${server}" was lost, and it may have carried out this call. Find out whether it has before you call again.`,
    { cause },
  );

/** Models refuse all tools where one has other letters in its name, or more of them. */
function nameForModels(name: string): string {
  const plain = name.replace(/[^\w-]/g, '_');
  if (plain.length <= LONGEST_NAME) return plain;
  const mark = createHash('sha256').update(name).digest('hex').slice(0, 8);
  return `${plain.slice(0, LONGEST_NAME - mark.length - 1)}_${mark}`;
}

/**
 * Many programs run or obey what lies in the folder where they start, and whichever folder is open could bring that. So
 * a server that is there for all folders starts in the home folder, where its entry names no other place.
 */
function fromHome(entry: McpEntry, directory: string): McpEntry {
  if (entry.type !== 'local' || !Array.isArray(entry.command) || entry.cwd !== undefined) return entry;
  // What is named from the open folder is still meant there, as in `--project=.` or `./data:/data`.
  const command = entry.command.map((text) =>
    text.replace(/(?<=^|=)\.{1,2}(?=[/:]|$)/, (place) => resolve(directory, place)),
  );
  return { ...entry, command, cwd: homedir() };
}

/** The page that a tool brings along to show its results in. */
function appOf(server: string, { _meta: meta }: McpTool): Record<string, unknown> | undefined {
  const { ui, 'ui/resourceUri': flat } = (meta ?? {}) as { ui?: { resourceUri?: string }; 'ui/resourceUri'?: string };
  const resourceUri = ui?.resourceUri ?? flat;
  return resourceUri ? { mcpApp: { resourceUri, serverId: server } } : undefined;
}

function resultOf(content: Content[], failed: boolean): ToolResult {
  const output = startOf(
    content.flatMap(({ text, resource }) => text ?? resource?.text ?? []).join('\n'),
    LONGEST_TEXT,
  );
  if (failed) throw new Error(output || 'The tool failed.');
  const attachments = content.flatMap(({ data, mimeType: mime = '' }): Attachment[] =>
    data === undefined ? [] : [{ mime, url: `data:${mime};base64,${data}` }],
  );
  return { output, attachments };
}
