import { useDomainObject } from '@vorn/kernel/react';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useLayoutEffect, useState } from 'react';
import { toastOnError } from '../toasts';

/**
 * Has the copy of a shown session made again if a cleanup took it. Undefined until the panes can use the copy; the number
 * then grows with each time that it was made again, and the panes have to begin anew.
 */
export function useRestoredCopy({ id, directory, branch }: WorkSession, isShown: boolean): number | undefined {
  const sessions = useDomainObject(workSessionsObject);
  const isIsolated = directory !== null && branch !== null;
  const [restorations, setRestorations] = useState(isIsolated ? undefined : 0);
  useLayoutEffect(() => {
    if (!isShown || !isIsolated || !sessions) return;
    const explain = toastOnError('Could not put back the worktree', 'Nothing changed.');
    void sessions.methods
      .restoreCopy({ id })
      .catch((error: unknown) => {
        explain(error);
        return { restored: false };
      })
      .then(({ restored }) => setRestorations((count = 0) => count + Number(restored)));
  }, [id, isShown, isIsolated, sessions]);
  return restorations;
}
