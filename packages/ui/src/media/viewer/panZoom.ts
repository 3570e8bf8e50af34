export interface Size {
  width: number;
  height: number;
}

/** Where the content lies in the viewport: the place of its upper left corner, and screen pixels for each of its own. */
export interface View {
  scale: number;
  x: number;
  y: number;
}

export interface Point {
  x: number;
  y: number;
}

export const ZOOM_STEP = 1.25;
/** Two scales this close look the same. */
const SCALE_TOLERANCE = 0.001;

/** The scale at which the content fits into a box, at most `cap`. */
export function fitScale(content: Size, box: Size, cap: number): number {
  const sides = [content.width, content.height, box.width, box.height];
  if (sides.some((side) => side <= 0)) return 1;
  return Math.min(box.width / content.width, box.height / content.height, cap);
}

export const isScale = (scale: number, other: number): boolean => Math.abs(scale - other) < SCALE_TOLERANCE;

export function clampZoom(scale: number, fit: number): number {
  return Math.min(Math.max(scale, 0.25 * fit), Math.max(8, fit));
}

const clampAxis = (position: number, content: number, viewport: number) =>
  content <= viewport ? (viewport - content) / 2 : Math.min(0, Math.max(viewport - content, position));

/** Content smaller than the viewport stands in its middle; larger content always covers it. */
export function clampView({ scale, x, y }: View, content: Size, viewport: Size): View {
  return {
    scale,
    x: clampAxis(x, content.width * scale, viewport.width),
    y: clampAxis(y, content.height * scale, viewport.height),
  };
}

/** Zooms while the point under the anchor stays where it is. */
export function zoomAround({ scale, x, y }: View, next: number, anchor: Point): View {
  const ratio = next / scale;
  return { scale: next, x: anchor.x - (anchor.x - x) * ratio, y: anchor.y - (anchor.y - y) * ratio };
}

const PIXELS_OF_DELTA_MODE = [1, 16, 400];

/** By how much one event of the wheel zooms. */
export function wheelFactor(deltaY: number, deltaMode: number): number {
  const pixels = deltaY * (PIXELS_OF_DELTA_MODE[deltaMode] ?? 1);
  return 2 ** (Math.min(24, Math.max(-24, -pixels)) * 0.02);
}
