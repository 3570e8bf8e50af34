import { type AgentClient, type AgentClientOptions, createAgentClient } from './AgentClient';

/** Where the agent server listens, and who may speak to it. */
export interface AgentConnection {
  baseUrl: string;
  username: string;
  password: string;
}

export function authorizationFor({ username, password }: Pick<AgentConnection, 'username' | 'password'>): string {
  const bytes = new TextEncoder().encode(`${username}:${password}`);
  return `Basic ${btoa(String.fromCharCode(...bytes))}`;
}

/** A client for one folder, or for none. Its failed calls throw. */
export function connectAgent(
  connection: AgentConnection,
  directory?: string,
  options?: Pick<AgentClientOptions, 'readJson'>,
): AgentClient {
  return createAgentClient({
    ...options,
    baseUrl: connection.baseUrl,
    headers: { Authorization: authorizationFor(connection) },
    throwOnError: true,
    ...(directory !== undefined && { directory }),
  });
}
