/*
 * Checks the splitter and the stream without a network: the answers are built in memory and handed
 * out by an injected `fetch`. `readAll` reads a stream to its end while the injected callbacks
 * record errors, pauses and the id header of each request, so that a test can compare the whole
 * course of several attempts. Pauses are recorded and not waited for.
 */
import { expect, test } from 'vitest';
import { createSseFrameSplitter } from './frames';
import { openSseStream } from './stream';
import type { SseEvent, SseOptions } from './stream';

const answerWith = (...chunks: string[]) =>
  new Response(
    new ReadableStream({
      start(controller) {
        // Each string stays a chunk of its own, so a test decides where the text is cut.
        for (const chunk of chunks) controller.enqueue(new TextEncoder().encode(chunk));
        controller.close();
      },
    }),
  );

/** Plays one answer after the other and keeps what happened. */
async function readAll(answers: (() => Response)[], options: Partial<SseOptions> = {}) {
  const values: unknown[] = [];
  const errors: string[] = [];
  const pauses: number[] = [];
  const lastEventIds: (string | null)[] = [];
  const events: SseEvent[] = [];
  const { stream } = openSseStream({
    url: 'http://127.0.0.1/',
    fetch: async (request) => {
      lastEventIds.push(request.headers.get('last-event-id'));
      // Each attempt uses up one answer, so a test must supply as many as the attempts it
      // provokes.
      return answers.shift()!();
    },
    onSseError: (error) => errors.push((error as Error).message),
    onSseEvent: (event) => events.push(event),
    sseSleepFn: async (milliseconds) => void pauses.push(milliseconds),
    ...options,
  });
  for await (const value of stream) values.push(value);
  return { values, errors, pauses, lastEventIds, events };
}

// In the first row the final `data: y` has no blank line after it and yields nothing. In the
// fourth, the last `\r` is held back until `\n` arrives and makes one line end of both. In the
// last, `data:` adds an empty line and `data` without a colon adds none, which gives `\nz`.
test.each<[string, string[], unknown[]]>([
  ['line ends split over chunks', ['data: {"a":1}\r', '\n\r', '\ndata: x\n\n', 'data: y'], [{ a: 1 }, 'x']],
  ['a blank line in two chunks', ['data: 1\n', '\ndata: 2\n\n'], [1, 2]],
  ['three line ends', ['data: 1\n\n\ndata: 2\n\n'], [1, 2]],
  ['lone carriage returns', ['data: 1\r\rdata: 2\r\r', '\n'], [1, 2]],
  ['two data lines make one value', ['data: [1,\ndata:    2]\n\n'], [[1, 2]]],
  ['comments, names and foreign fields', [': hello\n\nevent: x\ndata\ndata:\ndata: z\n\n'], ['\nz']],
])('reads %s', async (_name, chunks, values) => {
  expect((await readAll([() => answerWith(...chunks)])).values).toEqual(values);
});

const unauthorized = () => new Response(null, { status: 401, statusText: 'Unauthorized' });

test('failed attempts are repeated after growing pauses', async () => {
  const answers = [...Array.from({ length: 6 }, () => unauthorized), () => answerWith('data: 1\n\n')];
  const { errors, pauses, values } = await readAll(answers);
  expect(errors).toEqual(Array(6).fill('SSE failed: 401 Unauthorized'));
  // 3000 doubles up to 24000; the 48000 and 96000 that would follow are cut to 30000.
  expect(pauses).toEqual([3000, 6000, 12_000, 24_000, 30_000, 30_000]);
  expect(values).toEqual([1]);
});

test('with one allowed attempt the first failure ends the stream', async () => {
  expect(await readAll([unauthorized], { sseMaxRetryAttempts: 1 })).toMatchObject({
    errors: ['SSE failed: 401 Unauthorized'],
    pauses: [],
  });
});

test('a broken connection goes on after the last event, with the pause that the server asked for', async () => {
  const broken = () =>
    new Response(
      new ReadableStream({
        start: (controller) =>
          controller.enqueue(new TextEncoder().encode('id: 7\nretry: 50\n\nretry: -1\n\nretry: soon\n\n')),
        // The queue holds one chunk by default, so `pull` runs only once the first has been read.
        // An earlier error would discard it.
        pull: (controller) => controller.error(new Error('cut')),
      }),
    );
  const { lastEventIds, pauses, values, events } = await readAll([broken, () => answerWith('data: 8\n\n')]);
  expect(lastEventIds).toEqual([null, '7']);
  expect(pauses).toEqual([50]);
  expect(values).toEqual([8]);
  expect(events[0]).toEqual({ data: undefined, event: undefined, id: '7', retry: 50 });
});

test('a frame that never ends is given up', () => {
  const { push } = createSseFrameSplitter();
  const piece = 'x'.repeat(8 * 1024 * 1024);
  // Four pieces of 8388608 characters make exactly the limit, which is still allowed; one more
  // character goes over it.
  for (let count = 0; count < 4; count++) push(piece);
  expect(() => push('x')).toThrow('SSE event too large: a frame exceeded 33554432 characters');
});

test('an abort ends a silent stream', async () => {
  const abort = new AbortController();
  // Delivers nothing, and the injected `fetch` ignores the signal, so only cancelling the reader
  // can end the reading.
  const silent = () => new Response(new ReadableStream({ pull: () => abort.abort() }));
  expect((await readAll([silent], { signal: abort.signal })).values).toEqual([]);
});

test('whoever reads no further lets the connection go', async () => {
  let isClosed = false;
  const body = new ReadableStream({
    start: (controller) => controller.enqueue(new TextEncoder().encode('data: 1\n\n')),
    cancel: () => void (isClosed = true),
  });
  const { stream } = openSseStream({ url: 'http://127.0.0.1/', fetch: async () => new Response(body) });
  expect(await stream.next()).toEqual({ done: false, value: 1 });
  // The generator rests at its `yield`, so `return` runs the `finally` that cancels the reader.
  // The body must still be open here, as a closed one would not call its `cancel`.
  await stream.return();
  expect(isClosed).toBe(true);
});
