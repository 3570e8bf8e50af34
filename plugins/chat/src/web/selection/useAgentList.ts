/*
 * Fetches the agents that the connected server offers and shares the list through the query cache.
 * The query key holds the connection and the account, so a change of either fetches anew. With the
 * infinite stale time, neither mounting nor focus nor a reconnect replaces a list once it is
 * there.
 */
import { keepPreviousData, useQuery, type UseQueryResult } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import { accountObject, type AccountState, type ServerConnection } from '@vorn/plugin-core/contracts';
import { directoryClient } from '../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../runtime/service/useAgentServerConnection';
import { type AgentEntry, buildAgentList } from './agents';

/** Signing in or out and another organisation bring other agents. */
const agentAccountKey = ({ signedIn, profile }: AccountState) =>
  `${signedIn ?? 'unknown'}:${profile?.currentOrgId ?? ''}`;

/**
 * The query is disabled without a connection, so the throw only meets a fetch that is forced by
 * hand.
 */
async function fetchAgents(connection: ServerConnection | undefined): Promise<AgentEntry[]> {
  if (!connection) throw new Error('Cannot fetch agents before Vorn is connected');
  const client = directoryClient(connection, connection.globalDirectory);
  const { data } = await client.app.agents({});
  return buildAgentList(data ?? []);
}

export function useAgentList(): UseQueryResult<AgentEntry[]> {
  const { connection } = useAgentServerConnection();
  // The same text that agentAccountKey gives for an unknown sign-in without an organisation, so
  // the key does not change when just that becomes known.
  const account = useDomainState(accountObject, agentAccountKey) ?? 'unknown:';
  return useQuery({
    queryKey: [
      'vorn.chat',
      'app.agents',
      connection?.baseUrl,
      connection?.version,
      connection?.globalDirectory,
      account,
    ],
    enabled: connection !== undefined,
    queryFn: () => fetchAgents(connection),
    placeholderData: keepPreviousData,
    staleTime: Infinity,
    gcTime: Infinity,
    retry: false,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  });
}
