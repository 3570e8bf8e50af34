import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { SummaryCard } from './SummaryCard';

/** The bordered list in which settings stand. */
export const SettingsList = styledPart(
  'div',
  'settings-list',
  [
    'rounded-lg border *:first:rounded-t-[9px] *:last:rounded-b-[9px] *:not-first:border-t *:not-first:border-border-subtle',
    // Rows that open stand in a box with what they hold.
    '[&>:first-child>[data-slot=settings-row]:first-child]:rounded-t-[inherit]',
    '[&>:last-child>[data-slot=settings-row]:last-child]:rounded-b-[inherit]',
  ].join(' '),
);

/** What a row holds, below it on a tint. Its words stand under those of a row that has an icon. */
export const SettingsFold = styledPart(
  'div',
  'settings-fold',
  'on-tint grid gap-4 rounded-b-[inherit] border-t border-border-subtle bg-state-hover py-4 pr-4 pl-11.5',
);

/** So wide the words are at least. Where the control does not fit beside them, it stands below. */
const WORDS = 'basis-28 not-last:mr-3';

function Row({ className, ...props }: PartProps<typeof SummaryCard.Row>) {
  return (
    <SummaryCard.Row
      data-slot="settings-row"
      {...props}
      className={mergeClasses('min-h-15 flex-wrap gap-x-3 gap-y-2 px-4 py-2.5', className)}
    />
  );
}

function Content({ className, ...props }: PartProps<typeof SummaryCard.Content>) {
  return (
    <SummaryCard.Content
      {...props}
      className={mergeClasses(WORDS, 'gap-0 group-data-[size=xs]/item:gap-0', className)}
    />
  );
}

const Trigger = ({ className, ...props }: PartProps<typeof SummaryCard.Trigger>) => (
  <SummaryCard.Trigger {...props} className={mergeClasses(WORDS, className)} />
);

const Button = ({ className, ...props }: PartProps<typeof SummaryCard.Button>) => (
  <SummaryCard.Button {...props} className={mergeClasses(WORDS, className)} />
);

function Actions({ className, ...props }: PartProps<typeof SummaryCard.Actions>) {
  return (
    <SummaryCard.Actions
      {...props}
      className={mergeClasses('max-w-full flex-wrap justify-end *:max-w-full', className)}
    />
  );
}

/**
 * The parts of one setting: title and one sentence at the left, its control at the right. `Button` makes the row run an
 * action, `Trigger` makes it open the collapsible around it, with `Toggle` as its chevron.
 */
export const SettingsRow = { ...SummaryCard, Row, Trigger, Button, Content, Actions };
