/*
 * Checks word for word what describeCopies says for the last revert, for earlier copies and for
 * both together.
 */
import { expect, test } from 'vitest';
import { describeCopies } from './revertTo';

/**
 * Three names show and the rest is counted: 9 - 3 = 6. With the two earlier files, /a/2 counts
 * once: 9 + 2 - 1 - 3 = 7.
 */
const last = { messageID: 'm', copies: { folder: '/copies', files: ['/a/1', '/a/2', '/a/3'], count: 9 } };

test.each([
  ['the last revert', { revert: last }, '1, 2, 3 and 6 more'],
  ['earlier ones', { copies: { files: ['/a/plan.md'], count: 1 } }, 'plan.md'],
  ['all, each file once', { revert: last, copies: { files: ['/a/2', '/a/4'], count: 2 } }, '1, 2, 3 and 7 more'],
])('who deletes a chat is told of the copies from %s', (_what, reverts, names) => {
  const session = { id: 's', directory: '/a', title: '', time: { created: 0, updated: 0 }, ...reverts };
  expect(describeCopies(session)).toBe(`The copies that a revert kept of ${names} will be lost.`);
});
