import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { pipeline } from 'node:stream';
import { onTestFinished } from 'vitest';

/** An address at which nobody answers at first. A port that a server has left could be somebody else's by then. */
export async function startLateAddress() {
  let target: string | undefined;
  const server = createServer((socket) => {
    if (target === undefined) return void socket.destroy();
    pipeline(socket, connect(Number(new URL(target).port), '127.0.0.1'), socket, () => {});
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://127.0.0.1:${port}`,
    /** Settles when somebody has asked there. */
    asked: once(server, 'connection'),
    /** From now on the server at this URL answers. */
    leadTo: (url: string) => void (target = url),
  };
}
