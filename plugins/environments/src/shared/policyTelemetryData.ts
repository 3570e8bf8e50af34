/*
 * Turns a failure into the small record that telemetry gets, or into nothing when no policy or
 * channel is involved. The code and the policy details are read back out of the error's text;
 * package names and reasons stay out of the result.
 */
import { type CondaErrorCode, parseEnvironmentError } from '../contracts';

const MAX_POLICY_IDS = 5;
const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;
const policyCodes: readonly CondaErrorCode[] = ['POLICY_BLOCKED', 'NOT_SIGNED_IN', 'CHANNEL_ACCESS_DENIED'];

export interface PolicyTelemetryData {
  /** Where the failure was seen. */
  surface: string;
  errorCode: CondaErrorCode;
  blockedCount: number;
  policyNote: boolean;
  policyIds: string[];
}

/** What is told of a failure that a policy or a channel is behind; undefined for any other. */
export function policyTelemetryData(failure: unknown, surface: string): PolicyTelemetryData | undefined {
  const message = failure instanceof Error ? failure.message : typeof failure === 'string' ? failure : '';
  const { code, policy } = parseEnvironmentError(message) ?? {};
  const policyNote = policy?.policyNote === true;
  if (!code || (!policyCodes.includes(code) && !policyNote)) return undefined;
  const blocked = policy?.blocked ?? [];
  // An id that is not a UUID could be free text, so it is dropped, though blockedCount still
  // includes it. Duplicates go before the cap: seven refusals with six distinct UUIDs give a count
  // of 7 and five ids.
  const ids = blocked.flatMap(({ policyId }) => (policyId !== null && UUID.test(policyId) ? [policyId] : []));
  return {
    surface,
    errorCode: code,
    blockedCount: blocked.length,
    policyNote,
    policyIds: [...new Set(ids)].slice(0, MAX_POLICY_IDS),
  };
}
