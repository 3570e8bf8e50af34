/*
 * Keeps what arrives for a page's port until somebody wants it, then passes it on as events.
 * `receive` is fed with messages already decoded, while `postMessage` encodes its own. `start`, or
 * the first `onMessage`, ends the waiting for good.
 */
import type { WebSocket } from 'ws';
import type { Dispose, ShellPort } from '../DesktopShell';
import { Emitter } from '../Emitter';
import type { Codec } from './createCodec';

/** A message port whose other end lies in a page. Messages wait until `start`, or until somebody listens. */
export class SocketPort implements ShellPort {
  readonly #events = new Emitter<{ message: [unknown]; close: [] }>();
  /**
   * Both queue and switch: an array while messages wait, undefined once they flow.
   */
  #waiting: unknown[] | undefined = [];
  #isClosed = false;

  constructor(
    private readonly socket: WebSocket,
    private readonly codec: Codec,
  ) {
    socket.on('close', () => {
      this.#isClosed = true;
      this.#events.emit('close');
    });
  }

  receive(message: unknown) {
    if (this.#waiting) this.#waiting.push(message);
    else this.#events.emit('message', message);
  }

  start() {
    const waiting = this.#waiting ?? [];
    this.#waiting = undefined;
    for (const message of waiting) this.#events.emit('message', message);
  }

  postMessage(message: unknown) {
    if (!this.#isClosed) this.socket.send(this.codec.encode(message));
  }

  close() {
    this.socket.close();
  }

  onMessage(listener: (message: unknown) => void): Dispose {
    // The listener comes before `start`, or the waiting messages would be emitted to nobody.
    const dispose = this.#events.on('message', listener);
    this.start();
    return dispose;
  }

  onClose(listener: () => void): Dispose {
    return this.#events.on('close', listener);
  }
}
