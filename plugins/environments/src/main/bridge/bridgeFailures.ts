/*
 * Turns what the bridge reports into kernel errors with the plugin's own codes. A failed request
 * is explained by its domain code, else by the wording of its message, else by the last line of
 * its traceback, and failing all that becomes PROVIDER_NOT_READY. A transaction that was answered
 * but did not succeed is explained by its reason, with SOLVE_FAILED for what is not listed. Where
 * a domain code or a reason decides, policy details are added, read field by field because their
 * types are not guaranteed.
 */
import { isKernelError, isRecord, type KernelError, type Logger, messageOf, recordOf } from '@vorn/kernel';
import type { BlockedPackage, CondaErrorCode, CondaPolicy } from '../../contracts';
import { condaError } from '../condaError';
import type { BridgeErrorData, FailedTransaction } from '../../contracts/bridgeMethods';

export const LOG_PREFIX = '[fernhold-bridge-sidecar] ';

const METHOD_NOT_FOUND = -32_601;

const errorCodes: Readonly<Record<string, CondaErrorCode>> = {
  'conda:environment:not-found': 'ENV_NOT_FOUND',
  'conda:environment:already-exists': 'ENV_EXISTS',
  'conda:package:not-found': 'PACKAGE_NOT_FOUND',
  'conda:package:not-allowed': 'PACKAGE_NOT_FOUND',
  'conda:validation': 'INVALID_MATCHSPEC',
  'conda:environment:failed-to-clone': 'SOLVE_FAILED',
  'conda:environment-file:invalid': 'INVALID_MATCHSPEC',
  'auth:not-signed-in': 'NOT_SIGNED_IN',
  'auth:access-denied': 'CHANNEL_ACCESS_DENIED',
};

const transactionCodes: Readonly<Record<string, CondaErrorCode>> = {
  blocked_by_policy: 'POLICY_BLOCKED',
  not_signed_in: 'NOT_SIGNED_IN',
  access_denied: 'CHANNEL_ACCESS_DENIED',
  no_channels_configured: 'NO_CHANNELS_CONFIGURED',
  package_not_found: 'PACKAGE_NOT_FOUND',
  channel_not_found: 'CHANNEL_NOT_FOUND',
};

/** Conda's own words, for what comes without a code. The first that fits counts. */
const sentences: readonly [RegExp, CondaErrorCode][] = [
  [/no channels are configured/i, 'NO_CHANNELS_CONFIGURED'],
  [/prefix already exists/i, 'ENV_EXISTS'],
  [/environment .* already exists/i, 'ENV_EXISTS'],
  [/PackagesNotFoundError|packages? .* (?:not found|not available)/i, 'PACKAGE_NOT_FOUND'],
  [/(?:environment|prefix) (?:does not exist|not found)/i, 'ENV_NOT_FOUND'],
  [/UnsatisfiableError|found conflicts|solve failed|solving failed/i, 'SOLVE_FAILED'],
  [/channel .* (?:not found|unavailable|does not exist)/i, 'CHANNEL_NOT_FOUND'],
];

/**
 * Gives undefined when no pattern fits, so that the caller can try its next text.
 */
function errorFromSentence(text: string): KernelError | undefined {
  const code = sentences.find(([pattern]) => pattern.test(text))?.[1];
  if (!code) return undefined;
  // For an existing prefix the message becomes the bare path: "prefix already exists: /envs/ml"
  // gives "/envs/ml". Without a path after the colon, or with another code, the list is empty and
  // the whole text stays.
  const [, path] = (code === 'ENV_EXISTS' && /prefix already exists:\s*(.+)/i.exec(text)) || [];
  return condaError(code, path?.trim() ?? text);
}

interface AnsweredError {
  code: number;
  message: string;
  data?: BridgeErrorData;
}

/**
 * Checks the numeric code alone. The type promises more about `data`, which is why dataOf tests
 * each field again.
 */
const isAnswer = (error: unknown): error is AnsweredError =>
  error instanceof Error && 'code' in error && typeof error.code === 'number';

