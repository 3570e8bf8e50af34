/*
 * Keeps the state of one sidebar and hands it to the parts inside through SidebarContext. Open
 * state and width begin with what storage holds; opening is saved at once, a width only through
 * `commitSidebarWidth`, so a drag can call `setWidth` for each move without writing. Two motion
 * values follow the state: one for the room the sidebar takes, one for the position of its panel.
 * A narrow window has an open state of its own, which is not stored.
 */
import { pressedKey } from '@vorn/kernel/keys';
import { animate, useMotionValue, type MotionValue } from 'motion/react';
import {
  type CSSProperties,
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { prefersReducedMotion } from '../settings/scrollIntoScrollParent';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { SidebarContext, type SidebarContextValue } from './sidebarContext';
import { SIDEBAR_WIDTHS } from './sidebarWidths';
import { limitWidth, storedSidebar } from './storedSidebar';
import { useSidebarPeek } from './useSidebarPeek';

const NARROW_WINDOW = '(width < 768px)';

function useIsNarrowWindow(): boolean {
  // The snapshot is a boolean, so a resize renders again only where it crosses the limit: 767px is
  // narrow, 768px is not.
  return useSyncExternalStore(
    (listener) => {
      const query = matchMedia(NARROW_WINDOW);
      query.addEventListener('change', listener);
      return () => query.removeEventListener('change', listener);
    },
    () => matchMedia(NARROW_WINDOW).matches,
  );
}

/** Moves the value to its target in the time of everything that folds. */
function useAnimatedTarget(value: MotionValue<number>, target: number): void {
  useEffect(() => {
    if (prefersReducedMotion()) {
      value.set(target);
      return undefined;
    }
    const animation = animate(value, target, { duration: 0.2, ease: [0.32, 0.72, 0, 1] });
    // Stopped halfway, the value stays where it is, and the next animation starts from there
    // without a jump.
    return () => animation.stop();
  }, [value, target]);
}

function useToggleShortcut(isOn: boolean, toggle: () => void): void {
  // The toggle is a new function whenever the open state changes. As an effect event the newest
  // one is called, and the listener can stay.
  const toggleNow = useEffectEvent(toggle);
  useEffect(() => {
    if (!isOn) return undefined;
    const answer = (event: KeyboardEvent) => {
      // Exactly one of Ctrl and Cmd must be down: with neither or both, the two flags are equal
      // and the key is left alone.
      if (pressedKey(event) !== 'KeyB' || event.ctrlKey === event.metaKey || event.altKey || event.shiftKey) return;
      event.preventDefault();
      toggleNow();
    };
    window.addEventListener('keydown', answer);
    return () => window.removeEventListener('keydown', answer);
  }, [isOn]);
}

interface SidebarProviderProps extends PartProps<'div'> {
  /** A closed sidebar shows while the pointer is on its button. */
  hoverReveal?: boolean;
  /** Ctrl+B or Cmd+B opens and closes it. */
  keyboardShortcut?: boolean;
  /** Under which it is remembered whether the sidebar is open, and how wide. */
  storageName?: string;
}

/** Stands around a sidebar and the area beside it. Whether it is open, and how wide, stays for the next start. */
export function SidebarProvider({
  hoverReveal = false,
  keyboardShortcut = false,
  storageName = 'vorn.sidebar',
  className,
  style,
  ...props
}: SidebarProviderProps) {
  const isMobile = useIsNarrowWindow();
  const stored = useMemo(() => storedSidebar(storageName), [storageName]);
  // `stored.isOpen` and `stored.width` are handed over uncalled, as initializers, so storage is
  // not read again on later renders.
  const [open, showOpen] = useState(stored.isOpen);
  const [openMobile, setOpenMobile] = useState(false);
  const [width, showWidth] = useState(stored.width);
  const peek = useSidebarPeek(hoverReveal && !open && !isMobile);

  const widthPx = useMotionValue(width);
  // Begins at its target, so a sidebar that starts open does not slide in.
  const progress = useMotionValue(open && !isMobile ? 1 : 0);
  const panelProgress = useMotionValue(progress.get());
  useAnimatedTarget(progress, open && !isMobile ? 1 : 0);
  // During a peek this goes to 1 while `progress` stays 0: the panel comes in over the content,
  // which does not move.
  useAnimatedTarget(panelProgress, (open && !isMobile) || peek.transientOpen ? 1 : 0);

  const setOpen = useCallback(
    (isOpen: boolean) => {
      showOpen(isOpen);
      stored.saveOpen(isOpen);
    },
    [stored],
  );
  const setWidth = useCallback(
    (wanted: number) => {
      // Set without animation, so the edge keeps up with the pointer. Limited to 208 to 420: a
      // wanted 500 becomes 420.
      widthPx.set(limitWidth(wanted));
      showWidth(limitWidth(wanted));
    },
    [widthPx],
  );
  const toggleSidebar = useCallback(
    () => (isMobile ? setOpenMobile((isOpen) => !isOpen) : setOpen(!open)),
    [isMobile, open, setOpen],
  );
  useToggleShortcut(keyboardShortcut, toggleSidebar);

  // `openMobile` counts only in a narrow window, so a sheet left open does not show as open once
  // the window is wide.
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
      commitSidebarWidth: stored.saveWidth,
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
      stored,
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
        style={
          {
            '--sidebar-width': `${width}px`,
            '--sidebar-width-icon': `${SIDEBAR_WIDTHS.icon}px`,
            ...style,
          } as CSSProperties
        }
        className={mergeClasses('group/sidebar-wrapper flex size-full min-h-0', className)}
      />
    </SidebarContext>
  );
}
