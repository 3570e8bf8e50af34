import type { Geometry } from '../../core/geometry';
import type { Numbers } from '../../core/math';
import { hitTriangle, type TriangleHit } from './Ray';
import { cachedBvh, traverseBvh } from './triangleBvh';

/** From so many triangles on a tree of boxes is quicker than to try each. */
const BVH_LEAST = 128;

export interface TriangleSearch {
  positions: Numbers;
  /** Null for three vertices after each other. */
  indices: Numbers | null;
  count: number;
  cullBack: boolean;
  /** What lies on its positive side is cut away. */
  clip: Numbers | null;
  /** The geometry that the positions are those of; without it no tree is kept. */
  geometry: Geometry | null;
}
export interface NearestTriangle extends TriangleHit {
  face: number;
  /** The three vertices. */
  corners: readonly [number, number, number];
}

const cornerOf = (indices: Numbers | null, place: number) => (indices ? indices[place]! : place);

/** The nearest hit; of equally near ones that with the lowest number, however the triangles are searched. */
export function nearestTriangleHit(
  search: TriangleSearch,
  origin: Numbers,
  direction: Numbers,
): NearestTriangle | null {
  const { positions, indices, count, cullBack, clip, geometry } = search;
  const hit: TriangleHit = { t: 0, u: 0, v: 0 };
  const best = { t: Infinity, u: 0, v: 0, face: -1 };
  const isCutAway = (t: number) => {
    if (!clip) return false;
    const along = (axis: number) => clip[axis]! * (origin[axis]! + direction[axis]! * t);
    return along(0) + along(1) + along(2) + clip[3]! > 0;
  };
  const visit = (face: number): number => {
    const a = cornerOf(indices, face * 3) * 3;
    const b = cornerOf(indices, face * 3 + 1) * 3;
    const c = cornerOf(indices, face * 3 + 2) * 3;
    if (!hitTriangle(origin, direction, positions, a, b, c, cullBack, hit) || isCutAway(hit.t)) return best.t;
    if (hit.t < best.t || (hit.t === best.t && face < best.face)) Object.assign(best, hit, { face });
    return best.t;
  };
  if (geometry && count >= BVH_LEAST) traverseBvh(cachedBvh(geometry, count), origin, direction, visit);
  else for (let face = 0; face < count; face++) visit(face);
  if (best.face === -1) return null;
  const corner = (place: number) => cornerOf(indices, best.face * 3 + place);
  return { ...best, corners: [corner(0), corner(1), corner(2)] };
}
