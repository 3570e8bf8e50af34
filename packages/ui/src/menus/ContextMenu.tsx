import { ContextMenu as ContextMenuPrimitive } from '@base-ui/react/context-menu';
import { createContext, type FocusEvent, type RefObject, useContext, useRef } from 'react';
import { floatingPopup } from '../popups/floatingPopup';
import { menuWidthClasses } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import { menuPopupClass, passSentence } from './DropdownMenu';
import type { DropdownMenuContentProps } from './DropdownMenu';

/** Set from when a key has opened the menu until that is heard. */
const KeyOpening = createContext<RefObject<boolean>>({ current: false });

/** A menu on secondary click, or on the key for it. Its entries are the parts of the dropdown menu. */
export function ContextMenu({ onOpenChange, ...props }: ContextMenuPrimitive.Root.Props) {
  const openedByKeyRef = useRef(false);
  return (
    <KeyOpening value={openedByKeyRef}>
      <ContextMenuPrimitive.Root
        {...props}
        onOpenChange={(isOpen, details) => {
          // No button of the mouse was pressed.
          openedByKeyRef.current = isOpen && details.event instanceof MouseEvent && details.event.button === -1;
          onOpenChange?.(isOpen, details);
        }}
      />
    </KeyOpening>
  );
}

/** The region that answers; a `div`, or the element given as `render`. */
export const ContextMenuTrigger = styledPart(ContextMenuPrimitive.Trigger, 'context-menu-trigger');

export type ContextMenuContentProps = DropdownMenuContentProps;

const ContextMenuPopup = floatingPopup(ContextMenuPrimitive, {
  slot: 'context-menu-content',
  classes: menuPopupClass,
  align: 'start',
});

/** Opens at the pointer, or below `anchor`. Who opens it by key begins at its first entry. */
export function ContextMenuContent({ width = 'default', className, onFocus, ...props }: ContextMenuContentProps) {
  const openedByKeyRef = useContext(KeyOpening);
  const beginAtFirst = (event: FocusEvent<HTMLDivElement>) => {
    if (!openedByKeyRef.current || event.target !== event.currentTarget) return;
    openedByKeyRef.current = false;
    event.currentTarget.querySelector<HTMLElement>('[role^="menuitem"]:not([aria-disabled="true"])')?.focus();
  };
  return (
    <ContextMenuPopup
      onKeyDownCapture={passSentence}
      {...props}
      onFocus={(event) => {
        onFocus?.(event);
        beginAtFirst(event);
      }}
      className={mergeClasses(menuWidthClasses[width], className)}
    />
  );
}
