/*
 * Turns the cleanup settings into a form with typed text for the days, and compares such a form
 * with the settings. The comparison yields a patch with only the values that differ.
 */
import { parseCleanupDays } from '@vorn/plugin-work-sessions/contracts';
import type { DraftComparison } from '@vorn/ui';
import type { WorktreeCleanupPatch, WorktreeCleanupSettings } from '../../contracts';

/** What the section "Worktrees" shows: the days as they were typed. */
export interface WorktreeCleanupForm extends Omit<WorktreeCleanupSettings, 'archivedDays' | 'inactiveDays'> {
  archivedDaysText: string;
  inactiveDaysText: string;
}

/**
 * Here 0 is allowed and means at once, while inactivity needs at least one day.
 */
export const ARCHIVED_DAYS = { min: 0, max: 365 };
export const INACTIVE_DAYS = { min: 1, max: 365 };

export const savedForm = ({
  archivedDays,
  inactiveDays,
  ...switches
}: WorktreeCleanupSettings): WorktreeCleanupForm => ({
  ...switches,
  archivedDaysText: String(archivedDays),
  inactiveDaysText: String(inactiveDays),
});

const SWITCHES = ['deleteMerged', 'deleteInactive', 'deleteArchived', 'deleteOnSessionDelete'] as const;

/** The days of a rule that is off are neither looked at nor saved. */
export function compareForm(
  settings: WorktreeCleanupSettings,
  form: WorktreeCleanupForm,
): DraftComparison<WorktreeCleanupPatch> {
  const saved = savedForm(settings);
  const patch: WorktreeCleanupPatch = {};
  for (const name of SWITCHES) if (form[name] !== settings[name]) patch[name] = form[name];
  let dirty = Object.keys(patch).length > 0;
  let valid = true;
  // Compares the number for the patch, but the text for `dirty`. With 7 saved, `07` is dirty and
  // leaves the patch empty; `1.5` is dirty and invalid, and adds nothing to the patch either.
  const compareDays = (name: 'archivedDays' | 'inactiveDays', bounds: { min: number; max: number }) => {
    const text = form[`${name}Text`];
    const days = parseCleanupDays(text, bounds);
    if (days === undefined) valid = false;
    else if (days !== settings[name]) patch[name] = days;
    if (text.trim() !== saved[`${name}Text`]) dirty = true;
  };
  if (form.deleteArchived) compareDays('archivedDays', ARCHIVED_DAYS);
  if (form.deleteInactive) compareDays('inactiveDays', INACTIVE_DAYS);
  // Deleting along with a session is not counted here.
  const deletes = form.deleteMerged || form.deleteArchived || form.deleteInactive;
  return { dirty, valid, patch, deletes };
}
