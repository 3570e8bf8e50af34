import type { FileDiffMetadata } from '@pierre/diffs';

/** The lines of a comment begin with a star. */
const BY_SPACES = /^ {2,}[^\s*]/;

const mixesIndents = (lines: readonly string[]): boolean =>
  lines.some((line) => line.startsWith('\t')) && lines.some((line) => BY_SPACES.test(line));

const widths = new WeakMap<FileDiffMetadata, number>();

/**
 * How wide a tab is drawn. Where other lines are indented by spaces it stands for eight of them, as in a terminal: drawn
 * narrower, what is within a block would begin before it.
 */
export function tabWidthOf(diff: FileDiffMetadata): number {
  const width = widths.get(diff) ?? ([diff.deletionLines, diff.additionLines].some(mixesIndents) ? 8 : 2);
  widths.set(diff, width);
  return width;
}
