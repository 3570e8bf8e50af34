import { PreviewCard } from '@base-ui/react/preview-card';
import { floatingPopup } from './floatingPopup';
import { popupCardClass } from './popupClasses';

/** Details of what the pointer rests on. */
export const HoverCard = PreviewCard.Root;

/** A link, or the element given as `render`; `delay` and `closeDelay` in milliseconds. */
export const HoverCardTrigger = PreviewCard.Trigger;

export const HoverCardContent = floatingPopup(PreviewCard, {
  slot: 'hover-card-content',
  classes: popupCardClass,
  side: 'right',
  sideOffset: 8,
  align: 'start',
});
