import type { TextDocument } from '@pierre/diffs/edit';

/** The steps of editors' histories that somebody else made on disk, with the revisions on both sides of them. */
const diskChanges = new WeakMap<object, { from: string; to: string }>();

/** The last step is one of them. */
export function noteDiskChange({ history }: TextDocument, from: string | null, to: string | null): void {
  const step = history.undoStack.at(-1);
  if (step && from && to) diskChanges.set(step, { from, to });
}

/** The revision that the disk had when this text stood in the editor, where undo or redo has led right beside such a step. */
export function diskRevisionAt(document: TextDocument | undefined): string | undefined {
  const [next, last] = [document?.history.redoStack.at(-1), document?.history.undoStack.at(-1)];
  return (next && diskChanges.get(next)?.from) ?? (last && diskChanges.get(last)?.to);
}