export const isMethodMissing = (error: unknown): boolean => isAnswer(error) && error.code === METHOD_NOT_FOUND;

/** What a failed request means. `codes` are those that this method uses in a way of its own. */
export function explainBridgeFailure(
  error: unknown,
  logger: Pick<Logger, 'warn'>,
  codes: Readonly<Record<string, CondaErrorCode>> = {},
): KernelError {
  // Errors that #start raised, such as that for an empty command, already have their code.
  if (isKernelError(error)) return error;
  const { code: domainCode, message: text = messageOf(error), details } = dataOf(error);
  // The method's own codes win. For resolveChannel, `conda:validation` means INVALID_CHANNEL
  // instead of INVALID_MATCHSPEC.
  const code = domainCode === undefined ? undefined : (codes[domainCode] ?? errorCodes[domainCode]);
  if (code) return condaError(code, text, policyOf(code, details));

  const explained = errorFromSentence(text) ?? errorFromSentence(lastLineOf(details?.traceback));
  if (explained) return explained;
  // Reached only when the wording did not help either, so a new code with a familiar sentence is
  // not logged.
  if (domainCode !== undefined) logger.warn(`${LOG_PREFIX}Unmapped domain_code: ${domainCode}`);
  return condaError('PROVIDER_NOT_READY', `fernhold-bridge-sidecar error: ${text}`);
}

/**
 * The end is trimmed before the split, else a final newline would leave an empty last line.
 */
const lastLineOf = (traceback: unknown) =>
  typeof traceback === 'string' ? (traceback.trimEnd().split('\n').at(-1) ?? '').trim() : '';

/** Only the texts that are ones: the bridge is another program. */
function dataOf(error: unknown): BridgeErrorData {
  const data = isAnswer(error) ? recordOf(error.data) : {};
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
  const details = isRecord(data.details) ? data.details : undefined;
  return { code: text(data.code), message: text(data.message), details };
}

/**
 * Only an explicit false is a failure. An answer without `success`, such as `{}`, counts as done.
 */
export const isFailedTransaction = (result: unknown): result is FailedTransaction =>
  isRecord(result) && result.success === false;

export function explainFailedTransaction(
  { reason = '', message, details }: FailedTransaction,
  fallback = 'transaction failed',
): KernelError {
  const code = transactionCodes[reason] ?? 'SOLVE_FAILED';
  return condaError(code, message ?? fallback, policyOf(code, details));
}

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

/** What an organization's policy or a channel had to do with a failure. */
function policyOf(code: CondaErrorCode, details: unknown): CondaPolicy | undefined {
  if (!isRecord(details)) return undefined;
  const listed = code === 'POLICY_BLOCKED' && Array.isArray(details.blocked) ? details.blocked : [];
  // An entry without a package name is dropped; other fields that are not strings become null, so
  // one odd entry does not spoil the list.
  const blocked = listed.flatMap((entry): BlockedPackage[] => {
    if (!isRecord(entry) || typeof entry.package !== 'string' || entry.package === '') return [];
    const { version, channel, org, policy, policy_id: policyId, reason } = entry;
    return [
      {
        package: entry.package,
        version: textOrNull(version),
        channel: textOrNull(channel),
        org: textOrNull(org),
        policy: textOrNull(policy),
        policyId: textOrNull(policyId),
        reason: textOrNull(reason),
      },
    ];
  });
  const [org, channel] = [textOrNull(details.org), textOrNull(details.channel)];
  const isRefusal = code === 'NOT_SIGNED_IN' || code === 'CHANNEL_ACCESS_DENIED';
  // One of the two is enough for a refusal: a channel "secure" without an organization gives org
  // null and channel "secure". Details with nothing of use give an empty object, not undefined.
  return {
    ...(blocked.length > 0 && { blocked }),
    ...(details.policy_note === true && { policyNote: true }),
    ...(isRefusal && (org ?? channel) !== null && { refused: { org, channel } }),
  };
}
