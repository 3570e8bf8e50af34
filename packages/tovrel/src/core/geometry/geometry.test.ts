/*
 * Checks the shape builders, curves and Geometry through the numbers they produce, without
 * drawing. Built shapes are compared by counts of vertices and triangles and by outwardShare,
 * which catches wrong winding and wrong normals alike. The other tests cover error messages,
 * spacing along curves, dashes, tube thickness and the working out of normals.
 */
import { describe, expect, it } from 'vitest';
import { box, curve, cylinder, ellipse, Geometry, sphere } from '.';

/** How much of the whole surface looks outward: 1 when each triangle is wound rightly and agrees with its normals. */
function outwardShare(geometry: Geometry): number {
  const { positions, normals, indices } = geometry;
  // Without indices the vertices are taken in order, three to a triangle. The map yields an entry
  // for each number in positions, so it is cut to the vertex count.
  const corners = indices ?? positions.map((_, i) => i).subarray(0, geometry.vertexCount);
  let [right, all] = [0, 0];
  for (let i = 0; i < corners.length; i += 3) {
    const [a, b, c] = [0, 1, 2].map((k) =>
      Array.from(positions.subarray(corners[i + k]! * 3, corners[i + k]! * 3 + 3)),
    );
    const [ab, ac] = [b!.map((at, k) => at - a![k]!), c!.map((at, k) => at - a![k]!)] as [number[], number[]];
    // The cross product of two edges, which points to the side from which the corners run
    // anticlockwise.
    const face = [0, 1, 2].map((k) => ab[(k + 1) % 3]! * ac[(k + 2) % 3]! - ab[(k + 2) % 3]! * ac[(k + 1) % 3]!);
    // Twice the triangle's area, which does no harm as only the ratio is returned.
    const area = Math.hypot(...face);
    all += area;
    // Only the normal of the first corner is compared, and it need only lie on the same side as
    // the face.
    if (face.reduce((sum, part, k) => sum + part * normals[corners[i]! * 3 + k]!, 0) > 0) right += area;
  }
  return right / all;
}

describe('built shapes', () => {
  // The counts follow from the grids. Three segments give a box 6 × 4 × 4 = 96 vertices and 6 × 9
  // × 2 = 108 triangles. The sphere has 17 rows of 33 vertices, and 32 × (2 × 16 - 2) = 960
  // triangles, since cells at the poles have one each. A cone has 66 vertices on its side and 33
  // in its one cap.
  it.each([
    ['box(2)', () => box(2), 24, 12],
    ['a box in three segments', () => box({ segments: 3 }), 96, 108],
    ['sphere()', () => sphere(), 561, 960],
    ['a cone', () => cylinder({ radiusTop: 0 }), 66 + 33, 64],
    ['a cylinder along x', () => cylinder({ axis: 'x' }), 66 + 66, 128],
    [
      'a tube',
      () =>
        curve([
          [0, 0, 0],
          [1, 0, 0],
          [1, 1, 0],
        ]).tube({ segments: 10, sides: 6 }),
      66,
      120,
    ],
  ])('%s has its vertices and triangles, all facing outward', (_, build, vertices, triangles) => {
    const geometry = build();
    expect([geometry.vertexCount, geometry.elementCount / 3]).toEqual([vertices, triangles]);
    expect(outwardShare(geometry)).toBeCloseTo(1, 5);
  });

  it('says what to write in place of a wrong option', () => {
    expect(() => box({ widthSegments: 2 } as never)).toThrow(
      "box(): box() has one 'segments' option, used for every face",
    );
    expect(() => sphere({ widthSegments: 2 } as never)).toThrow(
      "sphere(): use 'segments' for the divisions around the sphere",
    );
    expect(() => ellipse({ plane: 'xy', radiusZ: 1 } as never)).toThrow(
      "ellipse(): an ellipse in 'xy' has 'radiusX' and 'radiusY' - set plane for another",
    );
  });
});

