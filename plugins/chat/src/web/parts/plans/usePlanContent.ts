/*
 * Gives a plan's text together with loading and error flags. Markdown that the projection already
 * holds is used as it stands; the file is read through the agent server only when that markdown is
 * empty and there is a path to read.
 */
import { useQuery } from '@tanstack/react-query';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { useSessionRecord } from '../../runtime/thread/sessionExtras';
import type { PlanProjection } from '../../runtime/plans/derivePlanProjection';

/** The plan's text: from the agent's calls, or else from its file. */
export function usePlanContent({ path, markdown, anchorCallId }: PlanProjection) {
  const { id, directory } = useSessionRecord() ?? {};
  const { connection } = useAgentServerConnection();
  const needsFile = path !== '' && markdown === '';
  const file = useQuery({
    queryKey: ['vorn.chat', 'plan-content', id, directory, path, anchorCallId],
    enabled: needsFile && connection !== undefined && directory !== undefined,
    retry: false,
    async queryFn() {
      if (!connection || directory === undefined) return '';
      const { data } = await directoryClient(connection, directory).file.read({ path });
      return data.type === 'binary' ? '' : data.content;
    },
  });
  // A disabled query stays pending, so a plan that needs its file counts as loading until there is
  // a connection and a directory.
  return {
    markdown: markdown || (file.data ?? ''),
    isLoading: needsFile && file.isPending,
    isError: needsFile && file.isError,
  };
}
