import { createWriteStream, statSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { decodeFrame, encodeFrame } from '@vorn/notebook-client/protocol';
import { type Answer, type DaemonInfo, FramedSocket, type Greeting } from '@vorn/notebook-client/socket';
import { version } from '../version';
import { listenAlone } from './listenAlone';
import type { Notebooks } from './Notebooks';
import { defaultDataFolder, defaultSocketPath } from './places';

const LEAVING_MS = 100;
const LONGEST_LOG = 1_000_000;

export interface DaemonOptions {
  socketPath?: string;
  dataFolder?: string;
  /** Somebody asks who would use none but this release. Answers whether the daemon ends now. */
  endFor?: (release: string) => Promise<boolean>;
  /** Whether the program that started it was killed. */
  isLeft?: () => boolean;
  /** Somebody wants a daemon that is left to end. */
  end?: () => void;
}

export interface RunningDaemon {
  socketPath: string;
  /** How many connections are open. */
  clients(): number;
  isBusy(): Promise<boolean>;
  log(line: string): void;
  /** Ends every Python, and keeps what is not saved. */
  stop(): Promise<void>;
}

/** Undefined when a daemon answers at this place already. */
export async function startDaemon({
  socketPath = defaultSocketPath(),
  dataFolder = defaultDataFolder(),
  endFor,
  isLeft = () => false,
  end,
}: DaemonOptions = {}): Promise<RunningDaemon | undefined> {
  const sockets = new Set<Socket>();
  /** Who asks before all is in place waits for it. */
  const early: FramedSocket[] = [];
  let receive = (socket: FramedSocket): void => void early.push(socket);
  const server = createServer((socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    receive(new FramedSocket(socket));
  });
  const place = await listenAlone(server, socketPath);
  if (!place) return undefined;

  const socketFolder = join(place.socketFolder, 'k');
  // Of the kernels of a daemon that was killed.
  await rm(socketFolder, { recursive: true, force: true });
  await mkdir(dataFolder, { recursive: true, mode: 0o700 });
  const logPath = join(dataFolder, 'runtimed.log');
  const logSize = statSync(logPath, { throwIfNoEntry: false })?.size ?? 0;
  const logFile = createWriteStream(logPath, { flags: logSize > LONGEST_LOG ? 'w' : 'a', mode: 0o600 });
  const log = (line: string) => void logFile.write(`${new Date().toISOString()} ${line}\n`);
  log(`Version ${version} listens on ${socketPath}.`);

  // Documents and kernels are loaded with the first notebook: everybody starts the daemon, few open one.
  let notebooks: Promise<Notebooks> | undefined;
  const loadNotebooks = () =>
    (notebooks ??= import('./Notebooks').then(({ Notebooks }) => new Notebooks({ dataFolder, socketFolder, log })));

  const info: DaemonInfo = { version, socketPath, isDevMode: false };

  async function answer(socket: FramedSocket, frame: Uint8Array) {
    const reply = (answer: Omit<Answer, 'type'>) => socket.send(encodeFrame({ type: 'answer', ...answer }));
    try {
      const greeting = decodeFrame<Greeting>(frame).head;
      switch (greeting.type) {
        case 'info':
          if (greeting.release && (await endFor?.(greeting.release))) return socket.close();
          reply({ result: { ...info, isLeft: isLeft() } });
          break;
        case 'list':
          reply({ result: notebooks ? await (await notebooks).list() : [] });
          break;
        case 'end':
          reply({ result: null });
          if (isLeft()) end?.();
          break;
        case 'open': {
          const notebook = await (await loadNotebooks()).find(greeting);
          log(`${greeting.peerLabel} opened ${notebook.document.path ?? notebook.document.id}.`);
          reply({ result: { ...notebook.info, daemonVersion: version, socketPath, isDevMode: false } });
          notebook.connect(socket);
          break;
        }
        case 'telemetry':
          log(`${greeting.hostId} registered for telemetry. None is sent.`);
          reply({ result: null });
          socket.listen((change) => {
            const { allowed } = decodeFrame<{ allowed: boolean }>(change).head;
            log(`${greeting.hostId} ${allowed ? 'allows' : 'forbids'} telemetry. None is sent.`);
          });
          break;
        default:
          throw new Error('The notebook runtime does not know this request. Update both programs.');
      }
    } catch (error) {
      const { message, code } = error as Error & { code?: string };
      log(`A request failed: ${message}`);
      reply({ error: { message, code } });
      socket.close();
    }
  }

  receive = (socket) =>
    socket.listen((frame) => {
      socket.listen(undefined);
      void answer(socket, frame);
    });
  for (const socket of early) receive(socket);

  let stopped: Promise<void> | undefined;
  const stop = async () => {
    server.close();
    // A program that ends closes its notebooks and this daemon at once. Those who are still here then expect the next one.
    await sleep(LEAVING_MS);
    await (await notebooks)?.stop();
    for (const socket of sockets) socket.destroy();
    log('Stopped.');
    await new Promise<void>((resolve) => logFile.end(resolve));
    place.giveWay();
  };
  return {
    socketPath,
    clients: () => sockets.size,
    isBusy: async () => (await (await notebooks)?.list())?.some(({ busy }) => busy) ?? false,
    log,
    stop: () => (stopped ??= stop()),
  };
}
