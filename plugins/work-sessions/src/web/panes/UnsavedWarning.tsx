import { useContributions, useDomainState } from '@vorn/kernel/react';
import { paneKindPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { useStores } from './useStores';

/** Says how many tabs of these sessions hold changes that go with them. */
export function UnsavedWarning({ sessionIds }: { sessionIds: readonly string[] }) {
  const kinds = useContributions(paneKindPoint);
  const stores = useMemo(() => kinds.flatMap(({ implementation }) => implementation?.unsaved ?? []), [kinds]);
  const unsaved = useStores(stores);
  const byWorkSession = useDomainState(panesObject, (state) => state.byWorkSession);
  const paneIds = sessionIds.flatMap((id) => byWorkSession?.[id]?.panes.map((pane) => pane.id) ?? []);
  const count = paneIds.filter((id) => unsaved.some((ids) => ids.has(id))).length;
  if (count === 0) return null;
  return (
    <strong className="mt-2 block font-medium text-destructive">
      {count === 1 ? '1 tab has' : `${count} tabs have`} unsaved changes. They will be lost.
    </strong>
  );
}
