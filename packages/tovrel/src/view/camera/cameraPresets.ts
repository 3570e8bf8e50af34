/*
 * Makes cameras from preset names. A name is looked up as a direction from the target, and the
 * camera is placed along it at the given distance: `top` at 10 from the origin stands at (0, 10,
 * 0). Unknown names throw with advice.
 */
import { suggestionText, throwTovrelError } from '../../core/checks';
import { Vec3, type VectorInput } from '../../core/math';
import { OrthographicCamera, PerspectiveCamera, type Camera } from './cameras';

/** From the target towards the camera. */
const DIRECTIONS = {
  perspective: [0.6, 0.45, 1],
  isometric: [1, 1, 1],
  top: [0, 1, 0],
  front: [0, 0, 1],
  side: [1, 0, 0],
} as const;
export type CameraPreset = keyof typeof DIRECTIONS;
const PRESETS = Object.keys(DIRECTIONS) as CameraPreset[];

/** Never taken for a preset: they only choose the advice. */
const ALIASES: Readonly<Record<string, CameraPreset>> = {
  ortho: 'isometric',
  orthographic: 'isometric',
  iso: 'isometric',
  plan: 'top',
  overhead: 'top',
  above: 'top',
  map: 'top',
  elevation: 'front',
  left: 'side',
  right: 'side',
  persp: 'perspective',
  '3d': 'perspective',
};

export function presetDirection(name: string): Vec3 {
  // Looks at own keys only, so that an inherited name such as `constructor` is no preset.
  if (Object.hasOwn(DIRECTIONS, name)) return new Vec3(...DIRECTIONS[name as CameraPreset]).normalize();
  // Callers without type checks may pass something other than a string.
  const typed = String(name);
  const alias = typed.toLowerCase();
  const advice = Object.hasOwn(ALIASES, alias)
    ? `use '${ALIASES[alias]}'`
    : `expected one of ${PRESETS.map((preset) => `'${preset}'`).join(', ')}${suggestionText(typed, PRESETS)}`;
  return throwTovrelError('View', `camera '${typed}' is not a preset - ${advice}`);
}

export function presetCamera(
  name: string,
  { target = 0, distance = 10 }: { target?: VectorInput; distance?: number } = {},
): Camera {
  const direction = presetDirection(name);
  const centre = Vec3.fromInput(target, 'View');
  const place = { target: centre, position: direction.multiplyScalar(distance).add(centre) };
  if (name === 'perspective') return new PerspectiveCamera({ ...place, fov: 45 });
  // The height equals the distance, since distance alone does not change the size of an
  // orthographic picture. A distance of 100 gives far 2000; up to 50 it stays 1000.
  return new OrthographicCamera({ ...place, height: distance, far: Math.max(1000, 20 * distance) });
}
