import { toastFloorAttribute } from '@vorn/plugin-shell/contracts';
import { hearsKeys, useToasts } from '@vorn/ui';
import { useLayoutEffect, useState } from 'react';

/** The corner that a short toast takes, in CSS pixels. */
const TOAST = { width: 380, height: 96, edge: 24, gap: 12 };

const MEASURE_MS = 200;

/** Where people write and answer: the places that say so, and the buttons of dialogs. */
const PLACES = `[${toastFloorAttribute}], [data-slot$='dialog-footer']`;

type Box = Pick<DOMRect, 'top' | 'bottom' | 'right'>;

/** How far above the window's lower edge a toast has to stand to cover none of the boxes; 0 when it covers none. */
export function toastFloorAbove(
  boxes: readonly Box[],
  window: { width: number; height: number },
  toastHeight = TOAST.height,
): number {
  let floor = 0;
  for (const { top, bottom, right } of boxes.toSorted((one, other) => other.bottom - one.bottom)) {
    const isBeside = right <= window.width - TOAST.width;
    const isAbove = window.height - bottom >= Math.max(floor, TOAST.edge) + toastHeight;
    if (!isBeside && !isAbove) floor = Math.max(floor, window.height - top + TOAST.gap);
  }
  // Without room above it stands at the top: what answers is at the end of such a card.
  return Math.round(Math.min(floor, window.height - toastHeight - TOAST.edge));
}

/** The distance from the window's lower edge above which toasts stand now. */
export function useToastFloor(): number {
  const { toasts } = useToasts();
  const [floor, setFloor] = useState(0);
  useLayoutEffect(() => {
    if (toasts.length === 0) return undefined;
    const measure = () => {
      // Behind a page nobody types: the toast belongs to what is seen.
      const elements = [...document.querySelectorAll(PLACES)].filter(hearsKeys);
      const boxes = elements.map((one) => one.getBoundingClientRect());
      const { offsetHeight = 0 } = document.querySelector<HTMLElement>('.cn-toast[data-front="true"]') ?? {};
      const height = Math.max(TOAST.height, offsetHeight);
      setFloor(toastFloorAbove(boxes, { width: innerWidth, height: innerHeight }, height));
    };
    measure();
    // A composer grows, a card comes, Settings close: all that may happen during the seconds that a toast stays.
    const timer = setInterval(measure, MEASURE_MS);
    return () => clearInterval(timer);
  }, [toasts]);
  return floor;
}
