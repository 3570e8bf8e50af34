import { motion, useTransform } from 'motion/react';
import type { CSSProperties, MouseEvent } from 'react';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../dialogs/Sheet';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { useSidebar } from './sidebarContext';
import { SidebarRail } from './SidebarRail';
import { usePeekHandlers } from './usePeekHandlers';

const SHEET_WIDTH = '288px';

/** What leads somewhere else; after it the sidebar has done its part. */
const DESTINATION = 'a[href], [data-sidebar-select]';

export interface SidebarProps extends PartProps<'div'> {
  side?: 'left' | 'right';
  /** `none` is a plain column that is always there. */
  collapsible?: 'offcanvas' | 'none';
}

/** A panel at the edge of the window: docked, away, for a while above the content, or a sheet in a narrow window. */
export function Sidebar({ side = 'left', collapsible = 'offcanvas', className, children, ...props }: SidebarProps) {
  const { isMobile } = useSidebar();
  if (collapsible === 'none') {
    return (
      <div
        data-slot="sidebar"
        {...props}
        className={mergeClasses(
          'flex h-full w-(--sidebar-width) flex-col bg-sidebar text-sidebar-foreground',
          className,
        )}
      >
        {children}
      </div>
    );
  }
  const Panel = isMobile ? SidebarSheet : DockedSidebar;
  return (
    <Panel side={side} className={className} {...props}>
      {children}
    </Panel>
  );
}

type PanelProps = PartProps<'div'> & { side: 'left' | 'right' };

function SidebarSheet({ side, children, ...props }: PanelProps) {
  const { openMobile, setOpenMobile } = useSidebar();
  const closeAfterChoice = (event: MouseEvent) => {
    if (event.target instanceof Element && event.target.closest(DESTINATION)) setOpenMobile(false);
  };
  return (
    <Sheet open={openMobile} onOpenChange={setOpenMobile}>
      <SheetContent
        side={side}
        showCloseButton={false}
        data-slot="sidebar"
        data-sidebar="sidebar"
        data-mobile="true"
        style={{ '--sidebar-width': SHEET_WIDTH } as CSSProperties}
        className="w-(--sidebar-width) bg-sidebar text-sidebar-foreground sm:w-(--sidebar-width)"
      >
        <SheetHeader className="sr-only">
          <SheetTitle>Sidebar</SheetTitle>
          <SheetDescription>Displays the mobile sidebar.</SheetDescription>
        </SheetHeader>
        <div {...props} onClick={closeAfterChoice} className="flex size-full min-h-0 flex-col">
          {children}
        </div>
      </SheetContent>
    </Sheet>
  );
}

function DockedSidebar({ side, className, children, onClickCapture, ...props }: PanelProps) {
  const { state, widthPx, progress, panelProgress, transientOpen, setTransientOpen, cancelTransientClose } =
    useSidebar();
  const peekHandlers = usePeekHandlers(props);
  const gap = useTransform([widthPx, progress], ([width = 0, room = 0]: number[]) => width * room);
  const offset = useTransform([widthPx, panelProgress], ([width = 0, shown = 0]: number[]) => -width * (1 - shown));
  const isAway = state === 'collapsed' && !transientOpen;
  const endPeekAfterChoice = (event: MouseEvent<HTMLDivElement>) => {
    onClickCapture?.(event);
    if (!(event.target instanceof Element) || !event.target.closest(DESTINATION)) return;
    cancelTransientClose();
    setTransientOpen(false);
  };
  return (
    <div
      data-slot="sidebar"
      data-state={state}
      data-collapsible={state === 'collapsed' ? 'offcanvas' : ''}
      data-side={side}
      data-transient={transientOpen || undefined}
      className="group/sidebar text-sidebar-foreground"
    >
      <motion.div data-slot="sidebar-gap" style={{ width: gap }} />
      <motion.div
        data-slot="sidebar-container"
        data-side={side}
        style={{ [side]: offset }}
        className="fixed inset-y-0 z-10 flex h-dvh w-(--sidebar-width) group-data-transient/sidebar:z-40"
      >
        <div
          data-slot="sidebar-inner"
          data-sidebar="sidebar"
          // What is out of sight cannot be reached with the keyboard either.
          inert={isAway}
          {...props}
          {...peekHandlers}
          onClickCapture={endPeekAfterChoice}
          className={mergeClasses('flex size-full min-h-0 flex-col bg-sidebar', className)}
        >
          {children}
        </div>
        <SidebarRail />
      </motion.div>
    </div>
  );
}
