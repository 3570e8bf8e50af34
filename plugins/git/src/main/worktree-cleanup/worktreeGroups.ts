import { DAY_MS, type WorkSession } from '@vorn/plugin-work-sessions/contracts';
import type { PullRequest, WorktreeCleanupSettings } from '../../contracts';

/** The sessions that work in one worktree. */
export interface WorktreeGroup {
  key: string;
  directory: string;
  /** Null when the sessions do not agree on it. */
  branch: string | null;
  sessions: readonly WorkSession[];
}

/** `keyOf` answers the same for all paths of one worktree, and nothing for a folder that is none. */
export function groupWorktreeSessions(
  workSessions: readonly WorkSession[],
  keyOf: (directory: string) => string | undefined,
): WorktreeGroup[] {
  const byKey = new Map<string, WorkSession[]>();
  for (const session of workSessions) {
    const key = session.directory === null ? undefined : keyOf(session.directory);
    if (key === undefined) continue;
    const group = byKey.get(key);
    if (group) group.push(session);
    else byKey.set(key, [session]);
  }
  return [...byKey].flatMap(([key, sessions]) => {
    const { directory, branch } = sessions.find((session) => session.branch !== null) ?? {};
    if (!directory || !branch) return [];
    return [
      { key, directory, branch: sessions.every((session) => session.branch === branch) ? branch : null, sessions },
    ];
  });
}

const latest = (times: readonly number[]) => Math.max(...times);

/** Which of the rules that count days lets the worktree go, if one does. */
export function worktreeCleanupReason(
  { sessions }: Pick<WorktreeGroup, 'sessions'>,
  settings: WorktreeCleanupSettings,
  now: number,
): string | undefined {
  const { deleteArchived, archivedDays, deleteInactive, inactiveDays } = settings;
  if (deleteArchived && sessions.every(({ archived }) => archived)) {
    const archivedAt = ({ archiveChangedAt, updatedAt }: WorkSession) =>
      archiveChangedAt > 0 ? archiveChangedAt : updatedAt;
    const age = now - latest(sessions.map(archivedAt));
    if (archivedDays === 0 ? age >= 0 : age > archivedDays * DAY_MS) return `archived:${archivedDays}d`;
  }
  if (deleteInactive) {
    const age = now - latest(sessions.map(({ createdAt, updatedAt }) => Math.max(createdAt, updatedAt)));
    if (age > inactiveDays * DAY_MS) return `inactive:${inactiveDays}d`;
  }
  return undefined;
}

/** Whether the pull request says that the branch is done. */
export const isMerged = (
  pullRequest: PullRequest | null | undefined,
  { branch }: Pick<WorktreeGroup, 'branch'>,
): pullRequest is PullRequest => pullRequest?.state === 'merged' && pullRequest.headBranch === branch;
