import { subscribe } from 'node:diagnostics_channel';
import type { Socket } from 'node:net';
import os from 'node:os';

/** A network that comes back within this time mostly brings the same address. */
const ADDRESS_PATIENCE_MS = 20_000;

/**
 * An answer may be silent for as long as it likes, but its sender has to be there still. Node.js first asks after a minute,
 * and then once a second; ten times without a sign end the connection. So it outlives a network that is away for 20 seconds.
 */
export function noticeLostConnections(): void {
  subscribe('undici:client:connected', (message) => {
    const { socket } = message as { socket: Socket };
    socket.setKeepAlive(true, 12_000);
    endWithItsAddress(socket);
  });
}

/**
 * Once this computer has another address, as in another network, nothing comes back on a connection of the old one. But the
 * system sends again for a quarter of an hour what was written there, and asks for no sign meanwhile.
 */
export function endWithItsAddress(socket: Socket): void {
  const hasAddress = () => Object.values(os.networkInterfaces()).some((own) => own?.some(isOfSocket));
  const isOfSocket = ({ address }: { address: string }) => address === socket.localAddress;
  if (!hasAddress()) return;
  let wasThere = true;
  const look = setInterval(() => {
    const isThere = hasAddress();
    if (!isThere && !wasThere) socket.destroy();
    wasThere = isThere;
  }, ADDRESS_PATIENCE_MS).unref();
  socket.once('close', () => clearInterval(look));
}
