/*
 * Builds a box as six separate flat grids of vertices, one per entry of the face table. The
 * options are checked first, then each face is laid out on a cube with sides of 1 and stretched to
 * width, height and depth. Faces share no vertices, because at an edge their normals differ.
 */
import { optionalPositive, optionalWholeNumber, optionsWithShortcut, type Hints } from '../checks';
import type { Geometry } from './Geometry';
import { MeshBuilder } from './MeshBuilder';

export interface BoxOptions {
  /**
   * Stands in for a side that is not given: a size of 2 with a height of 1 makes 2 by 1 by 2.
   */
  size?: number;
  width?: number;
  height?: number;
  depth?: number;
  segments?: number;
}

type Triple = readonly [number, number, number];

/** The normal of each face, and the axes along which its texture runs. */
const BOX_FACES: readonly (readonly [normal: Triple, u: Triple, v: Triple])[] = [
  [
    [1, 0, 0],
    [0, 0, -1],
    [0, 1, 0],
  ],
  [
    [-1, 0, 0],
    [0, 0, 1],
    [0, 1, 0],
  ],
  [
    [0, 1, 0],
    [1, 0, 0],
    [0, 0, -1],
  ],
  [
    [0, -1, 0],
    [1, 0, 0],
    [0, 0, 1],
  ],
  [
    [0, 0, 1],
    [1, 0, 0],
    [0, 1, 0],
  ],
  [
    [0, 0, -1],
    [-1, 0, 0],
    [0, 1, 0],
  ],
];

const KEYS = ['size', 'width', 'height', 'depth', 'segments'];
const ONE_OPTION = "box() has one 'segments' option, used for every face";
const HINTS: Hints = { widthSegments: ONE_OPTION, heightSegments: ONE_OPTION, depthSegments: ONE_OPTION };

/** A box around the origin: `box(2)`, or with sides of their own lengths. */
export function box(options?: BoxOptions | number): Geometry {
  const given = optionsWithShortcut<BoxOptions>('box()', options, KEYS, (size) => ({ size }), HINTS);
  const size = optionalPositive('box()', 'size', given.size, 1);
  const width = optionalPositive('box()', 'width', given.width, size);
  const height = optionalPositive('box()', 'height', given.height, size);
  const depth = optionalPositive('box()', 'depth', given.depth, size);
  const segments = optionalWholeNumber('box()', 'segments', given.segments, 1);

  const builder = new MeshBuilder();
  for (const [normal, uAxis, vAxis] of BOX_FACES) {
    // Taken before the face adds its vertices, since grid() counts its rows from here.
    const first = builder.count;
    for (let row = 0; row <= segments; row++) {
      for (let column = 0; column <= segments; column++) {
        const [u, v] = [column / segments, row / segments];
        // The texture's v runs down while vAxis points up, hence 0.5 - v. For box(2) the first
        // corner of the first face is (0.5, 0.5, 0.5), stretched to (1, 1, 1).
        const at = (i: 0 | 1 | 2) => normal[i] * 0.5 + uAxis[i] * (u - 0.5) + vAxis[i] * (0.5 - v);
        builder.vertex(at(0) * width, at(1) * height, at(2) * depth, ...normal, u, v);
      }
    }
    builder.grid(first, segments, segments);
  }
  return builder.build({ type: 'box', width, height, depth, segments });
}
