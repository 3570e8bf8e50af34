import { createValue } from '@vorn/kernel';
import type { DiffStats } from './stream/DiffTreeBuilder';

/** What the open Changes panes of this window have counted, by folder. The title bar tells the same. */
export const countedChanges = createValue<Readonly<Record<string, DiffStats>>>({});

/** Answers what takes the count back. */
export function publishCount(folder: string, stats: DiffStats): () => void {
  countedChanges.set({ ...countedChanges.get(), [folder]: stats });
  return () => {
    const { [folder]: counted, ...others } = countedChanges.get();
    if (counted === stats) countedChanges.set(others);
  };
}
