/*
 * Turns pointer movements over rows into one details card that opens after a rest and closes after
 * a short grace period. Two timers drive it, and `close` cancels both, also on unmount.
 */
import { useCallback, useEffect, useRef, useState } from 'react';

const OPEN_MS = 600;
const CLOSE_MS = 150;

interface PointedRow {
  id: string;
  element: Element;
}

/** The row on which the pointer rests. It may leave the row for a moment, on its way to the details. */
export function useRowDetails() {
  const [row, setRow] = useState<PointedRow>();
  const [isOpen, setOpen] = useState(false);
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pointed = useRef<Element>(undefined);
  const shown = useRef<Element>(undefined);

  const stay = useCallback(() => clearTimeout(closing.current), []);
  const close = useCallback(() => {
    clearTimeout(opening.current);
    stay();
    setOpen(false);
  }, [stay]);
  const leave = useCallback(() => {
    pointed.current = undefined;
    clearTimeout(opening.current);
    closing.current = setTimeout(close, CLOSE_MS);
  }, [close]);
  const point = useCallback(
    (next: PointedRow) => {
      if (next.element === pointed.current) return;
      pointed.current = next.element;
      // Coming back to the row of the last card cancels its pending close. Another row does not:
      // leave `a` at 0 ms and reach `b` at 50 ms, and the card of `a` closes at 150 ms while that
      // of `b` opens at 650 ms.
      if (next.element === shown.current) stay();
      opening.current = setTimeout(() => {
        stay();
        shown.current = next.element;
        setRow(next);
        setOpen(true);
      }, OPEN_MS);
    },
    [stay],
  );
  useEffect(() => close, [close]);

  return { row, isOpen, point, leave, stay, close };
}
