import { crossVec3, dotVec3, lengthVec3, normalizeVec3, type Floats, type Numbers } from './vectors';

// Matrices are lists of columns: element (row, column) of a 4×4 matrix stands at 4 · column + row.

/** An eye and a target nearer to each other than this are one point. */
export const MAT4_EPSILON = 1e-6;

export function createIdentityMat4(): Float32Array<ArrayBuffer> {
  return setIdentityMat4(new Float32Array(16));
}

export function setIdentityMat4<Out extends Floats>(out: Out): Out {
  for (let i = 0; i < 16; i++) out[i] = i % 5 === 0 ? 1 : 0;
  return out;
}

/** out = a × b, with b read from `offset` on. `out` may be one of the two. */
export function multiplyMat4<Out extends Floats>(out: Out, a: Numbers, b: Numbers, offset = 0): Out {
  const [a0, a1, a2, a3] = [a[0]!, a[1]!, a[2]!, a[3]!];
  const [a4, a5, a6, a7] = [a[4]!, a[5]!, a[6]!, a[7]!];
  const [a8, a9, a10, a11] = [a[8]!, a[9]!, a[10]!, a[11]!];
  const [a12, a13, a14, a15] = [a[12]!, a[13]!, a[14]!, a[15]!];
  for (let c = 0; c < 16; c += 4) {
    const x = b[offset + c]!;
    const y = b[offset + c + 1]!;
    const z = b[offset + c + 2]!;
    const w = b[offset + c + 3]!;
    out[c] = a0 * x + a4 * y + a8 * z + a12 * w;
    out[c + 1] = a1 * x + a5 * y + a9 * z + a13 * w;
    out[c + 2] = a2 * x + a6 * y + a10 * z + a14 * w;
    out[c + 3] = a3 * x + a7 * y + a11 * z + a15 * w;
  }
  return out;
}

const minorOfColumns = (m: Numbers, a: number, b: number, r: number, s: number) =>
  m[a + r]! * m[b + s]! - m[a + s]! * m[b + r]!;
const ROW_PAIRS = [
  [0, 1],
  [0, 2],
  [0, 3],
  [1, 2],
  [1, 3],
  [2, 3],
] as const;
const scratchMinors = new Float64Array(12);

/** The 2×2 minors of the first two columns, then of the last two: determinant and inverse are made of them. */
function minors(m: Numbers): Float64Array {
  for (let i = 0; i < 6; i++) {
    const [r, s] = ROW_PAIRS[i]!;
    scratchMinors[i] = minorOfColumns(m, 0, 4, r, s);
    scratchMinors[i + 6] = minorOfColumns(m, 8, 12, r, s);
  }
  return scratchMinors;
}

function determinantOf(n: Numbers): number {
  return n[0]! * n[11]! - n[1]! * n[10]! + n[2]! * n[9]! + n[3]! * n[8]! - n[4]! * n[7]! + n[5]! * n[6]!;
}

export function determinantMat4(m: Numbers): number {
  return determinantOf(minors(m));
}

/** Null for a singular matrix; `out` is untouched then. */
export function invertMat4<Out extends Floats>(out: Out, m: Numbers): Out | null {
  const n = minors(m);
  const determinant = determinantOf(n);
  if (determinant === 0) return null;
  const d = 1 / determinant;
  const [s0, s1, s2, s3, s4, s5] = [n[0]!, n[1]!, n[2]!, n[3]!, n[4]!, n[5]!];
  const [c0, c1, c2, c3, c4, c5] = [n[6]!, n[7]!, n[8]!, n[9]!, n[10]!, n[11]!];
  const [m0, m1, m2, m3, m4, m5, m6, m7] = [m[0]!, m[1]!, m[2]!, m[3]!, m[4]!, m[5]!, m[6]!, m[7]!];
  const [m8, m9, m10, m11, m12, m13, m14, m15] = [m[8]!, m[9]!, m[10]!, m[11]!, m[12]!, m[13]!, m[14]!, m[15]!];
  out[0] = (m5 * c5 - m6 * c4 + m7 * c3) * d;
  out[1] = (m2 * c4 - m1 * c5 - m3 * c3) * d;
  out[2] = (m13 * s5 - m14 * s4 + m15 * s3) * d;
  out[3] = (m10 * s4 - m9 * s5 - m11 * s3) * d;
  out[4] = (m6 * c2 - m4 * c5 - m7 * c1) * d;
  out[5] = (m0 * c5 - m2 * c2 + m3 * c1) * d;
  out[6] = (m14 * s2 - m12 * s5 - m15 * s1) * d;
  out[7] = (m8 * s5 - m10 * s2 + m11 * s1) * d;
  out[8] = (m4 * c4 - m5 * c2 + m7 * c0) * d;
  out[9] = (m1 * c2 - m0 * c4 - m3 * c0) * d;
  out[10] = (m12 * s4 - m13 * s2 + m15 * s0) * d;
  out[11] = (m9 * s2 - m8 * s4 - m11 * s0) * d;
  out[12] = (m5 * c1 - m4 * c3 - m6 * c0) * d;
  out[13] = (m0 * c3 - m1 * c1 + m2 * c0) * d;
  out[14] = (m13 * s1 - m12 * s3 - m14 * s0) * d;
  out[15] = (m8 * s3 - m9 * s1 + m10 * s0) * d;
  return out;
}

