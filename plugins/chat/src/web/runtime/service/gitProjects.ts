import type { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { watchFileChanges } from '@vorn/plugin-work-sessions/contracts';

const KIND = ['vorn.chat', 'project.vcs'];

/** The key of the answer whether a folder is a git project. */
export const gitProjectKey = (directory: string | undefined) => [...KIND, directory];

/** A folder may become one while its chats are open, and be none any more. */
export const followGitProjects = (sdk: Pick<PluginSdk, 'domainObjects'>, queries: QueryClient) =>
  watchFileChanges(
    sdk,
    { includes: ['**/.git', '**/.git/HEAD'], types: ['create', 'delete'] },
    () => void queries.invalidateQueries({ queryKey: KIND }),
  );
