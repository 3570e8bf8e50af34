import { LARGE, takeOutFiles } from '../attachments/largeFiles';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import AnswerWorker from './answerWorker?worker';

type Piece = Uint8Array<ArrayBuffer>;

/** Reading more bytes at once holds the window up. */
const LONG = 1_000_000;

/** So long the window may be busy with what arrives. */
const SLICE_MS = 8;

async function handOver(worker: Worker, pieces: AsyncIterable<Piece>): Promise<void> {
  let start = performance.now();
  for await (const piece of pieces) {
    worker.postMessage(piece, [piece.buffer]);
    if (performance.now() - start < SLICE_MS) continue;
    await new Promise((resolve) => setTimeout(resolve));
    start = performance.now();
  }
  worker.postMessage(undefined);
}

async function readBeside(pieces: AsyncIterable<Piece>): Promise<unknown> {
  const worker = new AnswerWorker();
  const answer = new Promise((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<{ value: unknown } | { error: unknown }>) =>
      'error' in data ? reject(data.error as Error) : resolve(data.value);
    worker.onerror = ({ message }) => reject(new Error(message));
  });
  try {
    const [value] = await Promise.all([answer, handOver(worker, pieces)]);
    return value;
  } finally {
    worker.terminate();
  }
}

async function readHere(pieces: readonly Piece[]): Promise<unknown> {
  const decoder = new TextDecoder();
  const text = pieces.map((piece) => decoder.decode(piece, { stream: true })).join('');
  if (text === '') return undefined;
  const value: unknown = JSON.parse(text);
  if (text.length > LARGE) await takeOutFiles(value);
  return value;
}

/** The JSON of an answer, with files in the place of long data URLs. */
export async function readAnswer({ body }: Response): Promise<unknown> {
  const rest = (body as ReadableStream<Piece> | null)?.values();
  const pieces: Piece[] = [];
  for (let size = 0; size <= LONG; size += pieces.at(-1)?.length ?? 0) {
    const next = await rest?.next();
    if (!next || next.done) return readHere(pieces);
    pieces.push(next.value);
  }
  async function* all() {
    yield* pieces;
    if (rest) yield* rest;
  }
  return readBeside(all());
}
