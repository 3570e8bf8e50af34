/*
 * Lays out a message as a grid whose columns follow from its content: a direct `svg` child adds a
 * narrow one in front, an `AlertAction` one at the end. The parts know of each other through
 * `data-slot` and the `group/alert` class, so renaming a slot breaks the layout without an error.
 */
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

export function Alert({
  variant = 'default',
  className,
  ...props
}: PartProps<'div'> & { variant?: 'default' | 'destructive' }) {
  // `props` come after the role, so a caller can replace it, as `LoadingOverlay` does with
  // `status`. `className` is kept out of them and merged last.
  return (
    <div
      data-slot="alert"
      role="alert"
      data-variant={variant}
      {...props}
      className={mergeClasses(
        'group/alert relative grid w-full gap-x-2.5 rounded-lg border px-3 py-2.5 text-left text-sm has-data-[slot=alert-action]:grid-cols-[minmax(0,1fr)_minmax(50px,auto)] has-[>svg]:grid-cols-[16px_minmax(0,1fr)]',
        'has-[>svg]:has-data-[slot=alert-action]:grid-cols-[16px_minmax(0,1fr)_minmax(50px,auto)]',
        "has-data-[slot=alert-description]:[&>svg]:row-span-2 [&>svg]:mt-0.5 [&>svg]:text-muted-foreground [&>svg:not([class*='size-'])]:size-4",
        variant === 'destructive' && 'text-destructive [&>svg]:text-destructive',
        className,
      )}
    />
  );
}

export const AlertTitle = styledPart(
  'div',
  'alert-title',
  'font-medium group-has-[>svg]/alert:col-start-2 [&_a]:underline',
);

export const AlertDescription = styledPart(
  'div',
  'alert-description',
  'text-sm leading-snug text-muted-foreground group-has-[>svg]/alert:col-start-2 group-data-[variant=destructive]/alert:text-destructive [&_a]:underline [&_p:not(:last-child)]:mb-4',
);

/**
 * Ends at the last grid line, so it finds its column with or without an icon.
 */
export const AlertAction = styledPart(
  'div',
  'alert-action',
  'col-end-[-1] row-span-2 row-start-1 -mt-0.5 -mr-1 flex items-start justify-end',
);
