import { transformMat4Vec3, type Box3, type Numbers } from '../../core/math';

/** The edges of a box: corner k has the larger x with bit 1, the larger y with bit 2, the larger z with bit 4. */
const BOX_EDGES = [
  [0, 1],
  [2, 3],
  [4, 5],
  [6, 7],
  [0, 2],
  [1, 3],
  [4, 6],
  [5, 7],
  [0, 4],
  [1, 5],
  [2, 6],
  [3, 7],
] as const;

/** A point, moved along vectors. */
export function moved(from: Numbers, ...steps: readonly (readonly [along: Numbers, times: number])[]): number[] {
  return [0, 1, 2].map((i) => steps.reduce((sum, [along, times]) => sum + along[i]! * times, from[i]!));
}

/** Lines of many colours, as a geometry takes them. */
export class SegmentList {
  readonly positions: number[] = [];
  readonly colors: number[] = [];

  clear(): void {
    this.positions.length = 0;
    this.colors.length = 0;
  }

  add(from: Numbers, to: Numbers, color: Numbers): void {
    this.positions.push(from[0]!, from[1]!, from[2]!, to[0]!, to[1]!, to[2]!);
    this.colors.push(color[0]!, color[1]!, color[2]!, color[0]!, color[1]!, color[2]!);
  }

  /** With a matrix, the box as it was before the matrix was applied. */
  addBox({ min, max }: Pick<Box3, 'min' | 'max'>, color: Numbers, matrix?: Numbers): void {
    const corners = Array.from({ length: 8 }, (_, k) => {
      const corner = [k & 1 ? max[0] : min[0], k & 2 ? max[1] : min[1], k & 4 ? max[2] : min[2]];
      return matrix ? transformMat4Vec3(corner, corner, matrix) : corner;
    });
    for (const [a, b] of BOX_EDGES) this.add(corners[a]!, corners[b]!, color);
  }

  /** Around a centre, in the plane of two unit vectors. */
  addCircle(center: Numbers, a: Numbers, b: Numbers, radius: number, segments: number, color: Numbers): void {
    const at = (i: number) => {
      const angle = (2 * Math.PI * i) / segments;
      return moved(center, [a, Math.cos(angle) * radius], [b, Math.sin(angle) * radius]);
    };
    for (let i = 0; i < segments; i++) this.add(at(i), at(i + 1), color);
  }
}
