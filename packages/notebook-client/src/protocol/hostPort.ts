// What the notebook page and its host send each other over one message port.
import type { FrameChannel } from './NotebookClient';

/**
 * Only a `request` carries an `id`, since only it gets a `response`; the host sends nothing back
 * for a `notification`.
 */
export type PageMessage =
  | { type: 'frame'; frame: Uint8Array }
  | { type: 'request'; id: number; method: string; params: unknown }
  | { type: 'notification'; method: string; params: unknown };

/**
 * A `response` counts as failed as soon as `error` is there, even as an empty text; a missing
 * `result` alone is a success with undefined.
 */
export type HostMessage =
  | { type: 'frame'; frame: Uint8Array }
  | { type: 'response'; id: number; result?: unknown; error?: string }
  | { type: 'event'; name: string; payload: unknown };

/** The part of a page's `MessagePort` that is needed here. */
export interface PagePort {
  postMessage(message: unknown): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
  addEventListener(type: 'close', listener: () => void): void;
  start(): void;
  close(): void;
}

export interface HostConnection extends FrameChannel {
  request(method: string, params?: unknown): Promise<unknown>;
  notify(method: string, params?: unknown): void;
  onEvent(listener: (name: string, payload: unknown) => void): () => void;
  /** The host closed the port, or went away. */
  onClose(listener: () => void): () => void;
  close(): void;
}

/** The page's end of the port. A `NotebookClient` takes the result as its channel. */
export function connectHost(port: PagePort): HostConnection {
  const frames = new Set<(frame: Uint8Array) => void>();
  const events = new Set<(name: string, payload: unknown) => void>();
  const closes = new Set<() => void>();
  // Requests without an answer yet, by `id`. An entry leaves when its response comes or when the
  // port closes.
  const pending = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  let requests = 0;

  const post = (message: PageMessage) => port.postMessage(message);
  // Makes the subscribing function for one set. A listener that is added twice is held and called
  // once, and the first unsubscribing removes it.
  const subscribe =
    <Listener>(listeners: Set<Listener>) =>
    (listener: Listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    };

  port.addEventListener('message', ({ data }) => {
    const message = data as HostMessage;
    if (message.type === 'frame') for (const listener of frames) listener(message.frame);
    else if (message.type === 'event') for (const listener of events) listener(message.name, message.payload);
    else {
      // Answers may come in any order, as the `id` finds the request: with 1 and 2 open, a
      // response for 2 settles that one and leaves 1 waiting. An unknown `id` changes nothing.
      const request = pending.get(message.id);
      pending.delete(message.id);
      if (message.error === undefined) request?.resolve(message.result);
      else request?.reject(new Error(message.error));
    }
  });
  port.addEventListener('close', () => {
    // Open requests are rejected and forgotten before the close listeners run, so those find none
    // of them left.
    for (const { reject } of pending.values()) reject(new Error('The notebook was closed.'));
    pending.clear();
    for (const listener of closes) listener();
  });
  // With `addEventListener` a port holds its messages back until it is started, so both listeners
  // are in place before the first one arrives.
  port.start();

  return {
    send: (frame) => post({ type: 'frame', frame }),
    onFrame: subscribe(frames),
    onEvent: subscribe(events),
    onClose: subscribe(closes),
    request: (method, params) =>
      new Promise((resolve, reject) => {
        const id = ++requests;
        // Kept before the message is posted, so that the answer finds its entry.
        pending.set(id, { resolve, reject });
        post({ type: 'request', id, method, params });
      }),
    notify: (method, params) => post({ type: 'notification', method, params }),
    close: () => port.close(),
  };
}
