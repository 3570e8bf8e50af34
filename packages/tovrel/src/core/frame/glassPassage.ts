/*
 * Computes per colour channel how much light gets through a glass material, split into a surface
 * part and an absorbing body part, and multiplies the two into a shadow tint.
 */
import type { Numbers } from '../math';
import type { Material } from '../materials';

/** What glass does to light that goes through: `through` at its surfaces, `body` along a thickness of 1. */
export interface GlassPassage {
  through: [r: number, g: number, b: number, unfiltered: number];
  body: [r: number, g: number, b: number, ior: number];
}

export function glassPassage(material: Material, worldMatrix: Numbers): GlassPassage {
  const { opacity, transmission, color, attenuationColor, attenuationDistance, thickness, ior } = material;
  const scale = Math.hypot(worldMatrix[0]!, worldMatrix[1]!, worldMatrix[2]!);
  const absorbs = Number.isFinite(attenuationDistance) && attenuationDistance > 0;
  // Thickness 0.5 at scale 2 with distance 4 gives 0.25, so a channel of 0.5 keeps 0.5 ** 0.25,
  // about 0.84. Without absorption the power is 0 and each channel keeps 1.
  const path = absorbs ? (thickness * scale) / attenuationDistance : 0;
  const [r, g, b] = color;
  const body = (channel: number) => Math.max(attenuationColor[channel]!, 0.0001) ** path;
  return {
    through: [opacity * transmission * r!, opacity * transmission * g!, opacity * transmission * b!, 1 - opacity],
    body: [body(0), body(1), body(2), ior],
  };
}

/** The colour that light has after it. */
export function glassShadowTint(material: Material, worldMatrix: Numbers): [number, number, number] {
  const { through, body } = glassPassage(material, worldMatrix);
  const channel = (i: 0 | 1 | 2) => through[3] + through[i] * body[i];
  return [channel(0), channel(1), channel(2)];
}
