import { createHash, randomUUID } from 'node:crypto';
import { link, mkdir, rename, rm } from 'node:fs/promises';
import { createConnection, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import type { Dispose } from '../DesktopShell';

const ANSWER_LIMIT_MS = 10_000;

export interface SecondStart {
  arguments: string[];
  folder: string;
}

export interface SingleInstance {
  /** A later start handed over what it was started with, and ends. Those that came before are given at once. */
  onSecondStart(listener: (start: SecondStart) => void): Dispose;
  /** Lets another instance be the first. */
  release(): Promise<void>;
}

/**
 * Makes this process the only one that works with a data folder. Answers undefined when another one does; that one has
 * received the arguments by then.
 */
export async function becomeSingleInstance(
  dataFolder: string,
  start: SecondStart = { arguments: process.argv.slice(1), folder: process.cwd() },
): Promise<SingleInstance | undefined> {
  const path = await socketPath(dataFolder);
  while (true) {
    const instance = await listen(path);
    if (instance) return instance;
    if (await handOver(path, start)) return undefined;
    await removeAbandoned(path);
  }
}

/** A short name in a folder of this person's own: the path of a socket has room for about a hundred letters. */
async function socketPath(dataFolder: string): Promise<string> {
  const folder = process.env.XDG_RUNTIME_DIR ?? join(tmpdir(), `instances-${process.getuid?.() ?? 0}`);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  return join(folder, `${createHash('sha256').update(dataFolder).digest('hex').slice(0, 24)}.sock`);
}

/** Takes the name, or answers undefined when it is taken. */
async function listen(path: string): Promise<SingleInstance | undefined> {
  const early: SecondStart[] = [];
  const listeners = new Set<(start: SecondStart) => void>();
  const server = createServer((socket) => {
    socket.on('error', () => {});
    void json(socket).then(
      (message) => {
        const start = message as SecondStart;
        socket.end('taken');
        if (listeners.size === 0) early.push(start);
        for (const listener of listeners) listener(start);
      },
      () => socket.destroy(),
    );
  });
  // Listening under the name itself would leave a moment in which it exists but nobody answers.
  const ownPath = `${path}.${randomUUID().slice(0, 8)}`;
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(ownPath, resolve));
  try {
    await link(ownPath, path);
  } catch (error) {
    await close(server);
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return undefined;
    throw error;
  } finally {
    await rm(ownPath, { force: true });
  }
  server.unref();
  return {
    onSecondStart(listener) {
      listeners.add(listener);
      for (const start of early.splice(0)) listener(start);
      return () => listeners.delete(listener);
    },
    async release() {
      await rm(path, { force: true });
      await close(server);
    },
  };
}

/** Answers whether a living instance took the arguments. */
function handOver(path: string, start: SecondStart): Promise<boolean> {
  return new Promise((resolve) => {
    // One that has the name but does not answer still works with the folder.
    setTimeout(resolve, ANSWER_LIMIT_MS, true).unref();
    const socket: Socket = createConnection({ path, allowHalfOpen: true });
    socket.on('error', () => resolve(false));
    socket.on('connect', () => socket.end(JSON.stringify(start)));
    socket.on('data', () => resolve(true));
    socket.on('close', () => resolve(false));
  });
}

/** Removes the name that a killed instance left, unless a new one has taken it at this very moment. */
async function removeAbandoned(path: string) {
  const aside = `${path}.${randomUUID().slice(0, 8)}`;
  try {
    await rename(path, aside);
  } catch {
    return;
  }
  const isAlive = await new Promise<boolean>((resolve) => {
    const socket = createConnection(aside, () => resolve(true)).on('error', () => resolve(false));
    socket.on('connect', () => socket.destroy());
  });
  if (isAlive) await link(aside, path).catch(() => {});
  await rm(aside, { force: true });
}

const close = (server: Server) => new Promise<void>((resolve) => server.close(() => resolve()));
