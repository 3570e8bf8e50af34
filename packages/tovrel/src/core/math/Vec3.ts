/*
 * Holds a vector as three floats and accepts numbers, lists or objects wherever another vector is
 * expected. Input takes one of two paths: `copy` reads and checks all three parts before storing
 * them, while the arithmetic methods go through vectorInput, which hands lists on without a copy
 * or a check. The arithmetic itself is done by the functions on plain lists, which get this vector
 * as both input and output. Methods that change the vector return it, apart from `set` with a
 * list.
 */
import { describeValue, requireNumber, throwTovrelError } from '../checks';
import { plainArrayResults } from './plainArrayResults';
import {
  addVec3,
  crossVec3,
  distanceVec3,
  dotVec3,
  lengthVec3,
  lerpVec3,
  negateVec3,
  normalizeVec3,
  scaleVec3,
  subVec3,
  transformMat4Vec3,
  transformQuatVec3,
  type Numbers,
} from './vectors';

/** What is taken for a vector: one number for all three parts, a list, or an object. */
export type VectorInput = number | Numbers | { readonly x: number; readonly y: number; readonly z: number };

function isNumbers(value: unknown): value is Numbers {
  // A DataView is a view of a buffer too, but it has no length or numbered elements to read.
  return Array.isArray(value) || (ArrayBuffer.isView(value) && !(value instanceof DataView));
}

/** The three numbers as they were given; whether they are numbers is not looked at. */
function partsOf(value: unknown, owner: string): Numbers {
  // One number stands for all three parts: 2 becomes [2, 2, 2].
  if (typeof value === 'number') return [value, value, value];
  if (isNumbers(value) && value.length >= 3) return value;
  if (typeof value === 'object' && value !== null && 'x' in value && 'y' in value && 'z' in value) {
    return [value.x as number, value.y as number, value.z as number];
  }
  return throwTovrelError(owner, `expected [x, y, z] or { x, y, z }, got ${describeValue(value)}`);
}

/** A list is used as it is, anything else is read. */
export function vectorInput(value: VectorInput): Numbers {
  // A Vec3 is a list too and comes back as the same object, so callers must not write to the
  // result. A list must bring its three numbers, as its length is not looked at here.
  return isNumbers(value) ? value : Vec3.fromInput(value);
}

export class Vec3 extends Float32Array {
  static override readonly name: string = 'Vec3';
  declare 0: number;
  declare 1: number;
  declare 2: number;

  constructor(x = 0, y = 0, z = 0) {
    super(3);
    this.set(x, y, z);
  }

  static fromInput(value: VectorInput, owner = 'Vec3'): Vec3 {
    // The result is a new vector even when the value is a Vec3 already.
    return new Vec3().copy(value, owner);
  }

  get x(): number {
    return this[0];
  }
  set x(value: number) {
    this[0] = value;
  }
  get y(): number {
    return this[1];
  }
  set y(value: number) {
    this[1] = value;
  }
  get z(): number {
    return this[2];
  }
  set z(value: number) {
    this[2] = value;
  }

  /** Parts that are left out stay as they are. */
  override set(x: number, y?: number, z?: number): this;
  override set(array: Numbers, offset?: number): void;
  override set(first: number | Numbers, second?: number, third?: number): this | void {
    // The list form is that of Float32Array: it returns nothing and cannot be chained.
    if (typeof first !== 'number') return super.set(first, second);
    this[0] = first;
    // The test is for undefined, so that a 0 is written. On [1, 2, 3], set(5, 0) gives [5, 0, 3].
    if (second !== undefined) this[1] = second;
    if (third !== undefined) this[2] = third;
    return this;
  }

  setScalar(value: number): this {
    // `set` with one number would change x alone; this writes all three parts.
    return this.fill(requireNumber('Vec3', 'setScalar', value));
  }

  /** A value that is refused changes nothing. */
  copy(value: VectorInput, owner = 'Vec3'): this {
    const parts = partsOf(value, owner);
    // Number() turns a numeric string into its number, while 'x' becomes NaN and is refused below.
    const [x, y, z] = [Number(parts[0]), Number(parts[1]), Number(parts[2])];
    // The sum is NaN as soon as one part is, and the vector has not been written to yet.
    if (Number.isNaN(x + y + z)) {
      throwTovrelError(owner, `vector components must be numbers, got ${describeValue(value)}`);
    }
    return this.set(x, y, z);
  }

  clone(): Vec3 {
    return new Vec3(this[0], this[1], this[2]);
  }

  add(v: VectorInput): this {
    return addVec3(this, this, vectorInput(v));
  }
  sub(v: VectorInput): this {
    return subVec3(this, this, vectorInput(v));
  }
  multiplyScalar(scale: number): this {
    return scaleVec3(this, this, scale);
  }
  negate(): this {
    return negateVec3(this, this);
  }
  normalize(): this {
    return normalizeVec3(this, this);
  }
  lerp(v: VectorInput, t: number): this {
    return lerpVec3(this, this, vectorInput(v), t);
  }
  cross(v: VectorInput): this {
    return crossVec3(this, this, vectorInput(v));
  }
  dot(v: VectorInput): number {
    return dotVec3(this, vectorInput(v));
  }
  /** The vector's length; `length` is that of the list. */
  len(): number {
    return lengthVec3(this);
  }
  distanceTo(v: VectorInput): number {
    return distanceVec3(this, vectorInput(v));
  }
  applyMatrix4(matrix: Numbers): this {
    return transformMat4Vec3(this, this, matrix);
  }
  applyQuaternion(quaternion: Numbers): this {
    return transformQuatVec3(this, this, quaternion);
  }

  equals(v: VectorInput, eps = 0): boolean {
    const other = vectorInput(v);
    // Parts are stored as 32-bit floats but a list may hold 64-bit ones: with eps 0, new Vec3(0.1,
    // 0, 0) differs from [0.1, 0, 0] by about 1.5e-9. A NaN part equals nothing.
    return this.every((part, i) => Math.abs(part - other[i]!) <= eps);
  }

  toArray(): [number, number, number] {
    return [this[0], this[1], this[2]];
  }
  toJSON(): [number, number, number] {
    return this.toArray();
  }
}
// Array methods build their results through the species constructor. `subarray` would hand a
// buffer to new Vec3 as its x.
plainArrayResults(Vec3);

/** For options that may be empty: null, or the value in the vector that is there already. */
export function optionalVec3(current: Vec3 | null, value: VectorInput | null | undefined, owner: string): Vec3 | null {
  // An existing vector is written in place, so whoever holds it sees the new value. If the value
  // is refused, `copy` throws and `current` keeps its parts.
  return value == null ? null : (current ?? new Vec3()).copy(value, owner);
}
