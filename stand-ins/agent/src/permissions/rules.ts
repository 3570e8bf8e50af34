import type { AgentConfig, PermissionAction, PermissionRule } from '@vorn/agent-client';
import { doesWhatIsExpected } from './programs';
import { readCommand } from './shellLine';

/** What holds where nobody has said anything. */
const DEFAULT_RULES: PermissionRule[] = [
  { permission: '*', pattern: '*', action: 'allow' },
  { permission: 'bash', pattern: '*', action: 'ask' },
  { permission: 'notebooks_execute', pattern: '*', action: 'ask' },
  { permission: 'external_directory', pattern: '*', action: 'ask' },
  { permission: 'doom_loop', pattern: '*', action: 'ask' },
  { permission: 'read', pattern: '*.env', action: 'ask' },
  { permission: 'read', pattern: '*.env.*', action: 'ask' },
  { permission: 'read', pattern: '*.env.example', action: 'allow' },
];

/** The rules of an agent, and those of each that it works for. The strictest answer counts. */
export type RuleSets = readonly (readonly PermissionRule[])[];

const patterns = new Map<string, RegExp>();

/** `*` stands for any text. A blank and a star at the end may be missing: `ls *` is also `ls`. */
function matchesPattern(pattern: string, text: string): boolean {
  let expression = patterns.get(pattern);
  if (!expression) {
    const escaped = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*');
    expression = new RegExp(`^${escaped.replace(/ \.\*$/, '( .*)?')}$`, 's');
    patterns.set(pattern, expression);
  }
  return expression.test(text);
}

/** The last rule that fits decides. */
export function decide(
  rules: readonly PermissionRule[],
  permission: string,
  pattern: string,
  /** General rules for commands do not suffice. */
  isSpecial = false,
): PermissionAction {
  if (permission === 'bash') return decideCommand(rules, pattern, isSpecial);
  return findRule(rules, permission, (meant) => matchesPattern(meant, pattern))?.action ?? 'ask';
}

/**
 * A general rule, such as `echo *`, allows a command only where each word stands there as it is. What the shell works
 * out first is allowed by a rule that allows everything, or names the command word for word.
 */
function decideCommand(rules: readonly PermissionRule[], command: string, isSpecial: boolean): PermissionAction {
  const { spoken, words } = readCommand(command);
  const { action = 'ask', pattern: meant = '' } =
    findRule(
      rules,
      'bash',
      (pattern, action) => matchesPattern(pattern, command) || (action !== 'allow' && matchesPattern(pattern, spoken)),
    ) ?? {};
  const isMeant = meant === '*' || (meant === command && !meant.includes('*'));
  return action !== 'allow' || isMeant || (!isSpecial && words && doesWhatIsExpected(words)) ? action : 'ask';
}

function findRule(
  rules: readonly PermissionRule[],
  permission: string,
  fits: (pattern: string, action: PermissionAction) => boolean,
): PermissionRule | undefined {
  return [...DEFAULT_RULES, ...rules].findLast(
    (rule) => matchesPattern(rule.permission, permission) && fits(rule.pattern, rule.action),
  );
}

/** The rules, under which a permission asks as long as none of them speaks of it. */
export const askUnlessSaid = (permission: string, rules: readonly PermissionRule[]): PermissionRule[] => [
  { permission, pattern: '*', action: 'ask' },
  ...rules,
];

/** Whether a tool is out of reach altogether, so that the model need not hear of it. */
export function isHidden(rules: readonly PermissionRule[], permission: string): boolean {
  const rule = rules.findLast((candidate) => matchesPattern(candidate.permission, permission));
  return rule?.pattern === '*' && rule.action === 'deny';
}

/** The `permission` section of a configuration: an action for each permission, or one for each pattern. */
export function rulesOfConfig(section: AgentConfig['permission']): PermissionRule[] {
  if (section === undefined) return [];
  if (typeof section === 'string') return [{ permission: '*', pattern: '*', action: section }];
  return Object.entries(section).flatMap(([permission, value]) =>
    typeof value === 'string'
      ? [{ permission, pattern: '*', action: value }]
      : Object.entries(value).map(([pattern, action]) => ({ permission, pattern, action })),
  );
}
