/*
 * Asks a starting server for its health again and again until it gives a version or the time is
 * up. A single request either yields an answer, which ends the loop, or throws, which leads to
 * another try after a pause.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { StartupError } from './StartupError';

interface HealthProbeOptions {
  fetch: typeof fetch;
  authorization: string;
  timeoutMs: number;
  requestTimeoutMs: number;
  retryDelayMs: number;
}

async function askHealth(baseUrl: string, { fetch, authorization, requestTimeoutMs }: HealthProbeOptions) {
  const response = await fetch(`${baseUrl}/global/health`, {
    headers: { Authorization: authorization },
    signal: AbortSignal.timeout(requestTimeoutMs),
  });
  // Returned rather than thrown, because asking again with the same credentials would not help:
  // the loop ends at once.
  if (response.status === 401) return { refused: true } as const;
  if (!response.ok) throw new StartupError(`Vorn health check returned HTTP ${response.status}.`);
  const { healthy, version } = (await response.json()) as { healthy?: unknown; version?: unknown };
  if (healthy === true && typeof version === 'string' && version !== '') return { version } as const;
  throw new StartupError('Vorn server returned an invalid health response.');
}

/** Asks until the server is healthy, and answers its version. */
export async function probeHealth(baseUrl: string, options: HealthProbeOptions): Promise<string> {
  const deadline = performance.now() + options.timeoutMs;
  for (;;) {
    try {
      const answer = await askHealth(baseUrl, options);
      if (answer.version !== undefined) return answer.version;
    } catch (error) {
      // The deadline is looked at only after a failure, so there is at least one request, and the
      // caller gets the error of the last one.
      if (performance.now() >= deadline) throw error;
      await delay(options.retryDelayMs);
      continue;
    }
    throw new StartupError('Vorn server rejected its per-launch credentials.');
  }
}
