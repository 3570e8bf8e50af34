/*
 * Checks how a cleanup rule's action follows from its own setting and its parents, how a patch
 * keeps the two settings maps in step, and which day counts are refused. The rule cases share one
 * fixed set of rules, while the patch cases work on a single key, `a`.
 */
import { expect, test } from 'vitest';
import {
  CleanupRuleMetadata,
  mergeCleanupSettings,
  resolveCleanupAction,
  SessionCleanupPatch,
  type SessionCleanupSettings,
} from './cleanup';

/**
 * Parsing fills in the defaults, so a bare rule is configurable and not enabled.
 */
const rule = (key: string, metadata: object = {}) => ({
  key,
  metadata: CleanupRuleMetadata.parse({ title: key, ...metadata }),
});
/**
 * `orphan` names a parent that is not in the list, and `one` and `other` name each other.
 */
const rules = [
  rule('parent'),
  rule('child', { parent: 'parent' }),
  rule('fixed', { parent: 'parent', configurable: false }),
  rule('eager', { defaultEnabled: true }),
  rule('orphan', { parent: 'gone', defaultEnabled: true }),
  rule('one', { parent: 'other', defaultEnabled: true }),
  rule('other', { parent: 'one', defaultEnabled: true }),
];

test.each<[string, Partial<SessionCleanupSettings>, string]>([
  ['parent', {}, 'off'],
  ['eager', {}, 'archive'],
  ['parent', { rules: { parent: true } }, 'archive'],
  ['parent', { rules: { parent: false }, actions: { parent: 'delete' } }, 'delete'],
  ['child', { actions: { parent: 'archive', child: 'delete' } }, 'delete'],
  ['child', { actions: { parent: 'off', child: 'delete' } }, 'off'],
  ['fixed', { actions: { parent: 'delete', fixed: 'delete' } }, 'archive'],
  ['fixed', {}, 'off'],
  ['orphan', {}, 'off'],
  ['one', {}, 'off'],
  ['unknown', {}, 'off'],
])('the rule %s under %j is %s', (key, settings, action) => {
  expect(resolveCleanupAction(rules, key, { rules: {}, ...settings })).toBe(action);
});

const settings = (action?: 'off' | 'archive' | 'delete'): SessionCleanupSettings => ({
  rules: {},
  actions: action ? { a: action } : {},
  inactiveDays: 7,
});

// Turning a rule on keeps a stored 'delete' but lifts 'off' to 'archive'; without a stored action
// none is added.
test.each([
  [settings('delete'), { rules: { a: true } }, { rules: { a: true }, actions: { a: 'delete' } }],
  [settings('off'), { rules: { a: true } }, { rules: { a: true }, actions: { a: 'archive' } }],
  [settings('delete'), { rules: { a: false } }, { rules: { a: false }, actions: { a: 'off' } }],
  [settings(), { rules: { a: true } }, { rules: { a: true }, actions: {} }],
  [settings(), { actions: { a: 'off' as const } }, { rules: { a: false }, actions: { a: 'off' } }],
  [settings('off'), { inactiveDays: 30 }, { rules: {}, actions: { a: 'off' }, inactiveDays: 30 }],
])('%j changed by %j', (current, patch, result) => {
  expect(mergeCleanupSettings(current, patch)).toEqual({ inactiveDays: 7, ...result });
});

// The first two lie just outside 1 to 365, and the third is not whole.
test.each([0, 366, 1.5])('%f days are refused', (inactiveDays) => {
  expect(SessionCleanupPatch.safeParse({ inactiveDays }).success).toBe(false);
});
