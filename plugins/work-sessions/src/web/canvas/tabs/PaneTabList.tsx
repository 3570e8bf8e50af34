import { mergeClasses, PaneTabsList } from '@vorn/ui';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';

/** What the buttons at the ends cover. */
const EDGE = 20;
const SCROLL_REST_MS = 150;

const SIDES = {
  left: { label: 'Scroll tabs left', Icon: ChevronLeft, direction: -1, className: 'left-0' },
  right: { label: 'Scroll tabs right', Icon: ChevronRight, direction: 1, className: 'right-0' },
} as const;

/** The offset at which a tab stands clear of both ends; the last tab leads to the end itself. */
function offsetToReveal(scroller: HTMLElement, tab: HTMLElement, isLast: boolean): number {
  const end = scroller.scrollWidth - scroller.clientWidth;
  if (isLast) return end;
  const [view, box] = [scroller.getBoundingClientRect(), tab.getBoundingClientRect()];
  const edge = Math.min(EDGE, Math.max(0, (view.width - box.width) / 2));
  const missingLeft = view.left + edge - box.left;
  const missingRight = box.right - (view.right - edge);
  const shift = missingLeft > 0 ? -missingLeft : Math.max(0, missingRight);
  return Math.min(Math.max(scroller.scrollLeft + shift, 0), end);
}

/** A tab that is cut at the left has its icon and the beginning of its name in what is left of it. */
function moveNamesIntoView(scroller: HTMLElement): void {
  const start = scroller.getBoundingClientRect().left + (scroller.scrollLeft > 1 ? EDGE : 0);
  const tabs = Array.from(scroller.querySelectorAll<HTMLElement>('[data-pane-tab]'));
  const cuts = tabs.map((tab) => {
    const { left, width } = tab.getBoundingClientRect();
    return Math.min(Math.max(start - left, 0), width);
  });
  tabs.forEach((tab, index) => tab.style.setProperty('--cut', `${cuts[index]}px`));
}

interface PaneTabListProps {
  paneIds: readonly string[];
  /** The tab that the group shows. */
  shownPaneId: string;
  /** The list follows the shown tab. Otherwise it only begins there. */
  isActive: boolean;
  /** The tabs have begun to move, or rest again. */
  onScrollingChange: (isScrolling: boolean) => void;
  children: ReactNode;
}

/** The tabs of a group. They scroll sideways when there are too many. */
export function PaneTabList({ paneIds, shownPaneId, isActive, onScrollingChange, children }: PaneTabListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [overflow, setOverflow] = useState({ left: false, right: false });
  const restTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const measure = useCallback(() => {
    const element = scroller.current;
    if (!element) return;
    const left = element.scrollLeft > 1;
    const right = element.scrollWidth - element.clientWidth - element.scrollLeft > 1;
    moveNamesIntoView(element);
    setOverflow((known) => (known.left === left && known.right === right ? known : { left, right }));
  }, []);
  const lastPaneId = paneIds.at(-1);
  const offsetOfShown = useCallback(() => {
    const element = scroller.current;
    const tab = element?.querySelector<HTMLElement>(`[data-pane-tab="${CSS.escape(shownPaneId)}"]`);
    return element && tab ? offsetToReveal(element, tab, shownPaneId === lastPaneId) : undefined;
  }, [shownPaneId, lastPaneId]);
  const isShownInView = useRef(false);
  const onScroll = useCallback(() => {
    measure();
    isShownInView.current = Math.abs((offsetOfShown() ?? Infinity) - scroller.current!.scrollLeft) < EDGE;
    onScrollingChange(true);
    clearTimeout(restTimer.current);
    restTimer.current = setTimeout(() => onScrollingChange(false), SCROLL_REST_MS);
  }, [measure, offsetOfShown, onScrollingChange]);

  useLayoutEffect(() => {
    const observer = new ResizeObserver(measure);
    for (const { current } of [scroller, list]) if (current) observer.observe(current);
    return () => {
      observer.disconnect();
      clearTimeout(restTimer.current);
    };
  }, [measure]);

  const revealShown = useCallback(() => {
    const offset = offsetOfShown();
    if (offset === undefined) return false;
    scroller.current!.scrollLeft = offset;
    isShownInView.current = true;
    return true;
  }, [offsetOfShown]);
  const known = useRef(paneIds);
  useLayoutEffect(() => {
    const element = scroller.current;
    // Tabs that close to the left of the shown one take it along, out of the view.
    if (isShownInView.current && known.current.some((id) => !paneIds.includes(id))) revealShown();
    if (element && lastPaneId !== undefined && !known.current.includes(lastPaneId)) {
      element.scrollLeft = element.scrollWidth;
      // Where one tab has room only, it is the one whose pane stands below.
      const tab = element.querySelector<HTMLElement>('[data-pane-tab]');
      if (tab && element.clientWidth < 2 * tab.offsetWidth) revealShown();
    }
    known.current = paneIds;
    measure();
  }, [paneIds, lastPaneId, measure, revealShown]);
  const hasBegun = useRef(false);
  useLayoutEffect(() => {
    if (!hasBegun.current || isActive) hasBegun.current = revealShown() || hasBegun.current;
  }, [revealShown, isActive]);
  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element || !list.current) return undefined;
    const hiddenWidth = () => element.scrollWidth - element.clientWidth;
    let known = hiddenWidth();
    const observer = new ResizeObserver(() => {
      // A strip that gets narrower would leave only the names of tabs that are not shown.
      if (hiddenWidth() > known) revealShown();
      known = hiddenWidth();
    });
    observer.observe(element);
    observer.observe(list.current);
    return () => observer.disconnect();
  }, [revealShown, paneIds]);

  const page = (direction: number) => {
    const element = scroller.current;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    element?.scrollBy({ left: direction * element.clientWidth * 0.9, behavior: isStill ? 'instant' : 'smooth' });
  };
  return (
    <div className="relative flex min-w-0 flex-initial">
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
        <PaneTabsList ref={list} aria-label="Panes" className="h-9 w-max p-1">
          {children}
        </PaneTabsList>
      </div>
      {(['left', 'right'] as const).map((side) => {
        const { label, Icon, direction, className } = SIDES[side];
        return (
          overflow[side] && (
            <button
              key={side}
              type="button"
              aria-label={label}
              tabIndex={-1}
              onPointerDown={(event) => event.stopPropagation()}
              onClick={(event) => {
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
