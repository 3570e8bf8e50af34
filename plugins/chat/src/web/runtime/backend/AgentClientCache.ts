import { type AgentClient, createAgentClient } from '@vorn/agent-client';
import type { ServerConnection } from '@vorn/plugin-core/contracts';

export type Credentials = Pick<ServerConnection, 'baseUrl' | 'username' | 'password'>;

/** The clients of one connection: one for the whole server and one for each folder. Another connection starts afresh. */
export class AgentClientCache {
  #connectionKey = '';
  #global?: AgentClient;
  readonly #byDirectory = new Map<string, AgentClient>();

  global(connection: Credentials): AgentClient {
    this.#useConnection(connection);
    return (this.#global ??= createClient(connection));
  }

  directory(connection: Credentials, directory: string): AgentClient {
    this.#useConnection(connection);
    const client = this.#byDirectory.get(directory) ?? createClient(connection, directory);
    this.#byDirectory.set(directory, client);
    return client;
  }

  #useConnection({ baseUrl, username, password }: Credentials): void {
    const key = [baseUrl, username, password].join('\n');
    if (key === this.#connectionKey) return;
    this.#connectionKey = key;
    this.#global = undefined;
    this.#byDirectory.clear();
  }
}

export function createClient({ baseUrl, username, password }: Credentials, directory?: string): AgentClient {
  const headers = { Authorization: `Basic ${btoa(`${username}:${password}`)}` };
  return createAgentClient({ baseUrl, headers, throwOnError: true, ...(directory !== undefined && { directory }) });
}

const sharedAgentClients = new AgentClientCache();

/** For views that need a folder's client for one call. */
export const directoryClient = (connection: Credentials, directory: string): AgentClient =>
  sharedAgentClients.directory(connection, directory);
