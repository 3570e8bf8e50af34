import type { Disposer, PluginSdk } from '@vorn/kernel';
import { type CleanupRuleMetadata, sessionCleanupRulePoint } from './cleanup';
import type { WorkSession } from './sessions';

type Extensions = Pick<PluginSdk, 'extensions'>;

/** Whether a rule knows of what would be lost: nobody can choose it, and it belongs to no other rule. */
export const isGuardingRule = ({ configurable, parent }: CleanupRuleMetadata): boolean =>
  !configurable && parent === undefined;

/**
 * Tells of each session whether something in it would be lost or broken, such as a running terminal or unsent words.
 * Nothing may clean up such a session. The rule with the key `ignored` is not asked.
 */
export function findSessionsInUse(
  { extensions, logger }: Pick<PluginSdk, 'extensions' | 'logger'>,
  now: number,
  ignored?: string,
): (workSession: WorkSession) => boolean {
  const rules = extensions
    .list(sessionCleanupRulePoint)
    .filter(({ key, metadata }) => key !== ignored && isGuardingRule(metadata));
  return (workSession) =>
    rules.some(({ key, implementation }) => {
      try {
        const answer = implementation?.evaluate({ workSession, now, userActivityAt: workSession.updatedAt });
        return answer?.verdict === 'keep';
      } catch (error) {
        logger.warn(`Session cleanup rule ${key} failed`, error);
        // Nobody knows now whether something would be lost.
        return true;
      }
    });
}

/** Calls back whenever a cleanup rule comes, goes or may answer something else. */
export function followCleanupRules({ extensions }: Extensions, listener: () => void): Disposer {
  let ends: (Disposer | undefined)[] = [];
  const endAll = () => {
    for (const end of ends.splice(0)) void end?.();
  };
  const subscribeAll = () => {
    endAll();
    ends = extensions.list(sessionCleanupRulePoint).map(({ implementation }) => implementation?.subscribe?.(listener));
  };
  subscribeAll();
  const endPoint = extensions.subscribe(sessionCleanupRulePoint, () => {
    subscribeAll();
    listener();
  });
  return () => {
    void endPoint();
    endAll();
  };
}
