import { animate, useMotionValue, useReducedMotion, type MotionValue } from 'motion/react';
import { type CSSProperties, useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { SidebarContext, type SidebarContextValue } from './sidebarContext';
import { useSidebarPeek } from './useSidebarPeek';

export const SIDEBAR_WIDTHS = { min: 208, default: 256, max: 420 } as const;

const STORED = { open: 'vorn.sidebar-open', width: 'vorn.sidebar-width' } as const;
const NARROW_WINDOW = '(width < 768px)';

function useIsNarrowWindow(): boolean {
  return useSyncExternalStore(
    (listener) => {
      const query = matchMedia(NARROW_WINDOW);
      query.addEventListener('change', listener);
      return () => query.removeEventListener('change', listener);
    },
    () => matchMedia(NARROW_WINDOW).matches,
  );
}

function limitWidth(width: number): number {
  return Math.round(Math.min(SIDEBAR_WIDTHS.max, Math.max(SIDEBAR_WIDTHS.min, width)));
}

function storedWidth(): number {
  const width = Number(localStorage.getItem(STORED.width));
  return width > 0 ? limitWidth(width) : SIDEBAR_WIDTHS.default;
}

/** Moves the value to its target in the time of everything that folds. */
function useAnimatedTarget(value: MotionValue<number>, target: number): void {
  const isReduced = useReducedMotion();
  useEffect(() => {
    if (isReduced) {
      value.set(target);
      return undefined;
    }
    const animation = animate(value, target, { duration: 0.2, ease: [0.32, 0.72, 0, 1] });
    return () => animation.stop();
  }, [value, target, isReduced]);
}

export interface SidebarProviderProps extends PartProps<'div'> {
  /** A closed sidebar shows while the pointer is on its button. */
  hoverReveal?: boolean;
}

/** Stands around a sidebar and the area beside it. Whether it is open, and how wide, stays for the next start. */
export function SidebarProvider({ hoverReveal = false, className, style, ...props }: SidebarProviderProps) {
  const isMobile = useIsNarrowWindow();
  const [open, storeOpen] = useState(() => localStorage.getItem(STORED.open) !== 'false');
  const [openMobile, setOpenMobile] = useState(false);
  const [width, storeWidth] = useState(storedWidth);
  const peek = useSidebarPeek(hoverReveal && !open && !isMobile);

  const widthPx = useMotionValue(width);
  const progress = useMotionValue(open && !isMobile ? 1 : 0);
  const panelProgress = useMotionValue(progress.get());
  useAnimatedTarget(progress, open && !isMobile ? 1 : 0);
  useAnimatedTarget(panelProgress, (open && !isMobile) || peek.transientOpen ? 1 : 0);

  const setOpen = useCallback((isOpen: boolean) => {
    storeOpen(isOpen);
    localStorage.setItem(STORED.open, String(isOpen));
  }, []);
  const setWidth = useCallback(
    (wanted: number) => {
      widthPx.set(limitWidth(wanted));
      storeWidth(limitWidth(wanted));
    },
    [widthPx],
  );
  const commitSidebarWidth = useCallback(
    (wanted: number) => localStorage.setItem(STORED.width, String(limitWidth(wanted))),
    [],
  );
  const toggleSidebar = useCallback(
    () => (isMobile ? setOpenMobile((isOpen) => !isOpen) : setOpen(!open)),
    [isMobile, open, setOpen],
  );

  const sidebar = useMemo<SidebarContextValue>(
    () => ({
      isMobile,
      state: open ? 'expanded' : 'collapsed',
      open,
      setOpen,
      openMobile: isMobile && openMobile,
      setOpenMobile,
      toggleSidebar,
      width,
      setWidth,
      commitSidebarWidth,
      widthPx,
      progress,
      panelProgress,
      ...peek,
    }),
    [
      isMobile,
      open,
      setOpen,
      openMobile,
      toggleSidebar,
      width,
      setWidth,
      commitSidebarWidth,
      widthPx,
      progress,
      panelProgress,
      peek,
    ],
  );
  return (
    <SidebarContext value={sidebar}>
      <div
        data-slot="sidebar-wrapper"
        {...props}
        style={{ '--sidebar-width': `${width}px`, ...style } as CSSProperties}
        className={mergeClasses('flex size-full min-h-0', className)}
      />
    </SidebarContext>
  );
}
