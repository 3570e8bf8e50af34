/*
 * Shows one right sidebar panel with its title, a close button and a handle for its width.
 * Dragging the handle measures the panel and the page as they are laid out, limits the new width
 * to the room both share, stores it under the panel's key and then renders it. The page's element
 * comes in as a ref, because the panel can grow only at its expense.
 */
import type { ContributionOf } from '@vorn/kernel';
import { ContributionView } from '@vorn/kernel/react';
import type { rightSidebarPanelPoint } from '@vorn/plugin-shell/contracts';
import { Button, ResizableHandle } from '@vorn/ui';
import { X } from 'lucide-react';
import { type RefObject, useRef, useState } from 'react';
import { useShellUi } from '../../ShellUi';
import { draggedRightSidebarWidth, rightSidebarWidth, storeRightSidebarWidth } from './rightSidebarWidth';

export type Panel = ContributionOf<typeof rightSidebarPanelPoint>;
export type MainRef = RefObject<HTMLElement | null>;

/** How wide the panel is, with what its handle calls. The panel takes its room from the page. */
function useRightSidebarWidth(panel: Panel, main: MainRef) {
  const element = useRef<HTMLElement>(null);
  // The stored width is read only on mounting. `RightSidebarArea` gives each panel its own React
  // key, so switching panels mounts anew and reads the other one's width.
  const [width, setWidth] = useState(() => rightSidebarWidth(panel));
  const resize = (offset: number) => {
    if (!element.current || !main.current) return;
    const kept = Number.parseFloat(getComputedStyle(main.current).flexBasis);
    // What the page must keep is its flex basis. With a panel of 500, a page of 700 and a basis of
    // 320, the panel has 500 + 700 - 320 = 880 at most.
    const room = element.current.offsetWidth + main.current.offsetWidth - kept;
    const next = draggedRightSidebarWidth(width, offset, room);
    storeRightSidebarWidth(panel.key, next);
    setWidth(next);
  };
  return { element, width, resize };
}

/** A panel with its title. */
export function RightSidebar({ panel, main }: { panel: Panel; main: MainRef }) {
  const ui = useShellUi();
  const { title } = panel.metadata;
  const { element, width, resize } = useRightSidebarWidth(panel, main);
  return (
    <aside
      ref={element}
      aria-label={title}
      style={{ width }}
      className="relative ml-(--frame-gap) flex min-w-70 shrink flex-col rounded-lg bg-card ring ring-hairline dark:bg-background"
    >
      <ResizableHandle
        ariaLabel="Resize right sidebar"
        qaId="right-sidebar-resize"
        onResize={resize}
        className="right-auto -left-2"
      />
      <header className="flex h-9 flex-none items-center justify-between pr-1 pl-3">
        <h2 className="truncate font-medium">{title}</h2>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={`Close ${title}`}
          onClick={() => ui.setRightSidebar({ open: false })}
          className="text-muted-foreground hover:text-foreground"
        >
          <X />
        </Button>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <ContributionView contribution={panel} select={({ component }) => component} />
      </div>
    </aside>
  );
}
