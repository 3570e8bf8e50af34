import { rangeOf, Vec3, type Box3, type Numbers, type VectorInput } from '../core/math';
import type { Node } from '../core/scene';
import type { ViewHost } from './ViewHost';

/** In CSS pixels from the left top of the canvas; `depth` from 0, near, to 1, far. */
export interface ScreenPlace {
  x: number;
  y: number;
  depth: number;
  visible: boolean;
}

export interface ScreenBounds {
  left: number;
  top: number;
  right: number;
  bottom: number;
  width: number;
  height: number;
}

function placePoint({ camera, size }: ViewHost, point: Numbers): ScreenPlace {
  const placed = camera.project(point);
  return { ...placed, x: placed.x * size.width, y: placed.y * size.height };
}

export const project = (host: ViewHost, point: VectorInput): ScreenPlace =>
  placePoint(host, Vec3.fromInput(point, 'View'));

/** Null when a part of it is behind the camera or too far away. */
export function screenBounds(host: ViewHost, what: Node | Box3): ScreenBounds | null {
  const places = host.camera.pointsOf(what).map((point) => placePoint(host, point));
  if (places.length === 0 || places.some(({ depth }) => !(depth >= 0 && depth <= 1))) return null;
  const [left, right] = rangeOf(places.map(({ x }) => x));
  const [top, bottom] = rangeOf(places.map(({ y }) => y));
  return { left, top, right, bottom, width: right - left, height: bottom - top };
}
