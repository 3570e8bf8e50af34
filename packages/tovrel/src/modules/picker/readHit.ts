import type { DrawItem } from '../../core/frame/FrameRecord';
import type { GpuPick } from '../../core/gpu/passModules';

/** Pixels to each side. The place that is asked for lies in the middle one. */
export const PICK_WINDOW_SIZE = 33;
const MIDDLE = 16;
/** Pixels by which a point or a line may be missed. Meshes must be met. */
const REACH = 4;

/** What was drawn into the window, and where the window lies. */
export interface DrawnPick {
  items: readonly DrawItem[];
  /** From -1 to 1 across the canvas. */
  centre: readonly [x: number, y: number];
  width: number;
  height: number;
}

/** The places around the middle, near ones first. */
const OFFSETS = Array.from({ length: (2 * REACH + 1) ** 2 }, (_, i) => {
  const [dx, dy] = [(i % (2 * REACH + 1)) - REACH, Math.floor(i / (2 * REACH + 1)) - REACH];
  return { dx, dy, distanceSq: dx * dx + dy * dy };
})
  .filter(({ distanceSq }) => distanceSq <= REACH ** 2)
  .toSorted((a, b) => a.distanceSq - b.distanceSq);

/** Each pixel holds the number of an item (0 for none), the element, and the bits of its depth. */
export function readHit(pixels: Uint32Array, { items, centre, width, height }: DrawnPick): GpuPick | null {
  for (const { dx, dy, distanceSq } of OFFSETS) {
    const at = ((MIDDLE + dy) * PICK_WINDOW_SIZE + MIDDLE + dx) * 4;
    const item = items[pixels[at]! - 1];
    if (!item || (distanceSq > 0 && item.node.drawMode === 'triangles')) continue;
    const depth = new Float32Array(pixels.buffer, (at + 2) * 4, 1)[0]!;
    const ndc = [centre[0] + (dx * 2) / width, centre[1] + (dy * 2) / height, depth * 2 - 1];
    return { item, element: pixels[at + 1]!, ndc };
  }
  return null;
}
