import type { MotionValue } from 'motion/react';
import { createContext, useContext, useEffect, useRef } from 'react';

/** What a sidebar, its buttons and the area beside it share. */
export interface SidebarContextValue {
  /** The window is narrow: the sidebar is a sheet above everything else. */
  isMobile: boolean;
  state: 'expanded' | 'collapsed';
  open: boolean;
  setOpen: (open: boolean) => void;
  openMobile: boolean;
  setOpenMobile: (open: boolean) => void;
  toggleSidebar: () => void;
  width: number;
  setWidth: (width: number) => void;
  commitSidebarWidth: (width: number) => void;
  widthPx: MotionValue<number>;
  /** How much of its room the docked sidebar takes, from 0 to 1. */
  progress: MotionValue<number>;
  /** How far the panel has come into the window, from 0 to 1. */
  panelProgress: MotionValue<number>;
  /** The closed sidebar shows for a while above the content. */
  transientOpen: boolean;
  setTransientOpen: (open: boolean) => void;
  cancelTransientClose: () => void;
  scheduleTransientClose: () => void;
  /** Whether the closed sidebar goes on showing while the pointer is on this element. */
  keepsSidebarPeek: (element: EventTarget | null) => boolean;
}

export const SidebarContext = createContext<SidebarContextValue | undefined>(undefined);

export function useSidebar(): SidebarContextValue {
  const sidebar = useContext(SidebarContext);
  if (!sidebar) throw new Error('useSidebar must be used inside <SidebarProvider>.');
  return sidebar;
}

/** For what stands in a sidebar and leads to pages: the sheet that it is in a narrow window goes once another one shows. */
export function useSheetLeaves(page: string): void {
  const close = useContext(SidebarContext)?.setOpenMobile;
  const covered = useRef(page);
  useEffect(() => {
    if (covered.current !== page) close?.(false);
    covered.current = page;
  }, [close, page]);
}
