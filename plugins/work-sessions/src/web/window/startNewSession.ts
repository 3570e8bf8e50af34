import type { PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { takeKeyboardToNewSession } from '../keyboard/takeKeyboardAlong';
import { goOnInWorkspaceOf } from './goOnInWorkspaceOf';

/** Leaves the open session for the New Session page, which offers the workspace that the person comes from. */
export async function startNewSession(sdk: PluginSdk): Promise<void> {
  const { domainObjects } = sdk;
  const sessionWindow = domainObjects.get(sessionsWindowObject);
  if (!sessionWindow) return;
  takeKeyboardToNewSession();
  const { activeWorkSessionId, focus } = sessionWindow.getState();
  const session = activeWorkSessionId && domainObjects.get(workSessionsObject)?.lookup(activeWorkSessionId);
  if (session) goOnInWorkspaceOf(session, focus, sdk);
  await sessionWindow.methods.closeWorkSession();
}
