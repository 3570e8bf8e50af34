/*
 * Checks what a person gets to read for a failure. Most cases build an error message with
 * formatEnvironmentError and read it back with readCondaError, so the written and the parsed form
 * are tested together. The rest cover values that are not conda's and the headline made from a
 * failure.
 */
import { expect, test } from 'vitest';
import { type CondaErrorCode, type CondaPolicy, formatEnvironmentError } from '../../contracts';
import { CONDA_ERROR_TEXTS, condaErrorHeadline, readCondaError } from './readCondaError';

/**
 * The policy travels inside the message text, as code and detail do, so it has to survive
 * formatting and parsing to reach the result.
 */
const read = (code: CondaErrorCode, detail?: string, policy?: CondaPolicy) =>
  readCondaError(new Error(formatEnvironmentError(code, detail, policy)), 'Fallback.');

test('only what conda says of itself is told', () => {
  // Neither a foreign message nor an object without text may leak through: toEqual would also fail
  // on a leftover code or detail.
  expect(readCondaError(new Error('EACCES: x'), 'Fallback.')).toEqual({ message: 'Fallback.' });
  expect(readCondaError({ code: 1 }, 'Fallback.')).toEqual({ message: 'Fallback.' });
});

// Each row holds a label, the failure, the expected message and the expected detail. An undefined
// detail means that nothing is left to explain.
test.each<[string, ReturnType<typeof read>, string, string | undefined]>([
  [
    'a policy with reasons',
    read('POLICY_BLOCKED', 'Blocked: numpy.\n\nNot reviewed.'),
    'Blocked: numpy.',
    'Not reviewed.',
  ],
  ['a policy without words', read('POLICY_BLOCKED'), CONDA_ERROR_TEXTS.POLICY_BLOCKED, undefined],
  ['a conflict', read('SOLVE_FAILED', 'tree'), CONDA_ERROR_TEXTS.SOLVE_FAILED, 'tree'],
  [
    'a file that is no package',
    read('INVALID_MATCHSPEC', 'The environment file is not valid.\n\nline 2'),
    'The environment file is not valid.',
    'line 2',
  ],
  [
    'a refused channel',
    read('NOT_SIGNED_IN', undefined, { refused: { org: null, channel: 'secure' } }),
    'secure needs a Fernhold account. Sign in to Fernhold, then try again.',
    undefined,
  ],
  [
    'a bridge that has a reason',
    read('PROVIDER_NOT_READY', 'fernhold-bridge-sidecar error: No space left.'),
    `${CONDA_ERROR_TEXTS.PROVIDER_NOT_READY} (No space left.)`,
    'fernhold-bridge-sidecar error: No space left.',
  ],
])('%s', (_, failure, message, detail) => {
  expect([failure.message, failure.detail]).toEqual([message, detail]);
});

test('a folder that is taken is named, a bridge that comes or goes is not explained', () => {
  // A drive path counts as absolute and is put into the message; the bare name below is not a
  // location, so the general text stands.
  expect(read('ENV_EXISTS', 'C:\\envs\\ml').message).toMatch(/^An environment already exists at C:\\envs\\ml\./);
  expect(read('ENV_EXISTS', 'ml').message).toBe(CONDA_ERROR_TEXTS.ENV_EXISTS);
  expect(read('PROVIDER_NOT_READY', 'bridge failed to start: x').message).toBe(CONDA_ERROR_TEXTS.PROVIDER_NOT_READY);
});

test('a conflict that a policy may have caused says so', () => {
  // The same code gets two headlines; only the policyNote flag tells them apart.
  expect(condaErrorHeadline(read('SOLVE_FAILED'))).toBe('Dependency conflict');
  expect(condaErrorHeadline(read('SOLVE_FAILED', 'x', { policyNote: true }))).toMatch(
    /under your organization's policy$/,
  );
});
