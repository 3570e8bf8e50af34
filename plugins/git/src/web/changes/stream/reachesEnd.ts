import type { FileDiffMetadata } from '@pierre/diffs';

/** Whether a patch surely holds the file's last line: git leaves three unchanged lines after a change, and fewer only there. */
export function reachesEnd({ hunks }: FileDiffMetadata): boolean {
  const end = hunks.at(-1)?.hunkContent.at(-1);
  return end !== undefined && (end.type !== 'context' || end.lines < 3);
}
