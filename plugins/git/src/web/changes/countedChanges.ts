import { createValue } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';
import { useEffect } from 'react';
import type { VisibilityTracker } from './refresh/VisibilityTracker';
import type { DiffStats } from './stream/DiffTreeBuilder';

/** What the Changes panes in view have counted, by folder. The title bar tells the same. */
export const countedChanges = createValue<Readonly<Record<string, DiffStats>>>({});

/** Out of view, behind an enlarged pane for example, the changes are not refreshed: then others count. */
export function usePublishedCount(folder: string, stats: DiffStats | null, { isInView }: VisibilityTracker): void {
  const isSeen = useValue(isInView);
  useEffect(() => {
    if (!stats || !isSeen) return undefined;
    countedChanges.set({ ...countedChanges.get(), [folder]: stats });
    return () => {
      const { [folder]: counted, ...others } = countedChanges.get();
      if (counted === stats) countedChanges.set(others);
    };
  }, [folder, stats, isSeen]);
}
