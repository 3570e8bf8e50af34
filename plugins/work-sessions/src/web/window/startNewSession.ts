import type { PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { takeKeyboardToNewSession } from '../keyboard/takeKeyboardAlong';
import { focusMatches } from './windowFocus';

/** Leaves the open session for the New Session page, which offers the workspace that the person comes from. */
export async function startNewSession({ domainObjects }: PluginSdk): Promise<void> {
  const sessionWindow = domainObjects.get(sessionsWindowObject);
  if (!sessionWindow) return;
  takeKeyboardToNewSession();
  const { activeWorkSessionId, focus } = sessionWindow.getState();
  const session = activeWorkSessionId && domainObjects.get(workSessionsObject)?.lookup(activeWorkSessionId);
  if (session && session.workspaceId !== null && focusMatches(session.workspaceId, focus)) {
    await domainObjects
      .get(workspacesObject)
      ?.methods.setActive({ id: session.workspaceId })
      .catch(() => {});
  }
  await sessionWindow.methods.closeWorkSession();
}
