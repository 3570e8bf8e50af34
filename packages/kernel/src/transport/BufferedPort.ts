import type { Disposer } from '../disposables';
import { Listeners } from '../listeners';

/** The two-way end of a port as a platform gives it. */
export interface MessageEndpoint {
  start(): void;
  postMessage(message: unknown): void;
  close(): void;
  onMessage(listener: (message: unknown) => void): void;
  onClose(listener: () => void): void;
}

/** A port that keeps what arrives until somebody listens. */
export interface BufferedPort {
  /** Does nothing once the port is closed. */
  postMessage(message: unknown): void;
  onMessage(listener: (message: unknown) => void): Disposer;
  onClose(listener: () => void): Disposer;
  close(): void;
}

const logListenerError = (error: unknown) => console.error('A listener of a message port failed', error);

export function createBufferedPort(endpoint: MessageEndpoint, onListenerError = logListenerError): BufferedPort {
  const messageListeners = new Listeners<[message: unknown]>(onListenerError);
  const closeListeners = new Listeners(onListenerError);
  let buffer: unknown[] | undefined = [];
  let closed = false;

  const flush = () => {
    if (!buffer || messageListeners.size === 0) return;
    const messages = buffer;
    buffer = undefined;
    for (const message of messages) messageListeners.notify(message);
  };
  const markClosed = () => {
    if (closed) return;
    closed = true;
    closeListeners.notify();
  };

  endpoint.onMessage((message) => {
    if (buffer) buffer.push(message);
    else messageListeners.notify(message);
  });
  endpoint.onClose(markClosed);
  endpoint.start();

  return {
    postMessage(message) {
      if (!closed) endpoint.postMessage(message);
    },
    onMessage(listener) {
      const remove = messageListeners.add(listener);
      if (buffer?.length === 0) buffer = undefined;
      // Later in this turn, so that listeners added together all hear the first message.
      else if (buffer) queueMicrotask(flush);
      return remove;
    },
    onClose(listener) {
      if (!closed) return closeListeners.add(listener);
      // It closed while somebody was still getting ready for it, who has to tidy up all the same.
      const late = new Listeners(onListenerError);
      queueMicrotask(() => late.notify());
      return late.add(listener);
    },
    close() {
      endpoint.close();
      markClosed();
    },
  };
}
