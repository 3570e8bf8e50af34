/*
 * Fetches the names of the server's commands for a folder, or for the server's global directory
 * when no folder is given. Answers are cached by server address, version and directory and do not
 * go stale by themselves, so another server or folder asks anew.
 */
import { useQuery } from '@tanstack/react-query';
import { directoryClient } from '../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../runtime/service/useAgentServerConnection';

/**
 * One shared array, so that callers see the same identity on each render while there is no data.
 */
const NONE: readonly string[] = [];

/** The commands that the agent server runs in a folder when a prompt begins with a slash and their name. */
export function useServerCommandNames(folder: string | null): readonly string[] {
  const { connection } = useAgentServerConnection();
  const directory = folder ?? connection?.globalDirectory;
  const { data = NONE } = useQuery({
    queryKey: ['vorn.chat', 'command.list', connection?.baseUrl, connection?.version, directory],
    enabled: connection !== undefined && directory !== undefined,
    async queryFn() {
      // Narrows the types, and also stops a fetch that is started by hand while the query is
      // disabled.
      if (!connection || directory === undefined) throw new Error('Cannot fetch commands before Vorn is connected');
      const { data: commands } = await directoryClient(connection, directory).command.list(
        { directory },
        { throwOnError: true },
      );
      return (commands ?? []).map(({ name }) => name);
    },
    staleTime: Infinity,
    gcTime: Infinity,
    retry: false,
    refetchOnMount: false,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  });
  return data;
}
