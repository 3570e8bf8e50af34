import { closeSync, linkSync, mkdirSync, openSync, rmSync } from 'node:fs';
import { lstat, rm, symlink } from 'node:fs/promises';
import { createConnection, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { isOnNetwork, socketFolderOf } from '@vorn/kernel/sockets';
import type { Dispose } from '../DesktopShell';
import { claimForComputer, showSignsOfLife } from './secondComputer';

/** What a start hears of the instance that it found. */
type Answer = 'taken' | 'ending';

const ANSWER_LIMIT_MS = 10_000;
const SOCKET_NAME = 'instance.sock';
const TURN_LIMIT_MS = 5000;

export interface SecondStart {
  arguments: string[];
  folder: string;
}

export interface SingleInstance {
  /** Settles when another computer has worked with the data folder meanwhile, as one may while this one sleeps. */
  taken?: Promise<void>;
  /** A later start handed over what it was started with, and ends. Those that came before are given at once. */
  onSecondStart(listener: (start: SecondStart) => void): Dispose;
  /** This instance is about to end: later starts wait for its end and then are the first themselves. */
  retire(): void;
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
  // Everything waits for this, and nothing else runs yet: no step leaves the thread that need not.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const instance = await becomeFirst(socketFolderOf(dataFolder), start);
  if (!instance || !isOnNetwork(dataFolder)) return instance;
  try {
    claimForComputer(dataFolder);
  } catch (error) {
    await instance.release();
    throw error;
  }
  let leave = () => Promise.resolve();
  const taken = new Promise<void>((resolve) => (leave = showSignsOfLife(dataFolder, resolve)));
  return {
    ...instance,
    taken,
    async release() {
      await leave();
      await instance.release();
    },
  };
}

/** Answers undefined when another instance of this computer is the first. */
async function becomeFirst(place: string, start: SecondStart): Promise<SingleInstance | undefined> {
  const folder = openSync(place, 'r');
  try {
    // The path of a socket has room for about a hundred letters, and this way every folder fits.
    const path = `/proc/self/fd/${folder}/${SOCKET_NAME}`;
    while (true) {
      const instance = await listen(path, join(place, SOCKET_NAME));
      if (instance) return instance;
      if (await handOver(path, start)) return undefined;
      await removeAbandoned(path);
    }
  } finally {
    closeSync(folder);
  }
}

/** Takes the name, or answers undefined when it is taken. */
async function listen(path: string, lastingPath: string): Promise<SingleInstance | undefined> {
  const early: SecondStart[] = [];
  const listeners = new Set<(start: SecondStart) => void>();
  const waiting = new Set<Socket>();
  let isRetired = false;
  const answer = (socket: Socket, text: Answer) => socket.write(text);
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = '';
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('data', (part: string) => (text += part));
    socket.on('end', () => {
      // A look whether anybody is here says nothing.
      if (!text) return void socket.end();
      if (isRetired) {
        waiting.add(socket);
        answer(socket, 'ending');
        return;
      }
      answer(socket, 'taken');
      socket.end();
      const start = JSON.parse(text) as SecondStart;
      if (listeners.size === 0) early.push(start);
      for (const listener of listeners) listener(start);
    });
  });
  // Listening under the name itself would leave a moment in which it exists but nobody answers.
  const ownPath = `${path}.${Math.random().toString(36).slice(2)}`;
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(ownPath, resolve));
  try {
    linkSync(ownPath, path);
  } catch (error) {
    await close(server);
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return undefined;
    throw error;
  } finally {
    rmSync(ownPath, { force: true });
  }
  server.unref();
  return {
    onSecondStart(listener) {
      listeners.add(listener);
      for (const start of early.splice(0)) listener(start);
      return () => listeners.delete(listener);
    },
    retire() {
      isRetired = true;
    },
    async release() {
      await rm(lastingPath, { force: true });
      for (const socket of waiting) socket.destroy();
      await close(server);
    },
  };
}

/** Answers whether a living instance took the arguments. One that is ending is waited for. */
function handOver(path: string, start: SecondStart): Promise<boolean> {
  return new Promise((resolve) => {
    // One that has the name but does not answer still works with the folder.
    const limit = setTimeout(resolve, ANSWER_LIMIT_MS, true).unref();
    const socket: Socket = createConnection({ path, allowHalfOpen: true });
    socket.on('error', () => resolve(false));
    socket.on('connect', () => socket.end(JSON.stringify(start)));
    socket.on('data', (answer) => {
      clearTimeout(limit);
      if (answer.toString() === ('taken' satisfies Answer)) resolve(true);
    });
    socket.on('close', () => resolve(false));
  });
}

/**
 * Removes the name that a killed instance left. One process at a time does so and looks again first: else it could
 * remove the name of one that was quicker.
 */
async function removeAbandoned(path: string) {
  const turn = `${path}.turn`;
  try {
    // A link and no folder: it takes no room, which a full disk has none of.
    await symlink(SOCKET_NAME, turn);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    const since = await lstat(turn).catch(() => undefined);
    // Whoever had the turn was killed in the middle of it.
    if (since && Date.now() - since.mtimeMs > TURN_LIMIT_MS) await rm(turn, { recursive: true, force: true });
    await wait(10);
    return;
  }
  if (await isAbandoned(path)) await rm(path, { force: true });
  await rm(turn, { force: true });
}

/** A name that is not there is not abandoned: at this very moment somebody may take it. */
function isAbandoned(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = createConnection(path, () => {
      socket.destroy();
      resolve(false);
    });
    socket.on('error', (error: NodeJS.ErrnoException) => resolve(error.code === 'ECONNREFUSED'));
  });
}

const close = (server: Server) => new Promise<void>((resolve) => server.close(() => resolve()));
