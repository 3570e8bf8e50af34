import type { Mat4, Numbers } from '../math';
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
  const { min, max } = node instanceof Mesh && node.isDeformed ? deformedBounds(node) : geometry.bounds;
  // Worked out number by number: this runs for each thing in each frame.
  const [cx, cy, cz] = [(min[0] + max[0]) / 2, (min[1] + max[1]) / 2, (min[2] + max[2]) / 2];
  const m = worldMatrix;
  const x = m[0]! * cx + m[4]! * cy + m[8]! * cz + m[12]!;
  const y = m[1]! * cx + m[5]! * cy + m[9]! * cz + m[13]!;
  const z = m[2]! * cx + m[6]! * cy + m[10]! * cz + m[14]!;
  const [sx, sy, sz] = [max[0] - min[0], max[1] - min[1], max[2] - min[2]];
  const radius = (Math.sqrt(sx * sx + sy * sy + sz * sz) / 2) * largestScale(m);
  // Null for a hook that may move the vertices anywhere.
  const margin = material.shader?.vertex ? material.shader.bounds : 0;
  const reach = !instances && node.frustumCulled && margin !== null ? radius + margin : -1;
  if (planes && reach >= 0 && !sphereInFrustum(planes, x, y, z, reach)) return null;
  const clip = node.drawMode === 'triangles' ? clipInForce : null;
  if (clip && !instances) {
    const [a, b, c, d] = clip.plane as unknown as [number, number, number, number];
    if (a * x + b * y + c * z + d > radius) return null;
  }
  const depth = -(view[2]! * x + view[6]! * y + view[10]! * z + view[14]!);
  return { node, geometry, material, worldMatrix, instances, depth, clip, x, y, z, reach };
}
