import { ChevronDown } from 'lucide-react';
import { Button } from '../button/Button';
import type { ButtonProps } from '../button/Button';
import { CollapsibleTrigger } from '../display/Collapsible';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { Item, ItemActions, ItemContent, ItemDescription, ItemMedia, ItemTitle } from './Item';
import type { ItemProps } from './Item';

/**
 * The target's own box holds the icon and the words; its covering layer takes the presses of the whole row. The layer
 * also shows the keyboard focus, because all of the row is the control.
 */
const targetClass = [
  'flex min-w-0 flex-1 items-center gap-2.5 rounded-[inherit] text-left outline-hidden',
  'after:absolute after:inset-0 after:rounded-[inherit] after:border after:border-transparent',
  'focus-visible:after:border-ring focus-visible:after:ring-3 focus-visible:after:ring-ring/34',
].join(' ');

function Row({ variant = 'default', size = 'xs', className, ...props }: ItemProps) {
  return (
    <Item
      {...{ variant, size }}
      {...props}
      className={mergeClasses(
        'group/summary-card relative flex-nowrap gap-2.5 rounded-none border-0 p-3 has-data-summary-card-target:hover:bg-state-hover',
        className,
      )}
    />
  );
}

/** Makes the row open and close the collapsible around it. */
function Trigger({ className, ...props }: PartProps<typeof CollapsibleTrigger>) {
  return <CollapsibleTrigger data-summary-card-target="" {...props} className={mergeClasses(targetClass, className)} />;
}

/** Makes the row run an action. */
function TargetButton({ type = 'button', className, ...props }: PartProps<'button'>) {
  return <button data-summary-card-target="" type={type} {...props} className={mergeClasses(targetClass, className)} />;
}

function Icon({ className, ...props }: PartProps<typeof ItemMedia>) {
  return (
    <ItemMedia
      {...props}
      className={mergeClasses(
        'size-8 translate-y-0 self-center rounded-md border bg-background group-has-data-[slot=item-description]/item:translate-y-0 group-has-data-[slot=item-description]/item:self-center',
        "[&_svg:not([class*='size-'])]:size-4.5",
        className,
      )}
    />
  );
}

function Content({ className, ...props }: PartProps<typeof ItemContent>) {
  return (
    <ItemContent
      {...props}
      className={mergeClasses('justify-center gap-0.5 group-data-[size=xs]/item:gap-0.5', className)}
    />
  );
}

function Description({ className, ...props }: PartProps<typeof ItemDescription>) {
  return (
    <ItemDescription
      {...props}
      className={mergeClasses(
        'line-clamp-1 group-data-[size=xs]/item:text-sm group-data-[size=xs]/item:leading-snug',
        className,
      )}
    />
  );
}

/** Stays above the row's target; a press between two actions still means the row. */
function Actions({ className, ...props }: PartProps<typeof ItemActions>) {
  return (
    <ItemActions
      {...props}
      className={mergeClasses(
        'ml-auto shrink-0',
        'group-has-data-summary-card-target/summary-card:pointer-events-none group-has-data-summary-card-target/summary-card:relative group-has-data-summary-card-target/summary-card:z-10',
        // Under a condition with :has(), this would make every change of a page style the whole page anew.
        '*:pointer-events-auto',
        className,
      )}
    />
  );
}

/** The chevron of a row that opens. `open` only turns it; the collapsible keeps the state. */
function Toggle({
  label,
  open,
  className,
  ...props
}: Omit<ButtonProps, 'aria-label'> & { label: string; open: boolean }) {
  return (
    <CollapsibleTrigger
      render={
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          aria-label={label}
          {...props}
          className={mergeClasses('aria-expanded:not-hover:bg-transparent', className)}
        />
      }
    >
      <ChevronDown className={mergeClasses('size-3.5 transition-[rotate] duration-150', open && 'rotate-180')} />
    </CollapsibleTrigger>
  );
}

/** A row that is one target, with actions that can be pressed on their own. */
export const SummaryCard = {
  Row,
  Trigger,
  Button: TargetButton,
  Icon,
  Content,
  Title: ItemTitle,
  Description,
  Actions,
  Toggle,
};
