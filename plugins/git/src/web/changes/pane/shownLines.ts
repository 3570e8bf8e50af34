import type { FileDiffMetadata } from '@pierre/diffs';
import type { Expansions } from '@vorn/ui/diffs/insides';

type Diff = Pick<FileDiffMetadata, 'hunks' | 'deletionLines' | 'additionLines'>;

/** The lines that the changes of a file show, as they stand one below the other. */
export function shownLines({ hunks, deletionLines, additionLines }: Diff, expansions: Expansions): string[] {
  /** Of the unchanged lines before a hunk, or after the last one, those that somebody has opened. */
  const openedIn = (index: number, start: number, end: number) => {
    const { fromStart = 0, fromEnd = 0 } = expansions.get(index) ?? {};
    const hidden = Math.min(start + fromStart, end);
    return [...additionLines.slice(start, hidden), ...additionLines.slice(Math.max(hidden, end - fromEnd), end)];
  };
  let end = 0;
  const lines = hunks.flatMap(({ additionLineIndex, additionCount, hunkContent }, index) => {
    const opened = openedIn(index, end, additionLineIndex);
    end = additionLineIndex + additionCount;
    const own = hunkContent.flatMap((part) => {
      const added = part.type === 'context' ? part.lines : part.additions;
      const deleted = part.type === 'context' ? 0 : part.deletions;
      return [
        ...deletionLines.slice(part.deletionLineIndex, part.deletionLineIndex + deleted),
        ...additionLines.slice(part.additionLineIndex, part.additionLineIndex + added),
      ];
    });
    return [...opened, ...own];
  });
  return [...lines, ...openedIn(hunks.length, end, additionLines.length)].map((line) => line.replace(/\r?\n$/, ''));
}
