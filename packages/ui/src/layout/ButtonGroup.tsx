import { Separator } from '../display/Separator';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';

/**
 * A child loses its far corners when a later sibling has a `data-slot`, and its near corners and
 * near border when an earlier one has. Of three buttons in a row the first keeps its left corners,
 * the middle none, the last its right ones. A focused child is lifted, so that its neighbour does
 * not cover the ring.
 */
const groupStyles = variants({
  base: [
    'flex w-fit items-stretch *:focus-visible:relative *:focus-visible:z-10 has-[>[data-slot=button-group]]:gap-2',
    "[&>[data-slot=select-trigger]:not([class*='w-'])]:w-fit [&>input]:flex-1",
  ],
  variants: {
    orientation: {
      horizontal:
        '[&>[data-slot]:has(~[data-slot])]:rounded-r-none [&>[data-slot]~[data-slot]]:rounded-l-none [&>[data-slot]~[data-slot]]:border-l-0',
      vertical:
        'flex-col [&>[data-slot]:has(~[data-slot])]:rounded-b-none [&>[data-slot]~[data-slot]]:rounded-t-none [&>[data-slot]~[data-slot]]:border-t-0',
    },
  },
});

/** Joins what carries a `data-slot` into one control with shared borders. */
export function ButtonGroup({
  orientation,
  className,
  ...props
}: PartProps<'div'> & { orientation?: 'horizontal' | 'vertical' }) {
  // The fallback to horizontal is for the classes alone. `data-orientation` takes the prop as it
  // came.
  return (
    <div
      data-slot="button-group"
      data-orientation={orientation}
      role="group"
      {...props}
      className={groupStyles({ orientation: orientation ?? 'horizontal', className })}
    />
  );
}

/**
 * The line runs across the group, hence vertical by default for a horizontal group. The group does
 * not pass its own orientation down: a vertical group needs `horizontal` given here.
 */
export function ButtonGroupSeparator({ orientation = 'vertical', className, ...props }: PartProps<typeof Separator>) {
  return (
    <Separator
      data-slot="button-group-separator"
      orientation={orientation}
      {...props}
      className={mergeClasses(
        'relative self-stretch bg-input data-[orientation=horizontal]:mx-px data-[orientation=horizontal]:w-auto data-[orientation=vertical]:my-px data-[orientation=vertical]:h-auto',
        className,
      )}
    />
  );
}
