/*
 * Feeds messages built by formatEnvironmentError into policyTelemetryData, so the writing and the
 * reading of that text are tested together.
 */
import { expect, test } from 'vitest';
import { formatEnvironmentError } from '../contracts';
import { policyTelemetryData } from './policyTelemetryData';

const ID = '5f0c1c9e-6f0b-4d83-9a51-3f4f6f0f5a01';
const blockedBy = (policyId: string | null) => ({
  package: 'numpy',
  version: null,
  channel: null,
  org: null,
  policy: null,
  reason: null,
  policyId,
});

test('only failures with a policy or a refusal behind them are counted', () => {
  // Two refusals share a UUID and the third has an id that is not one: the count is 3, while the
  // ids come down to one.
  const blocked = [blockedBy(ID), blockedBy(ID), blockedBy('secret name')];
  const message = formatEnvironmentError('POLICY_BLOCKED', 'No.', { blocked });
  expect(policyTelemetryData(new Error(message), 'agent_tool')).toEqual({
    surface: 'agent_tool',
    errorCode: 'POLICY_BLOCKED',
    blockedCount: 3,
    policyNote: false,
    policyIds: [ID],
  });
  // The policy note alone decides here: the same code without it gives undefined.
  const noted = formatEnvironmentError('SOLVE_FAILED', 'No.', { policyNote: true });
  expect(policyTelemetryData(noted, 'x')).toMatchObject({ errorCode: 'SOLVE_FAILED', policyNote: true });
  expect(policyTelemetryData(formatEnvironmentError('SOLVE_FAILED', 'No.'), 'x')).toBeUndefined();
  expect(policyTelemetryData(undefined, 'x')).toBeUndefined();
});
