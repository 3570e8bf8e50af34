/*
 * Turns saved cleanup settings into the form the page edits, and an edited form back into the
 * smallest patch. The rules are first arranged into parents, which carry an action, and children,
 * which carry a switch; the saved form is built from that arrangement. Comparing builds the saved
 * form afresh and keeps only what differs.
 */
import {
  type CleanupAction,
  type CleanupRuleMetadata,
  INACTIVE_CLEANUP_RULE,
  parseCleanupDays,
  resolveCleanupAction,
  type SessionCleanupPatch,
  type SessionCleanupSettings,
} from '@vorn/plugin-work-sessions/contracts';
import type { DraftComparison } from '@vorn/ui';

export interface CleanupRuleEntry {
  key: string;
  metadata: CleanupRuleMetadata;
}

/** What the section "Sessions" shows. */
export interface CleanupForm {
  /** Of the rules that stand for themselves. */
  actions: Readonly<Record<string, CleanupAction>>;
  /** Of the rules that belong to another one. */
  rules: Readonly<Record<string, boolean>>;
  /** The idle days, as they were typed. */
  daysText: string;
}

export const INACTIVE_DAYS = { min: 1, max: 365 };
/**
 * Gives undefined when the text is not accepted, as for '366'; '07' is read as 7.
 */
export const parseInactiveDays = (text: string) => parseCleanupDays(text, INACTIVE_DAYS);

/** The rules that the person can choose, each with those that belong to it. */
export function arrangeRules(
  rules: readonly CleanupRuleEntry[],
): (CleanupRuleEntry & { children: CleanupRuleEntry[] })[] {
  const configurable = rules.filter(({ metadata }) => metadata.configurable);
  // The parent is sought among the configurable rules only, so a rule whose parent cannot be
  // chosen moves to the top instead of vanishing. Just one level is nested: a child of a child
  // would appear in neither list.
  const parentOf = ({ metadata }: CleanupRuleEntry) => configurable.find(({ key }) => key === metadata.parent);
  return configurable
    .filter((rule) => !parentOf(rule))
    .map((rule) => ({ ...rule, children: configurable.filter((other) => parentOf(other)?.key === rule.key) }));
}

export function savedForm(rules: readonly CleanupRuleEntry[], settings: SessionCleanupSettings): CleanupForm {
  const top = arrangeRules(rules);
  // A saved false wins over the default; the default counts only when nothing is saved for the
  // key.
  const isOn = ({ key, metadata }: CleanupRuleEntry) => settings.rules[key] ?? metadata.defaultEnabled;
  return {
    actions: Object.fromEntries(top.map(({ key }) => [key, resolveCleanupAction(rules, key, settings)])),
    rules: Object.fromEntries(top.flatMap(({ children }) => children).map((rule) => [rule.key, isOn(rule)])),
    daysText: String(settings.inactiveDays),
  };
}

/**
 * Walks the shown keys, so a key missing from the form is not a change.
 */
const changed = <Value>(saved: Readonly<Record<string, Value>>, shown: Readonly<Record<string, Value>>) =>
  Object.fromEntries(Object.entries(shown).filter(([key, value]) => saved[key] !== value));

/**
 * The deletes flag looks at all actions in the form, not just the changed ones, so a 'delete' that
 * was already saved sets it too.
 */
export function compareForm(
  rules: readonly CleanupRuleEntry[],
  settings: SessionCleanupSettings,
  form: CleanupForm,
): DraftComparison<SessionCleanupPatch> {
  const saved = savedForm(rules, settings);
  const actions = changed(saved.actions, form.actions);
  const switches = changed(saved.rules, form.rules);
  // With the inactive rule off or absent, the days are ignored: a wrong text then neither blocks
  // applying nor makes the form dirty.
  const asksDays = (form.actions[INACTIVE_CLEANUP_RULE] ?? 'off') !== 'off';
  const days = parseInactiveDays(form.daysText);
  const [hasActions, hasSwitches] = [actions, switches].map((change) => Object.keys(change).length > 0);
  // Dirty compares the text while the patch compares the number. With 7 saved, '07' is dirty and
  // valid, yet the patch stays empty.
  return {
    dirty: Boolean(hasActions || hasSwitches) || (asksDays && form.daysText.trim() !== saved.daysText),
    valid: !asksDays || days !== undefined,
    patch: {
      ...(hasActions && { actions }),
      ...(hasSwitches && { rules: switches }),
      ...(asksDays && days !== undefined && days !== settings.inactiveDays && { inactiveDays: days }),
    },
    deletes: Object.values(form.actions).includes('delete'),
  };
}
