import type { KeyboardEvent, PointerEvent } from 'react';
import { resizeStep } from '../layout/resizeStep';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { useSidebar } from './sidebarContext';
import { SIDEBAR_WIDTHS } from './sidebarWidths';

/** A press that moves less is a click. */
const DRAG_THRESHOLD = 3;

/** 1 where a wider sidebar reaches further to the right, -1 at the right side of the window. */
const outwardsOf = (rail: Element) => (rail.closest<HTMLElement>('[data-side]')?.dataset['side'] === 'right' ? -1 : 1);

/** The inner edge of a sidebar: drag it or use the arrow keys to change the width, click it to open a closed one. */
export function SidebarRail({ className, ...props }: PartProps<'div'>) {
  const { isMobile, open, setOpen, toggleSidebar, width, setWidth, commitSidebarWidth, ...peek } = useSidebar();
  if (isMobile) return null;

  const begin = (press: PointerEvent<HTMLDivElement>) => {
    if (press.button !== 0) return;
    press.preventDefault();
    const outwards = outwardsOf(press.currentTarget);
    let dragged: number | undefined;
    const move = (event: globalThis.PointerEvent) => {
      const distance = event.clientX - press.clientX;
      if (Math.abs(distance) < DRAG_THRESHOLD) return;
      if (dragged === undefined && !open) setOpen(true);
      dragged = width + distance * outwards;
      setWidth(dragged);
    };
    const listeners = new AbortController();
    const end = () => {
      listeners.abort();
      if (dragged !== undefined) commitSidebarWidth(dragged);
      else if (!open) toggleSidebar();
    };
    const { signal } = listeners;
    // On the window, so that the drag goes on where the pointer leaves the rail.
    window.addEventListener('pointermove', move, { signal });
    window.addEventListener('pointerup', end, { signal });
    window.addEventListener('pointercancel', end, { signal });
  };

  const step = (event: KeyboardEvent<HTMLDivElement>) => {
    const offset = resizeStep(event, 'vertical') * outwardsOf(event.currentTarget);
    if (!offset) return;
    event.preventDefault();
    setWidth(width + offset);
    commitSidebarWidth(width + offset);
  };

  return (
    <div
      role="separator"
      tabIndex={open ? 0 : undefined}
      aria-orientation="vertical"
      aria-label="Resize sidebar"
      aria-valuenow={width}
      aria-valuemin={SIDEBAR_WIDTHS.min}
      aria-valuemax={SIDEBAR_WIDTHS.max}
      data-slot="sidebar-rail"
      data-sidebar="rail"
      data-qa-id="sidebar-resize"
      {...props}
      onPointerDown={begin}
      onKeyDown={step}
      // The way out of a sidebar that shows for a while leads over its edge.
      onPointerEnter={peek.cancelTransientClose}
      onPointerLeave={({ relatedTarget }) => {
        if (!peek.keepsSidebarPeek(relatedTarget)) peek.scheduleTransientClose();
      }}
      className={mergeClasses(
        'absolute inset-y-0 z-20 w-4 cursor-col-resize touch-none outline-hidden select-none in-data-[side=left]:-right-2 in-data-[side=right]:-left-2 [app-region:no-drag]',
        'after:absolute after:inset-y-0 after:left-1/2 after:w-0.5 after:-translate-x-1/2 after:transition-colors after:duration-150',
        'hover:after:bg-foreground/10 focus-visible:after:bg-muted-foreground/60 active:after:bg-foreground/20',
        className,
      )}
    />
  );
}
