import type { DomainObjectHandle } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { useSyncExternalStore } from 'react';

/** What was chosen last in this window, until the main process has it. */
let chosen: { id: string | null } | undefined;
const listeners = new Set<() => void>();

function setChosen(next: typeof chosen): void {
  chosen = next;
  for (const listener of listeners) listener();
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

/** Counts at once: a session that is started right afterwards belongs to that workspace. */
export async function chooseWorkspace(
  workspaces: DomainObjectHandle<typeof workspacesObject>,
  id: string | null,
): Promise<void> {
  const own = { id };
  setChosen(own);
  await workspaces.methods.setActive({ id }).catch(() => {});
  if (chosen === own) setChosen(undefined);
}

export function useActiveWorkspaceId(): string | null {
  const stored = useDomainState(workspacesObject, (state) => state.activeId) ?? null;
  const latest = useSyncExternalStore(subscribe, () => chosen);
  return latest ? latest.id : stored;
}
