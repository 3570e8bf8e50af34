import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

const CLOSE_DELAY_MS = 300;

/** Elements over which the pointer may rest without ending the peek. */
const KEEPING = '[data-sidebar="sidebar"], [data-sidebar="trigger"], [data-sidebar="rail"]';

/** A menu or popover of the panel is open: the panel must not go away under it. */
const OPEN_POPUP = '[data-sidebar="sidebar"] [data-popup-open]';

const keepsSidebarPeek = (element: EventTarget | null) =>
  element instanceof Element && element.closest(KEEPING) !== null;

/** Lets a closed sidebar show while the pointer is on it or on its button. */
export function useSidebarPeek(isAllowed: boolean) {
  const [isWanted, setWanted] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const cancelTransientClose = useCallback(() => clearTimeout(timer.current), []);
  const scheduleTransientClose = useCallback(() => {
    const closeWhenFree = () => {
      if (document.querySelector(OPEN_POPUP)) timer.current = setTimeout(closeWhenFree, CLOSE_DELAY_MS);
      else setWanted(false);
    };
    clearTimeout(timer.current);
    timer.current = setTimeout(closeWhenFree, CLOSE_DELAY_MS);
  }, []);
  useEffect(() => cancelTransientClose, [cancelTransientClose]);
  // What was asked for while the sidebar stood open must not show it again once it closes.
  if (isWanted && !isAllowed) setWanted(false);

  return useMemo(
    () => ({
      transientOpen: isWanted && isAllowed,
      setTransientOpen: (isOpen: boolean) => setWanted(isOpen && isAllowed),
      cancelTransientClose,
      scheduleTransientClose,
      keepsSidebarPeek,
    }),
    [isWanted, isAllowed, cancelTransientClose, scheduleTransientClose],
  );
}
