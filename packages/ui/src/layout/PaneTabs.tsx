/*
 * Styles the tabs of panes and marks a pane's icon with its status. `PaneTabsTrigger` takes its
 * look from `data-active` on the tab, whereas `paneTabStates` offers class strings to code that
 * picks the state itself. `PaneStatusDot` looks up colour and spoken label by status, and steps
 * aside when there is none.
 */
import { Tabs as TabsPrimitive } from '@base-ui/react/tabs';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';

/** How a tab looks: the active pane, one that its group shows, and any other. */
export const paneTabStates = {
  focused: 'bg-state-selected text-foreground',
  selected: 'bg-state-hover text-foreground',
  idle: 'text-muted-foreground hover:bg-state-hover hover:text-foreground',
};

/** A strip of tabs that look like quiet buttons. */
export const PaneTabsList = styledPart(TabsPrimitive.List, 'tabs-list', 'flex h-7 gap-1 text-muted-foreground');

/**
 * The transparent border keeps its room, so that the coloured one on focus does not shift the
 * text. `min-w-0` lets a tab become narrower than its words.
 */
export const PaneTabsTrigger = styledPart(
  TabsPrimitive.Tab,
  'tabs-trigger',
  [
    'flex h-7 min-w-0 items-center justify-start gap-1.5 rounded-sm border border-transparent px-2.5 text-sm whitespace-nowrap select-none',
    'text-muted-foreground hover:bg-state-hover hover:text-foreground data-active:bg-state-selected data-active:font-medium data-active:text-foreground',
    "outline-hidden focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34 [&_svg:not([class*='size-'])]:size-3.5",
  ].join(' '),
);

/**
 * The label is what assistive technology hears, as colour and movement say nothing there. The keys
 * are also the allowed values of `status`, so a new entry here widens the prop by itself.
 */
const paneStatuses = {
  busy: { label: 'Working', className: 'text-info motion-safe:animate-pulse' },
  attention: { label: 'Needs your attention', className: 'text-warning' },
  unread: { label: 'Unread', className: 'text-foreground' },
};

interface PaneStatusDotProps extends ComponentProps<'span'> {
  status: keyof typeof paneStatuses | undefined;
}

/** The icon of a pane with what the pane asks of the person. */
export function PaneStatusDot({ status, className, children, ...props }: PaneStatusDotProps) {
  // Without a status there is no wrapper at all: `className` and the other span props are dropped,
  // and the icon takes part in the layout of the parent directly.
  if (!status) return children;
  const { label, className: colour } = paneStatuses[status];
  // `role="status"` makes this a polite live region. The dot for `unread` has no text, so the
  // label must carry its meaning.
  return (
    <span
      role="status"
      aria-label={label}
      data-status={status}
      {...props}
      className={mergeClasses('relative grid flex-none place-items-center', colour, className)}
    >
      {children}
      {status === 'unread' && (
        <span className="absolute -top-0.5 -right-0.5 size-1.5 rounded-full bg-primary ring-1 ring-background" />
      )}
    </span>
  );
}
