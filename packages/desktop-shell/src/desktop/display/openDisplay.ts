import type { Socket } from 'node:net';
import type { DisplayAddress } from './displayAddress';

export interface Display {
  /** The window behind all others. */
  root: number;
  /** The first number for windows of one's own. */
  ownId: number;
  /** Sends a request, by its number in the protocol; `answered` gets what the display says to it. */
  send(code: number, detail: number, parts: readonly Buffer[], answered?: (answer: Buffer) => void): void;
  /** Everything that was made over this connection ends with it. */
  close(): void;
}

interface DisplayListener {
  opened(display: Display): void;
  event(event: Buffer): void;
}

/**
 * Speaks with an X display, as much of its protocol as there is no tool for. It runs also in a thread, as text: so it
 * refers to nothing outside itself. Another version than 11 of the protocol is refused.
 */
export function openDisplay({ server, cookie }: DisplayAddress, listener: DisplayListener, version = 11): Socket {
  const socket = process.getBuiltinModule('node:net').connect(server);
  const close = () => void socket.destroy();
  socket.on('error', close);

  const padded = (data: Buffer) => Buffer.concat([data, Buffer.alloc(-data.length & 3)]);
  const numbers = (...values: number[]) => Buffer.from(new Uint16Array(values).buffer);
  const questions = new Map<number, (answer: Buffer) => void>();
  let sent = 0;
  const send: Display['send'] = (code, detail, parts, answered) => {
    const body = padded(Buffer.concat(parts));
    sent = (sent + 1) & 0xffff;
    if (answered) questions.set(sent, answered);
    socket.write(Buffer.concat([numbers(code | (detail << 8), 1 + body.length / 4), body]));
  };

  const greet = (greeting: Buffer) => {
    // The display refuses whoever has the wrong cookie.
    if (greeting.readUInt8(0) !== 1) return close();
    // The first screen stands behind the maker's name and a list of formats.
    const screen = 40 + ((greeting.readUInt16LE(24) + 3) & ~3) + 8 * greeting.readUInt8(29);
    listener.opened({ root: greeting.readUInt32LE(screen), ownId: greeting.readUInt32LE(12), send, close });
  };
  const hear = (message: Buffer) => {
    const kind = message.readUInt8(0);
    // Failures are about windows that are gone.
    if (kind > 1) return listener.event(message);
    const number = message.readUInt16LE(2);
    if (kind === 1) questions.get(number)?.(message);
    questions.delete(number);
  };

  let received = Buffer.alloc(0);
  let isOpen = false;
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    for (;;) {
      const head = isOpen ? 32 : 8;
      if (received.length < head) return;
      const rest = isOpen ? (received.readUInt8(0) === 1 ? received.readUInt32LE(4) : 0) : received.readUInt16LE(6);
      const end = head + 4 * rest;
      if (received.length < end) return;
      const message = received.subarray(0, end);
      received = received.subarray(end);
      if (isOpen) hear(message);
      else greet(message);
      isOpen = true;
    }
  });
  const kind = cookie ? Buffer.from('MIT-MAGIC-COOKIE-1') : Buffer.alloc(0);
  const proof = Buffer.from(cookie, 'hex');
  const hello = numbers(0x6c, version, 0, kind.length, proof.length, 0);
  socket.write(Buffer.concat([hello, padded(kind), padded(proof)]));
  return socket;
}
