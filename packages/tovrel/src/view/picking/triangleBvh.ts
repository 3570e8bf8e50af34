import type { Geometry } from '../../core/geometry';
import type { Numbers } from '../../core/math';

const LEAF_SIZE = 8;

/** A tree of boxes around the triangles of a geometry. Node 0 is the root. */
export interface TriangleBvh {
  /** Six for each node: the least corner, then the greatest. */
  boxes: Float32Array;
  /** Two for each node: a leaf's first place in `order` and its number of triangles; else its first child and 0. */
  nodes: Int32Array;
  order: Uint32Array;
}

/** The box of each triangle. */
function triangleBoxes({ positions, indices }: Geometry, count: number): Float32Array {
  const boxes = new Float32Array(count * 6);
  for (let face = 0; face < count; face++) {
    for (let axis = 0; axis < 3; axis++) {
      const at = (corner: number) => positions[(indices ? indices[face * 3 + corner]! : face * 3 + corner) * 3 + axis]!;
      const [a, b, c] = [at(0), at(1), at(2)];
      boxes[face * 6 + axis] = Math.min(a, b, c);
      boxes[face * 6 + 3 + axis] = Math.max(a, b, c);
    }
  }
  return boxes;
}

/** Puts the triangle at `middle` that belongs there by its key, smaller ones before it and greater ones after. */
function selectMiddle(order: Uint32Array, keyOf: (face: number) => number, start: number, end: number, middle: number) {
  let [low, high] = [start, end - 1];
  while (low < high) {
    const pivot = keyOf(order[(low + high) >> 1]!);
    let [i, j] = [low, high];
    while (i <= j) {
      while (keyOf(order[i]!) < pivot) i++;
      while (keyOf(order[j]!) > pivot) j--;
      if (i > j) break;
      const swapped = order[i]!;
      order[i++] = order[j]!;
      order[j--] = swapped;
    }
    if (middle <= j) high = j;
    else if (middle >= i) low = i;
    else return;
  }
}

export function buildBvh(geometry: Geometry, count: number): TriangleBvh {
  const triangles = triangleBoxes(geometry, count);
  const centreOf = (face: number, axis: number) => (triangles[face * 6 + axis]! + triangles[face * 6 + 3 + axis]!) / 2;
  const order = Uint32Array.from({ length: count }, (_, face) => face);
  // Halves of more than eight triangles are split: leaves hold four at least, unless all centres coincide.
  const capacity = Math.max(1, 4 * Math.ceil(count / LEAF_SIZE));
  const boxes = new Float32Array(capacity * 6);
  const nodes = new Int32Array(capacity * 2);
  let made = 1;
  const waiting: [node: number, start: number, end: number][] = [[0, 0, count]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [node, start, end] = next;
    let [axis, extent] = [0, 0];
    for (let k = 0; k < 3; k++) {
      let [min, max, least, greatest] = [Infinity, -Infinity, Infinity, -Infinity];
      for (let i = start; i < end; i++) {
        const face = order[i]!;
        min = Math.min(min, triangles[face * 6 + k]!);
        max = Math.max(max, triangles[face * 6 + 3 + k]!);
        const centre = centreOf(face, k);
        least = Math.min(least, centre);
        greatest = Math.max(greatest, centre);
      }
      boxes[node * 6 + k] = min;
      boxes[node * 6 + 3 + k] = max;
      if (greatest - least > extent) [axis, extent] = [k, greatest - least];
    }
    if (end - start <= LEAF_SIZE || extent <= 0) {
      nodes.set([start, end - start], node * 2);
      continue;
    }
    const middle = (start + end) >> 1;
    selectMiddle(order, (face) => centreOf(face, axis), start, end, middle);
    nodes.set([made, 0], node * 2);
    waiting.push([made, start, middle], [made + 1, middle, end]);
    made += 2;
  }
  return { boxes: boxes.slice(0, made * 6), nodes: nodes.slice(0, made * 2), order };
}

const built = new WeakMap<Geometry, { version: number; count: number; bvh: TriangleBvh }>();

/** Built when it is first asked for, and again when the geometry has changed. */
export function cachedBvh(geometry: Geometry, count: number): TriangleBvh {
  const known = built.get(geometry);
  if (known?.version === geometry.version && known.count === count) return known.bvh;
  const bvh = buildBvh(geometry, count);
  built.set(geometry, { version: geometry.version, count, bvh });
  return bvh;
}

/** How far it is to a box: infinite when the ray misses it, 0 from inside. */
export function distanceToBox(boxes: Numbers, start: number, origin: Numbers, direction: Numbers): number {
  let [enter, exit] = [-Infinity, Infinity];
  for (let axis = 0; axis < 3; axis++) {
    const part = direction[axis]!;
    const near = (boxes[start + axis]! - origin[axis]!) / part;
    const far = (boxes[start + 3 + axis]! - origin[axis]!) / part;
    // 0 / 0: the ray runs along a side of the box, and that counts as inside.
    if (Number.isNaN(near) || Number.isNaN(far)) continue;
    enter = Math.max(enter, Math.min(near, far));
    exit = Math.min(exit, Math.max(near, far));
  }
  return exit >= Math.max(enter, 0) ? Math.max(enter, 0) : Infinity;
}

/** Calls `visit` for triangles that the ray may meet, near ones first. It answers the distance of the nearest hit so far. */
export function traverseBvh(
  { boxes, nodes, order }: TriangleBvh,
  origin: Numbers,
  direction: Numbers,
  visit: (face: number) => number,
): void {
  let best = Infinity;
  const root = distanceToBox(boxes, 0, origin, direction);
  if (root === Infinity) return;
  const waiting = [0];
  const distances = [root];
  while (waiting.length > 0) {
    const node = waiting.pop()!;
    if (distances.pop()! > best) continue;
    const first = nodes[node * 2]!;
    const count = nodes[node * 2 + 1]!;
    if (count > 0) {
      for (let i = first; i < first + count; i++) best = Math.min(best, visit(order[i]!));
      continue;
    }
    const left = distanceToBox(boxes, first * 6, origin, direction);
    const right = distanceToBox(boxes, (first + 1) * 6, origin, direction);
    const push = (child: number, distance: number) => {
      if (distance === Infinity || distance > best) return;
      waiting.push(child);
      distances.push(distance);
    };
    if (left <= right) {
      push(first + 1, right);
      push(first, left);
    } else {
      push(first, left);
      push(first + 1, right);
    }
  }
}
