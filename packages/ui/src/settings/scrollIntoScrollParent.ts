export const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

function scrollParentOf(element: Element): Element | null {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    const { overflowY } = getComputedStyle(parent);
    if (/auto|scroll/.test(overflowY) && parent.scrollHeight > parent.clientHeight) return parent;
  }
  return null;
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
