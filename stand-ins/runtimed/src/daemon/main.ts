// The program `runtimed`.
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type RunningDaemon, startDaemon } from './startDaemon';

/** How long it stays when the program that started it is gone, and nobody else uses it. */
const ALONE_MS = 60_000;
const LOOK_MS = 5_000;

async function run() {
  // The program says who it is: it may have ended before this process could look.
  const program = Number(process.env.VORN_PARENT_PID);
  const parent = program || process.ppid;
  const ownRelease = await readRelease();
  let daemon: RunningDaemon | undefined;
  const stop = async () => {
    await daemon?.stop();
    process.exit(0);
  };
  /** `askers` are the connections that don't count. */
  const isNeeded = async (askers = 0) =>
    !daemon || process.ppid === parent || daemon.clients() > askers || (await daemon.isBusy());
  daemon = await startDaemon({
    // The program that started this one was killed, and the next one is of another version: it must not use this one.
    async endFor(release) {
      if (release === ownRelease || (await isNeeded(1))) return false;
      void stop();
      return true;
    },
    isLeft: () => program > 0 && process.ppid !== program,
    end: () => void stop(),
  });
  // Another one listens already.
  if (!daemon) return;
  const { socketPath, log } = daemon;

  for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void stop());
  // Ctrl+C in a terminal reaches every process of the program, which then ends this one in its own time.
  process.on('SIGINT', () => {});

  // A fault in one notebook must not cost the others their variables.
  process.on('uncaughtException', (error) => log(`Unexpected: ${error.stack ?? error.message}`));

  let aloneSince: number | undefined;
  const look = async () => {
    // Nobody finds the way back to it without its socket.
    const limit = existsSync(socketPath) ? ALONE_MS : 0;
    if (await isNeeded()) aloneSince = undefined;
    else if (Date.now() - (aloneSince ??= Date.now()) >= limit) await stop();
  };
  setInterval(() => void look(), LOOK_MS);
}

/** The digest that the build wrote beside the program. */
async function readRelease(): Promise<string | undefined> {
  try {
    const text = await readFile(join(dirname(process.execPath), 'release.json'), 'utf8');
    return (JSON.parse(text) as { sha256: string }).sha256;
  } catch {
    return undefined;
  }
}

void run();
