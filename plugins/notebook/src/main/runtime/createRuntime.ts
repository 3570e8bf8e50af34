import { homedir } from 'node:os';
import { join } from 'node:path';
import { queryDaemonInfo } from '@vorn/stand-in-runtimed';
import { NotebookHostService } from '../host/NotebookHostService';
import type { NotebookParts } from '../provideNotebooks';

/** Uses the daemon that listens already. */
export function createRuntime(): Omit<NotebookParts, 'originFolder'> {
  const socketPath = process.env.RUNTIMED_SOCKET_PATH?.trim() || join(homedir(), '.cache/runt/runtimed.sock');
  const ensureAvailable = async () =>
    (await queryDaemonInfo({ socketPath }))
      ? { status: 'external' as const }
      : { status: 'failed' as const, reason: 'The bundled runtimed daemon is unavailable.' };
  return {
    socketPath,
    createHost: (options) =>
      new NotebookHostService({
        ...options,
        socketPath,
        checkTyposquats: () => [],
        manager: { ensureAvailable, dispose: async () => {} },
      }),
    createPreparer: () => ({ prepare: async () => ({ outcome: 'skipped' }) }),
    isSuspicious: () => false,
  };
}
