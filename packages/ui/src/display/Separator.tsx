/*
 * Draws a one-pixel line between contents, lying or upright by its orientation. Other props are
 * spread after the slot name and can replace it, while a className is merged with the line's own
 * classes.
 */
import { Separator as SeparatorPrimitive } from '@base-ui/react/separator';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

export function Separator({ orientation = 'horizontal', className, ...props }: PartProps<typeof SeparatorPrimitive>) {
  return (
    <SeparatorPrimitive
      data-slot="separator"
      orientation={orientation}
      {...props}
      className={mergeClasses(
        'shrink-0 bg-border data-[orientation=horizontal]:h-px data-[orientation=horizontal]:w-full data-[orientation=vertical]:w-px data-[orientation=vertical]:self-stretch',
        className,
      )}
    />
  );
}
