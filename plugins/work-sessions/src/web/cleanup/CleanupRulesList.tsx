/*
 * Renders the automatic cleanup rules as settings rows, each with a select for its action and,
 * below it, the options that apply while the action is not off. Contributed rules and the stored
 * settings are turned into one form; an edit replaces that form with a changed copy in a draft.
 * The draft is tied to the page through `page`, and comparing, saving and previewing are handed
 * over as callbacks. Until the settings have arrived, every select shows Off and is disabled.
 */
import { useContributions, useDomainObject, useDomainState } from '@vorn/kernel/react';
import {
  type CleanupAction,
  type CleanupSectionImplementation,
  defaultSessionCleanupSettings,
  INACTIVE_CLEANUP_RULE,
  sessionCleanupObject,
  sessionCleanupRulePoint,
} from '@vorn/plugin-work-sessions/contracts';
import {
  DaysOption,
  LabelledSelect,
  SettingOption,
  SettingOptions,
  SettingRow,
  SettingsList,
  Switch,
  useSettingsDraft,
} from '@vorn/ui';
import { type ComponentProps, useId } from 'react';
import { arrangeRules, compareForm, INACTIVE_DAYS, parseInactiveDays, savedForm } from './cleanupForm';

/**
 * The `Record` type makes a new action without a label a type error.
 */
const ACTIONS: Record<CleanupAction, string> = { off: 'Off', archive: 'Archive', delete: 'Delete' };

/**
 * The generated id joins the switch to its title through `controlId`; the remaining props go to
 * the switch unchanged.
 */
function CleanupRuleToggle(props: { title: string; description?: string | undefined } & ComponentProps<typeof Switch>) {
  const { title, description, ...choice } = props;
  const id = useId();
  return (
    <SettingOption title={title} description={description} controlId={id}>
      <Switch id={id} {...choice} />
    </SettingOption>
  );
}

/** Which sessions are archived or deleted by themselves. */
export const CleanupRulesList: CleanupSectionImplementation = ({ form: page }) => {
  const rules = useContributions(sessionCleanupRulePoint);
  const cleanup = useDomainObject(sessionCleanupObject);
  const stored = useDomainState(sessionCleanupObject, (state) => state);
  // The defaults give the form a shape to work with before `stored` is there.
  const settings = stored ?? defaultSessionCleanupSettings;
  const { draft, edit } = useSettingsDraft({
    page,
    // Compares against the current settings and rules, so what counts as changed follows them when
    // they change.
    compare: (form: ReturnType<typeof savedForm>) => compareForm(rules, settings, form),
    save: async (patch) => cleanup?.methods.update(patch),
    async preview(patch) {
      // A missing cleanup object or a missing count both end as zero, and zero gives `null`:
      // nothing to announce. `describeDeletes` would word a count of 3 as "3 existing sessions".
      const { deleteCount = 0 } = (await cleanup?.methods.preview(patch)) ?? {};
      return deleteCount > 0 ? { singular: 'session', plural: 'sessions', count: deleteCount } : null;
    },
  });
  // Without a draft the form is derived from the settings on each render, so a change to them
  // shows up directly.
  const form = draft ?? savedForm(rules, settings);
  const id = useId();

  return (
    <SettingsList>
      {arrangeRules(rules).map(({ key, metadata: { title, description }, children }) => {
        // Testing `stored` first keeps a default action from appearing as if it had been chosen. A
        // rule without an entry is off as well.
        const action = (stored && form.actions[key]) ?? 'off';
        const isInactiveRule = key === INACTIVE_CLEANUP_RULE;
        // The inactivity rule has its number of days to set even without child rules; another rule
        // needs at least one child. With the action off, neither shows options.
        const hasOptions = action !== 'off' && (isInactiveRule || children.length > 0);
        return (
          <SettingRow
            key={key}
            setting={key}
            controlId={`${id}-${key}`}
            title={title}
            description={description}
            below={
              hasOptions && (
                <SettingOptions>
                  {isInactiveRule && (
                    <DaysOption
                      title={action === 'delete' ? 'Delete after' : 'Archive after'}
                      description="Days without activity."
                      text={form.daysText}
                      onTextChange={(daysText) => edit({ ...form, daysText })}
                      {...INACTIVE_DAYS}
                      isValid={parseInactiveDays(form.daysText) !== undefined}
                    />
                  )}
                  {children.map((child) => (
                    <CleanupRuleToggle
                      key={child.key}
                      title={child.metadata.title}
                      description={child.metadata.description}
                      checked={form.rules[child.key] ?? false}
                      onCheckedChange={(isOn) => edit({ ...form, rules: { ...form.rules, [child.key]: isOn } })}
                    />
                  ))}
                </SettingOptions>
              )
            }
          >
            <LabelledSelect
              id={`${id}-${key}`}
              className="w-[8.6em]"
              align="end"
              labels={ACTIONS}
              value={action}
              disabled={!stored}
              onValueChange={(chosen) => edit({ ...form, actions: { ...form.actions, [key]: chosen } })}
            />
          </SettingRow>
        );
      })}
    </SettingsList>
  );
};
