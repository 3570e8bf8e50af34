export const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** The nearest ancestor that scrolls once it holds too much. */
export function scrollerOf(element: Element): HTMLElement | null {
  let parent = element.parentElement;
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement;
  return parent;
}

function scrollParentOf(element: Element): Element | null {
  const scroller = scrollerOf(element);
  return !scroller || scroller.scrollHeight > scroller.clientHeight ? scroller : scrollParentOf(scroller);
}

interface ScrollOptions {
  block?: 'start' | 'center';
  behavior?: ScrollBehavior;
  /** Stays free above the element at the start, in CSS pixels. */
  margin?: number;
}

/** Brings an element into view by its nearest scrollable ancestor alone; `scrollIntoView` would also move the window. */
export function scrollIntoScrollParent(
  element: Element,
  { block = 'start', behavior = 'smooth', margin = 0 }: ScrollOptions = {},
): void {
  const parent = scrollParentOf(element);
  if (!parent) return;
  const box = element.getBoundingClientRect();
  const offset = box.top - parent.getBoundingClientRect().top;
  const gap = block === 'center' ? (parent.clientHeight - box.height) / 2 : margin;
  parent.scrollTo({
    top: parent.scrollTop + offset - gap,
    behavior: prefersReducedMotion() ? 'instant' : behavior,
  });
}
