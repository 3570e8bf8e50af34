/*
 * Runs the service through three short connections and counts its notices that events may have
 * been missed. Reading `events` opens the stream, each connection brings two events and ends, and
 * fake time carries the stream on to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DomainObjectHandle } from '@vorn/kernel';
import type { serverObject } from '@vorn/plugin-core/contracts';
import { type AgentEvent, STREAM_RECONNECTED } from '../events/agentEvents';
import { ChatWindowService } from './ChatWindowService';

/**
 * `subscribe` never reports a status, so the service keeps its first connection details
 * throughout.
 */
const server = {
  subscribe: () => () => {},
  methods: { connect: async () => ({ baseUrl: 'http://agent.test', username: '', password: '' }) },
} as unknown as DomainObjectHandle<typeof serverObject>;

// Ending after two events acts as a lost connection, which makes the stream read again.
vi.mock('./readEvents', () => ({
  async *readEvents(): AsyncGenerator<AgentEvent> {
    yield { type: 'server.connected', properties: {} };
    yield { type: 'session.idle', properties: {}, sessionId: 's' };
  },
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('says once for each connection that something may have been missed before it', async () => {
  const renewLists = vi.fn();
  const service = new ChatWindowService(() => server, renewLists);
  const heard: string[] = [];
  service.events.subscribe(({ type }) => heard.push(type));
  const idle = () => heard.filter((type) => type === 'session.idle').length;
  // Each connection ends with one idle event, so three of them mean three connections. Time moves
  // in steps because the stream needs both timers and promises to get there.
  while (idle() < 3) await vi.advanceTimersByTimeAsync(1000);
  service.dispose();
  // The service itself adds the first notice, after the first event it hears; the later two come
  // from the stream. Each one also renews the lists.
  expect(heard.filter((type) => type === STREAM_RECONNECTED)).toHaveLength(3);
  expect(renewLists).toHaveBeenCalledTimes(3);
});
