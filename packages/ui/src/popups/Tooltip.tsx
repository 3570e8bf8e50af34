import { Tooltip as TooltipPrimitive } from '@base-ui/react/tooltip';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { positionerClass } from './popupClasses';

export const Tooltip = TooltipPrimitive.Root;

/** Gives the tooltips inside one delay: once one shows, its neighbours show at once. */
export const TooltipProvider = TooltipPrimitive.Provider;

/** What the tooltip explains: the element given as `render`. With a `handle` it may stand outside the root. */
export const TooltipTrigger = TooltipPrimitive.Trigger;

/** Connects many triggers with one tooltip, which shows the `payload` of the one under the pointer. */
export const createTooltipHandle = TooltipPrimitive.createHandle;

export type TooltipHandle<Payload> = TooltipPrimitive.Handle<Payload>;

type Placement = Pick<
  ComponentProps<typeof TooltipPrimitive.Positioner>,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance' | 'positionMethod'
>;

export interface TooltipContentProps extends PartProps<typeof TooltipPrimitive.Popup>, Placement {
  container?: ComponentProps<typeof TooltipPrimitive.Portal>['container'];
}

export function TooltipContent({
  side = 'top',
  sideOffset = 6,
  align = 'center',
  alignOffset = 0,
  anchor,
  collisionAvoidance,
  positionMethod,
  container,
  className,
  ...props
}: TooltipContentProps) {
  return (
    <TooltipPrimitive.Portal container={container}>
      <TooltipPrimitive.Positioner
        // A tip that opened for the keyboard does not stand in the mouse's way.
        className={mergeClasses(positionerClass, 'has-data-[instant=focus]:pointer-events-none')}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance, positionMethod }}
      >
        <TooltipPrimitive.Popup
          data-slot="tooltip-content"
          {...props}
          className={mergeClasses(
            'popup-motion z-50 flex w-fit max-w-80 items-center gap-2 px-2.25 py-1.25 text-xs wrap-break-word',
            'rounded-sm bg-foreground text-background shadow-md',
            className,
          )}
        />
      </TooltipPrimitive.Positioner>
    </TooltipPrimitive.Portal>
  );
}
