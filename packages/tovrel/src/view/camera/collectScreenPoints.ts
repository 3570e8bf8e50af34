import { Box3, Vec3, type Numbers } from '../../core/math';
import { Drawable, InstancedMesh, type Node } from '../../core/scene';
import type { Camera } from './cameras';

/** Things of more parts than this are taken by the box around them. */
const PARTS_LIMIT = 4000;

export function boxCorners({ min, max }: Box3): Vec3[] {
  if (max.x < min.x || max.y < min.y || max.z < min.z) return [];
  if (min.equals(max)) return [min.clone()];
  return Array.from(
    { length: 8 },
    (_, k) => new Vec3(k & 1 ? max.x : min.x, k & 2 ? max.y : min.y, k & 4 ? max.z : min.z),
  );
}

/** Points of the world that say where a node and all below it show up. */
export function collectScreenPoints(node: Node, camera: Camera, exact = true): Numbers[] {
  const points: Numbers[] = [];
  node.updateWorld().eachShownTo(camera, (shown) => {
    if (shown instanceof InstancedMesh && shown.count <= PARTS_LIMIT) {
      shown.eachInstanceBox((...box) => {
        points.push(...boxCorners(new Box3(box.slice(0, 3), box.slice(3))));
      });
    } else if (
      shown instanceof Drawable &&
      shown.drawMode !== 'triangles' &&
      shown.geometry.vertexCount <= PARTS_LIMIT
    ) {
      const { positions, indices, vertexCount, drawnVertices } = shown.geometry;
      for (let i = 0; i < (indices ? vertexCount : drawnVertices); i++) {
        const [x, y, z] = [positions[i * 3], positions[i * 3 + 1], positions[i * 3 + 2]];
        points.push(new Vec3(x, y, z).applyMatrix4(shown.worldMatrix));
      }
    } else {
      const box = new Box3();
      points.push(...boxCorners(exact ? shown.expandExactBounds(box) : shown.expandBounds(box)));
    }
  });
  return points;
}

/** What a camera must have in view that looks at the node from a direction. */
export function framingPoints(node: Node, direction: Vec3, camera: Camera): Numbers[] {
  const { bounds } = node;
  if (bounds.isEmpty()) return [];
  // Some things show themselves only from some sides: the camera stands there while they are asked.
  const before = camera.position.clone();
  const distance = 3 * Math.max(bounds.getRadius(), 0.001);
  camera.position.copy(direction).multiplyScalar(distance).add(bounds.getCenter());
  camera.updateWorld();
  const points = collectScreenPoints(node, camera);
  camera.position.copy(before);
  camera.updateWorld();
  return points.length > 0 ? points : boxCorners(bounds);
}
