// Reads a long answer of the agent server beside the window: chats with photos have hundreds of millions of letters.
import { takeOutFiles } from '../attachments/largeFiles';

const { readable, writable } = new TransformStream<Uint8Array<ArrayBuffer>>();
const body = writable.getWriter();

/** The answer piece by piece, then nothing. */
addEventListener('message', ({ data }: MessageEvent<Uint8Array<ArrayBuffer> | undefined>) => {
  void (data ? body.write(data) : body.close());
});

async function read(): Promise<unknown> {
  const value: unknown = await new Response(readable).json();
  await takeOutFiles(value);
  return value;
}

read().then(
  (value) => postMessage({ value }),
  (error: unknown) => postMessage({ error }),
);
