import { useDomainObject } from '@vorn/kernel/react';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef, useState } from 'react';
import { branchChangeIn, forgetRefusedBranches } from './isolation/branchChanges';
import type { IsolationState } from './isolation/useIsolationChoice';

/**
 * `switching`: the branch for it is still being checked out; `creating`: the session, perhaps with a worktree, is being made;
 * `opening`: it is there.
 */
export type StartPhase = 'switching' | 'creating' | 'opening';

interface CreatedSession {
  session: WorkSession;
  /** Ends the start; it must be called once in any case. Without the session the page can start another one. */
  release: (isDiscarded?: boolean) => void;
}

/** Starts one session at a time, whichever way it is asked for. */
export function useSessionStarter(
  workspaceId: string | null,
  primaryFolder: string | null,
  isolation: Pick<IsolationState, 'resolve'>,
) {
  const sessions = useDomainObject(workSessionsObject);
  const [phase, setPhase] = useState<StartPhase>();
  // Set before the first wait, so that two quick clicks cannot both pass.
  const isStarting = useRef(false);
  const hasCreated = useRef(false);
  useEffect(forgetRefusedBranches, []);

  async function create(forPrompt = false): Promise<CreatedSession> {
    if (!sessions) throw new Error("Sessions aren't available.");
    if (isStarting.current) throw new Error('A session is already starting.');
    isStarting.current = true;
    setPhase('creating');
    let isReleased = false;
    const release = (isDiscarded = false) => {
      if (isReleased) return;
      isReleased = true;
      if (isDiscarded) hasCreated.current = false;
      isStarting.current = false;
      setPhase(undefined);
    };
    try {
      const choice = await isolation.resolve();
      const directory = choice?.kind === 'existing-copy' ? choice.directory : primaryFolder;
      const isBranchMeant = forPrompt && directory !== null && choice?.kind !== 'new-copy';
      const change = isBranchMeant ? branchChangeIn(directory) : undefined;
      if (change) {
        setPhase('switching');
        await change;
        setPhase('creating');
      }
      const session = await sessions.methods.create({
        workspaceId,
        ...(choice && { isolation: choice }),
        ...(forPrompt && { forPrompt }),
      });
      hasCreated.current = true;
      setPhase('opening');
      return { session, release };
    } catch (error) {
      release();
      throw error;
    }
  }

  return {
    available: sessions !== undefined,
    phase,
    busy: () => isStarting.current,
    /** The page stays for a moment after its session was opened. */
    isUsed: () => isStarting.current || hasCreated.current,
    create,
  };
}
