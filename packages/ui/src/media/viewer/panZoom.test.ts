/*
 * Checks the arithmetic of fitting, zooming and placing with plain numbers, without a browser
 * page.
 */
import { expect, test } from 'vitest';
import { clampView, clampZoom, fitScale, wheelFactor, zoomAround } from './panZoom';

// The box is 1000 by 500. A side of zero gives 1 instead of a division by zero.
test.each([
  [{ width: 2000, height: 1000 }, 1, 0.5],
  [{ width: 100, height: 100 }, 1, 1],
  [{ width: 100, height: 100 }, 2, 2],
  [{ width: 0, height: 100 }, 1, 1],
])('content of %o fits with at most %d at %d', (content, cap, scale) => {
  expect(fitScale(content, { width: 1000, height: 500 }, cap)).toBe(scale);
});

test('zooming stops at a quarter of the fit and at eight times the content’s size', () => {
  // With a fit of 0.5 the floor is 0.125. A fit of 10 lies above 8 and becomes the upper limit
  // itself.
  expect([clampZoom(0.01, 0.5), clampZoom(8.75, 1), clampZoom(20, 10)]).toEqual([0.125, 8, 10]);
});

test('small content stays in the middle, large content covers the viewport', () => {
  const viewport = { width: 100, height: 100 };
  expect(clampView({ scale: 1, x: -50, y: 30 }, { width: 40, height: 200 }, viewport)).toEqual({
    scale: 1,
    x: 30,
    y: 0,
  });
  // The anchor is 20 right of the corner; doubled that is 40, so x becomes 30 - 40.
  expect(zoomAround({ scale: 1, x: 10, y: 10 }, 2, { x: 30, y: 10 })).toEqual({ scale: 2, x: -10, y: 10 });
});

// Three lines of 16 pixels make 48, which is cut to 24, and 24 * 0.02 is 0.48. One page reaches
// the same limit.
test.each([
  [3, 1, 2 ** -0.48],
  [-10, 0, 2 ** 0.2],
  [1, 2, 2 ** -0.48],
])('a wheel delta of %d in mode %d zooms by %d', (delta, mode, factor) => {
  expect(wheelFactor(delta, mode)).toBeCloseTo(factor);
});
