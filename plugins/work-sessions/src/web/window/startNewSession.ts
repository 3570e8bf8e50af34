import type { PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { takeKeyboardToNewSession } from '../keyboard/takeKeyboardAlong';
import { chooseWorkspace } from '../workspaces/activeWorkspace';
import { focusMatches } from './windowFocus';

/** Leaves the open session for the New Session page, which offers the workspace that the person comes from. */
export async function startNewSession({ domainObjects }: PluginSdk): Promise<void> {
  const sessionWindow = domainObjects.get(sessionsWindowObject);
  if (!sessionWindow) return;
  takeKeyboardToNewSession();
  const { activeWorkSessionId, focus } = sessionWindow.getState();
  const session = activeWorkSessionId && domainObjects.get(workSessionsObject)?.lookup(activeWorkSessionId);
  const workspaces = domainObjects.get(workspacesObject);
  if (workspaces && session && session.workspaceId !== null && focusMatches(session.workspaceId, focus)) {
    void chooseWorkspace(workspaces, session.workspaceId);
  }
  await sessionWindow.methods.closeWorkSession();
}
