import type { PointerEvent } from 'react';
import { useSidebar } from './sidebarContext';

interface PointerHandlers<Target extends Element> {
  onPointerEnter?: ((event: PointerEvent<Target>) => void) | undefined;
  onPointerLeave?: ((event: PointerEvent<Target>) => void) | undefined;
}

/** Shows a closed sidebar while the pointer is on an element. The element's own handlers run first and can stop it. */
export function usePeekHandlers<Target extends Element>(own: PointerHandlers<Target>) {
  const { cancelTransientClose, setTransientOpen, scheduleTransientClose, keepsSidebarPeek } = useSidebar();
  return {
    onPointerEnter(event: PointerEvent<Target>) {
      own.onPointerEnter?.(event);
      if (event.defaultPrevented) return;
      cancelTransientClose();
      setTransientOpen(true);
    },
    onPointerLeave(event: PointerEvent<Target>) {
      own.onPointerLeave?.(event);
      if (!event.defaultPrevented && !keepsSidebarPeek(event.relatedTarget)) scheduleTransientClose();
    },
  };
}
