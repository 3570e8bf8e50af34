import type { PluginSdk } from '@vorn/kernel';
import { type WorkSession, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { chooseWorkspace } from '../workspaces/activeWorkspace';
import { focusMatches } from './windowFocus';

/** Whoever leaves a session begins the next one in its workspace, unless the list of sessions is focused elsewhere. */
export function goOnInWorkspaceOf(
  { workspaceId }: Pick<WorkSession, 'workspaceId'>,
  focus: string | null,
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
): void {
  const workspaces = domainObjects.get(workspacesObject);
  if (workspaces && workspaceId !== null && focusMatches(workspaceId, focus)) {
    void chooseWorkspace(workspaces, workspaceId);
  }
}
