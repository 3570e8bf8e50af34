import { Tooltip as TooltipPrimitive } from '@base-ui/react/tooltip';
import { useLayoutEffect, useRef } from 'react';
import { floatingPopup } from './floatingPopup';
import type { FloatingPopupProps } from './floatingPopup';

export const Tooltip = TooltipPrimitive.Root;

/** Gives the tooltips inside one delay: once one shows, its neighbours show at once. */
export const TooltipProvider = TooltipPrimitive.Provider;

/** What the tooltip explains: the element given as `render`. */
export const TooltipTrigger = TooltipPrimitive.Trigger;

/** Connects many `SharedTooltipTrigger`s with one tooltip, which shows the `payload` of the one under the pointer. */
export const createTooltipHandle = TooltipPrimitive.createHandle;

export type TooltipHandle<Payload> = TooltipPrimitive.Handle<Payload>;

interface SharedTooltipTriggerProps<Payload> extends Omit<TooltipPrimitive.Trigger.Props<Payload>, 'handle' | 'ref'> {
  handle: TooltipHandle<Payload>;
}

/** One of many triggers of a tooltip, which stands elsewhere. The tooltip closes when the trigger that it explains goes. */
export function SharedTooltipTrigger<Payload>({ handle, ...props }: SharedTooltipTriggerProps<Payload>) {
  const element = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    const trigger = element.current;
    return () => {
      // Base UI only counts its triggers: where one comes as another goes, it would keep the tooltip open, in the corner.
      if (trigger?.hasAttribute('data-popup-open')) handle.close();
    };
  }, [handle]);
  return <TooltipPrimitive.Trigger ref={element} handle={handle} {...props} />;
}

export const tooltipClass = [
  'popup-motion z-50 flex w-fit max-w-80 items-center gap-2 px-2.25 py-1.25 text-xs wrap-break-word',
  'rounded-sm bg-foreground text-background shadow-md',
].join(' ');

export type TooltipContentProps = FloatingPopupProps<typeof TooltipPrimitive.Popup>;

export const TooltipContent = floatingPopup(TooltipPrimitive, {
  slot: 'tooltip-content',
  classes: tooltipClass,
  // A tip that opened for the keyboard does not stand in the mouse's way, and one that fades where its trigger is gone is
  // not seen in the corner.
  positionerClasses: 'has-data-[instant=focus]:pointer-events-none data-closed:data-anchor-hidden:invisible',
  side: 'top',
  sideOffset: 6,
  align: 'center',
});
