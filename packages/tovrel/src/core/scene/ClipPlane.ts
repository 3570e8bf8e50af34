/*
 * Describes a cutting plane by a normal, an offset along it and an optional cap colour. Input is
 * checked when the plane is made; `fromInput` lets nodes accept a plane or plain options, and
 * `toJSON` writes the same keys the constructor reads.
 */
import { checkOptions, describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';
import { Vec3, type VectorInput } from '../math';
import { Color, type ColorInput } from '../materials/Color';

export interface ClipPlaneOptions {
  normal?: VectorInput;
  offset?: number;
  cap?: ColorInput | null;
}

const OFFSET = "use 'offset' for how far along the normal the plane is";
const CAP = "use 'cap' for the colour of the cut faces";
const HINTS: Hints = {
  constant: OFFSET,
  distance: OFFSET,
  plane: "give the plane as 'normal' and 'offset'",
  color: CAP,
  capColor: CAP,
};

/** Cuts away what lies on the side to which its normal points, in the space of its node. */
export class ClipPlane {
  static readonly name: string = 'ClipPlane';
  readonly normal = new Vec3(0, 0, 1);
  offset = 0;
  /** The colour of the faces where solid things are cut. */
  cap: Color | null = null;

  constructor(options: ClipPlaneOptions = {}) {
    checkOptions('clip', options, ['normal', 'offset', 'cap'], HINTS);
    if (options?.normal !== undefined) this.normal.copy(options.normal, 'clip');
    // Checked after copying, so each form of vector input is covered by one test of the length.
    if (this.normal.len() === 0) {
      throwTovrelError('clip', "'normal' can't be [0, 0, 0] - it says which side is cut away");
    }
    if (options?.offset !== undefined) this.offset = requireNumber('clip', 'offset', options.offset);
    // Null and undefined both leave the cap null.
    if (options?.cap != null) this.cap = Color.fromInput(options.cap, 'clip');
  }

  /**
   * A ready plane is returned itself, not copied, so nodes given the same one share later changes.
   * Arrays are refused although they are objects.
   */
  static fromInput(value: ClipPlane | ClipPlaneOptions, owner: string): ClipPlane {
    if (value instanceof ClipPlane) return value;
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return new ClipPlane(value);
    const text = `'clip' must be { normal, offset, cap } or null, got ${describeValue(value)}`;
    return throwTovrelError(owner, text);
  }

  toJSON(): Record<string, unknown> {
    const { normal, offset, cap } = this;
    return { normal: normal.toArray(), offset, ...(cap && { cap: cap.getStyle() }) };
  }
}
