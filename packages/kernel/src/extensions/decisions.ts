/*
 * Runs a decision through its handlers in the order given and sums up their answers. A rejection
 * returns at once, while requests to ask are gathered until the last handler has answered. A
 * handler that fails is reported and then counted as the fail mode says.
 */
import {
  DecisionAnswer,
  type Contribution,
  type DecisionHandler,
  type DecisionOutcome,
  type DecisionSpec,
} from '../definitions/extensionPoints';
import { KernelError } from '../errors';
import { withTimeout } from '../timeouts';

/** Asks the contributions one after another. The first rejection ends it; everyone who asks is heard. */
export async function runDecision(
  decision: DecisionSpec,
  contributions: readonly Contribution[],
  input: unknown,
  onError?: (contributionKey: string, error: unknown) => void,
): Promise<DecisionOutcome> {
  const reasons: string[] = [];
  for (const { key, implementation } of contributions) {
    // A contribution implemented only in another process has no handler here and no say.
    if (implementation === undefined) continue;
    const answer = await askHandler(decision, key, implementation as DecisionHandler, input, onError);
    if (answer === 'proceed') continue;
    if ('reject' in answer) return { outcome: 'reject', reason: answer.reject };
    reasons.push(answer.ask);
  }
  return reasons.length > 0 ? { outcome: 'ask', reasons } : { outcome: 'proceed' };
}

async function askHandler(
  { failMode, timeoutMs }: DecisionSpec,
  key: string,
  handler: DecisionHandler,
  input: unknown,
  onError?: (contributionKey: string, error: unknown) => void,
): Promise<DecisionAnswer> {
  // Called within `then`, a handler that throws at once becomes a rejection, like a failed parse,
  // and reaches the `catch` below.
  const answer = Promise.resolve()
    .then(() => handler(input))
    .then((given) => DecisionAnswer.parse(given));
  try {
    return await withTimeout(
      answer,
      timeoutMs,
      () => new KernelError('TIMEOUT', `Decision handler "${key}" timed out.`),
    );
  } catch (error) {
    onError?.(key, error);
    // Unless the mode is `open`, a failure counts as a rejection and so ends the whole decision.
    return failMode === 'open' ? 'proceed' : { reject: `Decision handler "${key}" failed.` };
  }
}
