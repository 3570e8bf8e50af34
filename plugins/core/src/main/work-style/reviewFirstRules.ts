/** A `permission` section of the agent's configuration. Of the rules that match a call, the last one decides. */
export type PermissionSection = Readonly<Record<string, unknown>>;

/** Commands that only look. */
const READING_COMMANDS =
  'cat head tail less ls tree pwd echo wc which type file diff du df date uname whoami printenv man grep rg ag uniq cut tr jq';

/** Asks before files are edited and commands run. */
export const REVIEW_FIRST_RULES: PermissionSection = {
  read: { '*': 'allow', '*.env': 'ask', '*.env.*': 'ask', '*.env.example': 'allow' },
  grep: 'allow',
  glob: 'allow',
  list: 'allow',
  question: 'allow',
  webfetch: 'allow',
  websearch: 'allow',
  codesearch: 'allow',
  external_directory: 'ask',
  edit: 'ask',
  bash: {
    '*': 'ask',
    ...Object.fromEntries(READING_COMMANDS.split(' ').map((command) => [`${command} *`, 'allow'])),
    // With a redirection each of them writes.
    '*>*': 'ask',
  },
  doom_loop: 'ask',
};

export const isRuleKey = (key: string): boolean => Object.hasOwn(REVIEW_FIRST_RULES, key);

/** The same patterns in another order are another rule. */
export function sameRule(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

/** The keys under which the user has said something else, in the order of the rules. */
export function conflictingKeys(section: PermissionSection): string[] {
  return Object.entries(REVIEW_FIRST_RULES)
    .filter(([key, rule]) => Object.hasOwn(section, key) && !sameRule(section[key], rule))
    .map(([key]) => key);
}

export function hasAllRules(section: PermissionSection): boolean {
  return Object.entries(REVIEW_FIRST_RULES).every(([key, rule]) => sameRule(section[key], rule));
}

/** Whether the rules are there and no later rule of the user's for several permissions overrules them. */
export function areRulesInForce(section: PermissionSection): boolean {
  const keys = Object.keys(section);
  return hasAllRules(section) && !keys.slice(keys.findIndex(isRuleKey)).some((key) => key.includes('*'));
}
