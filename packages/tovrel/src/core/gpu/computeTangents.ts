/*
 * Adds up the texture directions of each triangle at its corners, then makes them square to the
 * normal, one vertex at a time. The result has four floats per vertex: a unit tangent, and 1 or -1
 * for the side of the bitangent.
 */
import type { Geometry } from '../geometry';
import { crossVec3, dotVec3, normalizeVec3, type Numbers } from '../math';

/** Across the surface, as a brush would go: square to the normal. */
function squareTo(normal: Numbers, direction: number[]): number[] {
  const along = dotVec3(normal, direction);
  return direction.map((part, i) => part - normal[i]! * along);
}

/** For each vertex the direction in which its texture runs, and on which side the other one lies. */
export function computeTangents(geometry: Geometry): Float32Array {
  const { positions, normals, uvs, vertexCount } = geometry;
  const tangents = new Float32Array(vertexCount * 3);
  const bitangents = new Float32Array(vertexCount * 3);
  const corner = (element: number) => geometry.indices?.[element] ?? element;
  // Without texture coordinates no triangle is visited, and every vertex gets the fallback. One or
  // two elements left over at the end are ignored.
  for (let i = 0; uvs && i + 2 < geometry.elementCount; i += 3) {
    const corners = [corner(i), corner(i + 1), corner(i + 2)] as const;
    const [a, b, c] = corners;
    const edge = (to: number, k: number) => positions[to * 3 + k]! - positions[a * 3 + k]!;
    const turn = (to: number, k: number) => uvs[to * 2 + k]! - uvs[a * 2 + k]!;
    const determinant = turn(b, 0) * turn(c, 1) - turn(c, 0) * turn(b, 1);
    // The texture has no area here, so no direction follows from it, and dividing would give huge
    // or infinite values.
    if (Math.abs(determinant) < 1e-12) continue;
    for (let k = 0; k < 3; k++) {
      const tangent = (edge(b, k) * turn(c, 1) - edge(c, k) * turn(b, 1)) / determinant;
      const bitangent = (edge(c, k) * turn(b, 0) - edge(b, k) * turn(c, 0)) / determinant;
      for (const vertex of corners) {
        tangents[vertex * 3 + k]! += tangent;
        bitangents[vertex * 3 + k]! += bitangent;
      }
    }
  }
  const result = new Float32Array(vertexCount * 4);
  for (let vertex = 0; vertex < vertexCount; vertex++) {
    const at = (values: Float32Array) => values.subarray(vertex * 3, vertex * 3 + 3);
    const normal = at(normals);
    let tangent = squareTo(normal, Array.from(at(tangents)));
    if (Math.hypot(...tangent) < 1e-9) {
      // The first choice is already square to the normal, but shrinks to nothing as the normal
      // nears the y axis; there the x axis serves.
      const fallback = Math.abs(normal[1]!) < 0.999 ? [normal[2]!, 0, -normal[0]!] : [1, 0, 0];
      tangent = squareTo(normal, fallback);
    }
    normalizeVec3(tangent, tangent);
    // Mirrored texture coordinates give -1. With no bitangent the product is 0, and the side is 1.
    const side = dotVec3(crossVec3([0, 0, 0], normal, tangent), at(bitangents)) < 0 ? -1 : 1;
    result.set([...tangent, side], vertex * 4);
  }
  return result;
}
