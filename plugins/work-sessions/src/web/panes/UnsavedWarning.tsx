import { useDomainState } from '@vorn/kernel/react';
import { savedItemsObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useEffectEvent, useState } from 'react';
import { useUnsavedPanes } from './useUnsavedPanes';

/** Says what goes with these sessions for good: unsaved changes in their tabs, what was saved from them, and whatever else their panes tell of. */
export function UnsavedWarning({ sessionIds }: { sessionIds: readonly string[] }) {
  const { panes, unsaved } = useUnsavedPanes(sessionIds);
  const count = unsaved.length;
  const savedCount =
    useDomainState(
      savedItemsObject,
      ({ items }) => items.filter(({ workSessionId }) => sessionIds.includes(workSessionId)).length,
    ) ?? 0;

  const [losses, setLosses] = useState<readonly string[]>([]);
  const askPanes = useEffectEvent(() => {
    const ask = async ({ implementation, ...place }: (typeof panes)[number]) => {
      const loss = await implementation?.describeLoss?.(place);
      if (loss !== undefined) setLosses((known) => [...new Set([...known, loss])]);
    };
    // What cannot be told must not keep anybody from deleting, nor what takes long another pane from telling.
    for (const pane of panes) void ask(pane).catch(() => {});
  });
  const paneIds = panes.map(({ pane }) => pane.id).join();
  useEffect(() => askPanes(), [paneIds]);

  const unsavedTabs = count === 1 ? '1 tab has' : `${count} tabs have`;
  const savedItems = savedCount === 1 ? '1 item' : `${savedCount} items`;
  const sentences = [
    ...(count > 0 ? [`${unsavedTabs} unsaved changes. They will be lost.`] : []),
    ...(savedCount > 0 ? [`${savedItems} in Saved will be lost.`] : []),
    ...losses,
  ];
  return sentences.map((sentence) => (
    <strong key={sentence} className="mt-2 block font-medium break-words text-destructive">
      {sentence}
    </strong>
  ));
}
