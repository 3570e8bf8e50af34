import { setTimeout as delay } from 'node:timers/promises';

export interface SilenceOptions {
  fetch: typeof fetch;
  pauseMs: number;
  answerMs: number;
  /** Ends the watch. */
  signal: AbortSignal;
}

/** A single one means little: the server may be at something large. */
const MISSED_ANSWERS = 3;

/** Settles once the server has stopped answering, with true; with false when the watch ended before. */
export async function waitForSilence(
  baseUrl: string,
  { fetch, pauseMs, answerMs, signal }: SilenceOptions,
): Promise<boolean> {
  let missed = 0;
  while (missed < MISSED_ANSWERS) {
    // Ends early when it is called off.
    await delay(pauseMs, undefined, { ref: false, signal }).catch(() => {});
    if (signal.aborted) return false;
    // Any answer will do, also a refusal.
    const request = fetch(`${baseUrl}/global/health`, { signal: AbortSignal.timeout(answerMs) });
    const isAnswered = await request
      .then((answer) => answer.body?.cancel())
      .then(
        () => true,
        () => false,
      );
    missed = isAnswered ? 0 : missed + 1;
  }
  return !signal.aborted;
}
