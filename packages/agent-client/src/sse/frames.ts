/**
 * Gathers decoded text until a blank line ends a frame, and hands back the frames that each chunk
 * completes. The splitter keeps the unfinished rest between calls, so one splitter serves one
 * response and must be fed in order. Text after the last blank line stays pending until a later
 * chunk ends it.
 */
const FRAME_LIMIT = 32 * 1024 * 1024;

export class SseEventTooLargeError extends Error {
  override readonly name = 'SseEventTooLargeError';

  constructor() {
    super(`SSE event too large: a frame exceeded ${FRAME_LIMIT} characters`);
  }
}

type SseFrameSplitter = { push: (chunk: string) => string[] };

/** Cuts decoded text into frames at blank lines, wherever the chunks happen to end. */
export function createSseFrameSplitter(): SseFrameSplitter {
  let pending: string[] = [];
  let pendingLength = 0;
  let endedWithLineFeed = false;
  let heldCarriageReturn = false;

  const takeFrame = (last: string) => {
    const frame = pending.join('') + last;
    pending = [];
    pendingLength = 0;
    endedWithLineFeed = false;
    return frame;
  };

  const push = (chunk: string) => {
    // With `a\r` and then `\nb`, the held `\r` comes back as `\r\n`, one line end. Turned into
    // `\n` at once, it would make a false blank line.
    let text = heldCarriageReturn ? `\r${chunk}` : chunk;
    // Its line feed may come with the next chunk.
    heldCarriageReturn = text.endsWith('\r');
    if (heldCarriageReturn) text = text.slice(0, -1);
    if (text === '') return [];
    text = text.replace(/\r\n?/g, '\n');

    const frames: string[] = [];
    let start = 0;
    // A blank line cut into `data: 1\n` and `\n` escapes the search below, which sees only the new
    // chunk.
    if (endedWithLineFeed && text.startsWith('\n')) {
      frames.push(takeFrame(''));
      start = 1;
    }
    for (let end = text.indexOf('\n\n', start); end >= 0; end = text.indexOf('\n\n', start)) {
      frames.push(takeFrame(text.slice(start, end)));
      start = end + 2;
    }
    const rest = text.slice(start);
    endedWithLineFeed = rest.endsWith('\n');
    if (rest !== '') {
      pending.push(rest);
      pendingLength += rest.length;
    }
    if (pendingLength > FRAME_LIMIT) throw new SseEventTooLargeError();
    return frames;
  };

  return { push };
}