/** Without a far plane, or with an infinite one, nothing is too far away. */
export function perspectiveMat4<Out extends Floats>(
  out: Out,
  fovY: number,
  aspect: number,
  near: number,
  far = Infinity,
): Out {
  const f = 1 / Math.tan(fovY / 2);
  const endless = far === Infinity;
  for (let i = 0; i < 16; i++) out[i] = 0;
  out[0] = f / aspect;
  out[5] = f;
  out[10] = endless ? -1 : (far + near) / (near - far);
  out[11] = -1;
  out[14] = endless ? -2 * near : (2 * far * near) / (near - far);
  return out;
}

export function orthographicMat4<Out extends Floats>(
  out: Out,
  left: number,
  right: number,
  bottom: number,
  top: number,
  near: number,
  far: number,
): Out {
  const lr = 1 / (left - right);
  const bt = 1 / (bottom - top);
  const nf = 1 / (near - far);
  setIdentityMat4(out);
  out[0] = -2 * lr;
  out[5] = -2 * bt;
  out[10] = 2 * nf;
  out[12] = (left + right) * lr;
  out[13] = (top + bottom) * bt;
  out[14] = (far + near) * nf;
  return out;
}

/** From the world to a camera that stands at `eye` and looks at `target`. */
export function lookAtMat4<Out extends Floats>(out: Out, eye: Numbers, target: Numbers, up: Numbers): Out {
  const z = [eye[0]! - target[0]!, eye[1]! - target[1]!, eye[2]! - target[2]!];
  if (z.every((distance) => Math.abs(distance) < MAT4_EPSILON)) return setIdentityMat4(out);
  normalizeVec3(z, z);
  const x = crossVec3([0, 0, 0], up, z);
  normalizeVec3(x, x);
  const y = crossVec3([0, 0, 0], z, x);
  normalizeVec3(y, y);
  const point = [eye[0]!, eye[1]!, eye[2]!];
  setIdentityMat4(out);
  [x, y, z].forEach((axis, row) => {
    for (let column = 0; column < 3; column++) out[4 * column + row] = axis[column]!;
    out[12 + row] = -dotVec3(axis, point);
  });
  return out;
}

/** The matrix of an object that stands at `eye`, its −Z axis pointing at `target`. */
export function targetToMat4<Out extends Floats>(out: Out, eye: Numbers, target: Numbers, up: Numbers): Out {
  const z = [eye[0]! - target[0]!, eye[1]! - target[1]!, eye[2]! - target[2]!];
  normalizeVec3(z, z);
  const x = crossVec3([0, 0, 0], up, z);
  normalizeVec3(x, x);
  const y = crossVec3([0, 0, 0], z, x);
  [x, y, z, [eye[0]!, eye[1]!, eye[2]!]].forEach((axis, column) => {
    for (let row = 0; row < 3; row++) out[4 * column + row] = axis[row]!;
    out[4 * column + 3] = column === 3 ? 1 : 0;
  });
  return out;
}

/** Scale, then rotation, then translation, written from `offset` on. */
export function composeMat4<Out extends Floats>(
  out: Out,
  quaternion: Numbers,
  translation: Numbers,
  scale: Numbers,
  offset = 0,
): Out {
  const [x, y, z, w] = [quaternion[0]!, quaternion[1]!, quaternion[2]!, quaternion[3]!];
  const [x2, y2, z2] = [x + x, y + y, z + z];
  const [sx, sy, sz] = [scale[0]!, scale[1]!, scale[2]!];
  out[offset] = (1 - (y * y2 + z * z2)) * sx;
  out[offset + 1] = (x * y2 + w * z2) * sx;
  out[offset + 2] = (x * z2 - w * y2) * sx;
  out[offset + 3] = 0;
  out[offset + 4] = (x * y2 - w * z2) * sy;
  out[offset + 5] = (1 - (x * x2 + z * z2)) * sy;
  out[offset + 6] = (y * z2 + w * x2) * sy;
  out[offset + 7] = 0;
  out[offset + 8] = (x * z2 + w * y2) * sz;
  out[offset + 9] = (y * z2 - w * x2) * sz;
  out[offset + 10] = (1 - (x * x2 + y * y2)) * sz;
  out[offset + 11] = 0;
  out[offset + 12] = translation[0]!;
  out[offset + 13] = translation[1]!;
  out[offset + 14] = translation[2]!;
  out[offset + 15] = 1;
  return out;
}

export function identityMat3<Out extends Floats>(out: Out): Out {
  for (let i = 0; i < 9; i++) out[i] = i % 4 === 0 ? 1 : 0;
  return out;
}

/** The upper left 3×3 of a 4×4 matrix. */
export function mat3FromMat4<Out extends Floats>(out: Out, m: Numbers): Out {
  for (let column = 0; column < 3; column++) {
    for (let row = 0; row < 3; row++) out[3 * column + row] = m[4 * column + row]!;
  }
  return out;
}

/** What a matrix does to directions, without its scale. */
export function rotationOfMat4(m: Numbers): Float32Array {
  const out = mat3FromMat4(new Float32Array(9), m);
  for (let column = 0; column < 9; column += 3) {
    const axis = out.subarray(column, column + 3);
    const length = lengthVec3(axis) || 1;
    for (let row = 0; row < 3; row++) axis[row]! /= length;
  }
  return out;
}

const scratchInverse = new Float64Array(16);

/** What turns normals: the transposed inverse of the upper left 3×3. Null for a singular matrix. */
export function normalMatrix3<Out extends Floats>(out: Out, m: Numbers): Out | null {
  const inverse = invertMat4(scratchInverse, m);
  if (!inverse) return null;
  for (let column = 0; column < 3; column++) {
    for (let row = 0; row < 3; row++) out[3 * column + row] = inverse[4 * row + column]!;
  }
  return out;
}
