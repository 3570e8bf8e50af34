/*
 * Checks which failures of a conda call get a card in the chat and what the card says. A helper
 * formats an error code and policy as the tool's output text and feeds that through policyCardFor,
 * so reading the error back is covered along with the card's content.
 */
import { expect, test } from 'vitest';
import { type CondaErrorCode, type CondaPolicy, formatEnvironmentError } from '../../contracts';
import { policyCardFor } from './policyCard';

const cardOf = (code: CondaErrorCode, policy?: CondaPolicy, prefix = '') =>
  policyCardFor({ isError: true, result: prefix + formatEnvironmentError(code, 'Why.', policy) })?.content;

const blockedIn = (org: string | null, policy: string | null, name = 'numpy') => ({
  package: name,
  version: '2.1',
  channel: null,
  org,
  policy,
  policyId: null,
  reason: 'Not reviewed.',
});

test('only what a policy or a channel refused has a card', () => {
  expect(cardOf('SOLVE_FAILED')).toBeUndefined();
  expect(cardOf('ENV_NOT_FOUND')).toBeUndefined();
  expect(policyCardFor({ isError: false, result: 'POLICY_BLOCKED' })).toBeUndefined();
  expect(cardOf('SOLVE_FAILED', { policyNote: true })?.kind).toBe('policy-note');
  // The leading error names are stripped before the code is read. With no blocked packages listed,
  // the message becomes the summary.
  expect(cardOf('POLICY_BLOCKED', {}, 'Error: KernelError: ')).toMatchObject({ rows: [], summary: 'Why.' });
});

test('what all blocked packages have in common is said once', () => {
  // Two equal packages collapse into one row, and the headline then names it.
  expect(
    cardOf('POLICY_BLOCKED', { blocked: [blockedIn('Acme', 'Reviewed'), blockedIn('Acme', 'Reviewed')] }),
  ).toMatchObject({
    headline: [{ code: 'numpy 2.1' }, ' is blocked'],
    by: { org: 'Acme', policy: 'Reviewed' },
    rows: [{ label: 'numpy 2.1', reason: 'Not reviewed.', org: null, policy: null }],
  });
  // Both policies are called A, but under different organizations, so neither is shared and each
  // row carries its own.
  expect(cardOf('POLICY_BLOCKED', { blocked: [blockedIn('Acme', 'A'), blockedIn('Other', 'A', 'six')] })).toMatchObject(
    {
      headline: ['2 packages are blocked'],
      by: { org: null, policy: null },
      rows: [{ org: 'Acme', policy: 'A' }, { org: 'Other' }],
    },
  );
});

test('a channel of the repository goes by its owner and name', () => {
  const refused = (channel: string) => ({ refused: { org: null, channel } });
  expect(cardOf('NOT_SIGNED_IN', refused('https://repo.vorn.example/repo/acme/main/'))?.headline).toEqual([
    'Sign in to Fernhold to use ',
    { code: 'acme/main' },
  ]);
  expect(cardOf('CHANNEL_ACCESS_DENIED', refused('secure'))?.headline[1]).toEqual({ code: 'secure' });
});
