// The program `runtimed`.
import { existsSync } from 'node:fs';
import { startDaemon } from './startDaemon';

/** How long it stays when the program that started it is gone, and nobody else uses it. */
const ALONE_MS = 60_000;
const LOOK_MS = 5_000;

async function run() {
  const parent = process.ppid;
  const daemon = await startDaemon();
  // Another one listens already.
  if (!daemon) return;

  const stop = async () => {
    await daemon.stop();
    process.exit(0);
  };
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void stop());
  // Ctrl+C in a terminal reaches every process of the program, which then ends this one in its own time.
  process.on('SIGINT', () => {});

  // A fault in one notebook must not cost the others their variables.
  process.on('uncaughtException', (error) => daemon.log(`Unexpected: ${error.stack ?? error.message}`));

  let aloneSince: number | undefined;
  const look = async () => {
    const isNeeded = process.ppid === parent || daemon.clients() > 0 || (await daemon.isBusy());
    // Nobody finds the way back to it without its socket.
    const limit = existsSync(daemon.socketPath) ? ALONE_MS : 0;
    if (isNeeded) aloneSince = undefined;
    else if (Date.now() - (aloneSince ??= Date.now()) >= limit) await stop();
  };
  setInterval(() => void look(), LOOK_MS);
}

void run();
