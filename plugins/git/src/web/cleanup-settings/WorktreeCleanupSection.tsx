/*
 * Shows the rules for removing worktrees as switches, two of them with a number of days. The form
 * comes from the stored settings until something is edited, and from the draft after that.
 * `useSettingsDraft` gets the comparison that turns a form into a patch, and the calls that save
 * such a patch or count the worktrees it matches.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type CleanupSectionImplementation, parseCleanupDays } from '@vorn/plugin-work-sessions/contracts';
import { DaysOption, SettingsList, SettingSwitchRow, useSettingsDraft } from '@vorn/ui';
import { defaultWorktreeCleanupSettings, worktreeCleanupObject } from '../../contracts';
import { ARCHIVED_DAYS, compareForm, INACTIVE_DAYS, savedForm, type WorktreeCleanupForm } from './worktreeForm';

/** Which worktrees are removed by themselves. */
export const WorktreeCleanupSection: CleanupSectionImplementation = ({ form: page }) => {
  const cleanup = useDomainObject(worktreeCleanupObject);
  const stored = useDomainState(worktreeCleanupObject, (state) => state);
  // The defaults only fill the form until the stored settings are there; the switches stay
  // disabled as long.
  const settings = stored ?? defaultWorktreeCleanupSettings;
  const { draft, edit } = useSettingsDraft({
    page,
    compare: (form: WorktreeCleanupForm) => compareForm(settings, form),
    save: async (patch) => cleanup?.methods.update(patch),
    async preview(patch) {
      // No object and no answer both count as 0, and then there is nothing to announce.
      const { matchCount = 0 } = (await cleanup?.methods.preview(patch)) ?? {};
      return matchCount > 0 ? { singular: 'worktree', plural: 'worktrees', count: matchCount } : null;
    },
  });
  // Without a draft the form follows the stored settings when they change.
  const form = draft ?? savedForm(settings);

  type SwitchName = 'deleteMerged' | 'deleteOnSessionDelete' | 'deleteArchived' | 'deleteInactive';
  // Gives a switch its state and its handler. An edit hands over the whole form with one field
  // replaced, so the other edits of the draft stay.
  const choice = (name: SwitchName) => ({
    checked: form[name],
    disabled: !stored,
    onCheckedChange: (isOn: boolean) => edit({ ...form, [name]: isOn }),
  });
  // Judges the text even while its rule is off, whereas `compareForm` looks at it only when the
  // rule is on. A 0 is valid for archived sessions and not for inactive ones.
  const days = (name: 'archivedDaysText' | 'inactiveDaysText', bounds: { min: number; max: number }) => ({
    title: 'Delete after',
    text: form[name],
    onTextChange: (text: string) => edit({ ...form, [name]: text }),
    isValid: parseCleanupDays(form[name], bounds) !== undefined,
    ...bounds,
  });

  return (
    <SettingsList>
      <SettingSwitchRow
        setting="vorn.git/worktree-delete-merged"
        title="Delete merged worktrees"
        description="Clean up a worktree once its pull request has merged into the default branch."
        {...choice('deleteMerged')}
      />
      <SettingSwitchRow
        setting="vorn.git/worktree-delete-on-session-delete"
        title="Delete worktrees for deleted sessions"
        description="Clean up a worktree as soon as its session is deleted."
        {...choice('deleteOnSessionDelete')}
      />
      <SettingSwitchRow
        setting="vorn.git/worktree-delete-archived"
        title="Delete worktrees for archived sessions"
        description="Clean up worktrees after their sessions are archived."
        {...choice('deleteArchived')}
      >
        <DaysOption
          description="Days after archiving. Set to 0 to delete immediately."
          {...days('archivedDaysText', ARCHIVED_DAYS)}
        />
      </SettingSwitchRow>
      <SettingSwitchRow
        setting="vorn.git/worktree-delete-inactive"
        title="Delete inactive worktrees"
        description="Clean up worktrees from inactive sessions."
        {...choice('deleteInactive')}
      >
        <DaysOption description="Days without activity." {...days('inactiveDaysText', INACTIVE_DAYS)} />
      </SettingSwitchRow>
    </SettingsList>
  );
};
