/*
 * Shows the sidebar's content in a dialog sheet, opened and closed by `openMobile` from the
 * context. Props of the sidebar go to the inner div, while `side` and `dir` go to the sheet
 * itself.
 */
import type { CSSProperties } from 'react';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../dialogs/Sheet';
import type { PartProps } from '../styling/styledPart';
import { choosesDestination } from './destination';
import { useSidebar } from './sidebarContext';

/**
 * Replaces the provider's `--sidebar-width` inside the sheet, so a width dragged in a wide window
 * has no effect here.
 */
const SHEET_WIDTH = '288px';

/** The sidebar of a narrow window. It has a surface of its own, so the look of the docked panel stays behind. */
export function SidebarSheet({
  side,
  dir,
  className: _className,
  children,
  ...props
}: PartProps<'div'> & { side: 'left' | 'right' }) {
  const { openMobile, setOpenMobile } = useSidebar();
  return (
    <Sheet open={openMobile} onOpenChange={setOpenMobile}>
      <SheetContent
        side={side}
        dir={dir}
        showCloseButton={false}
        data-slot="sidebar"
        data-sidebar="sidebar"
        data-mobile="true"
        style={{ '--sidebar-width': SHEET_WIDTH } as CSSProperties}
        className="on-tint w-(--sidebar-width) bg-sidebar text-sidebar-foreground sm:w-(--sidebar-width)"
      >
        <SheetHeader className="sr-only">
          <SheetTitle>Sidebar</SheetTitle>
          <SheetDescription>Displays the mobile sidebar.</SheetDescription>
        </SheetHeader>
        <div
          {...props}
          onClick={(event) => {
            // This handler replaces the one in `props`, so the caller's must be called here. Then
            // a link or a `data-sidebar-select` element closes the sheet; other presses leave it
            // open.
            props.onClick?.(event);
            if (choosesDestination(event)) setOpenMobile(false);
          }}
          className="flex size-full min-h-0 flex-col"
        >
          {children}
        </div>
      </SheetContent>
    </Sheet>
  );
}
