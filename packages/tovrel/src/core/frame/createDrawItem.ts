import { Vec3, type Mat4, type Numbers } from '../math';
import { InstancedMesh, Mesh, type Drawable } from '../scene';
import { deformedBounds } from '../scene/deformGeometry';
import type { DrawItem, FrameClip } from './FrameRecord';
import { sphereInFrustum, type FrustumPlanes } from './frustum';

function largestScale(m: Numbers): number {
  const squared = (c: number) => m[c]! ** 2 + m[c + 1]! ** 2 + m[c + 2]! ** 2;
  return Math.sqrt(Math.max(squared(0), squared(4), squared(8)));
}

/** The item of a node, or null when there is nothing of it to see. Without planes it may lie outside the view. */
export function createDrawItem(
  node: Drawable,
  view: Mat4,
  planes: FrustumPlanes | null,
  clipInForce: FrameClip | null,
): DrawItem | null {
  const { geometry, material, worldMatrix } = node;
  const instances = node instanceof InstancedMesh ? node : null;
  if (instances?.count === 0 || geometry.vertexCount === 0) return null;
  const bounds = node instanceof Mesh && node.isDeformed ? deformedBounds(node) : geometry.bounds;
  const centre = bounds.getCenter(new Vec3()).applyMatrix4(worldMatrix);
  const radius = bounds.getRadius() * largestScale(worldMatrix);
  // Null for a hook that may move the vertices anywhere.
  const margin = material.shader?.vertex ? material.shader.bounds : 0;
  const reach = !instances && node.frustumCulled && margin !== null ? radius + margin : -1;
  const { x, y, z } = centre;
  if (planes && reach >= 0 && !sphereInFrustum(planes, x, y, z, reach)) return null;
  const clip = node.drawMode === 'triangles' ? clipInForce : null;
  if (clip && !instances) {
    const [a, b, c, d] = clip.plane as unknown as [number, number, number, number];
    if (a * x + b * y + c * z + d > radius) return null;
  }
  const depth = -(view[2]! * x + view[6]! * y + view[10]! * z + view[14]!);
  return { node, geometry, material, worldMatrix, instances, depth, clip, x, y, z, reach };
}
