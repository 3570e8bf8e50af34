import {
  lookAtMat4,
  Mat4,
  multiplyMat4,
  orthographicMat4,
  perspectiveMat4,
  Vec3,
  type Box3,
  type Numbers,
} from '../math';

/** How many texels wide the maps of shadows are. Spot and panel lights share one, with four tiles. */
export const SUN_SHADOW_SIZE = 2048;
export const SPOT_SHADOW_SIZE = 2048;
export const POINT_SHADOW_SIZE = 1024;
const TILE_SIZE = SPOT_SHADOW_SIZE / 2;

/** From a light's clip space, -1 to 1, to places and depths in its map, 0 to 1. */
export const CLIP_TO_MAP: Numbers = [0.5, 0, 0, 0, 0, 0.5, 0, 0, 0, 0, 0.5, 0, 0.5, 0.5, 0.5, 1];

/** Where the six sides of a point light's map look, and what is up there. */
export const CUBE_FACES: readonly (readonly [direction: Numbers, up: Numbers])[] = [
  [
    [1, 0, 0],
    [0, -1, 0],
  ],
  [
    [-1, 0, 0],
    [0, -1, 0],
  ],
  [
    [0, 1, 0],
    [0, 0, 1],
  ],
  [
    [0, -1, 0],
    [0, 0, -1],
  ],
  [
    [0, 0, 1],
    [0, -1, 0],
  ],
  [
    [0, 0, -1],
    [0, -1, 0],
  ],
];

/** Around the map of a sun, so that soft edges do not end with it. */
const SUN_MARGIN = 0.08;
/** The size of the map grows in so many steps from one power of two to the next. */
const SUN_SIZE_STEPS = 16;

export interface ShadowFrustum {
  viewProjection: Mat4;
  /** What one texel spans at a distance of 1. */
  texelAngle: number;
  near: number;
  far: number;
}

function* cornersOf({ min, max }: Box3): Generator<Vec3> {
  for (let corner = 0; corner < 8; corner++) {
    yield new Vec3(corner & 1 ? max.x : min.x, corner & 2 ? max.y : min.y, corner & 4 ? max.z : min.z);
  }
}

const notEmpty = (box: Box3) => !box.isEmpty();

function viewAlong(position: Vec3, direction: Numbers): Mat4 {
  const along = Vec3.fromInput(direction).normalize();
  const up = Math.abs(along.y) > 0.99 ? [0, 0, 1] : [0, 1, 0];
  return lookAtMat4(new Mat4(), position, position.clone().add(along), up);
}

/** The view of a light with a cone, from the first thing that shades to the last that is shaded. */
export function spotShadowFrustum(
  position: Numbers,
  direction: Numbers,
  angle: number,
  range: number,
  casters: readonly Box3[],
  receivers: readonly Box3[],
): ShadowFrustum | null {
  const shading = casters.filter(notEmpty);
  if (shading.length === 0) return null;
  const view = viewAlong(Vec3.fromInput(position), direction);
  const depthOf = (corner: Numbers) =>
    -(view[2]! * corner[0]! + view[6]! * corner[1]! + view[10]! * corner[2]! + view[14]!);
  let [near, far] = [Infinity, 0];
  for (const box of shading) {
    for (const corner of cornersOf(box)) {
      near = Math.min(near, depthOf(corner));
      far = Math.max(far, depthOf(corner));
    }
  }
  for (const box of receivers.filter(notEmpty)) {
    for (const corner of cornersOf(box)) far = Math.max(far, depthOf(corner));
  }
  near = Math.max(0.05, near * 0.9);
  if (range > 0) far = Math.min(far, range);
  far = Math.max(far * 1.02, near * 2);
  const field = Math.min(2 * angle * 1.1 + 0.05, 0.95 * Math.PI);
  const viewProjection = perspectiveMat4(new Mat4(), field, 1, near, far).multiply(view);
  return { viewProjection, texelAngle: (2 * Math.tan(field / 2)) / TILE_SIZE, near, far };
}

