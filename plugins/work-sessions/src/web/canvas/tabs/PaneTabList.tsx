/*
 * Lays out the tabs of a group in a strip that scrolls sideways, with a button at each end where
 * more tabs are hidden. useTabScroll holds the refs and measures the overflow; its result decides
 * which edges fade and which buttons exist, and their clicks go back to it as a direction.
 */
import { mergeClasses, PaneTabsList } from '@vorn/ui';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { type ScrolledTabs, useTabScroll } from './useTabScroll';

/**
 * The direction is the sign handed to page: -1 goes left, 1 goes right.
 */
const SIDES = {
  left: { label: 'Scroll tabs left', Icon: ChevronLeft, direction: -1, className: 'left-0' },
  right: { label: 'Scroll tabs right', Icon: ChevronRight, direction: 1, className: 'right-0' },
} as const;

interface PaneTabListProps extends ScrolledTabs {
  children: ReactNode;
}

/** The id of a tab's element. */
export const tabElementId = (paneId: string) => `pane-tab-${encodeURIComponent(paneId)}`;

/** The tabs of a group. They scroll sideways when there are too many. */
export function PaneTabList({ children, ...tabs }: PaneTabListProps) {
  // The tablist below is an empty element that claims its tabs by id, so each tab must take its id
  // from tabElementId too. The encoding matters there, as aria-owns is split at spaces: a pane "a
  // b" becomes "pane-tab-a%20b" and stays one id.
  const { scroller, list, overflow, onScroll, measure, page } = useTabScroll(tabs);
  return (
    <div className="relative flex min-w-0 flex-initial">
      {/* A list of tabs holds nothing else, but buttons stand between these. */}
      <div role="tablist" aria-label="Panes" aria-owns={tabs.paneIds.map(tabElementId).join(' ')} />
      <div
        ref={scroller}
        onScroll={onScroll}
        data-overflow-left={overflow.left || undefined}
        data-overflow-right={overflow.right || undefined}
        className={mergeClasses(
          'flex min-w-0 scroll-px-5 overflow-x-auto overflow-y-hidden [scrollbar-width:none]',
          overflow.left && 'mask-l-from-[calc(100%-1.5rem)] mask-l-to-[calc(100%-1.25rem)]',
          overflow.right && 'mask-r-from-[calc(100%-2.5rem)] mask-r-to-[calc(100%-1rem)]',
          overflow.right && '@max-[13rem]:mask-r-from-[calc(100%-1.5rem)] @max-[13rem]:mask-r-to-[calc(100%-1.25rem)]',
          '@max-[7rem]:mask-none',
        )}
      >
        <PaneTabsList ref={list} role="presentation" className="h-9 w-max p-1">
          {children}
        </PaneTabsList>
      </div>
      {(['left', 'right'] as const).map((side) => {
        const { label, Icon, direction, className } = SIDES[side];
        // A button exists only while its side overflows. It is left out of the Tab order, since
        // the keyboard reaches hidden tabs by walking through them.
        return (
          overflow[side] && (
            <button
              key={side}
              type="button"
              aria-label={label}
              tabIndex={-1}
              data-side={side}
              onPointerLeave={measure}
              onPointerDown={(event) => event.stopPropagation()}
              onClick={(event) => {
                // Keeps the click from handlers around the strip, as is done for the press.
                event.stopPropagation();
                page(direction);
              }}
              className={mergeClasses(
                'absolute inset-y-0 grid w-5 place-items-center @max-[7rem]:hidden text-muted-foreground hover:text-foreground',
                className,
              )}
            >
              <Icon className="size-3" />
            </button>
          )
        );
      })}
    </div>
  );
}
