import { useQuery } from '@tanstack/react-query';
import { useGlobalAgentClient } from '../runtime/service/ChatWindowContext';
import { gitProjectKey } from '../runtime/service/gitProjects';
import { useSessionRecord } from '../runtime/thread/sessionExtras';

/** Only a git project can undo what the agent did to its files. False until that is known. */
export function useIsGitProject(): boolean {
  const client = useGlobalAgentClient();
  const directory = useSessionRecord()?.directory;
  const { data } = useQuery({
    queryKey: gitProjectKey(directory),
    enabled: client !== undefined && directory !== undefined,
    retry: false,
    staleTime: 30_000,
    queryFn: async () => {
      const answer = await client?.project.current({ directory });
      return answer?.data?.vcs === 'git';
    },
  });
  return data === true;
}
