import { chmod, mkdir, rm } from 'node:fs/promises';
import { connect, type Server } from 'node:net';
import { dirname } from 'node:path';

/** Takes the socket unless a daemon answers there. One left by a daemon that was killed is replaced. */
export async function listenAlone(server: Server, socketPath: string): Promise<boolean> {
  await mkdir(dirname(socketPath), { recursive: true, mode: 0o700 });
  if (await listen(server, socketPath)) return true;
  if (await isAnswered(socketPath)) return false;
  await rm(socketPath, { force: true });
  return listen(server, socketPath);
}

async function listen(server: Server, socketPath: string): Promise<boolean> {
  const listening = await new Promise<boolean>((resolve, reject) => {
    const fail = (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(false);
      else reject(error);
    };
    server.once('error', fail);
    server.listen(socketPath, () => {
      server.off('error', fail);
      resolve(true);
    });
  });
  if (listening) await chmod(socketPath, 0o600);
  return listening;
}

const isAnswered = (socketPath: string) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(socketPath);
    const answer = (isAnswered: boolean) => {
      socket.destroy();
      resolve(isAnswered);
    };
    socket.on('connect', () => answer(true));
    socket.on('error', () => answer(false));
  });
