/*
 * Keeps a box as two corner vectors and grows it to take in points. Points, position lists, other
 * boxes and transformed corners all go through expandByXYZ, which moves each corner part by part.
 * The corners start at opposite infinities, so the first finite point becomes both of them.
 */
import { Vec3 } from './Vec3';
import type { Numbers } from './vectors';

/** A box along the axes. An empty one has its largest corner below its smallest. */
export class Box3 {
  static readonly name: string = 'Box3';
  readonly min = new Vec3(Infinity, Infinity, Infinity);
  readonly max = new Vec3(-Infinity, -Infinity, -Infinity);

  constructor(min?: Numbers, max?: Numbers) {
    // A corner that is left out stays infinite, so a box given one finite corner is still empty.
    if (min) this.min.set(min[0]!, min[1], min[2]);
    if (max) this.max.set(max[0]!, max[1], max[2]);
  }

  makeEmpty(): this {
    this.min.fill(Infinity);
    this.max.fill(-Infinity);
    return this;
  }
  isEmpty(): boolean {
    // One inverted axis is enough. A box around a single point has equal corners and is not empty.
    return this.max.x < this.min.x || this.max.y < this.min.y || this.max.z < this.min.z;
  }

  expandByXYZ(x: number, y: number, z: number): this {
    const { min, max } = this;
    if (x < min[0]) min[0] = x;
    if (y < min[1]) min[1] = y;
    if (z < min[2]) min[2] = z;
    if (x > max[0]) max[0] = x;
    if (y > max[1]) max[1] = y;
    if (z > max[2]) max[2] = z;
    return this;
  }
  expandByPoint(point: Numbers): this {
    return this.expandByXYZ(point[0]!, point[1]!, point[2]!);
  }
  expandByPositions(positions: Numbers): this {
    // An incomplete triple at the end is ignored: of 7 numbers, the last is not read.
    for (let i = 0; i + 2 < positions.length; i += 3) {
      this.expandByXYZ(positions[i]!, positions[i + 1]!, positions[i + 2]!);
    }
    return this;
  }
  union(box: Box3): this {
    // The corners of an empty box must not be added as points: its min of +Infinity would push
    // this max to +Infinity.
    return box.isEmpty() ? this : this.expandByPoint(box.min).expandByPoint(box.max);
  }

  /** The box around this one's corners after the matrix. */
  applyMatrix4(m: Numbers): this {
    // The corners of an inverted box would otherwise be gathered into a box that is no longer
    // empty.
    if (this.isEmpty()) return this;
    // Both corners are copied out first, because makeEmpty overwrites them before the loop needs
    // them.
    const [x0, y0, z0] = this.min.toArray();
    const [x1, y1, z1] = this.max.toArray();
    this.makeEmpty();
    for (let corner = 0; corner < 8; corner++) {
      // The three bits of `corner` choose the sides: 5 is binary 101 and gives x1, y0, z1.
      const x = corner & 1 ? x1 : x0;
      const y = corner & 2 ? y1 : y0;
      const z = corner & 4 ? z1 : z0;
      this.expandByXYZ(
        m[0]! * x + m[4]! * y + m[8]! * z + m[12]!,
        m[1]! * x + m[5]! * y + m[9]! * z + m[13]!,
        m[2]! * x + m[6]! * y + m[10]! * z + m[14]!,
      );
    }
    return this;
  }

  getCenter(out = new Vec3()): Vec3 {
    // Adding the opposite infinities of an empty box would give NaN, so its centre is set to zero.
    return this.isEmpty() ? out.fill(0) : out.copy(this.min).add(this.max).multiplyScalar(0.5);
  }
  getSize(out = new Vec3()): Vec3 {
    return this.isEmpty() ? out.fill(0) : out.copy(this.max).sub(this.min);
  }
  /** Half the way from corner to corner. */
  getRadius(): number {
    return this.getSize().len() / 2;
  }
  containsPoint(point: Numbers): boolean {
    return [0, 1, 2].every((i) => point[i]! >= this.min[i]! && point[i]! <= this.max[i]!);
  }

  clone(): Box3 {
    return new Box3(this.min, this.max);
  }
  copy(box: Box3): this {
    this.min.set(...box.min.toArray());
    this.max.set(...box.max.toArray());
    return this;
  }
}
