/*
 * Draws the sidebar as two siblings: a gap in the page's flow that takes up room, and a fixed
 * container that holds the panel and its rail. Widths and positions come from the sidebar context
 * as motion values, so an animation moves both without a render. The context's state and transient
 * flag go onto the root as data attributes, which the classes further in read.
 */
import { motion, useTransform } from 'motion/react';
import type { MouseEvent } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { choosesDestination } from './destination';
import { useSidebar } from './sidebarContext';
import { SidebarRail } from './SidebarRail';
import { SIDEBAR_WIDTHS } from './sidebarWidths';
import { usePeekHandlers } from './usePeekHandlers';

interface DockedSidebarProps extends PartProps<'div'> {
  side: 'left' | 'right';
  variant: 'sidebar' | 'floating' | 'inset';
  collapsible: 'offcanvas' | 'icon';
}

/** What stays of a closed sidebar: nothing, or the icons with the space around them. */
function closedWidth({ variant, collapsible }: DockedSidebarProps): number {
  if (collapsible === 'offcanvas') return 0;
  return variant === 'sidebar' ? SIDEBAR_WIDTHS.icon : SIDEBAR_WIDTHS.icon + 18;
}

/**
 * The `group-data` variants read the attributes of the root, which carries `group/sidebar`;
 * outside it they match nothing.
 */
const containerClass = [
  'fixed inset-y-0 z-10 flex w-(--sidebar-width) group-data-transient/sidebar:z-40',
  'group-data-[variant=floating]/sidebar:p-2 group-data-[variant=inset]/sidebar:p-2',
  // The strip of icons stays beside the page, so a line parts them.
  'group-data-[variant=sidebar]/sidebar:group-data-[collapsible=icon]/sidebar:data-[side=left]:border-r group-data-[variant=sidebar]/sidebar:group-data-[collapsible=icon]/sidebar:data-[side=right]:border-l',
].join(' ');

const panelClass = [
  'on-tint flex size-full min-h-0 flex-col bg-sidebar',
  'group-data-[variant=floating]/sidebar:rounded-lg group-data-[variant=floating]/sidebar:shadow-sm group-data-[variant=floating]/sidebar:ring-1 group-data-[variant=floating]/sidebar:ring-sidebar-border',
].join(' ');

/** The panel at the edge, and the room that it takes beside the main area. Both follow the animation by style alone. */
export function DockedSidebar(allProps: DockedSidebarProps) {
  const { side, variant, collapsible, className, children, onClickCapture, ...props } = allProps;
  const { state, widthPx, progress, panelProgress, transientOpen, setTransientOpen, cancelTransientClose } =
    useSidebar();
  // Gets the caller's props because its handlers are spread after them and replace those of the
  // same name.
  const peekHandlers = usePeekHandlers(props);
  const closed = closedWidth(allProps);
  // Goes from the closed width to the full one: closed at 40 and open at 240, a progress of 0.25
  // gives 40 + 200 × 0.25 = 90.
  const room = useTransform(
    [widthPx, progress],
    ([width = 0, share = 0]: number[]) => closed + (width - closed) * share,
  );
  // At 240 wide and a quarter shown, the panel stands at -180, and at 0 once fully shown. It
  // follows its own progress, apart from that of the room, so the panel can come into sight while
  // the gap stays closed. A strip of icons does not use it: it stays at the edge and changes its
  // width.
  const offset = useTransform([widthPx, panelProgress], ([width = 0, shown = 0]: number[]) => -width * (1 - shown));
  const isStrip = collapsible === 'icon';
  // A strip is still in sight when collapsed, and so is a panel that is open for a while; neither
  // may become inert.
  const isAway = !isStrip && state === 'collapsed' && !transientOpen;

  // Runs in the capture phase, so a handler further in that stops the event cannot keep the panel
  // open. The pending close is cancelled first, as the panel is closed here at once.
  const endPeekAfterChoice = (event: MouseEvent<HTMLDivElement>) => {
    onClickCapture?.(event);
    if (!choosesDestination(event)) return;
    cancelTransientClose();
    setTransientOpen(false);
  };

  return (
    <div
      data-slot="sidebar"
      data-state={state}
      data-collapsible={state === 'collapsed' ? collapsible : ''}
      data-variant={variant}
      data-side={side}
      data-transient={transientOpen || undefined}
      className="group/sidebar text-sidebar-foreground"
    >
      <motion.div data-slot="sidebar-gap" style={{ width: room }} />
      <motion.div
        data-slot="sidebar-container"
        data-side={side}
        style={isStrip ? { [side]: 0, width: room } : { [side]: offset }}
        className={containerClass}
      >
        <div
          data-slot="sidebar-inner"
          data-sidebar="sidebar"
          // What is out of sight cannot be reached with the keyboard either.
          inert={isAway}
          {...props}
          {...peekHandlers}
          onClickCapture={endPeekAfterChoice}
          className={mergeClasses(panelClass, className)}
        >
          {children}
        </div>
        <SidebarRail />
      </motion.div>
    </div>
  );
}
