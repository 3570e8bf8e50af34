import { expect, test } from 'vitest';
import { unreachable } from './endpoint';

/** What Node.js tells of a host whose addresses fail with these codes. */
function failureOf(...codes: string[]): Error {
  const errors = codes.map((code) => Object.assign(new Error(`connect ${code}`), { code }));
  const several = Object.assign(new AggregateError(errors), { code: codes[0] });
  return new TypeError('fetch failed', { cause: codes.length > 1 ? several : errors[0] });
}

test.each([
  ['the network is not back yet', ['EHOSTUNREACH'], true],
  ['no name can be looked up yet', ['EAI_AGAIN'], true],
  ['none of its addresses can be reached yet', ['ETIMEDOUT', 'ENETUNREACH'], true],
  ['one of its addresses refuses', ['ETIMEDOUT', 'ECONNREFUSED'], false],
  ['its name is mistyped', ['ENOTFOUND'], false],
])('whether an endpoint is waited for that has not answered yet, where %s', (_why, codes, isAwaited) => {
  const { retry } = unreachable('https://models.example/v1', failureOf(...codes));
  expect(retry).toEqual({ isAway: true, ...(!isAwaited && { isOff: true }) });
});
