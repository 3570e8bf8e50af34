/*
 * Narrows the server's status to the few shapes the chat needs, so that a reader of
 * 'loading-model' or 'error' can count on an id or a message. Switched off, stopping and idle all
 * become 'idle'.
 */
import type { ModelServerStatus } from '../../contracts';

export type NormalizedServerStatus =
  | { status: 'idle' | 'preparing-runtime' | 'starting' }
  | { status: 'ready'; loadedModelId?: string }
  | { status: 'loading-model'; modelId: string }
  | { status: 'error'; message: string };

/** What the chat has to know of the server; null where the status says too little. */
export function normalizeModelServerStatus(status: ModelServerStatus): NormalizedServerStatus | null {
  switch (status.status) {
    case 'idle':
    case 'disconnected':
    case 'stopping':
      return { status: 'idle' };
    case 'preparing-runtime':
    case 'starting':
      return { status: status.status };
    case 'ready':
      // A missing or empty id spreads nothing, so the key is absent.
      return { status: 'ready', ...(status.loadedModelId && { loadedModelId: status.loadedModelId }) };
    case 'loading-model':
      // Without an id the shape cannot be kept, hence null.
      return status.modelId ? { status: 'loading-model', modelId: status.modelId } : null;
    case 'error':
      return status.message ? { status: 'error', message: status.message } : null;
  }
}
