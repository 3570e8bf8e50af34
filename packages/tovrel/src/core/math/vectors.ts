/** What the functions here read: arrays and typed arrays alike. */
export type Numbers = ArrayLike<number>;
/** What they write into and return. */
export type Floats = { [index: number]: number; readonly length: number };

/**
 * The output may be one of the inputs, since an index is read in both before it is written.
 */
export function addVec3<Out extends Floats>(out: Out, a: Numbers, b: Numbers): Out {
  for (let i = 0; i < 3; i++) out[i] = a[i]! + b[i]!;
  return out;
}

export function subVec3<Out extends Floats>(out: Out, a: Numbers, b: Numbers): Out {
  for (let i = 0; i < 3; i++) out[i] = a[i]! - b[i]!;
  return out;
}

export function scaleVec3<Out extends Floats>(out: Out, a: Numbers, scale: number): Out {
  for (let i = 0; i < 3; i++) out[i] = a[i]! * scale;
  return out;
}

export function negateVec3<Out extends Floats>(out: Out, a: Numbers): Out {
  return scaleVec3(out, a, -1);
}

/**
 * Of two unit vectors this is the cosine of the angle between them; of a vector with itself, its
 * squared length.
 */
export function dotVec3(a: Numbers, b: Numbers): number {
  return a[0]! * b[0]! + a[1]! * b[1]! + a[2]! * b[2]!;
}

/**
 * All six parts are read before the first is written, so the output may be one of the inputs.
 */
export function crossVec3<Out extends Floats>(out: Out, a: Numbers, b: Numbers): Out {
  const [ax, ay, az] = [a[0]!, a[1]!, a[2]!];
  const [bx, by, bz] = [b[0]!, b[1]!, b[2]!];
  out[0] = ay * bz - az * by;
  out[1] = az * bx - ax * bz;
  out[2] = ax * by - ay * bx;
  return out;
}

export function lengthVec3(a: Numbers): number {
  return Math.sqrt(dotVec3(a, a));
}

export function distanceVec3(a: Numbers, b: Numbers): number {
  return Math.hypot(a[0]! - b[0]!, a[1]! - b[1]!, a[2]! - b[2]!);
}

/** A zero vector stays zero. */
export function normalizeVec3<Out extends Floats>(out: Out, a: Numbers): Out {
  // A length of 0 is replaced by 1, which avoids a division by zero: (3, 0, 4) is scaled by 1/5,
  // (0, 0, 0) by 1.
  return scaleVec3(out, a, 1 / (lengthVec3(a) || 1));
}

/**
 * The fraction is not clamped: values below 0 or above 1 go on along the line beyond its ends.
 */
export function lerpVec3<Out extends Floats>(out: Out, a: Numbers, b: Numbers, t: number): Out {
  for (let i = 0; i < 3; i++) out[i] = a[i]! + t * (b[i]! - a[i]!);
  return out;
}

/** The point through the matrix, divided by its w. */
export function transformMat4Vec3<Out extends Floats>(out: Out, a: Numbers, m: Numbers): Out {
  const [x, y, z] = [a[0]!, a[1]!, a[2]!];
  // The sum is made before the fallback applies, so 1 replaces a whole w of zero and not just the
  // last part.
  const w = m[3]! * x + m[7]! * y + m[11]! * z + m[15]! || 1;
  out[0] = (m[0]! * x + m[4]! * y + m[8]! * z + m[12]!) / w;
  out[1] = (m[1]! * x + m[5]! * y + m[9]! * z + m[13]!) / w;
  out[2] = (m[2]! * x + m[6]! * y + m[10]! * z + m[14]!) / w;
  return out;
}

/**
 * Turns by a unit quaternion without building a matrix: t is twice the cross product of (qx, qy,
 * qz) with the vector, and the result is v + qw * t + (qx, qy, qz) x t. With q = (0, 0, 0.707,
 * 0.707), (1, 0, 0) gives t = (0, 1.414, 0) and so (0, 1, 0).
 */
export function transformQuatVec3<Out extends Floats>(out: Out, a: Numbers, q: Numbers): Out {
  const [x, y, z] = [a[0]!, a[1]!, a[2]!];
  const [qx, qy, qz, qw] = [q[0]!, q[1]!, q[2]!, q[3]!];
  const tx = 2 * (qy * z - qz * y);
  const ty = 2 * (qz * x - qx * z);
  const tz = 2 * (qx * y - qy * x);
  out[0] = x + qw * tx + qy * tz - qz * ty;
  out[1] = y + qw * ty + qz * tx - qx * tz;
  out[2] = z + qw * tz + qx * ty - qy * tx;
  return out;
}

/** The least and the greatest of any number of values: a call takes only some ten thousand arguments. */
export function rangeOf(values: Iterable<number>): [least: number, greatest: number] {
  // Without any values these starting bounds are returned as they are, the least above the
  // greatest.
  let [least, greatest] = [Infinity, -Infinity];
  for (const value of values) {
    least = Math.min(least, value);
    greatest = Math.max(greatest, value);
  }
  return [least, greatest];
}

/** Two unit vectors that stand upright on a unit vector and on each other. */
export function perpendicularBasis(v: Numbers): [Float32Array, Float32Array] {
  // A helper nearly parallel to the vector would give a cross product close to zero. For (0, 1, 0)
  // the x axis is taken, and the first result is (0, 0, -1).
  const helper = Math.abs(v[1]!) < 0.9 ? [0, 1, 0] : [1, 0, 0];
  const p = crossVec3(new Float32Array(3), v, helper);
  normalizeVec3(p, p);
  const q = crossVec3(new Float32Array(3), v, p);
  return [p, normalizeVec3(q, q)];
}
