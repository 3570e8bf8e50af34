import { ContextMenu as ContextMenuPrimitive } from '@base-ui/react/context-menu';
import { floatingPopup } from '../popups/floatingPopup';
import { menuWidthClasses } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import { menuPopupClass } from './DropdownMenu';
import type { DropdownMenuContentProps } from './DropdownMenu';

/** A menu on secondary click. Its entries are the parts of the dropdown menu. */
export const ContextMenu = ContextMenuPrimitive.Root;

/** The region that answers; a `div`, or the element given as `render`. */
export const ContextMenuTrigger = styledPart(ContextMenuPrimitive.Trigger, 'context-menu-trigger');

export type ContextMenuContentProps = DropdownMenuContentProps;

const ContextMenuPopup = floatingPopup(ContextMenuPrimitive, {
  slot: 'context-menu-content',
  classes: menuPopupClass,
  align: 'start',
});

/** Opens at the pointer, or below `anchor`. */
export function ContextMenuContent({ width = 'default', className, ...props }: ContextMenuContentProps) {
  return <ContextMenuPopup {...props} className={mergeClasses(menuWidthClasses[width], className)} />;
}
