import { Box3, transformMat4Vec3, type Numbers } from '../math';
import type { Geometry } from '../geometry';

/** What moves the vertices of a mesh by joints. */
export interface Skin {
  /** Another one whenever the matrices are other ones. */
  readonly version: number;
  /** The joints' matrices, 16 numbers each, that take vertices from the bind pose to where they are now. */
  update(worldMatrix: Numbers): Float32Array;
  /** For each joint, how far from it a vertex lies that it moves; below 0 when it moves none. */
  reachIn(geometry: Geometry): ArrayLike<number>;
  /** In the bind pose. */
  bindPosition(joint: number): Numbers;
}

export interface Deformed {
  readonly geometry: Geometry;
  readonly worldMatrix: Numbers;
  readonly skin: Skin | null;
  readonly morphWeights: number[] | null;
}

interface CachedDeform {
  key: number[];
  positions: Float32Array;
  geometry: Geometry;
  version: number;
}
const cache = new WeakMap<object, CachedDeform>();

export function isDeformed({ skin, morphWeights, geometry }: Deformed): boolean {
  return skin !== null || (morphWeights !== null && Boolean(geometry.deform?.targets?.length));
}

/** The positions after morphs and joints, in the mesh's own space. Made anew only when something moved. */
export function deformGeometry(mesh: Deformed): Float32Array {
  const { geometry, morphWeights } = mesh;
  const joints = mesh.skin?.update(mesh.worldMatrix) ?? null;
  const key = [...(joints ?? []), ...(morphWeights ?? [])];
  const cached = cache.get(mesh);
  const fits = cached?.positions.length === geometry.positions.length;
  if (
    cached &&
    fits &&
    cached.geometry === geometry &&
    cached.version === geometry.version &&
    cached.key.length === key.length &&
    cached.key.every((value, i) => value === key[i])
  ) {
    return cached.positions;
  }
  const positions = fits ? cached!.positions : new Float32Array(geometry.positions.length);
  positions.set(geometry.positions);
  geometry.deform?.targets?.forEach((target, i) => {
    const weight = morphWeights?.[i];
    if (!weight) return;
    for (let k = 0; k < positions.length; k++) positions[k]! += target.positions[k]! * weight;
  });
  const { joints: jointsOf, weights } = geometry.deform ?? {};
  if (joints && jointsOf && weights) moveByJoints(positions, joints, jointsOf, weights);
  cache.set(mesh, { key, positions, geometry, version: geometry.version });
  return positions;
}

function moveByJoints(positions: Float32Array, matrices: Float32Array, joints: Float32Array, weights: Float32Array) {
  for (let vertex = 0; vertex * 3 < positions.length; vertex++) {
    const [x, y, z] = positions.subarray(vertex * 3, vertex * 3 + 3) as unknown as [number, number, number];
    const moved = [0, 0, 0];
    for (let influence = vertex * 4; influence < vertex * 4 + 4; influence++) {
      const weight = weights[influence]!;
      if (weight === 0) continue;
      const m = Math.round(joints[influence]!) * 16;
      for (let row = 0; row < 3; row++) {
        const at = (column: number) => matrices[m + 4 * column + row]!;
        moved[row]! += weight * (at(0) * x + at(1) * y + at(2) * z + at(3));
      }
    }
    positions.set(moved, vertex * 3);
  }
}

/** A box around all that the deformed vertices can reach, without moving each of them. */
export function deformedBounds(mesh: Deformed): Box3 {
  const { geometry, morphWeights, skin } = mesh;
  const targets = geometry.deform?.targets ?? [];
  const morphReach = targets.reduce((reach, target, i) => reach + Math.abs(morphWeights?.[i] ?? 0) * target.reach, 0);
  const box = new Box3();
  if (skin) {
    const joints = skin.update(mesh.worldMatrix);
    const reaches = skin.reachIn(geometry);
    for (let joint = 0; joint < reaches.length; joint++) {
      if (reaches[joint]! < 0) continue;
      const matrix = joints.subarray(joint * 16, joint * 16 + 16);
      const centre = transformMat4Vec3([0, 0, 0], skin.bindPosition(joint), matrix);
      const stretch = Math.max(...[0, 4, 8].map((c) => Math.hypot(matrix[c]!, matrix[c + 1]!, matrix[c + 2]!)));
      const radius = (reaches[joint]! + morphReach) * stretch;
      box.expandByPoint(centre.map((at) => at - radius)).expandByPoint(centre.map((at) => at + radius));
    }
    return box.isEmpty() ? geometry.bounds.clone() : box;
  }
  return widen(box.copy(geometry.bounds), morphReach);
}

export function widen(box: Box3, margin: number): Box3 {
  if (margin > 0 && !box.isEmpty()) {
    box.min.sub(margin);
    box.max.add(margin);
  }
  return box;
}
