/*
 * Reads single points and segments out of a geometry and moves them into the world, each corner as
 * a new `Vec3`, so that callers may change it without touching the geometry.
 */
import { Vec3 } from '../../core/math';
import type { Drawable } from '../../core/scene';

// Points and segments in the world.

export function countThin({ drawMode, geometry }: Drawable): number {
  return drawMode === 'points' ? geometry.drawnVertices : Math.floor(geometry.drawnCount / 2);
}

export function pointOf({ geometry: { positions }, worldMatrix }: Drawable, index: number): Vec3 {
  return new Vec3(positions[index * 3], positions[index * 3 + 1], positions[index * 3 + 2]).applyMatrix4(worldMatrix);
}

export function segmentOf(node: Drawable, segment: number): [start: Vec3, end: Vec3] {
  const { indices } = node.geometry;
  const corner = (place: number) => pointOf(node, indices ? indices[place]! : place);
  // Segments share no places: segment 1 reads places 2 and 3.
  return [corner(segment * 2), corner(segment * 2 + 1)];
}
