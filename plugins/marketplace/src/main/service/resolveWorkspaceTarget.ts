/*
 * Turns a workspace id into the place to install into, or throws a KernelError, so callers have no
 * undefined target to handle.
 */
import { KernelError } from '@vorn/kernel';
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import type { MarketplaceTarget } from '../../contracts';
import { listWorkspaceTargets } from '../../shared/listWorkspaceTargets';

export function resolveWorkspaceTarget(
  workspaces: readonly Workspace[],
  workspaceId: string | undefined,
): MarketplaceTarget {
  if (!workspaceId) throw new KernelError('BUSINESS', 'Select a workspace before continuing.');
  const target = listWorkspaceTargets(workspaces).find(({ id }) => id === workspaceId);
  // A workspace without a primary folder ends here too, since listWorkspaceTargets drops it.
  if (!target) throw new KernelError('NOT_FOUND', 'Workspace not found.');
  return target;
}
