/*
 * Draws the button that toggles the sidebar through the context, and adds the peek to its pointer
 * events.
 */
import { PanelLeft } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Button, type ButtonProps } from '../button/Button';
import { useSidebar } from './sidebarContext';
import { usePeekHandlers } from './usePeekHandlers';

type PointerHandlers = Pick<ComponentProps<'button'>, 'onPointerEnter' | 'onPointerLeave'>;

/** Opens and closes the sidebar; the pointer on it shows a closed one for a while. */
export function SidebarTrigger({
  onClick,
  onPointerEnter,
  onPointerLeave,
  ...props
}: Omit<ButtonProps, keyof PointerHandlers> & PointerHandlers) {
  const { toggleSidebar } = useSidebar();
  // The caller's pointer handlers are taken out of `props` and run inside these, so spreading
  // these last loses none.
  const peekHandlers = usePeekHandlers({ onPointerEnter, onPointerLeave });
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      data-slot="sidebar-trigger"
      data-sidebar="trigger"
      {...props}
      {...peekHandlers}
      onClick={(event) => {
        // Unlike with the peek, `preventDefault` in the caller's handler does not hold back the
        // toggle.
        onClick?.(event);
        toggleSidebar();
      }}
    >
      <PanelLeft />
      <span className="sr-only">Toggle Sidebar</span>
    </Button>
  );
}
