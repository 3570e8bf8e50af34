/*
 * Finds what lies in a region of the canvas by testing one anchor point for each thing, not its
 * whole shape. The region becomes a polygon first, then the scene is walked from its root, and
 * each anchor is projected to pixels and tested against that polygon. World matrices must be up to
 * date before the walk, because both the anchors and the projection are read from them. Nothing is
 * tested for being covered by something else.
 */
import { describeValue, throwTovrelError } from '../../core/checks';
import { multiplyMat4, type Vec3 } from '../../core/math';
import { Drawable, InstancedMesh, isHiddenInstance, type Hit, type Node } from '../../core/scene';
import { countThin, pointOf, segmentOf } from './thinElements';
import type { ViewHost } from '../ViewHost';

/** A box, or a lasso around a part of the canvas, in CSS pixels from its left top. */
export type PickRegion =
  | { x: number; y: number; width: number; height: number }
  | readonly (readonly [x: number, y: number])[];
type Corner = readonly [x: number, y: number];

function isCorner(value: unknown): value is Corner {
  return Array.isArray(value) && value.length === 2 && value.every(Number.isFinite);
}

function regionCorners(region: PickRegion): readonly Corner[] {
  if (Array.isArray(region)) {
    if (region.length >= 3 && region.every(isCorner)) return region;
  } else if (region) {
    const { x, y, width, height } = region as Exclude<PickRegion, readonly Corner[]>;
    // A negative width or height puts `right` or `bottom` before the start: x 55 with width -10
    // spans 45 to 55. `isInside` does not mind which way round the corners go.
    const [right, bottom] = [x + width, y + height];
    if ([x, y, width, height].every(Number.isFinite)) {
      return [
        [x, y],
        [right, y],
        [right, bottom],
        [x, bottom],
      ];
    }
  }
  const wanted = 'a box { x, y, width, height } or a lasso of three or more [x, y] points';
  return throwTovrelError('View', `pickArea() takes ${wanted}, got ${describeValue(region)}`);
}

/** Whether a place lies inside. Where a lasso crosses itself, what it goes around twice is outside. */
function isInside(corners: readonly Corner[], x: number, y: number): boolean {
  let inside = false;
  let [lastX, lastY] = corners.at(-1)!;
  for (const [cornerX, cornerY] of corners) {
    // A level edge gives the same answer on both sides and crosses nothing, so the division below
    // cannot be by zero. Together with the `<` there, this puts a box's left and top edges inside,
    // its right and bottom ones outside.
    const crosses = cornerY > y !== lastY > y;
    if (crosses && x < cornerX + ((lastX - cornerX) * (y - cornerY)) / (lastY - cornerY)) inside = !inside;
    [lastX, lastY] = [cornerX, cornerY];
  }
  return inside;
}

/** The point that stands for each thing of a node: a point itself, and the middle of everything else. */
function* anchorsOf(node: Drawable): Generator<Pick<Hit, 'point' | 'face' | 'instance'>> {
  if (node.geometry.vertexCount === 0) return;
  if (node instanceof InstancedMesh) {
    const centre = node.geometry.bounds.getCenter();
    // One matrix serves all instances: each point is worked out before the next round overwrites
    // it.
    const matrix = new Float32Array(16);
    for (let instance = 0; instance < node.count; instance++) {
      if (isHiddenInstance(node.instanceMatrices, instance)) continue;
      multiplyMat4(matrix, node.worldMatrix, node.instanceMatrices, instance * 16);
      yield { point: centre.clone().applyMatrix4(matrix), face: null, instance };
    }
  } else if (node.drawMode === 'triangles') {
    yield { point: node.geometry.bounds.getCenter().applyMatrix4(node.worldMatrix), face: null, instance: null };
  } else {
    for (let face = 0; face < countThin(node); face++) {
      yield { point: node.drawMode === 'points' ? pointOf(node, face) : middleOf(node, face), face, instance: null };
    }
  }
}

function middleOf(node: Drawable, segment: number): Vec3 {
  const [start, end] = segmentOf(node, segment);
  return start.add(end).multiplyScalar(0.5);
}

/** Everything whose middle lies in a part of the canvas, near things first. */
export function pickArea(
  { scene, camera: { current: camera }, size }: Pick<ViewHost, 'scene' | 'camera' | 'size'>,
  region: PickRegion,
): Hit[] {
  const corners = regionCorners(region);
  scene.updateWorld();
  camera.updateWorld();
  const m = camera.projectionMatrix.multiply(camera.viewMatrix);
  const eye = camera.worldPosition;
  const isChosen = ({ x, y, z }: Vec3): boolean => {
    const row = (r: number) => m[r]! * x + m[4 + r]! * y + m[8 + r]! * z + m[12 + r]!;
    const w = row(3);
    // Written as a negation so that NaN is turned away too. Only the depth is tested, so a region
    // that reaches past the canvas can take things beside the picture.
    if (!(w > 0 && Math.abs(row(2)) <= w)) return false;
    // Projected places run from -1 to 1 with y upwards: y 0.8 on a canvas 100 high becomes (0.5 -
    // 0.4) * 100 = 10 pixels from the top.
    return isInside(corners, (row(0) / w / 2 + 0.5) * size.width, (0.5 - row(1) / w / 2) * size.height);
  };
  const hits: Hit[] = [];
  const visit = (node: Node): void => {
    // Returning here skips the children as well.
    if (!node.shownTo(camera) || !node.pickable) return;
    if (node instanceof Drawable) {
      for (const anchor of anchorsOf(node)) {
        if (!isChosen(anchor.point)) continue;
        // `??` lets instance 0 through; a plain mesh asks with null.
        const datum = node.datumAt(anchor.instance ?? anchor.face);
        hits.push({ ...anchor, node, distance: anchor.point.distanceTo(eye), normal: null, uv: null, datum });
      }
    }
    for (const child of node.children) visit(child);
  };
  visit(scene);
  // The sort is stable, so equal distances keep the order of the walk.
  return hits.toSorted((a, b) => a.distance - b.distance);
}
