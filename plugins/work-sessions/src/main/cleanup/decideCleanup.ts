/*
 * Asks the rules in turn about one session and folds their answers into a single action with its
 * reason; undefined means that nothing is to be done.
 */
import {
  type CleanupAction,
  type CleanupRule,
  type CleanupRuleInput,
  type CleanupRuleMetadata,
  isGuardingRule,
  resolveCleanupAction,
  type SessionCleanupSettings,
} from '../../contracts';

export interface ImplementedRule {
  key: string;
  metadata: CleanupRuleMetadata;
  implementation?: CleanupRule | undefined;
}

export interface CleanupDecision {
  action: Exclude<CleanupAction, 'off'>;
  reason: string;
}

/** What the rules together say of a session. One that keeps it overrules all others. */
export function decideCleanup(
  rules: readonly ImplementedRule[],
  settings: SessionCleanupSettings,
  input: CleanupRuleInput,
  onFailure: (rule: string, error: unknown) => void,
): CleanupDecision | undefined {
  const reasons: Partial<Record<CleanupDecision['action'], string>> = {};
  for (const { key, metadata, implementation } of rules) {
    const action = resolveCleanupAction(rules, key, settings);
    // Passes over even a guarding rule when it has no implementation; only one that throws ends
    // the decision.
    if (action === 'off' || !implementation) continue;
    try {
      const answer = implementation.evaluate(input);
      if (answer?.verdict === 'keep') return undefined;
      // The first reason for an action stays, so the order of `rules` picks the reason told, not
      // the action.
      if (answer) reasons[action] ??= answer.reason;
    } catch (error) {
      onFailure(key, error);
      // Nobody knows now whether something would be lost.
      if (isGuardingRule(metadata)) return undefined;
    }
  }
  // Delete wins in any order: archive from the first rule and delete from the third give delete,
  // with the third's reason.
  if (reasons.delete !== undefined) return { action: 'delete', reason: reasons.delete };
  if (reasons.archive !== undefined) return { action: 'archive', reason: reasons.archive };
  return undefined;
}
