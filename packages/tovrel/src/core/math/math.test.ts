/*
 * Checks the vector, matrix, rotation and box code by properties that must hold, such as an
 * inverse undoing its matrix, and by a few results worked out by hand. Values that pass through
 * sines or divisions are rounded to four places before they are compared.
 */
import { describe, expect, it } from 'vitest';
import {
  Box3,
  Euler,
  invertMat4,
  Mat4,
  multiplyMat4,
  perspectiveMat4,
  Quat,
  quatFromEuler,
  targetToMat4,
  Vec3,
} from '.';

/**
 * Adding 0 turns −0 into 0, which toEqual tells apart: −0.00001 would otherwise round to −0.
 */
const round = (values: Iterable<number>) => Array.from(values, (value) => Math.round(value * 1e4) / 1e4 + 0);

describe('matrices', () => {
  it('an inverse undoes a place, a turn and an uneven scale', () => {
    const matrix = new Mat4().compose([1, -2, 3], new Quat().setFromEuler(0.3, -1, 2), [2, 0.5, -3]);
    // `invert` works in place, so it is given a clone and the original is still there to multiply
    // with.
    expect(round(matrix.clone().invert().multiply(matrix))).toEqual(round(new Mat4()));
    // A matrix of zeros has determinant 0 and therefore no inverse.
    expect(invertMat4(new Float32Array(16), new Float32Array(16))).toBeNull();
  });

  it('multiplies into one of its own factors', () => {
    const a = perspectiveMat4(new Float32Array(16), 1, 1.5, 0.1);
    const b = new Mat4().compose([1, 2, 3], quatFromEuler(new Float32Array(4), 1, 2, 3), [1, 2, 3]);
    const apart = multiplyMat4(new Float32Array(16), a, b);
    expect(multiplyMat4(a.slice(), a, b)).toEqual(apart);
    // This comes last because it overwrites `b`.
    expect(multiplyMat4(b, a, b).slice()).toEqual(apart);
  });

  it('an object turned to a target has it on its −Z axis', () => {
    const matrix = targetToMat4(new Float32Array(16), [1, 2, 3], [4, 6, 3], [0, 1, 0]);
    // From (1, 2, 3) to (4, 6, 3) is √(9 + 16) = 5, so the point 5 along −Z must land on the
    // target.
    expect(round(new Vec3(0, 0, -5).applyMatrix4(matrix))).toEqual([4, 6, 3]);
  });
});

describe('rotations', () => {
  // The middle angle has to stay within a quarter turn either way, the range of the arcsine in
  // setFromQuat. Beyond it, other angles for the same rotation would come back.
  it.each([
    [0.4, -0.7, 2],
    [-3, 0, 0.1],
  ])('angles %f, %f, %f come back from their quaternion', (x, y, z) => {
    expect(round(new Euler().setFromQuat(new Quat().setFromEuler(x, y, z)))).toEqual(round([x, y, z]));
  });

  it('a quaternion and its matrix turn a point alike', () => {
    const turn = new Quat().setFromEuler(1, 0.5, -2);
    // Without a move or a scale, the matrix holds the rotation alone.
    const matrix = new Mat4().compose([0, 0, 0], turn, [1, 1, 1]);
    expect(round(new Vec3(1, 2, 3).applyQuaternion(turn))).toEqual(round(new Vec3(1, 2, 3).applyMatrix4(matrix)));
  });
});

describe('vectors', () => {
  it('a refused value changes nothing', () => {
    const vector = new Vec3(1, 2, 3);
    // This list has three parts, so it passes the shape check and fails when the parts are read as
    // numbers. The list of two below is already refused for its length.
    expect(() => vector.copy([1, 'x', 2] as never)).toThrow(
      'Vec3: vector components must be numbers, got an array of 3',
    );
    expect(() => vector.copy([1, 2])).toThrow('Vec3: expected [x, y, z] or { x, y, z }, got an array of 2');
    expect(vector.toArray()).toEqual([1, 2, 3]);
  });

  it('parts and mapped copies are plain lists', () => {
    expect(new Vec3(1, 2, 3).map((part) => part * 2)).toEqual(new Float32Array([2, 4, 6]));
    // A subarray of two floats could not be a Vec3, which has three.
    expect(new Vec3(1, 2, 3).subarray(1)).not.toBeInstanceOf(Vec3);
  });
});

it('a turned box is the box around its corners, and an empty one stays empty', () => {
  const quarter = new Mat4().compose([10, 0, 0], new Quat().setFromEuler(0, 0, Math.PI / 2), [1, 1, 1]);
  const box = new Box3([0, 0, 0], [1, 2, 3]).applyMatrix4(quarter);
  // The quarter turn takes (x, y) to (−y, x). The y range 0 to 2 becomes x from −2 to 0, then 8 to
  // 10 after the move by 10; the x range 0 to 1 becomes y, and z stays.
  expect([...round(box.min), ...round(box.max)]).toEqual([8, 0, 0, 10, 1, 3]);
  expect(new Box3().applyMatrix4(quarter).union(new Box3()).isEmpty()).toBe(true);
});
