/*
 * Checks the limits of two extension points' metadata and the rule for finished onboarding.
 */
import { expect, test } from 'vitest';
import { deepLinkPoint } from './deepLinks';
import { rightSidebarPanelPoint } from './framePoints';
import { isOnboardingFinished } from './onboarding';

// The accepted and refused values differ in one respect per row, so a failure points at a single
// rule. Widths 280 and 279 pin the smallest panel width exactly.
test.each([
  [
    'a host in small letters',
    deepLinkPoint,
    { host: 'models', path: '/settings' },
    { host: 'Models', path: '/settings' },
  ],
  ['a host that begins with a letter', deepLinkPoint, { host: 'a-b', path: '/' }, { host: '-b', path: '/' }],
  ['a path from the root', deepLinkPoint, { host: 'a', path: '/b' }, { host: 'a', path: 'b' }],
  ['a panel that can be read', rightSidebarPanelPoint, { title: 'A', width: 280 }, { title: 'A', width: 279 }],
])('only %s', (_, point, accepted, refused) => {
  expect(point.metadata.safeParse(accepted).success).toBe(true);
  expect(point.metadata.safeParse(refused).success).toBe(false);
});

// A null version counts as 1, which is below the current 2. A null outcome is unfinished whatever
// the version.
test.each([
  [{ outcome: 'completed', version: 2 }, true],
  [{ outcome: 'skipped', version: 2 }, true],
  [{ outcome: 'completed', version: 1 }, false],
  [{ outcome: 'completed', version: null }, false],
  [{ outcome: null, version: 2 }, false],
] as const)('onboarding with %j is finished: %j', (state, finished) => {
  expect(isOnboardingFinished(state)).toBe(finished);
});
