import { once } from 'node:events';
import { chmod, mkdir, rm, stat, symlink } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { socketFolderOf } from '@vorn/kernel/sockets';

/** A daemon that takes longer to end hangs, and the next one goes ahead. */
const LONGEST_END_MS = 10_000;
const LOOK_AGAIN_MS = 50;

/**
 * Takes the socket unless a daemon answers there. One that ends just now is waited for, so that all it keeps is on the
 * disk. Answers the folder for further sockets, and what gives way to the next daemon.
 */
export async function listenAlone(
  server: Server,
  socketPath: string,
): Promise<{ socketFolder: string; giveWay(): void } | undefined> {
  const folder = dirname(socketPath);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const { dev, ino } = await stat(folder);
  // Of those that start at once, each would replace the other's socket. This name lies in no folder, and the system
  // frees it when its owner ends, however that happens.
  const lock = createServer((socket) => socket.destroy()).unref();
  const name = `\0runtimed-${dev}-${ino}`;
  const end = Date.now() + LONGEST_END_MS;
  for (;;) {
    if (await isAnswered(socketPath)) return undefined;
    if ((await listen(lock, name)) || Date.now() > end) break;
    await sleep(LOOK_AGAIN_MS);
  }
  // One is left by a daemon that was killed.
  await rm(socketPath, { force: true });
  const socketFolder = socketFolderOf(folder);
  const path = join(socketFolder, basename(socketPath));
  if (path !== socketPath) {
    await rm(path, { force: true });
    await symlink(path, socketPath);
  }
  if (!(await listen(server, path))) throw new Error(`Somebody else listens on ${path}.`);
  await chmod(path, 0o600);
  return { socketFolder, giveWay: () => lock.close() };
}

async function listen(server: Server, address: string): Promise<boolean> {
  server.listen(address);
  try {
    await once(server, 'listening');
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false;
    throw error;
  }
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
