import type { FileDiffMetadata } from '@pierre/diffs';

export interface DiffContents {
  /** Null where the file is not there. */
  oldContents: string | null;
  newContents: string | null;
}

/** The whole texts that a diff is about. */
export function filesOfDiff({ name, prevName = name, type }: FileDiffMetadata, contents: DiffContents) {
  const { oldContents, newContents } = contents;
  if (type === 'rename-pure') {
    if (newContents === null) throw new Error(`Missing new contents for "${name}".`);
    return { oldFile: null, newFile: { name, contents: newContents } };
  }
  if (oldContents === null || newContents === null) throw new Error(`Missing contents for "${name}".`);
  return { oldFile: { name: prevName, contents: oldContents }, newFile: { name, contents: newContents } };
}

/** A working tree may end its lines another way than the repository does. */
const linesOf = (text: string | null) => (text ?? '').replaceAll('\r\n', '\n').split('\n');
const withoutEnd = (line: string) => line.replace(/\r?\n$/, '');

/** Whether a diff is the one between these texts, and not of an earlier time. */
export function isDiffBetween(
  { hunks, deletionLines, additionLines }: FileDiffMetadata,
  contents: DiffContents,
): boolean {
  const before = linesOf(contents.oldContents);
  const after = linesOf(contents.newContents);
  let [beforeEnd, afterEnd] = [0, 0];
  const isUnchangedUntil = (beforeLine: number, afterLine: number) =>
    beforeLine - beforeEnd === afterLine - afterEnd &&
    before.slice(beforeEnd, beforeLine).every((line, index) => line === after[afterEnd + index]);
  const holds = (lines: readonly string[], start: number, part: readonly string[]) =>
    part.every((line, index) => withoutEnd(line) === lines[start + index]);

  for (const hunk of hunks) {
    // Where a side has no lines, its start is the line before.
    const beforeStart = hunk.deletionStart - Math.min(hunk.deletionCount, 1);
    const afterStart = hunk.additionStart - Math.min(hunk.additionCount, 1);
    const deleted = deletionLines.slice(hunk.deletionLineIndex, hunk.deletionLineIndex + hunk.deletionCount);
    const added = additionLines.slice(hunk.additionLineIndex, hunk.additionLineIndex + hunk.additionCount);
    if (!isUnchangedUntil(beforeStart, afterStart)) return false;
    if (!holds(before, beforeStart, deleted) || !holds(after, afterStart, added)) return false;
    [beforeEnd, afterEnd] = [beforeStart + hunk.deletionCount, afterStart + hunk.additionCount];
  }
  return isUnchangedUntil(before.length, after.length);
}
