import type { IsolationChoice } from '@vorn/plugin-work-sessions/contracts';
import type { WorktreeRecord } from '../../contracts';

interface Selection {
  branch: string;
  worktrees: readonly WorktreeRecord[] | null;
  repositoryDirectory: string;
  /** Whose branch is chosen. */
  directory: string;
}

/** Git checks a branch out only once. Where it is checked out already, the session goes there; else null. */
export function resolveBranchSelection({
  branch,
  worktrees,
  repositoryDirectory,
  directory,
}: Selection): IsolationChoice | null {
  const holder = worktrees?.find((worktree) => worktree.branch === branch && worktree.path !== directory);
  if (!holder) return null;
  const isRepository = holder.isMain || holder.path === repositoryDirectory;
  return isRepository ? { kind: 'local' } : { kind: 'existing-copy', directory: holder.path };
}
