/*
 * Checks what `compareForm` makes of single changes to a saved form: whether it is dirty, whether
 * it is valid, and which patch comes out.
 */
import { expect, test } from 'vitest';
import { defaultWorktreeCleanupSettings } from '../../contracts';
import { compareForm, savedForm, type WorktreeCleanupForm } from './worktreeForm';

/**
 * With this rule on, the archived days are looked at in the rows that change only their text.
 */
const saved = { ...defaultWorktreeCleanupSettings, deleteArchived: true };

test.each<[string, Partial<WorktreeCleanupForm>, Partial<ReturnType<typeof compareForm>>]>([
  ['nothing', {}, { dirty: false, valid: true, patch: {} }],
  ['another number', { archivedDaysText: ' 0 ' }, { dirty: true, valid: true, patch: { archivedDays: 0 } }],
  ['the same number, written differently', { archivedDaysText: '07' }, { dirty: true, valid: true, patch: {} }],
  ['no whole number', { archivedDaysText: '1.5' }, { dirty: true, valid: false, patch: {} }],
  [
    'a rule turned off over a wrong number',
    { deleteArchived: false, archivedDaysText: '' },
    { dirty: true, valid: true, deletes: false, patch: { deleteArchived: false } },
  ],
  [
    'a day that the other rule does not take',
    { deleteInactive: true, inactiveDaysText: '0' },
    { dirty: true, valid: false, patch: { deleteInactive: true } },
  ],
])('%s', (_change, change, expected) => {
  // The change is laid over the saved form, so a row names only the fields it is about.
  const compared = compareForm(saved, { ...savedForm(saved), ...change });
  expect(compared).toMatchObject(expected);
  // `toMatchObject` lets extra keys pass, so the patch is compared once more exactly.
  expect(compared.patch).toEqual(expected.patch);
});
