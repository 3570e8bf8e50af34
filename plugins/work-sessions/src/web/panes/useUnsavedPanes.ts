/*
 * Joins the panes of the given sessions with the implementations of their kinds, then picks those
 * whose id an unsaved store holds and whose document isn't open in a session outside the given
 * ones.
 */
import { useContributions, useDomainState } from '@vorn/kernel/react';
import { type Pane, paneKindPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { useStores } from './useStores';

const NO_PANES: readonly Pane[] = [];

/** The panes of these sessions, and those of them that hold unsaved changes which no other session has. */
export function useUnsavedPanes(sessionIds: readonly string[]) {
  const kinds = useContributions(paneKindPoint);
  // Memoized because useStores subscribes anew whenever it gets another list.
  const stores = useMemo(() => kinds.flatMap(({ implementation }) => implementation?.unsaved ?? []), [kinds]);
  const ids = useStores(stores);
  const byWorkSession = useDomainState(panesObject, (state) => state.byWorkSession) ?? {};
  const implementationOf = ({ kind }: Pane) => kinds.find(({ key }) => key === kind)?.implementation;
  const panes = sessionIds.flatMap((workSessionId) =>
    (byWorkSession[workSessionId]?.panes ?? NO_PANES).map((pane) => ({
      workSessionId,
      pane,
      implementation: implementationOf(pane),
    })),
  );
  // With sessions a and b given, a document unsaved in both is listed for each of them; once c has
  // it open too, for neither.
  const otherSessions = Object.entries(byWorkSession).filter(([id]) => !sessionIds.includes(id));
  // A pane without a shared document is never elsewhere, so its changes count.
  const isElsewhere = ({ kind }: Pane, document: string | undefined) =>
    document !== undefined &&
    otherSessions.some(([, others]) =>
      others.panes.some(
        (other) => other.kind === kind && implementationOf(other)?.sharedDocument?.(other) === document,
      ),
    );
  return {
    panes,
    unsaved: panes.filter(
      ({ pane, implementation }) =>
        ids.some((unsaved) => unsaved.has(pane.id)) && !isElsewhere(pane, implementation?.sharedDocument?.(pane)),
    ),
  };
}
