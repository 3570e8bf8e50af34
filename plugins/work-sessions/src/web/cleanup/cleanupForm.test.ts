/*
 * Checks which rules the page lists and how an edited form compares with the saved settings. Each
 * table case starts from the form of the same saved settings and overrides a few fields, so its
 * result comes from those fields alone.
 */
import {
  CleanupRuleMetadata,
  defaultSessionCleanupSettings,
  INACTIVE_CLEANUP_RULE as INACTIVE,
} from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { arrangeRules, type CleanupForm, compareForm, savedForm } from './cleanupForm';

const rule = (key: string, metadata: object = {}) => ({
  key,
  metadata: CleanupRuleMetadata.parse({ title: key, ...metadata }),
});
/**
 * Covers a plain rule, a parent with a child, and two that cannot be configured, one nested and
 * one at the top; both of those must stay off the page.
 */
const rules = [
  rule('merged'),
  rule(INACTIVE),
  rule('keep', { parent: INACTIVE }),
  rule('pending', { parent: 'keep', configurable: false }),
  rule('terminal', { configurable: false }),
];
/**
 * The inactive rule starts as 'archive', so the days count in cases that leave the actions alone.
 * That is why '366' alone makes the form invalid.
 */
const saved = { ...defaultSessionCleanupSettings, actions: { [INACTIVE]: 'archive' as const } };

test('the page shows the rules that can be chosen, each with its own', () => {
  expect(arrangeRules(rules).map(({ key, children }) => [key, ...children.map((child) => child.key)])).toEqual([
    ['merged'],
    [INACTIVE, 'keep'],
  ]);
});

test.each<[string, Partial<CleanupForm>, Partial<ReturnType<typeof compareForm>>]>([
  ['nothing', {}, { dirty: false, valid: true, deletes: false, patch: {} }],
  [
    'another action',
    { actions: { merged: 'delete', [INACTIVE]: 'archive' } },
    { dirty: true, deletes: true, patch: { actions: { merged: 'delete' } } },
  ],
  ['a rule of its own', { rules: { keep: true } }, { dirty: true, patch: { rules: { keep: true } } }],
  ['the same number, written differently', { daysText: '07' }, { dirty: true, valid: true, patch: {} }],
  ['a number out of bounds', { daysText: '366' }, { dirty: true, valid: false, patch: {} }],
  [
    'a rule turned off over a wrong number',
    { actions: { merged: 'off', [INACTIVE]: 'off' }, daysText: 'x' },
    { dirty: true, valid: true, patch: { actions: { [INACTIVE]: 'off' } } },
  ],
])('%s', (_change, change, expected) => {
  const compared = compareForm(rules, saved, { ...savedForm(rules, saved), ...change });
  expect(compared).toMatchObject(expected);
  // toMatchObject accepts extra keys inside the patch, so this stricter check makes sure nothing
  // unchanged is sent.
  expect(compared.patch).toEqual(expected.patch);
});
