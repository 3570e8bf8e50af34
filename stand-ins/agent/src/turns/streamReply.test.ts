/*
 * Runs streamReply against a made-up endpoint on a faked clock, so that hours of waiting pass at
 * once. askUntilBack makes a stream that fails until a given second, collects each status that
 * streamReply tells, and hands back the result, those statuses and the seconds gone by. The tests
 * then hold that time between bounds and match the statuses as one text of words.
 */
import type { SessionStatus } from '@vorn/agent-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ModelCallError, type ModelChunk } from '../models/model';
import { wait } from '../wait';
import type { ReplyWriter } from './ReplyWriter';
import { streamReply } from './streamReply';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Trouble = { reading?: number; isUnderWay?: boolean; retry?: ModelCallError['retry']; said?: string };

/**
 * Asks a server that is back after so many seconds. Each attempt before takes its time until it is given up, perhaps with
 * half an answer, and the model its own until the first word.
 */
async function askUntilBack(
  backAfter: number,
  connecting: number,
  { reading = 0, isUnderWay = false, retry = { isAway: true }, said }: Trouble = {},
) {
  const { signal } = new AbortController();
  const start = Date.now();
  const seconds = () => (Date.now() - start) / 1000;
  const told: SessionStatus['type'][] = [];
  let saidBefore = '';
  // Each attempt calls this anew and looks at the clock only as it begins, so one that starts just
  // before the server is back still fails.
  async function* stream(): AsyncGenerator<ModelChunk> {
    if (seconds() < backAfter) {
      await wait(connecting * 1000, signal);
      if (said) yield { type: 'text', text: said };
      throw new ModelCallError({ message: 'Could not reach it' }, retry);
    }
    await wait(reading * 1000, signal);
    // Taken before the first word comes. With a minute of reading, "busy" is already in it, told
    // by the timer of 12 seconds; without reading, only the word itself brings it.
    saidBefore = told.join(' ');
    yield { type: 'text', text: 'Here it is' };
  }
  const reply = streamReply({
    stream,
    request: { system: '', conversation: () => [], tools: [], mustCallTool: false, signal },
    writer: { write() {}, endText() {}, beginAnew() {} } as unknown as ReplyWriter,
    onCall: () => {},
    onStatus: ({ type }) => told.push(type),
    isUnderWay,
  });
  // Both outcomes are handled before the clock runs, so a failure becomes a text to compare and
  // not an unhandled rejection.
  const result = reply.then(
    ({ text }) => text,
    (error: Error) => error.message,
  );
  await vi.runAllTimersAsync();
  return { result: await result, told: told.join(' '), saidBefore, seconds: seconds() };
}

test.each([
  ['no network leads there', 0],
  ['no computer has its address', 3],
  ['nothing comes back', 10.5],
])(
  'a server that is off is said to be away until it is an error after half a minute, where %s',
  async (_, connecting) => {
    // An absence is measured from its first failure, with 3 seconds between attempts. At 10.5
    // seconds each they fail at 10.5, 24 and 37.5, and the last is 27 seconds after the first,
    // more than the 25 allowed.
    const { result, told, seconds } = await askUntilBack(Infinity, connecting);
    expect(result).toBe('Could not reach it');
    expect(told).toMatch(/^retry( retry)*$/);
    expect(seconds).toBeGreaterThan(25);
    expect(seconds).toBeLessThan(40);
  },
);

test.each([
  ['answers at once', 0, /^retry( retry)*$/],
  ['reads for long', 60, /^retry( retry)* busy$/],
])('a server that is back after 20 seconds and %s is no longer said to be away', async (_, reading, saidBefore) => {
  const answered = await askUntilBack(20, 3, { reading });
  expect(answered).toMatchObject({ result: 'Here it is', told: expect.stringMatching(/^retry( retry)* busy$/) });
  expect(answered.saidBefore).toMatch(saidBefore);
});

test('a network that goes away again while the model reads is waited for each time, but not for ever', async () => {
  // After 12 silent seconds an attempt no longer counts as away, so each failure here is a new
  // absence. The sixth ends it, after 195 seconds.
  expect(await askUntilBack(70, 30)).toMatchObject({ result: 'Here it is' });
  expect(await askUntilBack(Infinity, 30)).toMatchObject({ result: 'Could not reach it' });
});

const HOUR = 3600;

test.each<[why: string, backAfter: number, trouble: Trouble]>([
  ['its network is away', 7 * HOUR, {}],
  ['its server starts anew', 20, { retry: { isAway: true, isOff: true } }],
  ['its provider is busy', 7 * HOUR, { retry: {} }],
  ['its provider names a time', 3 * HOUR, { retry: { after: 3 * HOUR * 1000 } }],
  ['an answer breaks off', 1, { retry: {}, said: 'Here' }],
])('who has seen a turn begin finds it done in the morning, though %s', async (_why, backAfter, trouble) => {
  // An attempt under way costs up to 10 seconds and the pause after it at most 30, so 40 is the
  // worst case.
  const { result, seconds } = await askUntilBack(backAfter, 10, { ...trouble, isUnderWay: true });
  expect(result).toBe('Here it is');
  expect(seconds - backAfter).toBeLessThan(45);
});

test.each<[why: string, trouble: Trouble, hours: number]>([
  ['its network stays away', {}, 8],
  ['its provider stays busy', { retry: { after: 0 } }, 8],
  ['each answer breaks off, and is paid for', { retry: {}, said: 'Here' }, 0.1],
  ['its provider names a time in a week', { retry: { after: 168 * HOUR * 1000 } }, 0.01],
])('a turn that has had an answer does not go on for ever where %s', async (_why, trouble, hours) => {
  // Six broken answers take 60 seconds and the pauses between them 2, 4, 8, 16 and 30, two minutes
  // in all. A pause of a week is over the limit at the first failure.
  const { result, seconds } = await askUntilBack(Infinity, 10, { ...trouble, isUnderWay: true });
  expect(result).toBe('Could not reach it');
  expect(seconds).toBeLessThan(hours * HOUR + 60);
});

test('whoever has just prompted reads at once that nothing runs there, or that the answer broke off', async () => {
  expect(await askUntilBack(1, 0, { retry: { isAway: true, isOff: true } })).toMatchObject({ told: '' });
  expect(await askUntilBack(1, 0, { retry: {}, said: 'Here' })).toMatchObject({ told: '' });
});
