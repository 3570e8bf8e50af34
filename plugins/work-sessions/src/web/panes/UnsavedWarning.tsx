import { useContributions, useDomainState } from '@vorn/kernel/react';
import { type Pane, paneKindPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useStores } from './useStores';

const NO_PANES: readonly Pane[] = [];

/** Says what goes with these sessions for good: unsaved changes in their tabs, and whatever else their panes tell of. */
export function UnsavedWarning({ sessionIds }: { sessionIds: readonly string[] }) {
  const kinds = useContributions(paneKindPoint);
  const stores = useMemo(() => kinds.flatMap(({ implementation }) => implementation?.unsaved ?? []), [kinds]);
  const unsaved = useStores(stores);
  const byWorkSession = useDomainState(panesObject, (state) => state.byWorkSession);
  const panes = sessionIds.flatMap((workSessionId) =>
    (byWorkSession?.[workSessionId]?.panes ?? NO_PANES).map((pane) => ({ workSessionId, pane })),
  );
  const count = panes.filter(({ pane }) => unsaved.some((ids) => ids.has(pane.id))).length;

  const [losses, setLosses] = useState<readonly string[]>([]);
  const askPanes = useEffectEvent(() =>
    Promise.all(
      panes.map(async (place) => {
        const kind = kinds.find(({ key }) => key === place.pane.kind);
        // What cannot be told must not keep anybody from deleting.
        return Promise.resolve(kind?.implementation?.describeLoss?.(place)).catch(() => undefined);
      }),
    ),
  );
  const paneIds = panes.map(({ pane }) => pane.id).join();
  useEffect(() => {
    let isCurrent = true;
    void askPanes().then((found) => isCurrent && setLosses([...new Set(found.filter((loss) => loss !== undefined))]));
    return () => void (isCurrent = false);
  }, [paneIds]);

  const unsavedTabs = count === 1 ? '1 tab has' : `${count} tabs have`;
  const sentences = [...(count > 0 ? [`${unsavedTabs} unsaved changes. They will be lost.`] : []), ...losses];
  return sentences.map((sentence) => (
    <strong key={sentence} className="mt-2 block font-medium break-words text-destructive">
      {sentence}
    </strong>
  ));
}
