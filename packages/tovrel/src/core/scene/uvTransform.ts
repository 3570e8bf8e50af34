import { isRenderTexture } from './renderTexture';
import type { Texture } from '../materials/Texture';

/** How a texture lies on a surface, as a 3×3 matrix. */
export function uvTransform(texture: Texture): number[] {
  const { rotation, repeat, center, offset } = texture;
  const [c, s] = [Math.cos(rotation), Math.sin(rotation)];
  const [sx, sy] = repeat;
  const [cx, cy] = center;
  const x = cx - c * cx - s * cy + offset[0];
  const y = cy + s * cx - c * cy + offset[1];
  // What was drawn stands on its head beside a picture that was loaded.
  const drawn = isRenderTexture(texture);
  const up = drawn ? -1 : 1;
  return [c * sx, -s * sx * up, 0, s * sy, c * sy * up, 0, x, drawn ? 1 - y : y, 1];
}
