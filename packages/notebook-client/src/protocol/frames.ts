// What a notebook's copies and the daemon send each other: a message, with bytes behind it where a document changed.

/** The bytes of a message: the length of its head, the head as JSON, the body. */
export function encodeFrame(head: object, body: Uint8Array = new Uint8Array()): Uint8Array {
  const text = new TextEncoder().encode(JSON.stringify(head));
  const frame = new Uint8Array(4 + text.length + body.length);
  new DataView(frame.buffer).setUint32(0, text.length);
  frame.set(text, 4);
  frame.set(body, 4 + text.length);
  return frame;
}

/** Fails for bytes that are no frame. */
export function decodeFrame<Head>(frame: Uint8Array): { head: Head; body: Uint8Array } {
  const length = new DataView(frame.buffer, frame.byteOffset, frame.byteLength).getUint32(0);
  const head: unknown = JSON.parse(new TextDecoder().decode(frame.subarray(4, 4 + length)));
  if (typeof head !== 'object' || head === null) throw new Error('The message has no head.');
  return { head: head as Head, body: frame.subarray(4 + length) };
}
