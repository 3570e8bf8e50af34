import { useDomainObject } from '@vorn/kernel/react';
import { type Workspace, workspacesObject } from '@vorn/plugin-work-sessions/contracts';

/** A new workspace becomes the active one, and then what follows goes on in any case. */
export function useActivateCreatedWorkspace(next: () => void): (workspace: Workspace) => void {
  const workspaces = useDomainObject(workspacesObject);
  return ({ id }) => {
    const activated = workspaces?.methods.setActive({ id }) ?? Promise.resolve();
    void activated.catch(() => {}).then(next);
  };
}
