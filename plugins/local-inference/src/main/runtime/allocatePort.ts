import { once } from 'node:events';
import { createServer } from 'node:net';

/** A port of this computer that nobody uses now. */
export async function allocatePort(): Promise<number> {
  const server = createServer().unref().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  if (address === null || typeof address === 'string') throw new Error('Could not allocate a local inference port.');
  return address.port;
}
