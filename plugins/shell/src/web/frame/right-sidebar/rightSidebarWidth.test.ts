/*
 * Checks the drag arithmetic, where a negative offset widens the panel and the result stays within
 * 280 and 760, and the starting width when only the panel's own wish is known.
 */
import { expect, it } from 'vitest';
import { draggedRightSidebarWidth, rightSidebarWidth } from './rightSidebarWidth';

it.each([
  { offset: -100, width: 600 },
  { offset: 100, width: 400 },
  { offset: 900, width: 280 },
  { offset: -900, width: 760 },
])('is $width wide after its edge was dragged by $offset', ({ offset, width }) => {
  expect(draggedRightSidebarWidth(500, offset, 760)).toBe(width);
});

it('starts as wide as the panel asks for, but never too narrow', () => {
  expect(rightSidebarWidth({ key: 'a/b', metadata: { width: 500 } })).toBe(500);
  expect(rightSidebarWidth({ key: 'a/b', metadata: { width: 10 } })).toBe(280);
});
