import { createAgentClient, type AgentClient } from '@vorn/agent-client';
import { KernelError, type SdkDomainObjects } from '@vorn/kernel';
import { serverObject, type ServerConnection } from '../../contracts';

/** A client for calls that concern no folder of the user's. */
export function createGlobalAgentClient({
  baseUrl,
  username,
  password,
  globalDirectory,
}: Pick<ServerConnection, 'baseUrl' | 'username' | 'password' | 'globalDirectory'>): AgentClient {
  return createAgentClient({
    baseUrl,
    headers: { Authorization: `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}` },
    directory: globalDirectory,
    throwOnError: true,
  });
}

/** Starts the agent server when it does not run yet. Its address and password change, so nobody keeps the answer. */
export function connectToServer(domainObjects: Pick<SdkDomainObjects, 'get'>): Promise<ServerConnection> {
  const server = domainObjects.get(serverObject);
  if (!server) return Promise.reject(new KernelError('UNAVAILABLE', "The Vorn server isn't available."));
  return server.methods.connect();
}
