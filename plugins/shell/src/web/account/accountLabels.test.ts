/*
 * Pins the initials: first and last name, a single name, whole emoji, and the email for a blank
 * name.
 */
import { expect, it } from 'vitest';
import { accountInitials } from './accountLabels';

it.each([
  ['Ada King Lovelace', 'AL'],
  ['Ada', 'AD'],
  ['👩‍💻 𝒜da', '👩‍💻𝒜'],
  ['  ', 'BO'],
  [undefined, 'BO'],
])('shortens the name %j to %s', (name, initials) => {
  expect(accountInitials(name, 'bo@x.y')).toBe(initials);
});
