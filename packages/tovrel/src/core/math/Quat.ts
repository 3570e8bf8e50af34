/*
 * Holds a quaternion as four floats and reports changes to one listener. Input for `copy` is read
 * by partsOf and checked before anything is stored; the arithmetic is left to the quaternion
 * functions, which write by index. Those writes are silent, so the methods here call `changed`
 * once the whole result stands. Code that writes by index from outside, or uses the inherited
 * `fill`, has to call `changed` itself.
 */
import { describeValue, throwTovrelError } from '../checks';
import { plainArrayResults } from './plainArrayResults';
import {
  invertQuat,
  multiplyQuat,
  normalizeQuat,
  quatFromAxisAngle,
  quatFromEuler,
  slerpQuat,
  writeQuat,
} from './quaternions';
import type { Numbers } from './vectors';

export type QuatInput = Numbers | { readonly x: number; readonly y: number; readonly z: number; readonly w: number };

function partsOf(value: unknown): Numbers | undefined {
  if (typeof value !== 'object' || value === null) return undefined;
  // Anything with a numeric length is judged as a list alone, so a short one is refused without a
  // look at its x, y, z and w.
  if ('length' in value && typeof value.length === 'number') return value.length >= 4 ? (value as Numbers) : undefined;
  if (!('x' in value && 'y' in value && 'z' in value && 'w' in value)) return undefined;
  return [value.x as number, value.y as number, value.z as number, value.w as number];
}

/** A rotation [x, y, z, w]. Whoever sets `onChange` hears of every change made through these methods. */
export class Quat extends Float32Array {
  static override readonly name: string = 'Quat';
  /**
   * `declare` creates no field; it lets the indices 0 to 3 be read as plain numbers.
   */
  declare 0: number;
  declare 1: number;
  declare 2: number;
  declare 3: number;
  onChange: (() => void) | null = null;

  constructor(x = 0, y = 0, z = 0, w = 1) {
    super(4);
    writeQuat(this, x, y, z, w);
  }

  changed(): this {
    this.onChange?.();
    return this;
  }

  get x(): number {
    return this[0];
  }
  set x(value: number) {
    this[0] = value;
    // Setting the four parts one by one calls the listener four times, with half-changed values in
    // between; `set` calls it once.
    this.changed();
  }
  get y(): number {
    return this[1];
  }
  set y(value: number) {
    this[1] = value;
    this.changed();
  }
  get z(): number {
    return this[2];
  }
  set z(value: number) {
    this[2] = value;
    this.changed();
  }
  get w(): number {
    return this[3];
  }
  set w(value: number) {
    this[3] = value;
    this.changed();
  }

  override set(x: number, y: number, z: number, w: number): this;
  override set(array: Numbers, offset?: number): void;
  override set(first: number | Numbers, second?: number, third?: number, fourth?: number): this | void {
    // All four numbers are needed here: a missing one would be stored as NaN.
    if (typeof first === 'number') return writeQuat(this, first, second!, third!, fourth!).changed();
    super.set(first, second);
    this.changed();
  }

  /** A value that is refused changes nothing. */
  copy(value: QuatInput, owner = 'Quat'): this {
    const parts = partsOf(value);
    // Refused input has no parts, and Number(undefined) is NaN, so it fails the same test as a
    // part that is not a number.
    const [x, y, z, w] = [Number(parts?.[0]), Number(parts?.[1]), Number(parts?.[2]), Number(parts?.[3])];
    // One NaN makes the whole sum NaN, so a single test covers the four parts.
    if (Number.isNaN(x + y + z + w)) {
      throwTovrelError(owner, `expected a quaternion [x, y, z, w] or { x, y, z, w }, got ${describeValue(value)}`);
    }
    return this.set(x, y, z, w);
  }

  clone(): Quat {
    // The copy starts without a listener.
    return new Quat(this[0], this[1], this[2], this[3]);
  }
  identity(): this {
    return this.set(0, 0, 0, 1);
  }
  setFromEuler(x: number, y: number, z: number): this {
    return quatFromEuler(this, x, y, z).changed();
  }
  /** The axis must have length 1. */
  setFromAxisAngle(axis: Numbers, angle: number): this {
    return quatFromAxisAngle(this, axis, angle).changed();
  }
  /** this × q */
  multiply(q: Numbers): this {
    // Giving this quaternion as input and output works because multiplyQuat reads all eight
    // numbers before it writes.
    return multiplyQuat(this, this, q).changed();
  }
  /** q × this */
  premultiply(q: Numbers): this {
    return multiplyQuat(this, q, this).changed();
  }
  normalize(): this {
    return normalizeQuat(this, this).changed();
  }
  invert(): this {
    return invertQuat(this, this).changed();
  }
  slerp(q: Numbers, t: number): this {
    return slerpQuat(this, this, q, t).changed();
  }

  toArray(): [number, number, number, number] {
    return [this[0], this[1], this[2], this[3]];
  }
  toJSON(): [number, number, number, number] {
    // Without this, JSON would show a typed array as an object with the keys "0" to "3".
    return this.toArray();
  }
}
// The constructor takes parts, not a length: a slice of two would otherwise be made by new
// Quat(2), with four numbers.
plainArrayResults(Quat);
