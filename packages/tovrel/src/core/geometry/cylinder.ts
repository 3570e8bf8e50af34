/*
 * Builds cylinders, cones and tubes standing along y, then turns them to the wanted axis. The side
 * is two rings of vertices joined by a grid, the top ring first. Caps bring vertices of their own,
 * as their normals point straight up or down and their texture is a disc. The turn comes last, so
 * that side and caps move together.
 */
import {
  checkBoolean,
  checkEnum,
  checkOptions,
  optionalPositive,
  optionalWholeNumber,
  throwTovrelError,
  type Hints,
} from '../checks';
import type { Geometry } from './Geometry';
import { MeshBuilder, type Axis } from './MeshBuilder';

export interface CylinderOptions {
  /** At the bottom, and at the top unless `radiusTop` says otherwise. */
  radius?: number;
  radiusTop?: number;
  height?: number;
  segments?: number;
  caps?: boolean;
  axis?: Axis;
}

const OWNER = 'cylinder()';
const KEYS = ['radius', 'radiusTop', 'height', 'segments', 'caps', 'axis'];
const HINTS: Hints = {
  radiusBottom: "use 'radius' for the bottom radius",
  radialSegments: "use 'segments' for the divisions around the cylinder",
  openEnded: "use 'caps: false' for an open tube",
};

/**
 * A fan around a centre vertex. The rim needs no doubled seam, as the texture coordinates close on
 * themselves around the disc.
 */
function addCap(builder: MeshBuilder, radius: number, y: number, facing: 1 | -1, segments: number): void {
  const centre = builder.vertex(0, y, 0, 0, facing, 0, 0.5, 0.5);
  for (let k = 0; k < segments; k++) {
    const angle = (k / segments) * 2 * Math.PI;
    const [sine, cosine] = [Math.sin(angle), Math.cos(angle)];
    builder.vertex(radius * sine, y, radius * cosine, 0, facing, 0, 0.5 + sine / 2, 0.5 + (facing * cosine) / 2);
  }
  // The remainder leads the last triangle back to the first rim vertex. A cap facing down takes
  // its corners in the opposite order, so that its triangles still face outward.
  for (let k = 0; k < segments; k++) {
    const here = centre + 1 + k;
    const next = centre + 1 + ((k + 1) % segments);
    builder.indices.push(centre, ...(facing === 1 ? [here, next] : [next, here]));
  }
}

/** A cylinder, or a cone where one radius is 0. */
export function cylinder(options: CylinderOptions = {}): Geometry {
  checkOptions(OWNER, options, KEYS, HINTS);
  const radius = optionalPositive(OWNER, 'radius', options.radius, 0.5, true);
  const radiusTop = optionalPositive(OWNER, 'radiusTop', options.radiusTop, radius, true);
  // Either radius may be 0 for a cone, but with both there would be no surface.
  if (radius === 0 && radiusTop === 0) throwTovrelError(OWNER, "'radius' and 'radiusTop' can't both be 0");
  const height = optionalPositive(OWNER, 'height', options.height, 1);
  const segments = optionalWholeNumber(OWNER, 'segments', options.segments, 32, 3);
  const caps = checkBoolean(OWNER, 'caps', options.caps ?? true);
  const axis = checkEnum(OWNER, 'axis', options.axis ?? 'y', ['x', 'y', 'z']);

  const builder = new MeshBuilder();
  // The normal leans up by the difference of the radii. For a radius of 0.5, a tip on top and a
  // height of 1, side is about 1.118, and the normal is about 0.894 outward and 0.447 up.
  const slope = radius - radiusTop;
  const side = Math.hypot(height, slope);
  for (const [row, ringRadius] of [radiusTop, radius].entries()) {
    const y = row === 0 ? height / 2 : -height / 2;
    // One column more than there are segments: the last stands where the first does, but has u = 1
    // instead of 0.
    for (let column = 0; column <= segments; column++) {
      // The tip of a cone has a corner for each triangle, turned to the middle of its side.
      const halfStep = ringRadius === 0 && column < segments ? 0.5 : 0;
      const u = (column + halfStep) / segments;
      // The remainder gives the last column of a ring exactly the angle of the first, so rounding
      // leaves no gap at the seam.
      const angle = (((column % segments) + halfStep) / segments) * 2 * Math.PI;
      const [sine, cosine] = [Math.sin(angle), Math.cos(angle)];
      const around = height / side;
      builder.vertex(ringRadius * sine, y, ringRadius * cosine, around * sine, slope / side, around * cosine, u, row);
    }
  }
  builder.grid(0, segments, 1, radiusTop === 0, radius === 0);
  // A pointed end gets no cap, which would have no area there.
  if (caps && radiusTop > 0) addCap(builder, radiusTop, height / 2, 1, segments);
  if (caps && radius > 0) addCap(builder, radius, -height / 2, -1, segments);
  builder.turnTo(axis);
  const source = { type: 'cylinder', radius, radiusTop, height, segments, caps };
  return builder.build(axis === 'y' ? source : { ...source, axis });
}
