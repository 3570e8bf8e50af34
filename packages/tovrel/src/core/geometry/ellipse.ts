/*
 * Makes a closed curve from 64 points of an ellipse in one of three planes. The two letters of the
 * plane decide which radius options are allowed and which coordinates are filled. Points are laid
 * out around the origin, then tilted, then moved to the centre.
 */
import { checkEnum, checkOptions, optionalPositive, requireNumber } from '../checks';
import { quatFromAxisAngle, Vec3, type VectorInput } from '../math';
import { Curve } from './Curve';

export interface EllipseOptions {
  plane?: 'xz' | 'xy' | 'yz';
  radius?: number;
  radiusX?: number;
  radiusY?: number;
  radiusZ?: number;
  center?: VectorInput;
  /** Radians about the plane's first axis. */
  tilt?: number;
}

type RadiusKey = 'radiusX' | 'radiusY' | 'radiusZ';

const OWNER = 'ellipse()';
const POINTS = 64;
const radiusKey = (axis: string) => `radius${axis.toUpperCase()}` as RadiusKey;

/** A closed curve around a centre. */
export function ellipse(options: EllipseOptions = {}): Curve {
  // Read before the options are checked, because the allowed keys depend on the plane.
  const plane = checkEnum(OWNER, 'plane', options?.plane ?? 'xz', ['xz', 'xy', 'yz']);
  const [first, second] = plane.split('') as [string, string];
  // The axis missing from the plane, needed only for the hint: 'xy' leaves z, so radiusZ is
  // explained.
  const other = ['x', 'y', 'z'].find((axis) => !plane.includes(axis))!;
  const keys = [radiusKey(first), radiusKey(second)] as const;
  checkOptions(OWNER, options, ['plane', 'radius', 'center', 'tilt', ...keys], {
    [radiusKey(other)]: `an ellipse in '${plane}' has '${keys[0]}' and '${keys[1]}' - set plane for another`,
  });
  const radius = optionalPositive(OWNER, 'radius', options.radius, 1);
  const radii = keys.map((key) => optionalPositive(OWNER, key, options[key], radius)) as [number, number];
  const center = Vec3.fromInput(options.center ?? 0, OWNER);
  const tilt = options.tilt === undefined ? 0 : requireNumber(OWNER, 'tilt', options.tilt);

  const axisOf = (name: string) => ['x', 'y', 'z'].indexOf(name);
  const turnAxis = new Vec3();
  turnAxis[axisOf(first)] = 1;
  const turn = quatFromAxisAngle(new Float32Array(4), turnAxis, tilt);
  // Point 64 would repeat point 0, so it is left out and the curve closes itself.
  const points = Array.from({ length: POINTS }, (_, k) => {
    const angle = (k / POINTS) * 2 * Math.PI;
    const point = new Vec3();
    point[axisOf(first)] = Math.cos(angle) * radii[0];
    point[axisOf(second)] = Math.sin(angle) * radii[1];
    // Turning before adding the centre keeps the centre in place whatever the tilt.
    return point.applyQuaternion(turn).add(center);
  });
  return new Curve(points, { closed: true });
}
