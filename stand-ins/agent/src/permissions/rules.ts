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

export type Rule = PermissionRule & {
  /** The program in which the agent works has added it. It may ask, but softens nothing that somebody has forbidden. */
  isAdded?: true;
};

export const asAdded = (rules: readonly PermissionRule[]): Rule[] => rules.map((rule) => ({ ...rule, isAdded: true }));

/** The rules of an agent, and those of each that it works for. The strictest answer counts. */
export type RuleSets = readonly (readonly Rule[])[];

/** `*` stands for any text. A blank and a star at the end may be missing: `ls *` is also `ls`. */
function matchesPattern(pattern: string, text: string): boolean {
  if (pattern.endsWith(' *') && matchesPattern(pattern.slice(0, -2), text)) return true;
  const [start = '', ...others] = pattern.split('*');
  const end = others.pop();
  if (end === undefined) return text === start;
  if (!text.startsWith(start) || !text.slice(start.length).endsWith(end)) return false;
  // Not with an expression: that may take very long where a text nearly fits.
  let rest = text.slice(start.length, text.length - end.length);
  for (const other of others) {
    const place = rest.indexOf(other);
    if (place < 0) return false;
    rest = rest.slice(place + other.length);
  }
  return true;
}

/** The last rule that fits decides. */
export function decide(
  rules: readonly Rule[],
  permission: string,
  pattern: string,
  /** General rules for commands do not suffice. */
  isSpecial = false,
): PermissionAction {
  if (permission === 'bash') return decideCommand(rules, pattern, isSpecial);
  // Some disks know no capitals: ".ENV" leads to the same file as ".env" there.
  const fits = (meant: string, action: PermissionAction) =>
    matchesPattern(meant, pattern) ||
    (action !== 'allow' && matchesPattern(meant.toLowerCase(), pattern.toLowerCase()));
  return findRule(rules, permission, fits)?.action ?? 'ask';
}

/**
 * A general rule, such as `echo *`, allows a command only where each word stands there as it is. What the shell works
 * out first is allowed by a rule that allows everything, or names the command word for word.
 */
function decideCommand(rules: readonly Rule[], command: string, isSpecial: boolean): PermissionAction {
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
  rules: readonly Rule[],
  permission: string,
  fits: (pattern: string, action: PermissionAction) => boolean,
): PermissionRule | undefined {
  const all: Rule[] = [...DEFAULT_RULES, ...rules];
  const isMeant = (rule: Rule) => matchesPattern(rule.permission, permission) && fits(rule.pattern, rule.action);
  const last = all.findLast(isMeant);
  if (!last || !isAddedQuestion(last)) return last;
  const said = all.findLast((rule) => !isAddedQuestion(rule) && isMeant(rule));
  return said?.action === 'deny' ? said : last;
}

const isAddedQuestion = ({ isAdded, action }: Rule) => isAdded === true && action === 'ask';

/** The rules, under which a permission asks as long as none of them speaks of it. */
export const askUnlessSaid = (permission: string, rules: readonly Rule[]): Rule[] => [
  { permission, pattern: '*', action: 'ask' },
  ...rules,
];

/** Whether a tool is out of reach altogether, so that the model need not hear of it. */
export function isHidden(rules: readonly Rule[], permission: string): boolean {
  const rule = rules.findLast((one) => !isAddedQuestion(one) && matchesPattern(one.permission, permission));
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
