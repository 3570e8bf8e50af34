// Reads the diff of a long file beside the window, which would stand still meanwhile.
import { type FileDiffMetadata, processFile } from '@pierre/diffs';

/** The lines of a diff, and at last the diff without them. */
export type ParsedPiece =
  | { side: 'additionLines' | 'deletionLines'; lines: string[] }
  | { fileDiff: FileDiffMetadata | undefined };

/** The window misses a frame when it takes in more lines at once. */
const LINES = 10_000;

const pieces: string[] = [];
const answer = (piece: ParsedPiece) => postMessage(piece);

/** The text piece by piece, then the key of the whole. */
addEventListener('message', ({ data }: MessageEvent<string | { cacheKey: string }>) => {
  if (typeof data === 'string') {
    pieces.push(data);
    return;
  }
  const fileDiff = processFile(pieces.join(''), { ...data, isGitDiff: true });
  for (const side of ['additionLines', 'deletionLines'] as const) {
    const lines = fileDiff?.[side].splice(0) ?? [];
    for (let start = 0; start < lines.length; start += LINES)
      answer({ side, lines: lines.slice(start, start + LINES) });
  }
  answer({ fileDiff });
});
