import { useSdk } from '@vorn/kernel/react';
import {
  EMPTY_SESSION_PANES,
  paneKindPoint,
  panesObject,
  sessionsWindowObject,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useEffect, useRef } from 'react';

const INTENT_MS = 100;

/** Loads what a session shows when the pointer rests on its row, so that it is there when the row is pressed. */
export function useOpenIntent(): (workSessionId: string | undefined) => void {
  const sdk = useSdk();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  return useCallback(
    (workSessionId) => {
      clearTimeout(timer.current);
      if (workSessionId === undefined) return;
      timer.current = setTimeout(() => {
        if (sdk.domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId === workSessionId) return;
        const sessions = sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
        const workSession = sessions.find(({ id }) => id === workSessionId);
        if (!workSession) return;
        const kinds = sdk.extensions.list(paneKindPoint);
        const byWorkSession = sdk.domainObjects.get(panesObject)?.getState().byWorkSession;
        const panes = byWorkSession?.[workSessionId] ?? EMPTY_SESSION_PANES;
        for (const pane of panes.panes) {
          const kind = kinds.find(({ key }) => key === pane.kind);
          // A pane that cannot be loaded ahead is loaded when it shows.
          void (async () => kind?.implementation?.prefetch?.({ workSession, pane, panes }))().catch(() => {});
        }
      }, INTENT_MS);
    },
    [sdk],
  );
}
