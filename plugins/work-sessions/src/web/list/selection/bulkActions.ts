import type { PluginSdk } from '@vorn/kernel';
import { showToast } from '@vorn/plugin-shell/contracts';
import { isSameCopy, type WorkSession } from '@vorn/plugin-work-sessions/contracts';

/** A selected session, and whether it can go to the archive now. */
export interface BulkTarget {
  session: WorkSession;
  canArchive: boolean;
}

export const sessionCountLabel = (count: number): string => (count === 1 ? '1 session' : `${count} sessions`);

/** One call after the other. A failure does not keep the others from their turn. */
export async function runInSequence<Result>(
  sessions: readonly WorkSession[],
  run: (session: WorkSession) => Promise<Result>,
): Promise<{ results: Result[]; failures: unknown[] }> {
  const results: Result[] = [];
  const failures: unknown[] = [];
  for (const session of sessions) {
    try {
      results.push(await run(session));
    } catch (error) {
      failures.push(error);
    }
  }
  return { results, failures };
}

interface BulkWords {
  /** What happened: "Archived". */
  done: string;
  /** What was asked for: "archive". */
  verb: string;
}

export function reportBulkResult(
  sdk: PluginSdk,
  { done, verb }: BulkWords,
  { results, failures }: { results: readonly unknown[]; failures: readonly unknown[] },
  description?: string,
): void {
  if (results.length > 0) {
    showToast(sdk, { level: 'success', title: `${done} ${sessionCountLabel(results.length)}`, description });
  }
  if (failures.length > 0) {
    const [first] = failures;
    const reason = first instanceof Error ? first.message : 'Unknown error';
    showToast(sdk, {
      level: 'error',
      title: `Could not ${verb} ${sessionCountLabel(failures.length)}`,
      description: reason,
    });
  }
}

/** For each worktree in which only these sessions work, one of them. */
export function lastCopySessions(all: readonly WorkSession[], targets: readonly WorkSession[]): WorkSession[] {
  const targetIds = new Set(targets.map(({ id }) => id));
  const others = all.filter(({ id }) => !targetIds.has(id));
  const isAmong = (sessions: readonly WorkSession[], folder: string) =>
    sessions.some(({ directory }) => directory !== null && isSameCopy(directory, folder));
  const found: WorkSession[] = [];
  for (const session of targets) {
    const { branch, directory } = session;
    if (branch && directory && !isAmong(others, directory) && !isAmong(found, directory)) found.push(session);
  }
  return found;
}
