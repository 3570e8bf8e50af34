import type { DependencyStatus, Lifecycle, NotebookClient, RuntimeState } from '../protocol';
import { openKnownNotebook, type PeerOptions } from './relay';

export interface RuntimeStateStream {
  subscribe(next: (state: RuntimeState) => void, error?: (error: Error) => void): { unsubscribe(): void };
}

/** A copy of a notebook for code of this process, with what it may ask of the notebook's Python. */
export interface NotebookSession {
  readonly client: NotebookClient;
  readonly runtimeState$: RuntimeStateStream;
  getDependencyStatus(): Promise<DependencyStatus>;
  /** Approves the packages of this fingerprint. Others, that were named meanwhile, are refused. */
  approveTrust(fingerprint: string): Promise<null>;
  getRuntimeStatus(): Promise<{ lifecycle: Lifecycle }>;
  restartKernel(): Promise<null>;
  syncEnvironment(): Promise<null>;
  close(): Promise<void>;
}

/** Opens a notebook that somebody else opened before. */
export async function openNotebook(notebookId: string, options: PeerOptions): Promise<NotebookSession> {
  const relay = await openKnownNotebook(notebookId, options);
  // Documents are a large part of the binding, and most programs only pass them on.
  const { NotebookClient } = await import('../protocol/NotebookClient');
  const client = new NotebookClient(relay);
  const errorListeners = new Set<(error: Error) => void>();
  relay.onClose(() => {
    const error = new Error('The notebook runtime closed the connection.');
    for (const listener of errorListeners) listener(error);
    client.close();
  });
  await client.synced;
  return {
    client,
    runtimeState$: {
      subscribe(next, error) {
        const stop = client.onStateChange(() => next(client.state));
        if (error) errorListeners.add(error);
        return {
          unsubscribe: () => {
            stop();
            if (error) errorListeners.delete(error);
          },
        };
      },
    },
    getDependencyStatus: () => client.request('dependencies'),
    approveTrust: (fingerprint) => client.request('approve', { fingerprint }),
    getRuntimeStatus: async () => ({ lifecycle: client.state.lifecycle }),
    restartKernel: () => client.request('restart'),
    syncEnvironment: () => client.request('syncEnvironment'),
    close: async () => {
      errorListeners.clear();
      relay.close();
    },
  };
}
