import { createValue, type DomainObjectHandle } from '@vorn/kernel';
import { useDomainState, useValue } from '@vorn/kernel/react';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';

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

export function useActiveWorkspaceId(): string | null {
  const stored = useDomainState(workspacesObject, (state) => state.activeId) ?? null;
  const latest = useValue(chosen);
  return latest ? latest.id : stored;
}
