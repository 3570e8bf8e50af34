/*
 * Builds a sphere from rows of vertices running from the top pole to the bottom one, joined by a
 * single grid. Each position is first found on a sphere of radius 1, where it is also the normal,
 * and then scaled. Both end rows are pinched to a point.
 */
import { optionalPositive, optionalWholeNumber, optionsWithShortcut, type Hints } from '../checks';
import type { Geometry } from './Geometry';
import { MeshBuilder } from './MeshBuilder';

export interface SphereOptions {
  radius?: number;
  /** Divisions around the sphere. */
  segments?: number;
  /** Divisions from pole to pole. */
  rings?: number;
}

const KEYS = ['radius', 'segments', 'rings'];
const HINTS: Hints = {
  widthSegments: "use 'segments' for the divisions around the sphere",
  heightSegments: "use 'rings' for the divisions from pole to pole",
};

export function sphere(options?: SphereOptions | number): Geometry {
  const given = optionsWithShortcut<SphereOptions>('sphere()', options, KEYS, (radius) => ({ radius }), HINTS);
  const radius = optionalPositive('sphere()', 'radius', given.radius, 1);
  const segments = optionalWholeNumber('sphere()', 'segments', given.segments, 32, 3);
  const rings = optionalWholeNumber('sphere()', 'rings', given.rings, 16, 2);

  const builder = new MeshBuilder();
  for (let ring = 0; ring <= rings; ring++) {
    const t = ring / rings;
    const pole = ring === 0 || ring === rings;
    // Set exactly at the poles, since Math.sin(Math.PI) is not quite 0 and would leave the points
    // of a pole slightly apart.
    const width = pole ? 0 : Math.sin(t * Math.PI);
    const y = pole ? (ring === 0 ? 1 : -1) : Math.cos(t * Math.PI);
    for (let column = 0; column <= segments; column++) {
      // The last column gets the angle of the first, so both edges of the texture meet without a
      // gap.
      const angle = ((column % segments) / segments) * 2 * Math.PI;
      const x = -Math.cos(angle) * width;
      const z = Math.sin(angle) * width;
      // At a pole each triangle has a corner of its own, in the middle of its part of the texture.
      const u = (column + (pole && column < segments ? 0.5 : 0)) / segments;
      builder.vertex(x * radius, y * radius, z * radius, x, y, z, u, t);
    }
  }
  // Pinching leaves out the triangles that would have two corners at the same pole.
  builder.grid(0, segments, rings, true, true);
  return builder.build({ type: 'sphere', radius, segments, rings });
}