describe('curves', () => {
  // The middle point lies at 1, far from halfway, so points spaced by the given ones would fail.
  // Five points over a length of 10 are 2.5 apart.
  it('points stand at even distances', () => {
    const points = curve([
      [0, 0, 0],
      [1, 0, 0],
      [10, 0, 0],
    ]).points(5);
    expect(points.map((point) => Math.round(point.x * 100) / 100)).toEqual([0, 2.5, 5, 7.5, 10]);
  });

  // Seven segments over 3.5 are 0.5 long each. The dashes from 0 to 1 and from 2 to 3 take two
  // segments each, written as pairs of ends, and the last half falls into a gap.
  it('dashes start and end where they should', () => {
    const { positions } = curve([
      [0, 0, 0],
      [3.5, 0, 0],
    ]).line({ dash: [1, 1], segments: 7 });
    const ends = Array.from(positions).filter((_, i) => i % 3 === 0);
    expect(ends.map((x) => Math.round(x * 100) / 100)).toEqual([0, 0.5, 0.5, 1, 2, 2.5, 2.5, 3]);
  });

  // An endless gap leaves one dash of length 1, and an endless dash runs to the end of the curve
  // at 3.
  it.each([
    [[1, Infinity], 1],
    [[Infinity, 1], 3],
  ] as const)('a dash of %s is the only one', (dash, end) => {
    const { positions } = curve([
      [0, 0, 0],
      [3, 0, 0],
    ]).line({ dash, segments: 1 });
    expect(Array.from(positions, Math.round)).toEqual([0, 0, 0, end, 0, 0]);
  });

  it.each([
    ['that goes straight from point to point', 5, 1],
    ['far from the middle', 1000, 0.01],
  ])('a tube %s is as thick as others', (_, x, length) => {
    const points = [x, x + length, x + 2 * length].map((at) => [at, 0, 0]);
    const { bounds } = curve(points, { tension: 1 }).tube({ radius: 0.5, sides: 4 });
    // With four sides and a radius of 0.5 the tube should measure 1 across.
    expect(bounds.max.y - bounds.min.y).toBeCloseTo(1);
  });
});

describe('a geometry', () => {
  // Lies in the xy plane, anticlockwise as seen from +z, so its normal is (0, 0, 1).
  const triangle = { positions: [0, 0, 0, 1, 0, 0, 0, 1, 0] };

  it.each([
    [{ positions: [1, 2, 3, 4] }, "'positions' has 4 numbers - expected 3 per vertex"],
    [{ ...triangle, normals: [0, 0, 1, 0, 0, 1] }, "'normals' has 2 entries but 'positions' has 3 vertices"],
    [{ ...triangle, indices: [0, 1, 3] }, "'indices' refers to vertex 3 but there are only 3 vertices"],
    [{ ...triangle, indices: [0, -1, 2] }, "'indices' must be whole numbers 0 or more, found -1 at 1"],
    [{ positions: [0, 0, 'x'] as never }, "'positions' contains a non-number at index 2"],
  ])('refuses what cannot be drawn: %j', (options, message) => {
    expect(() => new Geometry(options)).toThrow(`Geometry: ${message}`);
  });

  // The 12 triangles of the box no longer share corners, which makes 36 vertices and leaves no use
  // for indices.
  it('flat normals give each triangle its own corners', () => {
    const cube = box();
    cube.computeNormals({ flat: true });
    expect([cube.vertexCount, cube.indices]).toEqual([36, null]);
    expect(outwardShare(cube)).toBe(1);
  });

  it('works normals out anew after a change, but keeps given ones', () => {
    const geometry = new Geometry(triangle);
    expect(geometry.normals[2]).toBe(1);
    // Swaps the first and third corners, which reverses the winding and so turns the normal to -z.
    geometry.positions.set([0, 1, 0, 1, 0, 0, 0, 0, 0]);
    expect(geometry.needsUpdate().normals[2]).toBe(-1);
    // Zeros tell the two cases apart: normals worked out anew would give -1 here.
    geometry.normals = new Float32Array(9);
    expect(geometry.needsUpdate().normals[2]).toBe(0);
  });
});
