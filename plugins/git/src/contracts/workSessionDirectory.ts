import { primaryFolderOf, type Workspace, type WorkSession } from '@vorn/plugin-work-sessions/contracts';

/** The folder whose branch a work session is about. A session without a workspace has none. */
export function workSessionDirectory(
  { workspaceId, directory }: Pick<WorkSession, 'workspaceId' | 'directory'>,
  workspaces: readonly Workspace[],
): string | undefined {
  if (workspaceId === null) return undefined;
  const workspace = workspaces.find(({ id }) => id === workspaceId);
  return directory ?? (workspace && primaryFolderOf(workspace.folders)?.path);
}
