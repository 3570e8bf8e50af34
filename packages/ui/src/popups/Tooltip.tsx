import { Tooltip as TooltipPrimitive } from '@base-ui/react/tooltip';
import { floatingPopup } from './floatingPopup';
import type { FloatingPopupProps } from './floatingPopup';

export const Tooltip = TooltipPrimitive.Root;

/** Gives the tooltips inside one delay: once one shows, its neighbours show at once. */
export const TooltipProvider = TooltipPrimitive.Provider;

/** What the tooltip explains: the element given as `render`. With a `handle` it may stand outside the root. */
export const TooltipTrigger = TooltipPrimitive.Trigger;

/** Connects many triggers with one tooltip, which shows the `payload` of the one under the pointer. */
export const createTooltipHandle = TooltipPrimitive.createHandle;

export type TooltipHandle<Payload> = TooltipPrimitive.Handle<Payload>;

export const tooltipClass = [
  'popup-motion z-50 flex w-fit max-w-80 items-center gap-2 px-2.25 py-1.25 text-xs wrap-break-word',
  'rounded-sm bg-foreground text-background shadow-md',
].join(' ');

export type TooltipContentProps = FloatingPopupProps<typeof TooltipPrimitive.Popup>;

export const TooltipContent = floatingPopup(TooltipPrimitive, {
  slot: 'tooltip-content',
  classes: tooltipClass,
  // A tip that opened for the keyboard does not stand in the mouse's way.
  positionerClasses: 'has-data-[instant=focus]:pointer-events-none',
  side: 'top',
  sideOffset: 6,
  align: 'center',
});
