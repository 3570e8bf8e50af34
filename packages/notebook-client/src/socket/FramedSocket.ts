import { connect, type Socket } from 'node:net';

/** Larger than any notebook; a length beyond it comes from someone who speaks another language. */
const LARGEST_FRAME = 1 << 30;

/** Whole frames over a socket, each with its length before it. Those that arrive before someone listens wait. */
export class FramedSocket {
  readonly #socket: Socket;
  readonly #closeListeners = new Set<() => void>();
  #listener?: (frame: Uint8Array) => void;
  #waiting: Uint8Array[] = [];
  #chunks: Buffer[] = [];
  #received = 0;

  constructor(socket: Socket) {
    this.#socket = socket;
    socket.on('data', (chunk: Buffer) => this.#read(chunk));
    // Told by its end as well.
    socket.on('error', () => {});
    socket.on('close', () => {
      for (const listener of this.#closeListeners) listener();
    });
  }

  static connect(path: string): Promise<FramedSocket> {
    return new Promise((resolve, reject) => {
      const socket = connect(path);
      socket.once('error', reject);
      socket.once('connect', () => resolve(new FramedSocket(socket)));
    });
  }

  send(frame: Uint8Array) {
    if (!this.#socket.writable) return;
    const length = Buffer.alloc(4);
    length.writeUInt32BE(frame.length);
    this.#socket.cork();
    this.#socket.write(length);
    this.#socket.write(frame);
    this.#socket.uncork();
  }

  /** How much was sent and not yet taken. */
  get backlog(): number {
    return this.#socket.writableLength;
  }

  listen(listener: ((frame: Uint8Array) => void) | undefined) {
    this.#listener = listener;
    while (this.#listener && this.#waiting.length > 0) this.#listener(this.#waiting.shift()!);
  }

  onClose(listener: () => void): () => void {
    this.#closeListeners.add(listener);
    return () => void this.#closeListeners.delete(listener);
  }

  close() {
    this.#socket.end();
  }

  /** Ends it without waiting for the other side. */
  destroy() {
    this.#socket.destroy();
  }

  #read(chunk: Buffer) {
    this.#chunks.push(chunk);
    this.#received += chunk.length;
    while (this.#received >= 4) {
      const length = this.#peekLength();
      if (length > LARGEST_FRAME) {
        this.#socket.destroy();
        return;
      }
      if (this.#received < 4 + length) return;
      const all = this.#chunks.length === 1 ? this.#chunks[0]! : Buffer.concat(this.#chunks);
      const rest = all.subarray(4 + length);
      this.#chunks = rest.length > 0 ? [rest] : [];
      this.#received = rest.length;
      this.#deliver(all.subarray(4, 4 + length));
    }
  }

  #peekLength(): number {
    if (this.#chunks[0]!.length < 4) this.#chunks = [Buffer.concat(this.#chunks)];
    return this.#chunks[0]!.readUInt32BE(0);
  }

  #deliver(frame: Uint8Array) {
    if (this.#listener) this.#listener(frame);
    else this.#waiting.push(frame);
  }
}