function farthestCornerSquared({ min, max }: Box3, point: Numbers): number {
  const along = (i: number) => Math.max(Math.abs(min[i]! - point[i]!), Math.abs(max[i]! - point[i]!)) ** 2;
  return along(0) + along(1) + along(2);
}

export interface PointShadowFrusta {
  viewProjections: Mat4[];
  near: number;
  far: number;
  texelAngle: number;
}

export function pointShadowFrusta(
  position: Numbers,
  range: number,
  casters: readonly Box3[],
  receivers: readonly Box3[],
): PointShadowFrusta | null {
  if (!casters.some(notEmpty)) return null;
  const boxes = [...casters, ...receivers].filter(notEmpty);
  let far = Math.sqrt(boxes.reduce((most, box) => Math.max(most, farthestCornerSquared(box, position)), 0));
  if (range > 0) far = Math.min(far, range);
  far = Math.max(far * 1.02, 0.001);
  const near = far * 0.002;
  const projection = perspectiveMat4(new Mat4(), Math.PI / 2, 1, near, far);
  const viewProjections = CUBE_FACES.map(([direction, up]) => {
    const view = lookAtMat4(new Mat4(), position, Vec3.fromInput(position).add(direction), up);
    return multiplyMat4(new Mat4(), projection, view);
  });
  return { viewProjections, near, far, texelAngle: 2 / POINT_SHADOW_SIZE };
}

export interface SunShadow {
  viewProjection: Mat4;
  /** In the world. */
  texelSize: number;
}

/**
 * The view of a light from far away: as wide as what shades, and as deep as what is shaded behind it. It moves in whole
 * texels and grows in steps, so that edges stand still while things move.
 */
export function fitDirectionalShadow(
  direction: Numbers,
  casters: readonly Box3[],
  receivers: readonly Box3[],
  resolution = SUN_SHADOW_SIZE,
  shadowBounds: Box3 | null = null,
): SunShadow | null {
  const shading = (shadowBounds ? [shadowBounds] : casters).filter(notEmpty);
  if (shading.length === 0 || casters.every((box) => box.isEmpty())) return null;
  const view = viewAlong(new Vec3(), direction);
  const inLight = (box: Box3) => box.clone().applyMatrix4(view);
  const region = inLight(shading[0]!);
  for (const box of shading) region.union(inLight(box));

  const widest = Math.max(region.max.x - region.min.x, region.max.y - region.min.y, 1e-6) / (1 - 2 * SUN_MARGIN);
  const step = 2 ** Math.floor(Math.log2(widest)) / SUN_SIZE_STEPS;
  const size = Math.ceil(widest / step + 1e-6) * step;
  const texelSize = size / resolution;
  const middle = (i: number) => Math.round((region.min[i]! + region.max[i]!) / 2 / texelSize) * texelSize;
  const [x, y] = [middle(0), middle(1)];
  const half = size / 2;

  // Toward the light is +z: what shades from outside the bounds still does.
  let [first, last] = [region.max.z, region.min.z];
  for (const box of [...casters, ...receivers].filter(notEmpty).map(inLight)) {
    const apart = box.min.x > x + half || box.max.x < x - half || box.min.y > y + half || box.max.y < y - half;
    if (apart) continue;
    last = Math.min(last, box.min.z);
    first = Math.max(first, box.max.z);
  }
  const room = Math.max((first - last) * 0.01, texelSize);
  const projection = orthographicMat4(new Mat4(), x - half, x + half, y - half, y + half, -first - room, -last + room);
  return { viewProjection: projection.multiply(view), texelSize };
}

/** Half the cone that a panel's shadow needs, in radians. */
export function coneAngle(from: Numbers, direction: Numbers, boxes: readonly Box3[]): number {
  let widest = 0.2;
  for (const box of boxes.filter(notEmpty)) {
    for (const corner of cornersOf(box)) {
      corner.sub(from);
      const along = corner.dot(direction);
      if (along > 0) widest = Math.max(widest, Math.acos(Math.min(1, along / corner.len())));
    }
  }
  return Math.min(widest, 1.15);
}
