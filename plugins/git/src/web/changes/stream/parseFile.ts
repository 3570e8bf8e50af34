/*
 * Turns one file's part of a patch into its diff. A text of up to 200,000 letters is parsed on the
 * spot, a longer one goes to a worker piece by piece, with pauses so that the window can draw.
 * Either way the result is then checked for holding the whole file, which decides whether it still
 * counts as partial.
 */
import { type FileDiffMetadata, processFile } from '@pierre/diffs';
import { createPace } from './pace';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import ParseWorker from './parseWorker?worker';
import type { ParsedPiece } from './parseWorker';
import { reachesEnd } from './reachesEnd';

/** Reading more letters at once holds the window up. */
const LONG = 200_000;

async function parseBeside(text: readonly string[], cacheKey: string): Promise<FileDiffMetadata | undefined> {
  const worker = new ParseWorker();
  const lines = { additionLines: [] as string[], deletionLines: [] as string[] };
  const parsed = new Promise<FileDiffMetadata | undefined>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<ParsedPiece>) => {
      // The line batches come in order and the diff last, its own line arrays emptied. So the
      // collected lines have to be spread after it, or the empty arrays would win.
      if ('side' in data) lines[data.side].push(...data.lines);
      else resolve(data.fileDiff && { ...data.fileDiff, ...lines });
    };
    worker.onerror = ({ message }) => reject(new Error(message));
  });
  const handOver = async () => {
    const pace = createPace();
    for (const piece of text) {
      if (pace.isDue()) await pace.pause();
      worker.postMessage(piece);
    }
    worker.postMessage({ cacheKey });
  };
  try {
    const [fileDiff] = await Promise.all([parsed, handOver()]);
    return fileDiff;
  } finally {
    worker.terminate();
  }
}

/** The diff of one file, from its part of a patch. */
export async function parseFile(text: readonly string[], cacheKey: string): Promise<FileDiffMetadata | undefined> {
  const isLong = text.reduce((length, piece) => length + piece.length, 0) > LONG;
  const fileDiff = isLong
    ? await parseBeside(text, cacheKey)
    : processFile(text.join(''), { cacheKey, isGitDiff: true });
  if (fileDiff && holdsWholeFile(fileDiff)) fileDiff.isPartial = false;
  return fileDiff;
}

function holdsWholeFile(fileDiff: FileDiffMetadata): boolean {
  const { type, hunks } = fileDiff;
  if (hunks.length !== 1 || (type !== 'change' && type !== 'rename-changed')) return false;
  return hunks[0]?.collapsedBefore === 0 && reachesEnd(fileDiff);
}
