/*
 * Carries a camera from one place to another over a set time. `placeOf` reads a camera into a
 * `CameraPlace` and `applyPlace` writes one back; a `CameraFlight` blends two such places. Its
 * `step` takes the seconds since the last step, keeps the time flown, and is to be called until it
 * answers true.
 */
import { dotVec3, lerpVec3, perpendicularBasis, Vec3 } from '../../core/math';
import { OrthographicCamera, type Camera } from './cameras';
import { easeInOut } from './fitCamera';

export interface CameraPlace {
  position: Vec3;
  target: Vec3;
  /** What an orthographic camera sees from top to bottom. */
  height?: number;
}

export function placeOf(camera: Camera): CameraPlace {
  const place = { position: camera.position.clone(), target: camera.target?.clone() ?? new Vec3() };
  return camera instanceof OrthographicCamera ? { ...place, height: camera.height } : place;
}

export function applyPlace(camera: Camera, { position, target, height }: CameraPlace): void {
  camera.position.copy(position);
  camera.target = target;
  if (height !== undefined && camera instanceof OrthographicCamera) camera.height = height;
}

/** Between two unit vectors along the arc. Opposite ones go by a direction that stands upright on both. */
export function slerpDirection(a: Vec3, b: Vec3, t: number): Vec3 {
  const cosine = Math.min(1, Math.max(-1, dotVec3(a, b)));
  // Near 0 the sine that `part` divides by vanishes, so a straight blend stands in for the arc.
  if (cosine > 0.9999) return lerpVec3(new Vec3(), a, b, t).normalize();
  if (cosine < -0.9999) {
    // A half turn has no single arc. It goes as two quarter turns: t = 0.25 is halfway from `a` to
    // `between`.
    const between = new Vec3(...(perpendicularBasis(a)[0] as unknown as [number, number, number]));
    return t < 0.5 ? slerpDirection(a, between, 2 * t) : slerpDirection(between, b, 2 * t - 1);
  }
  const angle = Math.acos(cosine);
  const part = (share: number) => Math.sin(share * angle) / Math.sin(angle);
  return a
    .clone()
    .multiplyScalar(part(1 - t))
    .add(b.clone().multiplyScalar(part(t)));
}

/** A camera on its way to another place. */
export class CameraFlight {
  #time = 0;

  constructor(
    readonly from: CameraPlace,
    readonly to: CameraPlace,
    readonly duration: number,
  ) {}

  /** Answers whether the camera has arrived. */
  step(camera: Camera, dt: number): boolean {
    const { from, to, duration } = this;
    this.#time = Math.min(duration, this.#time + dt);
    // The goal itself is applied, without rounding. A duration of 0 ends here, before the division
    // below.
    if (this.#time === duration) {
      applyPlace(camera, to);
      return true;
    }
    const eased = easeInOut(this.#time / duration);
    // Grows by equal ratios: halfway from 1 to 100 is 10, not 50.5.
    const between = (start: number, end: number) => start * (end / start) ** eased;
    const target = from.target.clone().lerp(to.target, eased);
    const [start, end] = [from, to].map((place) => place.position.clone().sub(place.target)) as [Vec3, Vec3];
    // A length of 0 would break the ratio in `between`.
    const distance = between(start.len() || 1e-6, end.len() || 1e-6);
    const direction = slerpDirection(start.normalize(), end.normalize(), eased);
    const height = to.height === undefined ? undefined : between(from.height ?? to.height, to.height);
    applyPlace(camera, { target, position: direction.multiplyScalar(distance).add(target), height });
    return false;
  }
}
