/*
 * Measures where a half line meets spheres, planes and triangles, and how closely it passes points
 * and segments. Places on the ray are told by `t`, a length along the unit direction, and what
 * lies behind the origin does not count as met. The triangle test is a free function that writes
 * into an object of the caller, so one object can serve a long search; the method of the class
 * wraps it for single use.
 */
import { crossVec3, dotVec3, normalizeVec3, Vec3, type Numbers, type VectorInput } from '../../core/math';

const DEGENERATE = 1e-12;
const PARALLEL = 1e-9;
const EDGE_ON = 1e-10;

export interface TriangleHit {
  t: number;
  /** The weights of the second and the third corner. */
  u: number;
  v: number;
}

/** Where a ray meets a triangle, written into `out`. Edges and corners count. */
export function hitTriangle(
  origin: Numbers,
  direction: Numbers,
  positions: Numbers,
  a: number,
  b: number,
  c: number,
  cullBack: boolean,
  out: TriangleHit,
): boolean {
  // `a`, `b` and `c` are offsets into the flat list, not vertex numbers: vertex 2 starts at 6.
  const ax = positions[a]!;
  const ay = positions[a + 1]!;
  const az = positions[a + 2]!;
  const e1x = positions[b]! - ax;
  const e1y = positions[b + 1]! - ay;
  const e1z = positions[b + 2]! - az;
  const e2x = positions[c]! - ax;
  const e2y = positions[c + 1]! - ay;
  const e2z = positions[c + 2]! - az;
  const dx = direction[0]!;
  const dy = direction[1]!;
  const dz = direction[2]!;
  const px = dy * e2z - dz * e2y;
  const py = dz * e2x - dx * e2z;
  const pz = dx * e2y - dy * e2x;
  const determinant = e1x * px + e1y * py + e1z * pz;
  // The determinant is positive when the ray meets the side from which the corners run
  // counterclockwise, negative from behind, and near 0 when it runs along the surface. Culling
  // drops everything below the limit; otherwise just the narrow band around 0 goes, which would
  // make the divisions below blow up.
  if (determinant < EDGE_ON && (cullBack || determinant > -EDGE_ON)) return false;
  const sx = origin[0]! - ax;
  const sy = origin[1]! - ay;
  const sz = origin[2]! - az;
  const u = (sx * px + sy * py + sz * pz) / determinant;
  if (u < 0 || u > 1) return false;
  const qx = sy * e1z - sz * e1y;
  const qy = sz * e1x - sx * e1z;
  const qz = sx * e1y - sy * e1x;
  const v = (dx * qx + dy * qy + dz * qz) / determinant;
  if (v < 0 || u + v > 1) return false;
  const t = (e2x * qx + e2y * qy + e2z * qz) / determinant;
  if (t < 0) return false;
  // Written only on a hit, so after a miss `out` still holds the previous values. For corners
  // (0,0,0), (1,0,0), (0,1,0) and a ray from (0.25, 0.25, 1) along -z, the determinant is 1, u and
  // v are 0.25 and t is 1.
  out.t = t;
  out.u = u;
  out.v = v;
  return true;
}

/** A half line. Its direction has length 1. */
export class Ray {
  readonly origin: Vec3;
  readonly direction: Vec3;

  constructor(origin: VectorInput = 0, direction: VectorInput = [0, 0, -1]) {
    this.origin = Vec3.fromInput(origin, 'Ray');
    this.direction = Vec3.fromInput(direction, 'Ray').normalize();
  }

  at(t: number, out = new Vec3()): Vec3 {
    return out.copy(this.direction).multiplyScalar(t).add(this.origin);
  }
  clone(): Ray {
    return new Ray(this.origin, this.direction);
  }
  applyMatrix4(matrix: Numbers): this {
    // The point ahead must be taken before the origin moves. The difference of the two moved
    // points is free of the translation, and normalizing removes the scale, so a `t` measured
    // afterwards is a length in the new space and not in the old one.
    const ahead = this.at(1).applyMatrix4(matrix);
    this.origin.applyMatrix4(matrix);
    this.direction.copy(ahead.sub(this.origin)).normalize();
    return this;
  }

