import type { Hit } from '../core/scene';
import { Ray } from './Ray';
import { RayPicker } from './RayPicker';
import type { ViewHost } from './ViewHost';

/** CSS pixels by which a point or a line may be missed. */
const PICK_PIXELS = 4;

/** A place on the canvas in CSS pixels from its left top, or the event that happened there. */
export type CanvasPlace = { x: number; y: number } | MouseEvent;

export interface PointerPoint {
  x: number;
  y: number;
  clientX: number;
  clientY: number;
  event: Event | null;
}

export function pointerPoint(canvas: HTMLCanvasElement, event: MouseEvent): PointerPoint {
  const { left, top } = canvas.getBoundingClientRect();
  const { clientX, clientY } = event;
  return { x: clientX - left, y: clientY - top, clientX, clientY, event };
}

function aim(host: ViewHost, place: CanvasPlace): RayPicker {
  const { x, y } = place instanceof Event ? pointerPoint(host.canvas, place) : place;
  const { width, height } = host.size;
  const picker = new RayPicker().from(host.camera.current);
  return picker.through([(x / (width || 1)) * 2 - 1, 1 - (y / (height || 1)) * 2]);
}

export function rayAt(host: ViewHost, place: CanvasPlace): Ray {
  return aim(host, place).ray;
}

/** Everything that lies there, near things first. */
export function pickAll(host: ViewHost, place: CanvasPlace): Hit[] {
  const camera = host.camera.current;
  const picker = aim(host, place);
  const distance = camera.position.distanceTo(camera.target ?? [0, 0, 0]);
  picker.threshold = (PICK_PIXELS * camera.viewHeightAt(distance)) / (host.size.height || 1);
  return picker.intersect(host.scene);
}

export function pick(host: ViewHost, place: CanvasPlace): Hit | null {
  return pickAll(host, place)[0] ?? null;
}
