/*
 * Does quaternion arithmetic on plain lists in the order x, y, z, w. Each function writes its
 * result to `out` and returns it. Inputs are read in full before the first write, so `out` may be
 * one of them, as the in-place methods of Quat need. Rotations are expected to have length 1;
 * normalizeQuat brings other lengths there.
 */
import type { Floats, Numbers } from './vectors';

export function writeQuat<Out extends Floats>(out: Out, x: number, y: number, z: number, w: number): Out {
  out[0] = x;
  out[1] = y;
  out[2] = z;
  out[3] = w;
  return out;
}

/** The axis is taken as it is: it must have length 1. */
export function quatFromAxisAngle<Out extends Floats>(out: Out, axis: Numbers, angle: number): Out {
  // A quaternion holds half the angle: a quarter turn about z is [0, 0, 0.7071, 0.7071].
  const sine = Math.sin(angle / 2);
  return writeQuat(out, axis[0]! * sine, axis[1]! * sine, axis[2]! * sine, Math.cos(angle / 2));
}

/** Angles in the order XYZ. */
export function quatFromEuler<Out extends Floats>(out: Out, x: number, y: number, z: number): Out {
  const [cx, cy, cz] = [Math.cos(x / 2), Math.cos(y / 2), Math.cos(z / 2)];
  const [sx, sy, sz] = [Math.sin(x / 2), Math.sin(y / 2), Math.sin(z / 2)];
  // This is the product qx × qy × qz written out. By the rule of multiplyQuat, the turn about z
  // acts on a point first and the one about x last.
  return writeQuat(
    out,
    sx * cy * cz + cx * sy * sz,
    cx * sy * cz - sx * cy * sz,
    cx * cy * sz + sx * sy * cz,
    cx * cy * cz - sx * sy * sz,
  );
}

/** First b, then a. */
export function multiplyQuat<Out extends Floats>(out: Out, a: Numbers, b: Numbers): Out {
  // Locals keep the factors intact while `out`, which may be `a` or `b`, is written.
  const [ax, ay, az, aw] = [a[0]!, a[1]!, a[2]!, a[3]!];
  const [bx, by, bz, bw] = [b[0]!, b[1]!, b[2]!, b[3]!];
  return writeQuat(
    out,
    ax * bw + aw * bx + ay * bz - az * by,
    ay * bw + aw * by + az * bx - ax * bz,
    az * bw + aw * bz + ax * by - ay * bx,
    aw * bw - ax * bx - ay * by - az * bz,
  );
}

function squaredLength(q: Numbers): number {
  return q[0]! ** 2 + q[1]! ** 2 + q[2]! ** 2 + q[3]! ** 2;
}

/** A zero quaternion stays zero. */
export function normalizeQuat<Out extends Floats>(out: Out, q: Numbers): Out {
  // For a zero quaternion the length is replaced by 1, which avoids a division by zero.
  const scale = 1 / (Math.sqrt(squaredLength(q)) || 1);
  return writeQuat(out, q[0]! * scale, q[1]! * scale, q[2]! * scale, q[3]! * scale);
}

export function invertQuat<Out extends Floats>(out: Out, q: Numbers): Out {
  // The divisor is the squared length, so this also inverts quaternions that are not of length 1:
  // [0, 0, 0, 2] gives w = 2 / 4 = 0.5, and 2 × 0.5 = 1.
  const scale = 1 / (squaredLength(q) || 1);
  return writeQuat(out, -q[0]! * scale, -q[1]! * scale, -q[2]! * scale, q[3]! * scale);
}

/** Along the shorter arc. */
export function slerpQuat<Out extends Floats>(out: Out, a: Numbers, b: Numbers, t: number): Out {
  let cosine = a[0]! * b[0]! + a[1]! * b[1]! + a[2]! * b[2]! + a[3]! * b[3]!;
  // q and −q are the same rotation. A negative cosine means that −b lies nearer to a, so b's share
  // changes its sign.
  const side = cosine < 0 ? -1 : 1;
  // Rounding can lift the cosine just above 1, where acos would give NaN.
  cosine = Math.min(1, cosine * side);
  const angle = Math.acos(cosine);
  const sine = Math.sin(angle);
  // Nearly equal rotations: the straight line between them is the arc, and the sine is too small to divide by.
  const straight = sine < 1e-6;
  // At t = 0 the shares are 1 and 0. For an angle of 60° and t = 0.5 both are sin 30° / sin 60° ≈
  // 0.577.
  const from = straight ? 1 - t : Math.sin((1 - t) * angle) / sine;
  const to = side * (straight ? t : Math.sin(t * angle) / sine);
  return writeQuat(
    out,
    a[0]! * from + b[0]! * to,
    a[1]! * from + b[1]! * to,
    a[2]! * from + b[2]! * to,
    a[3]! * from + b[3]! * to,
  );
}

/** The quaternion of a 3×3 rotation matrix. */
export function quatFromMat3<Out extends Floats>(out: Out, m: Numbers): Out {
  const trace = m[0]! + m[4]! + m[8]!;
  // The trace of a rotation is 4w² − 1, so here w is above one half in size and `root`, which is
  // 2w, is safely away from zero as a divisor.
  if (trace > 0) {
    const root = Math.sqrt(trace + 1);
    const scale = 0.5 / root;
    return writeQuat(out, (m[5]! - m[7]!) * scale, (m[6]! - m[2]!) * scale, (m[1]! - m[3]!) * scale, root / 2);
  }
  // Otherwise the largest of x, y and z is found first, by the largest diagonal element, so that
  // the divisor is again not small.
  let i = m[4]! > m[0]! ? 1 : 0;
  if (m[8]! > m[i * 4]!) i = 2;
  // j and k follow i in a circle (0, 1, 2, 0), which keeps the signs in `w` right for each choice
  // of i.
  const j = (i + 1) % 3;
  const k = (i + 2) % 3;
  // This is twice part i. A half turn about x has the diagonal 1, −1, −1: i is 0, the root is √4 =
  // 2 and x becomes 1.
  const root = Math.sqrt(m[i * 4]! - m[j * 4]! - m[k * 4]! + 1);
  const scale = 0.5 / root;
  const w = (m[j * 3 + k]! - m[k * 3 + j]!) * scale;
  const y = (m[j * 3 + i]! + m[i * 3 + j]!) * scale;
  const z = (m[k * 3 + i]! + m[i * 3 + k]!) * scale;
  out[i] = root / 2;
  out[j] = y;
  out[k] = z;
  out[3] = w;
  return out;
}
