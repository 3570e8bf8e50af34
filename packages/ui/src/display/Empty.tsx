/*
 * Builds the placeholder for a place without content. The parts can be put together by hand, or
 * `EmptyState` does it from props: icon, title and description go into the header, and children
 * below it.
 */
import type { ReactNode } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

/**
 * `border-dashed` sets the style of the border and no width, so a line appears once the caller
 * adds one.
 */
export const Empty = styledPart(
  'div',
  'empty',
  'flex w-full min-w-0 flex-1 flex-col items-center justify-center gap-3 rounded-lg border-dashed p-6 text-center text-balance',
);

export const EmptyHeader = styledPart('div', 'empty-header', 'flex max-w-96 flex-col items-center gap-1');

/**
 * The `icon` variant adds a tinted square and sizes the `svg` in it, unless that has a `size-`
 * class of its own. By default the content stands as it is.
 */
export function EmptyIcon({
  variant = 'default',
  className,
  ...props
}: PartProps<'div'> & { variant?: 'default' | 'icon' }) {
  return (
    <div
      data-slot="empty-icon"
      data-variant={variant}
      {...props}
      className={mergeClasses(
        'mb-2 flex shrink-0 items-center justify-center [&_svg]:pointer-events-none',
        variant === 'icon' &&
          "on-tint size-8 rounded-md bg-state-selected text-muted-foreground [&_svg:not([class*='size-'])]:size-4",
        className,
      )}
    />
  );
}

export const EmptyTitle = styledPart('div', 'empty-title', 'text-sm font-medium');

export const EmptyDescription = styledPart(
  'div',
  'empty-description',
  'max-w-80 text-sm text-muted-foreground [&_a]:underline [&_a:hover]:text-foreground',
);

export const EmptyContent = styledPart(
  'div',
  'empty-content',
  'flex w-full max-w-96 min-w-0 flex-col items-center gap-2.5 text-sm',
);

/**
 * The `title` of a `div` is a string that the browser shows as a tooltip. It is taken out of the
 * props so that the name can stand for a heading of any content.
 */
interface EmptyStateProps extends Omit<PartProps<'div'>, 'title'> {
  /**
   * Each of these three that is undefined leaves out its wrapper too, so no gap remains for it.
   */
  icon?: ReactNode;
  title?: ReactNode;
  description?: ReactNode;
}

/** Says why there is nothing here. Its children are what can be done about it. */
export const EmptyState = ({ icon, title, description, children, ...props }: EmptyStateProps) => (
  <Empty {...props}>
    <EmptyHeader>
      {icon && <EmptyIcon variant="icon">{icon}</EmptyIcon>}
      {title && <EmptyTitle>{title}</EmptyTitle>}
      {description && <EmptyDescription>{description}</EmptyDescription>}
    </EmptyHeader>
    {children && <EmptyContent>{children}</EmptyContent>}
  </Empty>
);
