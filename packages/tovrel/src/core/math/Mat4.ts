/*
 * Wraps the 4×4 matrix functions in a 16-float list whose changing methods work in place and
 * return the matrix for chaining. A new matrix is the identity, and positions are read from the
 * last column.
 */
import { composeMat4, invertMat4, multiplyMat4, setIdentityMat4 } from './matrices';
import { plainArrayResults } from './plainArrayResults';
import { Vec3 } from './Vec3';
import type { Numbers } from './vectors';

export class Mat4 extends Float32Array {
  static override readonly name: string = 'Mat4';
  constructor() {
    super(16);
    setIdentityMat4(this);
  }

  identity(): this {
    return setIdentityMat4(this);
  }
  copy(matrix: Numbers): this {
    for (let i = 0; i < 16; i++) this[i] = matrix[i]!;
    return this;
  }
  clone(): Mat4 {
    return new Mat4().copy(this);
  }
  /** this × m */
  multiply(matrix: Numbers): this {
    // The matrix is both factor and result, which multiplyMat4 allows.
    return multiplyMat4(this, this, matrix);
  }
  multiplyMatrices(a: Numbers, b: Numbers): this {
    return multiplyMat4(this, a, b);
  }
  /** A singular matrix becomes all zeros. */
  invert(): this {
    return invertMat4(this, this) ?? this.fill(0);
  }
  compose(position: Numbers, quaternion: Numbers, scale: Numbers): this {
    // composeMat4 takes the quaternion before the position, unlike this method.
    return composeMat4(this, quaternion, position, scale);
  }
  getPosition(out = new Vec3()): Vec3 {
    return out.set(this[12]!, this[13]!, this[14]!);
  }
  getScale(out = new Vec3()): Vec3 {
    // The lengths of the first three columns carry no sign: a scale of −3 reads back as 3.
    const lengthOf = (column: number) => Math.hypot(this[column]!, this[column + 1]!, this[column + 2]!);
    return out.set(lengthOf(0), lengthOf(4), lengthOf(8));
  }
  toArray(): number[] {
    return Array.from(this);
  }
}
// The constructor takes no length, so without this even a slice of three would have 16 numbers.
plainArrayResults(Mat4);
