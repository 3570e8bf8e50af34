import { useContributions, useDomainState } from '@vorn/kernel/react';
import { type Pane, paneKindPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { useStores } from './useStores';

const NO_PANES: readonly Pane[] = [];

/** The panes of these sessions, and those of them that hold unsaved changes. */
export function useUnsavedPanes(sessionIds: readonly string[]) {
  const kinds = useContributions(paneKindPoint);
  const stores = useMemo(() => kinds.flatMap(({ implementation }) => implementation?.unsaved ?? []), [kinds]);
  const ids = useStores(stores);
  const byWorkSession = useDomainState(panesObject, (state) => state.byWorkSession);
  const panes = sessionIds.flatMap((workSessionId) =>
    (byWorkSession?.[workSessionId]?.panes ?? NO_PANES).map((pane) => ({
      workSessionId,
      pane,
      implementation: kinds.find(({ key }) => key === pane.kind)?.implementation,
    })),
  );
  return { panes, unsaved: panes.filter(({ pane }) => ids.some((unsaved) => unsaved.has(pane.id))) };
}
