/*
 * Runs OAuth sign-ins through whichever client the caller hands in, and remembers one
 * AbortController per provider id while a completion waits. Starting an authorization leaves that
 * map untouched; only a completion registers there. Cancelling from another call aborts the
 * registered signal, which the waiting completion then reports as a business error.
 */
import { KernelError } from '@vorn/kernel';
import type { OAuthAuthorization } from '../../contracts';
import type { ModelsClient } from './ModelsClient';
import { toBusinessError } from './toBusinessError';

/** Sign-ins with a provider that wait for the user, one for each provider. */
export class ProviderSignIns {
  readonly #waiting = new Map<string, AbortController>();

  async authorize(
    client: ModelsClient,
    aiProviderId: string,
    method: number,
    inputs: Record<string, string>,
  ): Promise<OAuthAuthorization> {
    try {
      const answer = await client.authorizeAiProviderOAuth(aiProviderId, method, inputs);
      return { url: answer.url, method: answer.method, instructions: answer.instructions };
    } catch (error) {
      throw toBusinessError(error, 'Could not start authorization.');
    }
  }

  /** Settles when the user has signed in. Another completion for the same provider takes its place. */
  async complete(client: ModelsClient, aiProviderId: string, method: number, code?: string): Promise<void> {
    this.cancel(aiProviderId);
    const attempt = new AbortController();
    this.#waiting.set(aiProviderId, attempt);
    try {
      await client.completeAiProviderOAuth(aiProviderId, method, code, attempt.signal);
    } catch (error) {
      // The signal decides, not the kind of error: whatever the client rejects with after an abort
      // counts as cancelled.
      if (attempt.signal.aborted) throw new KernelError('BUSINESS', 'Authorization cancelled.', { cause: error });
      throw toBusinessError(error, 'Authorization failed.');
    } finally {
      // A later completion may have put its own controller here; deleting without this comparison
      // would put that one out of reach of cancel.
      if (this.#waiting.get(aiProviderId) === attempt) this.#waiting.delete(aiProviderId);
    }
  }

  cancel(aiProviderId: string): void {
    this.#waiting.get(aiProviderId)?.abort();
    this.#waiting.delete(aiProviderId);
  }

  cancelAll(): void {
    for (const aiProviderId of this.#waiting.keys()) this.cancel(aiProviderId);
  }
}