  /** How far it is to the sphere; from inside, to where the ray leaves it. */
  intersectSphere(center: Numbers, radius: number): number | null {
    const toCentre = [0, 1, 2].map((i) => center[i]! - this.origin[i]!);
    const along = dotVec3(toCentre, this.direction);
    // By Pythagoras, the squared distance from the centre to the whole line, forwards and
    // backwards.
    const squared = dotVec3(toCentre, toCentre) - along ** 2;
    if (squared > radius ** 2) return null;
    const half = Math.sqrt(radius ** 2 - squared);
    if (along + half < 0) return null;
    return along - half >= 0 ? along - half : along + half;
  }

  intersectPlane(normal: Numbers, point: Numbers): number | null {
    const towards = dotVec3(normal, this.direction);
    if (Math.abs(towards) < PARALLEL) return null;
    // The length of `normal` cancels out here, but it does scale the test for parallel above.
    const t = (dotVec3(normal, point) - dotVec3(normal, this.origin)) / towards;
    return t >= 0 ? t : null;
  }

  intersectTriangle(a: Numbers, b: Numbers, c: Numbers, cullBack = false): TriangleHit | null {
    const corners = [a, b, c].flatMap((corner) => [corner[0]!, corner[1]!, corner[2]!]);
    const out = { t: 0, u: 0, v: 0 };
    return hitTriangle(this.origin, this.direction, corners, 0, 3, 6, cullBack, out) ? out : null;
  }

  distanceSqToPoint(point: Numbers): { distanceSq: number; t: number } {
    const offset = [0, 1, 2].map((i) => point[i]! - this.origin[i]!);
    const t = Math.max(0, dotVec3(offset, this.direction));
    const distanceSq = offset.reduce((sum, part, i) => sum + (part - this.direction[i]! * t) ** 2, 0);
    return { distanceSq, t };
  }

  /** The nearest two points of the ray and a segment; `s` runs along the segment from 0 to 1. */
  distanceSqToSegment(a: Numbers, b: Numbers): { distanceSq: number; t: number; s: number } {
    const { origin, direction } = this;
    const edge = [b[0]! - a[0]!, b[1]! - a[1]!, b[2]! - a[2]!];
    const offset = [origin[0] - a[0]!, origin[1] - a[1]!, origin[2] - a[2]!];
    const along = dotVec3(direction, edge);
    const length = dotVec3(edge, edge);
    const ahead = dotVec3(direction, offset);
    const beside = dotVec3(edge, offset);
    const clamped = (value: number) => Math.min(1, Math.max(0, value));
    const denominator = length - along ** 2;
    // The nearest place on the segment to the unbounded line. When both are parallel there is no
    // single answer, and the start of the segment is taken.
    let s = denominator > DEGENERATE ? clamped((beside - along * ahead) / denominator) : 0;
    let t = along * s - ahead;
    if (t < 0) {
      t = 0;
      // The nearest place lay behind the origin, so the origin itself is used and `s` must be
      // found anew for it. A segment of no length keeps 0.
      s = length > DEGENERATE ? clamped(beside / length) : 0;
    }
    // For a ray from 0 along -z and a segment from (-1, 0.5, -5) to (3, 0.5, -5), `s` is 4 / 16 =
    // 0.25, `t` is 5 and the squared distance 0.25.
    const distanceSq = offset.reduce((sum, part, i) => sum + (part + direction[i]! * t - edge[i]! * s) ** 2, 0);
    return { distanceSq, t, s };
  }
}

/** The normal of a triangle whose corners start at these places of a list. */
export function faceNormal(positions: Numbers, a: number, b: number, c: number): Vec3 {
  // The order of the corners decides the side: counterclockwise ones give a normal towards the
  // viewer.
  const edge = (corner: number) => [0, 1, 2].map((i) => positions[corner + i]! - positions[a + i]!);
  return normalizeVec3(new Vec3(), crossVec3(new Vec3(), edge(b), edge(c)));
}
