import { useEffect, useEffectEvent, useState } from 'react';
import { useUnsavedPanes } from './useUnsavedPanes';

/** Says what goes with these sessions for good: unsaved changes in their tabs, and whatever else their panes tell of. */
export function UnsavedWarning({ sessionIds }: { sessionIds: readonly string[] }) {
  const { panes, unsaved } = useUnsavedPanes(sessionIds);
  const count = unsaved.length;

  const [losses, setLosses] = useState<readonly string[]>([]);
  const askPanes = useEffectEvent(() =>
    Promise.all(
      panes.map(async ({ implementation, ...place }) =>
        // What cannot be told must not keep anybody from deleting.
        Promise.resolve(implementation?.describeLoss?.(place)).catch(() => undefined),
      ),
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
