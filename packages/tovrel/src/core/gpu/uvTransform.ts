import type { Texture } from '../scene';

/** How a texture lies on a surface, as a 3×3 matrix. */
export function uvTransform({ rotation, repeat, center, offset }: Texture): number[] {
  const [c, s] = [Math.cos(rotation), Math.sin(rotation)];
  const [sx, sy] = repeat;
  const [cx, cy] = center;
  const x = cx - c * cx - s * cy + offset[0];
  const y = cy + s * cx - c * cy + offset[1];
  return [c * sx, -s * sx, 0, s * sy, c * sy, 0, x, y, 1];
}
