import { PreviewCard } from '@base-ui/react/preview-card';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { popupSurfaceClass, positionerClass } from './popupClasses';

/** Details of what the pointer rests on. */
export const HoverCard = PreviewCard.Root;

/** A link, or the element given as `render`; `delay` and `closeDelay` in milliseconds. */
export const HoverCardTrigger = PreviewCard.Trigger;

type Placement = Pick<
  ComponentProps<typeof PreviewCard.Positioner>,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance'
>;

export function HoverCardContent({
  side = 'right',
  sideOffset = 8,
  align = 'start',
  alignOffset = 0,
  anchor,
  collisionAvoidance,
  className,
  ...props
}: PartProps<typeof PreviewCard.Popup> & Placement) {
  return (
    <PreviewCard.Portal>
      <PreviewCard.Positioner
        className={positionerClass}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance }}
      >
        <PreviewCard.Popup
          data-slot="hover-card-content"
          {...props}
          className={mergeClasses(
            'popup-motion z-50 flex w-72 flex-col gap-2.5 p-2.5 text-sm outline-hidden',
            popupSurfaceClass,
            className,
          )}
        />
      </PreviewCard.Positioner>
    </PreviewCard.Portal>
  );
}
