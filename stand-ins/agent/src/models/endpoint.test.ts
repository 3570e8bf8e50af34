/*
 * Checks how failures of an endpoint are sorted and how long a silent answer is waited for. The
 * first two tests need no network: one builds the errors of fetch by hand, the other replaces
 * fetch. The last one talks to a real local server and moves only the timers of the silence limit.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ask, connect, unreachable } from './endpoint';
import { ContextFullError } from './model';

/** What Node.js tells of a host whose addresses fail with these codes. */
function failureOf(...codes: string[]): Error {
  const errors = codes.map((code) => Object.assign(new Error(`connect ${code}`), { code }));
  // The whole carries the code of its first error only, so a refusal in second place shows just in
  // the list.
  const several = Object.assign(new AggregateError(errors), { code: codes[0] });
  return new TypeError('fetch failed', { cause: codes.length > 1 ? several : errors[0] });
}

test.each([
  ['the network is not back yet', ['EHOSTUNREACH'], true],
  ['no name can be looked up yet', ['EAI_AGAIN'], true],
  ['none of its addresses can be reached yet', ['ETIMEDOUT', 'ENETUNREACH'], true],
  ['one of its addresses refuses', ['ETIMEDOUT', 'ECONNREFUSED'], false],
  ['its name is mistyped', ['ENOTFOUND'], false],
  ['the sign-in of a network answers in its place', ['ERR_TLS_CERT_ALTNAME_INVALID'], false],
])('whether an endpoint is waited for that has not answered yet, where %s', (_why, codes, isAwaited) => {
  const { retry } = unreachable('https://models.example/v1', failureOf(...codes));
  expect(retry).toEqual({ isAway: true, ...(!isAwaited && { isOff: true }) });
});

test('a gateway with a limit of its own says that a chat is too long for it', async () => {
  // The status 400 is not one of a busy endpoint, so the wording "token count of 131072 exceeds"
  // decides.
  const error = { message: 'prompt token count of 131072 exceeds the limit of 128000' };
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ error }, { status: 400 }));
  onTestFinished(() => void vi.restoreAllMocks());
  await expect(ask('https://models.example/v1', {})).rejects.toThrow(ContextFullError);
});

test('an answer that stands still for half an hour is over, but not one that has yet to begin', async () => {
  let answer!: ServerResponse;
  const server = createServer((_request, response) => {
    answer = response;
    // Lets fetch resolve while no byte of the body has come.
    response.flushHeaders();
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await vi.waitUntil(() => server.listening);
  const { body } = await connect({}).fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`);
  // Faked only once the connection stands. The delay from node:timers/promises still takes real
  // time, which the bytes need to arrive.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const reader = body!.getReader();
  const pass = async (minutes: number) => {
    // What has been sent has to arrive first.
    await delay(50);
    vi.advanceTimersByTime(minutes * 60_000);
  };
  // No limit runs before the first byte, so 300 minutes pass unharmed. Afterwards each wait has
  // its own 30 minutes: 29 are fine, and 31 cancel the answer.
  const first = reader.read();
  await pass(300);
  answer.write('data: 1\n\n');
  expect((await first).done).toBe(false);
  const second = reader.read();
  await pass(29);
  answer.write('data: 2\n\n');
  expect((await second).done).toBe(false);
  // Listens before the time moves, or the close could be missed.
  const isClosed = once(answer, 'close');
  void reader.read();
  await pass(31);
  await isClosed;
});
