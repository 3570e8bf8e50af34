/*
 * Hooks that find a session, its workspace and its directory in the domain state, so a component
 * using them follows later changes. The open session is found through the id that the sessions
 * window holds, and the directory through the workspace of the session.
 */
import { useDomainState } from '@vorn/kernel/react';
import {
  primaryFolderOf,
  type Workspace,
  type WorkSession,
  sessionsWindowObject,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';

export function useWorkSession(id: string | null | undefined): WorkSession | undefined {
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions);
  // Undefined stands alike for no id, an unknown id and a list that is not there yet.
  return sessions?.find((session) => session.id === id);
}

/** The session that is open in this window. */
export function useActiveWorkSession(): WorkSession | undefined {
  return useWorkSession(useDomainState(sessionsWindowObject, ({ activeWorkSessionId }) => activeWorkSessionId));
}

/**
 * A session whose `workspaceId` is null gets undefined.
 */
export function useSessionWorkspace({ workspaceId }: Pick<WorkSession, 'workspaceId'>): Workspace | undefined {
  const workspaces = useDomainState(workspacesObject, (state) => state.workspaces);
  return workspaces?.find((workspace) => workspace.id === workspaceId);
}

/** Where the session works. */
const sessionDirectory = ({ directory }: WorkSession, workspace: Workspace | undefined): string | null =>
  directory ?? primaryFolderOf(workspace?.folders ?? [])?.path ?? null;

/**
 * The session's own directory wins over the primary folder of its workspace; with neither, the
 * answer is null.
 */
export const useSessionDirectory = (session: WorkSession): string | null =>
  sessionDirectory(session, useSessionWorkspace(session));
