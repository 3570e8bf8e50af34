import { perpendicularBasis, Vec3 } from '../math';
import type { FrameLight } from '../scene';

/** How far a light of softness 1 reaches around its direction, in radians. */
export const SOFT_SHADOW_SPREAD = 0.2;

export function shadowSoftnessOf({ shadowSoftness = 0 }: FrameLight): number {
  return Math.min(1, Math.max(0, shadowSoftness));
}

/** One point of a light for one of several pictures: their average has the light's soft shadow. */
export function jitterShadowLight(light: FrameLight, [u, v]: readonly [number, number]): void {
  if (light.kind === 'rect') {
    const across = light.halfWidth!.clone().multiplyScalar(2 * u - 1);
    const up = light.halfHeight!.clone().multiplyScalar(2 * v - 1);
    light.shadowFrom = light.position!.clone().add(across).add(up);
    light.hardShadow = true;
  } else if (light.kind === 'directional' && (light.shadowSoftness ?? 0) > 0) {
    const reach = SOFT_SHADOW_SPREAD * shadowSoftnessOf(light);
    const [x, y] = squareToDisk(u, v);
    const [p, q] = perpendicularBasis(light.direction!);
    const aside = Vec3.fromInput(p).multiplyScalar(x * reach);
    aside.add(Vec3.fromInput(q).multiplyScalar(y * reach));
    light.direction = light.direction!.clone().add(aside).normalize();
    light.shadowSoftness = 0;
  }
}

/** From a square to a disc, keeping neighbours together and areas equal. */
export function squareToDisk(u: number, v: number): [x: number, y: number] {
  const [a, b] = [2 * u - 1, 2 * v - 1];
  if (a === 0 && b === 0) return [0, 0];
  const wide = Math.abs(a) > Math.abs(b);
  const radius = wide ? a : b;
  const angle = wide ? (Math.PI / 4) * (b / a) : Math.PI / 2 - (Math.PI / 4) * (a / b);
  return [radius * Math.cos(angle), radius * Math.sin(angle)];
}
