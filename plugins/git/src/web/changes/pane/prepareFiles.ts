import type { CodeView, CodeViewItem } from '@pierre/diffs';
import { insidesOfView, type ListedFile } from '@vorn/ui/diffs/insides';
import { createPace } from '../stream/pace';

type File = CodeViewItem<undefined>;

/** Makes ready what files need in the list, until `signal` ends that. */
export type PrepareFiles = (files: readonly File[], signal: AbortSignal) => Promise<void>;

/**
 * The library makes all that a file needs in the moment in which it comes into the list, which for tens of thousands
 * takes seconds. What this answers makes it before, a few files with each frame.
 */
export function preparesFiles(list: CodeView): PrepareFiles {
  const prepared = new WeakMap<File, ListedFile>();
  const insides = insidesOfView(list);
  const make = insides.createItem.bind(list);
  insides.createItem = (file, index, top) => {
    const known = prepared.get(file);
    prepared.delete(file);
    return known ? Object.assign(known, { index, top }) : make(file, index, top);
  };

  return async (files, signal) => {
    const pace = createPace();
    for (const file of files) {
      if (prepared.has(file)) continue;
      if (pace.isDue()) await pace.pause();
      if (signal.aborted) return;
      const made = make(file, 0, 0);
      if (made.type === 'diff') made.instance.updateCodeViewLayout(made.item.fileDiff, 0, undefined, []);
      prepared.set(file, made);
    }
  };
}
