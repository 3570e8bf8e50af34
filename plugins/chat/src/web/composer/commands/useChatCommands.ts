/*
 * Brings together the slash commands that the program contributes and those the agent server lists
 * for a folder. The server's list comes through a cached query, the program's through kernel
 * contributions, and both are merged in a memo that holds on to the old list while its content is
 * the same. A failed query is not retried by itself; useAskAgain gives a way to start it anew.
 */
import { type Query, replaceEqualDeep, useQuery, useQueryClient } from '@tanstack/react-query';
import { kernelCommandPoint } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import { clientSlashCommandPoint } from '@vorn/plugin-chat/contracts';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import { useCallback, useMemo, useRef } from 'react';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { isAgentList } from '../../runtime/service/agentLists';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { mergeSlashCommands, type ServerCommand, type SlashCommandItem } from './commandList';

/**
 * One shared array: a fresh one on each render would make the memo below run again while there is
 * no data.
 */
const NONE: readonly ServerCommand[] = [];

async function fetchServerCommands(connection: ServerConnection | undefined, folder: string | undefined) {
  // The query is disabled without a connection, so this guards against a fetch started in another
  // way.
  if (!connection) throw new Error('Cannot fetch commands before Vorn is connected');
  const directory = folder ?? connection.globalDirectory;
  const { data } = await directoryClient(connection, directory).command.list({ directory });
  return data ?? [];
}

function useServerCommands(folder: string | null) {
  const { connection } = useAgentServerConnection();
  const directory = folder ?? connection?.globalDirectory;
  // Address, version and folder are part of the key, so another server, another version or another
  // folder has its own list. Once loaded, a list does not go stale and is not dropped from the
  // cache.
  return useQuery({
    queryKey: ['vorn.chat', 'command.list', connection?.baseUrl, connection?.version, directory],
    enabled: connection !== undefined && directory !== undefined,
    queryFn: () => fetchServerCommands(connection, directory),
    staleTime: Infinity,
    gcTime: Infinity,
    retry: false,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  });
}

/** All commands that can be typed after a slash in a chat of this folder. */
export function useChatCommands(folder: string | null): {
  commands: readonly SlashCommandItem[];
  isServerPending: boolean;
} {
  const kernelCommands = useContributions(kernelCommandPoint);
  const contributions = useContributions(clientSlashCommandPoint);
  const { data = NONE, isFetching } = useServerCommands(folder);
  // Holds the last list across renders, for comparison with the next one.
  const known = useRef<readonly SlashCommandItem[]>([]);
  const commands = useMemo(() => {
    const titles = new Map(kernelCommands.map(({ key, metadata }) => [key, metadata.title]));
    const client = contributions.flatMap(({ key, metadata: { command, name, description, aliases } }) => {
      // A contribution whose kernel command is not present is left out. Otherwise the command's
      // title stands in for a missing description.
      const title = titles.get(command);
      return title === undefined ? [] : { key, name, description: description ?? title, aliases };
    });
    // What the program can do changes whenever the keyboard moves. The list mostly stays, and with it the composer.
    known.current = replaceEqualDeep(known.current, mergeSlashCommands(client, data));
    // With equal content this is the previous array itself, so what depends on it does not run
    // again. If one entry differs, the array is new but the equal entries before it keep their
    // identity.
    return known.current;
  }, [kernelCommands, contributions, data]);
  // True during a later refetch too, not just on the first load.
  return { commands, isServerPending: isFetching };
}

/** Asks again for what the agent server could not tell the last time: its commands and its agents. */
export function useAskAgain(): () => void {
  const queries = useQueryClient();
  return useCallback(() => {
    // Lists that loaded well are left alone, and so are failed queries of the chat that are not
    // agent lists. Queries that nothing on screen uses are passed over through the active type.
    const predicate = (query: Query) => query.state.status === 'error' && isAgentList(query);
    void queries.refetchQueries({ queryKey: ['vorn.chat'], type: 'active', predicate });
  }, [queries]);
}
