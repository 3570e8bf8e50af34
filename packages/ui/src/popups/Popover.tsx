import { Popover as PopoverPrimitive } from '@base-ui/react/popover';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { popupSurfaceClass, positionerClass } from './popupClasses';

export const Popover = PopoverPrimitive.Root;

export const PopoverTrigger = PopoverPrimitive.Trigger;

type Placement = Pick<
  ComponentProps<typeof PopoverPrimitive.Positioner>,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance'
>;

export interface PopoverContentProps extends PartProps<typeof PopoverPrimitive.Popup>, Placement {
  /** Where to render, for a surface that keeps its popups inside. */
  container?: ComponentProps<typeof PopoverPrimitive.Portal>['container'];
}

export function PopoverContent({
  side = 'bottom',
  sideOffset = 8,
  align = 'center',
  alignOffset = 0,
  anchor,
  collisionAvoidance,
  container,
  className,
  ...props
}: PopoverContentProps) {
  return (
    <PopoverPrimitive.Portal container={container}>
      <PopoverPrimitive.Positioner
        className={positionerClass}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance }}
      >
        <PopoverPrimitive.Popup
          data-slot="popover-content"
          {...props}
          className={mergeClasses(
            'popup-motion z-50 flex w-72 flex-col gap-2.5 p-2.5 text-sm outline-hidden',
            popupSurfaceClass,
            className,
          )}
        />
      </PopoverPrimitive.Positioner>
    </PopoverPrimitive.Portal>
  );
}

export const PopoverHeader = styledPart('div', 'popover-header', 'flex flex-col gap-0.5');

export const PopoverTitle = styledPart(PopoverPrimitive.Title, 'popover-title', 'text-sm font-medium');

export const PopoverDescription = styledPart(
  PopoverPrimitive.Description,
  'popover-description',
  'text-sm text-muted-foreground',
);
