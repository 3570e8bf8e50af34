import { type AgentClient, type AgentConnection, connectAgent } from '@vorn/agent-client';
import { requireObject, type SdkDomainObjects } from '@vorn/kernel';
import { serverObject, type ServerConnection } from '../../contracts';

/** A client for calls that concern no folder of the user's. */
export const createGlobalAgentClient = (connection: AgentConnection & { globalDirectory: string }): AgentClient =>
  connectAgent(connection, connection.globalDirectory);

/** Starts the agent server when it does not run yet. Its address and password change, so nobody keeps the answer. */
export async function connectToServer(domainObjects: Pick<SdkDomainObjects, 'get'>): Promise<ServerConnection> {
  return requireObject(domainObjects, serverObject, "The Vorn server isn't available.").methods.connect();
}
