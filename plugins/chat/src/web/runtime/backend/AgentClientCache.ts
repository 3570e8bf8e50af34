import { type AgentClient, type AgentConnection, connectAgent } from '@vorn/agent-client';
import { readAnswer } from './readAnswer';

const connect = (connection: AgentConnection, directory?: string) =>
  connectAgent(connection, directory, { readJson: readAnswer });

/** The clients of one connection: one for the whole server and one for each folder. Another connection starts afresh. */
export class AgentClientCache {
  #connectionKey = '';
  #global?: AgentClient;
  readonly #byDirectory = new Map<string, AgentClient>();

  global(connection: AgentConnection): AgentClient {
    this.#useConnection(connection);
    return (this.#global ??= connect(connection));
  }

  directory(connection: AgentConnection, directory: string): AgentClient {
    this.#useConnection(connection);
    const client = this.#byDirectory.get(directory) ?? connect(connection, directory);
    this.#byDirectory.set(directory, client);
    return client;
  }

  #useConnection({ baseUrl, username, password }: AgentConnection): void {
    const key = [baseUrl, username, password].join('\n');
    if (key === this.#connectionKey) return;
    this.#connectionKey = key;
    this.#global = undefined;
    this.#byDirectory.clear();
  }
}

const sharedAgentClients = new AgentClientCache();

/** For views that need a folder's client for one call. */
export const directoryClient = (connection: AgentConnection, directory: string): AgentClient =>
  sharedAgentClients.directory(connection, directory);
