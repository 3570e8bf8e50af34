/*
 * Checks with a real local socket and a faked list of network interfaces that endWithItsAddress
 * forgives one look without the address, but not two in a row.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import os from 'node:os';
import { expect, onTestFinished, test, vi } from 'vitest';
import { endWithItsAddress } from './lostConnections';

test('a connection ends once the address from which it was made is gone for good', async () => {
  const server = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const socket = connect((server.address() as AddressInfo).port, '127.0.0.1');
  await once(socket, 'connect');
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const here = os.networkInterfaces();
  const interfaces = vi.spyOn(os, 'networkInterfaces');
  onTestFinished(() => interfaces.mockRestore());

  // Has to begin while the real address is still listed, or it returns without watching.
  endWithItsAddress(socket);
  interfaces.mockReturnValue({});
  vi.advanceTimersByTime(20_000);
  interfaces.mockReturnValue(here);
  vi.advanceTimersByTime(20_000);
  expect(socket.destroyed).toBe(false);
  interfaces.mockReturnValue({});
  // Two looks, 20 seconds apart: the first notes the loss, the second destroys the socket.
  vi.advanceTimersByTime(40_000);
  expect(socket.destroyed).toBe(true);
});
