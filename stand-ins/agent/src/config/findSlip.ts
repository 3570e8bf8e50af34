import type { AgentConfig } from '@vorn/agent-client';
import { isRecord } from './configFile';

const ACTIONS: readonly unknown[] = ['allow', 'ask', 'deny'];

/** Each permission has an action, or one for each pattern. */
const DEEPEST_RULE = 2;

/** What is no rule where one should be: a prohibition that is spelt wrong would forbid nothing. */
function findWrongRule(rule: unknown, place: string, depth = 0): string | undefined {
  if (rule === undefined || ACTIONS.includes(rule)) return undefined;
  if (!isRecord(rule) || depth === DEEPEST_RULE) {
    return `${place} is ${JSON.stringify(rule)}, and not "allow", "ask" or "deny"`;
  }
  return firstIn(rule, place, (value, inner) => findWrongRule(value, inner, depth + 1));
}

function firstIn(
  section: unknown,
  place: string,
  find: (value: unknown, place: string) => string | undefined,
): string | undefined {
  for (const [key, value] of Object.entries(section ?? {})) {
    const found = find(value, `${place} → ${key}`);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** Says which rule of a configuration cannot be meant as it stands there, and where. */
export const findSlip = ({ permission, agent }: AgentConfig): string | undefined =>
  findWrongRule(permission, 'permission') ??
  firstIn(agent, 'agent', (value, place) =>
    isRecord(value) ? findWrongRule(value.permission, `${place} → permission`) : undefined,
  );
