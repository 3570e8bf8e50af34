import { type RefObject, useEffect, useState } from 'react';

type Listener = (isNear: boolean) => void;

const listeners = new WeakMap<Element, Listener>();

/** One for all rows: it tells which of them come close to where they can be seen. */
const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
  },
  // What scrolls lies inside of the window, so its edges count and not the window's.
  { scrollMargin: '1500px 0px' } as IntersectionObserverInit,
);

/** The person types or selects something there. */
function isInUse(element: Element): boolean {
  const selection = getSelection();
  return (
    element.contains(document.activeElement) ||
    (selection !== null && !selection.isCollapsed && selection.containsNode(element, true))
  );
}

/** Whether an element is in view or soon may be. It stays near as long as it is in use. */
export function useIsNear(ref: RefObject<Element | null>, isNearAtFirst: boolean): boolean {
  const [isNear, setNear] = useState(isNearAtFirst);
  useEffect(() => {
    const element = ref.current;
    if (!element) return undefined;
    listeners.set(element, (next) => setNear(next || isInUse(element)));
    observer.observe(element);
    return () => observer.unobserve(element);
  }, [ref]);
  return isNear;
}
