import type { FileDiffMetadata } from '@pierre/diffs';

/** The lines of a comment begin with a star. */
const BY_SPACES = /^ {2,}[^\s*]/;

/** The library gives a diff other lines when somebody opens unmodified ones. */
const known = new WeakMap<readonly string[], boolean>();

function mixesIndents(lines: readonly string[]): boolean {
  const isMixed =
    known.get(lines) ?? (lines.some((line) => line.startsWith('\t')) && lines.some((line) => BY_SPACES.test(line)));
  known.set(lines, isMixed);
  return isMixed;
}

/**
 * How wide a tab is drawn. Where other lines are indented by spaces it stands for eight of them, as in a terminal: drawn
 * narrower, what is within a block would begin before it.
 */
export const tabWidthOf = ({ deletionLines, additionLines }: FileDiffMetadata): number =>
  [deletionLines, additionLines].some(mixesIndents) ? 8 : 2;
