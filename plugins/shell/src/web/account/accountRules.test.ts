/*
 * Checks the pure rules for choosing an organization and for writing amounts, roles and dates.
 * Each row of the table runs one profile through the options, the current value and the personal
 * check, since these three have to agree on what a missing hasPersonalAccount means.
 */
import type { AccountProfile } from '@vorn/plugin-core/contracts';
import { expect, test } from 'vitest';
import {
  currentOrganizationValue,
  formatRenewalDate,
  formatUsd,
  formatWholeUsd,
  isPersonalContext,
  organizationOptions,
  titleCaseRole,
  usagePercent,
} from './accountRules';

const team = { id: 'org', name: 'Team', role: 'org-admin' };

// A row holds the title, the profile, the chosen organization, the expected option values, the
// expected current value and whether the context is personal.
test.each<
  [
    string,
    Pick<AccountProfile['profile'], 'organizations' | 'hasPersonalAccount'>,
    string | null,
    string[],
    string | undefined,
    boolean,
  ]
>([
  ['nothing without organizations', { organizations: null, hasPersonalAccount: false }, null, [], undefined, false],
  ['the personal account first', { organizations: [team] }, null, ['personal', 'org'], 'personal', true],
  [
    'the first organization without a personal account',
    { organizations: [team], hasPersonalAccount: false },
    null,
    ['org'],
    'org',
    false,
  ],
  ['the organization that is chosen', { organizations: [team] }, 'org', ['personal', 'org'], 'org', false],
])('offers %s', (_, profile, currentOrgId, values, current, isPersonal) => {
  const options = organizationOptions(profile);
  expect(options.map(({ value }) => value)).toEqual(values);
  expect(currentOrganizationValue({ profile, currentOrgId }, options)).toBe(current);
  expect(isPersonalContext({ profile, currentOrgId })).toBe(isPersonal);
});

test('money, usage, roles and dates read as people write them', () => {
  expect([0.125, 1234.5, -3.2].map(formatUsd)).toEqual(['$0.13', '$1234.50', '$-3.20']);
  // Math.round takes halves upwards, so 12.5 gives 13 but -2.5 gives -2. -0.2 rounds to negative
  // zero, which a template string writes as 0.
  expect([12.5, -2.5, -0.2].map(formatWholeUsd)).toEqual(['$13', '$-2', '$0']);
  expect([usagePercent(5, 0), usagePercent(0, 0), usagePercent(30, 40)]).toEqual([100, 0, 75]);
  expect(['billing_admin', 'OWNER', ''].map(titleCaseRole)).toEqual(['Billing Admin', 'Owner', '']);
  // 23:30 at five hours behind UTC is 04:30 on March 6 in UTC. The pattern asks for the day alone,
  // as the wording depends on the locale.
  expect(formatRenewalDate('2025-03-05T23:30:00-05:00')).toMatch(/6/);
  expect(formatRenewalDate('soon')).toBe('');
});
