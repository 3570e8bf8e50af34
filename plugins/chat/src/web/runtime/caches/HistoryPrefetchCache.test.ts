/*
 * Checks that a prefetched history request which is rejected gives way to a fresh call.
 */
import type { AgentClient } from '@vorn/agent-client';
import { expect, it } from 'vitest';
import { HistoryPrefetchCache, serveFromHistoryPrefetch } from './HistoryPrefetchCache';

it('an early request that failed does not fail the chat', async () => {
  // The prefetch uses up the first answer, which rejects; the call made after that failure gets
  // the second.
  const answers = [Promise.reject(new Error('not yet')), Promise.resolve('the history')];
  const session = { get: async () => 'the session', messages: () => answers.shift() };
  const client = { session } as unknown as AgentClient;
  const cache = new HistoryPrefetchCache();
  cache.prefetch('s', client);
  const served = serveFromHistoryPrefetch(client, 's', cache);
  expect(await served.session.messages({ sessionID: 's', limit: 50 })).toBe('the history');
});
