import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useLayoutEffect, useState } from 'react';

/** Who hears nothing for so long goes on: nearly always the copy is there, and else the panes begin anew. */
const PATIENCE_MS = 300;

type CopyState = 'checking' | 'restoring' | 'ready';

interface SessionCopy {
  state: CopyState;
  /** How often the copy of a session was made again. Its panes then have to begin anew. */
  restorations: Readonly<Record<string, number>>;
}

/** Has the copy of the open session made again if a cleanup took it. */
export function useSessionCopy(open: WorkSession | undefined): SessionCopy {
  const sessions = useDomainObject(workSessionsObject);
  const sdk = useSdk();
  const id = open && open.directory !== null && open.branch !== null ? open.id : undefined;
  const [known, setKnown] = useState<{ id?: string | undefined; state: CopyState }>({ state: 'ready' });
  const [restorations, setRestorations] = useState<SessionCopy['restorations']>({});

  useLayoutEffect(() => {
    if (id === undefined || !sessions) return undefined;
    let isOpen = true;
    const tell = (state: CopyState) => isOpen && setKnown({ id, state });
    const timer = setTimeout(() => tell('ready'), PATIENCE_MS);
    const stop = sessions.on('copy-missing', (missing) => {
      if (missing.id !== id) return;
      clearTimeout(timer);
      tell('restoring');
    });
    sessions.methods
      .restoreCopy({ id })
      .then(({ restored }) => {
        if (restored) setRestorations((all) => ({ ...all, [id]: (all[id] ?? 0) + 1 }));
      })
      .catch(tellFailure(sdk, 'Could not put back the worktree', 'Nothing changed.'))
      .finally(() => {
        // The panes stay where a prompt has the copy made again later.
        void stop();
        clearTimeout(timer);
        tell('ready');
      });
    return () => {
      isOpen = false;
      void stop();
      clearTimeout(timer);
      setKnown({ state: 'ready' });
    };
  }, [sdk, id, sessions]);

  return { state: id === undefined ? 'ready' : known.id === id ? known.state : 'checking', restorations };
}
