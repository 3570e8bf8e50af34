import { useCallback, useLayoutEffect, useRef, useState } from 'react';

/** What the buttons at the ends cover. */
const EDGE = 20;
const SCROLL_REST_MS = 150;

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

/** A tab that is cut at the left has its icon and the beginning of its name in what is left of it, and no cross there. */
function moveNamesIntoView(scroller: HTMLElement): void {
  const start = scroller.getBoundingClientRect().left + (scroller.scrollLeft > 1 ? EDGE : 0);
  const tabs = Array.from(scroller.querySelectorAll<HTMLElement>('[data-pane-tab]'));
  const cuts = tabs.map((tab) => {
    const { left, width } = tab.getBoundingClientRect();
    const cut = Math.min(Math.max(start - left, 0), width);
    return { cut, isNarrow: cut > width / 2 };
  });
  cuts.forEach(({ cut, isNarrow }, index) => {
    tabs[index]!.style.setProperty('--cut', `${cut}px`);
    tabs[index]!.toggleAttribute('data-cut', isNarrow);
  });
}

export interface ScrolledTabs {
  paneIds: readonly string[];
  /** The tab that the group shows. */
  shownPaneId: string;
  /** The list follows the shown tab. Otherwise it only begins there. */
  isActive: boolean;
  /** The tabs have begun to move, or rest again. */
  onScrollingChange: (isScrolling: boolean) => void;
}

/** Scrolls the tabs of a group: to the one that is shown, to one that is new, and by a page. Says where more of them are. */
export function useTabScroll({ paneIds, shownPaneId, isActive, onScrollingChange }: ScrolledTabs) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [overflow, setOverflow] = useState({ left: false, right: false });
  const restTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const measure = useCallback(() => {
    const element = scroller.current;
    if (!element) return;
    // A button stays while the pointer is on it: one more click would close the last tab, whose cross lies below.
    const pointed = element.parentElement?.querySelector<HTMLElement>(':scope > [data-side]:hover')?.dataset['side'];
    const left = element.scrollLeft > 1 || pointed === 'left';
    const right = element.scrollWidth - element.clientWidth - element.scrollLeft > 1 || pointed === 'right';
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
  useLayoutEffect(() => {
    // In a column that has changed its place the browser begins with the first tab again.
    if (isShownInView.current && scroller.current?.scrollLeft === 0) revealShown();
  });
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
  return { scroller, list, overflow, onScroll, measure, page };
}
