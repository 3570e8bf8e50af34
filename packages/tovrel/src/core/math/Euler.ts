import { describeValue, throwTovrelError } from '../checks';
import type { Numbers } from './vectors';

function isListOfThree(value: unknown): value is Numbers {
  return (
    typeof value === 'object' &&
    value !== null &&
    'length' in value &&
    typeof value.length === 'number' &&
    value.length >= 3
  );
}

/** Three angles in radians, turned in the order XYZ. */
export class Euler {
  static readonly name: string = 'Euler';
  readonly order = 'XYZ';
  onChange: (() => void) | null = null;
  #angles: [number, number, number];

  constructor(x = 0, y = 0, z = 0) {
    this.#angles = [x, y, z];
  }

  get x(): number {
    return this.#angles[0];
  }
  set x(value: number) {
    this.#angles[0] = value;
    this.onChange?.();
  }
  get y(): number {
    return this.#angles[1];
  }
  set y(value: number) {
    this.#angles[1] = value;
    this.onChange?.();
  }
  get z(): number {
    return this.#angles[2];
  }
  set z(value: number) {
    this.#angles[2] = value;
    this.onChange?.();
  }

  set(x: number, y: number, z: number): this {
    this.#angles = [x, y, z];
    this.onChange?.();
    return this;
  }

  /** A value that is refused changes nothing. */
  copy(value: Euler | Numbers, owner = 'Euler'): this {
    const parts = value instanceof Euler ? value.toArray() : isListOfThree(value) ? value : [];
    const [x, y, z] = [Number(parts[0]), Number(parts[1]), Number(parts[2])];
    if (Number.isNaN(x + y + z)) {
      throwTovrelError(owner, `expected rotation angles [x, y, z] in radians, got ${describeValue(value)}`);
    }
    return this.set(x, y, z);
  }

  clone(): Euler {
    return new Euler(...this.#angles);
  }

  /** The angles of a unit quaternion. Tells nobody, so that a node's two forms can follow each other. */
  setFromQuat(q: Numbers): this {
    const [x, y, z, w] = [q[0]!, q[1]!, q[2]!, q[3]!];
    const m13 = 2 * (x * z + y * w);
    const m33 = 1 - 2 * (x * x + y * y);
    const turned = Math.asin(Math.max(-1, Math.min(1, m13)));
    this.#angles =
      Math.abs(m13) < 0.9999999
        ? [Math.atan2(2 * (x * w - y * z), m33), turned, Math.atan2(2 * (z * w - x * y), 1 - 2 * (y * y + z * z))]
        : // Straight up or down the other two turn about one axis: all of it goes to x.
          [Math.atan2(2 * (y * z + x * w), 1 - 2 * (x * x + z * z)), turned, 0];
    return this;
  }

  toArray(): [number, number, number] {
    return [...this.#angles];
  }
  toJSON(): [number, number, number] {
    return this.toArray();
  }
  [Symbol.iterator](): Iterator<number> {
    return this.#angles.values();
  }
}
