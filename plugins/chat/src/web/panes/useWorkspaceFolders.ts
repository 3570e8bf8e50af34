/*
 * Reads a workspace's folders from the shared state and reduces each to its path and whether it is
 * primary.
 */
import { useDomainState } from '@vorn/kernel/react';
import type { ChatFolder } from '@vorn/plugin-core/contracts';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';

/** The folders of a workspace, as its chats see them. */
export function useWorkspaceFolders(workspaceId: string | null): ChatFolder[] {
  const folders = useDomainState(workspacesObject, ({ workspaces }) =>
    workspaces.find(({ id }) => id === workspaceId),
  )?.folders;
  // Memoized so that the list stays the same object while the folders do; `SessionStarter` relies
  // on that for its own memo. An unknown workspace gives an empty list.
  return useMemo(() => (folders ?? []).map(({ path, isPrimary }) => ({ path, isPrimary })), [folders]);
}
