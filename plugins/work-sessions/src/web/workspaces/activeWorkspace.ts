import { createValue, type DomainObjectHandle, type PluginSdk } from '@vorn/kernel';
import { useDomainState, useValue } from '@vorn/kernel/react';
import { type WorkSession, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { focusMatches } from '../window/windowFocus';

/** What was chosen last in this window, until the main process has it. */
const chosen = createValue<{ id: string | null } | undefined>(undefined);

/** Counts at once: a session that is started right afterwards belongs to that workspace. */
export async function chooseWorkspace(
  workspaces: DomainObjectHandle<typeof workspacesObject>,
  id: string | null,
): Promise<void> {
  const own = { id };
  chosen.set(own);
  // What is stored then counts again.
  await workspaces.methods.setActive({ id }).catch(() => {});
  chosen.set((now) => (now === own ? undefined : now));
}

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

export function useActiveWorkspaceId(): string | null {
  const stored = useDomainState(workspacesObject, (state) => state.activeId) ?? null;
  const latest = useValue(chosen);
  return latest ? latest.id : stored;
}
