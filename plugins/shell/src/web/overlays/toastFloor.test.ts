/*
 * Checks how far above the bottom edge of the window toasts have to stand for given composer
 * boxes.
 */
import { expect, it } from 'vitest';
import { toastFloorAbove } from './toastFloor';

const WINDOW = { width: 1280, height: 860 };
const composer = { top: 770, bottom: 850, right: 1148 };

// A composer that starts at 770 in a window of 860 takes up 90, and 12 more make 102. A toast 328
// high stops at 860 − 328 − 24 = 508, so that it does not leave the window at the top.
it.each([
  { case: 'without a composer', boxes: [], floor: 0 },
  { case: 'above the composer below it', boxes: [composer], floor: 102 },
  { case: 'beside a composer at the left', boxes: [{ ...composer, right: 700 }], floor: 0 },
  { case: 'below a composer in the middle of the page', boxes: [{ top: 460, bottom: 570, right: 1084 }], floor: 0 },
  {
    case: 'above two composers that leave no room between them',
    boxes: [{ ...composer, top: 600, bottom: 700 }, composer],
    floor: 272,
  },
  { case: 'at the top when there is no room', boxes: [{ top: 40, bottom: 850, right: 1148 }], floor: 740 },
  { case: 'whole in the window', boxes: [{ top: 200, bottom: 850, right: 1148 }], height: 328, floor: 508 },
])('a toast stands $case', ({ boxes, height, floor }) => {
  expect(toastFloorAbove(boxes, WINDOW, height)).toBe(floor);
});
