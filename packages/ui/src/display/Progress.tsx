/*
 * Draws a progress bar from the primitive's parts. The value goes to the root with the other
 * props, and the indicator gets its width from there.
 */
import { Progress as ProgressPrimitive } from '@base-ui/react/progress';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

export const ProgressTrack = styledPart(
  ProgressPrimitive.Track,
  'progress-track',
  'relative h-1 w-full overflow-hidden rounded-full bg-state-selected-strong',
);

/**
 * The primitive sets the width, and the transition makes it glide from one value to the next.
 */
export const ProgressIndicator = styledPart(
  ProgressPrimitive.Indicator,
  'progress-indicator',
  'h-full rounded-full bg-primary-ink transition-[width] duration-200',
);

/** A label and a read-out as children stand above the bar, which it draws itself. */
export function Progress({ className, children, ...props }: PartProps<typeof ProgressPrimitive.Root>) {
  // The track takes the full width, so wrapping puts it in a row below the children.
  return (
    <ProgressPrimitive.Root
      data-slot="progress"
      {...props}
      className={mergeClasses('flex w-full flex-wrap gap-3 text-sm', className)}
    >
      {children}
      <ProgressTrack>
        <ProgressIndicator />
      </ProgressTrack>
    </ProgressPrimitive.Root>
  );
}
