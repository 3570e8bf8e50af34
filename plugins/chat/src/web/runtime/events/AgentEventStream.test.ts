/*
 * Checks how the stream spaces its attempts and what its listeners hear, on fake timers so that no
 * test really waits. The helper notes the fake time at which each attempt begins and turns
 * neighbouring times into seconds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type AgentEvent, STREAM_RECONNECTED } from './agentEvents';
import { AgentEventStream } from './AgentEventStream';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const event = { type: 'session.idle', properties: { sessionID: 's' } };

async function* one() {
  yield event;
}
async function* none() {}

/** Lets the stream try `count` times and answers how many seconds it waited before each attempt but the first. */
async function waitsOf(attempt: () => Promise<{ stream: AsyncIterable<unknown> }>, count: number) {
  const times: number[] = [];
  const stream = new AgentEventStream(() => {
    times.push(Date.now());
    return attempt();
  });
  const heard: AgentEvent[] = [];
  stream.subscribe((item) => heard.push(item));
  // The async form also lets the promises of an attempt settle between timers.
  while (times.length < count) await vi.advanceTimersByTimeAsync(1000);
  stream.dispose();
  return { waits: times.slice(1).map((time, index) => (time - (times[index] ?? 0)) / 1000), heard };
}

it('waits longer after each failure, also when the server answers and says nothing', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const refused = await waitsOf(() => Promise.reject(new Error('refused')), 8);
  // After 16 the delay doubles to 32, which the limit cuts to 30.
  expect(refused.waits).toEqual([1, 2, 4, 8, 16, 30, 30]);
  const silent = await waitsOf(async () => ({ stream: none() }), 4);
  expect(silent.waits).toEqual([1, 2, 4]);
  expect(silent.heard).toEqual([]);
});

it('begins anew after a good stream, and says that something may have been missed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  let attempts = 0;
  const answers = await waitsOf(async () => {
    attempts++;
    if (attempts <= 2) throw new Error('refused');
    return { stream: attempts === 3 || attempts === 5 ? one() : none() };
  }, 6);
  // Two refusals raise the next delay to 4, but the item of attempt 3 sets it back to 1. Silent
  // attempt 4 waits that 1, and attempt 5 delivers again.
  expect(answers.waits).toEqual([1, 2, 1, 1, 1]);
  // Attempt 3 is the first connection and attempts 4 and 6 deliver nothing, so just attempt 5 is
  // announced.
  expect(answers.heard.map(({ type }) => type)).toEqual(['session.idle', STREAM_RECONNECTED, 'session.idle']);
});
