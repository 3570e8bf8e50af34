import { describeValue, throwTovrelError } from '../../core/checks';
import type { FrameRecord } from '../../core/frame/FrameRecord';
import type { GpuPick } from '../../core/gpu/passModules';
import { Vec3 } from '../../core/math';
import type { Hit } from '../../core/scene';
import { Ray } from './Ray';
import { RayPicker } from './RayPicker';
import type { ViewHost } from '../ViewHost';

/** CSS pixels by which a point or a line may be missed. */
const PICK_PIXELS = 4;
/** Triangles, segments, points and instances up to which rays are fast enough. */
const MOST_RAY_PIECES = 5000;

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

function placeOf({ canvas }: ViewHost, place: CanvasPlace): { x: number; y: number } {
  if (place instanceof Event) return pointerPoint(canvas, place);
  if (Number.isFinite(place?.x) && Number.isFinite(place?.y)) return place;
  const wanted = 'a place is a mouse event or CSS pixels - view.pick({ x: 200, y: 150 })';
  return throwTovrelError('View', `${wanted}, got ${describeValue(place)}`);
}

function aim(host: ViewHost, place: CanvasPlace): RayPicker {
  const { x, y } = placeOf(host, place);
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

/** The last picture, when what it shows is too much for rays, or has a shape that only the graphics card knows. */
export function frameForGpu({ lastFrame }: ViewHost): FrameRecord | null {
  if (!lastFrame) return null;
  let pieces = 0;
  for (const items of [lastFrame.opaque, lastFrame.transparent]) {
    for (const { node, geometry, material, instances } of items) {
      if (material.shader?.vertex || material.alphaTest > 0) return lastFrame;
      if (instances) pieces += instances.count;
      else if (node.drawMode === 'points') pieces += geometry.drawnVertices;
      else pieces += geometry.drawnCount / (node.drawMode === 'lines' ? 2 : 3);
      if (pieces > MOST_RAY_PIECES) return lastFrame;
    }
  }
  return null;
}

/** What the graphics card found, with all that rays can tell of it. */
export function hitFromGpu(host: ViewHost, { item, element, ndc }: GpuPick, frame: FrameRecord): Hit {
  const { node, material, instances } = item;
  const picker = new RayPicker().from(host.camera.current).through([ndc[0]!, ndc[1]!]);
  const point = new Vec3(ndc[0], ndc[1], ndc[2]).applyMatrix4(frame.camera.viewProjection.clone().invert());
  const distance = point.distanceTo(picker.ray.origin);
  const exact = material.shader?.vertex ? null : picker.intersectElement(node, element);
  // A ray stops at holes that a picture's alpha has cut.
  const isThroughHole = exact !== null && material.alphaTest > 0 && exact.distance < 0.999 * distance;
  if (exact && !isThroughHole) return exact;
  const isThin = node.drawMode !== 'triangles';
  return {
    node,
    point,
    distance,
    normal: null,
    face: isThin && !instances ? element : null,
    instance: instances && element,
    uv: null,
    datum: node.datumAt(isThin || instances ? element : null),
  };
}

/** What lies nearest there. */
export function pick(host: ViewHost, place: CanvasPlace): Hit | null {
  const frame = frameForGpu(host);
  const { x, y } = placeOf(host, place);
  const found = frame ? host.renderer.pick(frame, x, y) : undefined;
  if (found === undefined) return pickAll(host, place)[0] ?? null;
  return found && hitFromGpu(host, found, frame!);
}
