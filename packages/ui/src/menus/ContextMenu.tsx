import { ContextMenu as ContextMenuPrimitive } from '@base-ui/react/context-menu';
import type { ComponentProps } from 'react';
import { menuWidthClasses, positionerClass } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { menuPopupClass } from './DropdownMenu';

/** A menu on secondary click. Its entries are the parts of the dropdown menu. */
export const ContextMenu = ContextMenuPrimitive.Root;

/** The region that answers; a `div`, or the element given as `render`. */
export const ContextMenuTrigger = styledPart(ContextMenuPrimitive.Trigger, 'context-menu-trigger');

type Placement = Pick<
  ComponentProps<typeof ContextMenuPrimitive.Positioner>,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance'
>;

export interface ContextMenuContentProps extends PartProps<typeof ContextMenuPrimitive.Popup>, Placement {
  width?: keyof typeof menuWidthClasses;
  container?: ComponentProps<typeof ContextMenuPrimitive.Portal>['container'];
}

/** Opens at the pointer, or below `anchor`. */
export function ContextMenuContent({
  side,
  sideOffset,
  align = 'start',
  alignOffset,
  anchor,
  collisionAvoidance,
  width = 'default',
  container,
  className,
  ...props
}: ContextMenuContentProps) {
  return (
    <ContextMenuPrimitive.Portal container={container}>
      <ContextMenuPrimitive.Positioner
        className={positionerClass}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance }}
      >
        <ContextMenuPrimitive.Popup
          data-slot="context-menu-content"
          {...props}
          className={mergeClasses(menuPopupClass, menuWidthClasses[width], className)}
        />
      </ContextMenuPrimitive.Positioner>
    </ContextMenuPrimitive.Portal>
  );
}
