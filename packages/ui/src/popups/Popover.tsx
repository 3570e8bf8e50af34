/*
 * Gives Base UI's popover this package's card look: the root holds whether it is open, trigger and
 * content reach it by context, and the content is placed through `floatingPopup`.
 */
import { Popover as PopoverPrimitive } from '@base-ui/react/popover';
import { styledPart } from '../styling/styledPart';
import { floatingPopup } from './floatingPopup';
import { popupCardClass } from './popupClasses';

export const Popover = PopoverPrimitive.Root;

export const PopoverTrigger = PopoverPrimitive.Trigger;

export const PopoverContent = floatingPopup(PopoverPrimitive, {
  slot: 'popover-content',
  classes: popupCardClass,
  side: 'bottom',
  sideOffset: 8,
  align: 'center',
});

export const PopoverHeader = styledPart('div', 'popover-header', 'flex flex-col gap-0.5');

/**
 * Made from Base UI's part, not a plain `div`, since that part names the popup for assistive
 * technology.
 */
export const PopoverTitle = styledPart(PopoverPrimitive.Title, 'popover-title', 'text-sm font-medium');

export const PopoverDescription = styledPart(
  PopoverPrimitive.Description,
  'popover-description',
  'text-sm text-muted-foreground',
);
