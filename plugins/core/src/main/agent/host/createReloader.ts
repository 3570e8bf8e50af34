import { type Logger, messageOf } from '@vorn/kernel';
import { createGlobalAgentClient } from '../../models/globalAgentClient';
import type { VornServerManager } from '../server-process/VornServerManager';

interface ReloaderOptions {
  server: () => VornServerManager;
  delayMs: number;
  /** The agent knows what has changed. */
  onReloaded: () => Promise<void>;
  logger: Pick<Logger, 'warn'>;
}

/** Has a running agent read its configuration anew, once for a burst of changes. What it is at goes on. */
export function createReloader({ server, delayMs, onReloaded, logger }: ReloaderOptions) {
  let timer: NodeJS.Timeout | undefined;
  const reload = async () => {
    const { isRunning, isStarting } = server();
    // The next one reads it when it starts.
    if (!isRunning && !isStarting) return;
    await createGlobalAgentClient(await server().ensureRunning()).global.dispose();
    await onReloaded();
  };
  return {
    onChanged(): void {
      clearTimeout(timer);
      timer = setTimeout(() => {
        reload().catch((error: unknown) =>
          logger.warn(`Vorn did not read its configuration anew: ${messageOf(error)}`),
        );
      }, delayMs);
    },
    cancel: () => clearTimeout(timer),
  };
}
