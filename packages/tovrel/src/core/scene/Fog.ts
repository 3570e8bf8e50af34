/*
 * Holds fog settings in one of two modes, exponential by `density` or linear from `near` to `far`.
 * No field names the mode: a `density` of 0 means linear, and the constructor, the `linear` getter
 * and toJSON() rest on that value. Plain options pass through fromInput() to the constructor,
 * which refuses a mix of the two modes.
 */
import { checkOptions, describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';
import { Color, type ColorInput } from '../materials/Color';

export interface FogOptions {
  /** Grey by default. */
  color?: ColorInput;
  /** How fast it thickens. 0 or more, 0.05 by default. */
  density?: number;
  /** Where it begins, in place of `density`. */
  near?: number;
  /** Where nothing else is seen any more. */
  far?: number;
}

const DENSITY = "give 'density' for exponential fog";
const HINTS: Hints = {
  start: "use 'near' for where linear fog starts",
  end: "use 'far' for where linear fog is complete",
  type: `${DENSITY}, or 'near' and 'far' for linear`,
  exp2: DENSITY,
  colour: "use 'color'",
};

/** Thickens with the distance: by a density, or evenly from `near` to `far`. */
export class Fog {
  static readonly name: string = 'Fog';
  readonly color = new Color('#808080');
  density = 0.05;
  near = 0;
  far = 100;

  constructor(options: FogOptions = {}) {
    checkOptions('fog', options, ['color', 'density', 'near', 'far'], HINTS);
    const { color, density, near, far }: FogOptions = options ?? {};
    if (color !== undefined) this.color.set(color, 'fog');
    const linear = near !== undefined || far !== undefined;
    if (linear && density !== undefined) {
      throwTovrelError('fog', `${DENSITY}, or 'near' and 'far' for linear - not both`);
    }
    if (linear) {
      this.density = 0;
      // One limit may come alone while the other keeps its default: `near` 20 gives 20 to 100, but
      // `near` 150 fails below because `far` is still 100.
      if (near !== undefined) this.near = requireNumber('fog', 'near', near);
      if (far !== undefined) this.far = requireNumber('fog', 'far', far);
      if (this.near < 0 || this.far <= this.near) {
        const got = `got near ${this.near}, far ${this.far}`;
        throwTovrelError('fog', `'near' must be 0 or more and 'far' beyond it, ${got}`);
      }
    } else if (density !== undefined) {
      this.density = requireNumber('fog', 'density', density);
      // 0 is refused here because it is the mark of linear fog.
      if (density <= 0) throwTovrelError('fog', `'density' must be more than 0, got ${density}`);
    }
  }

  static fromInput(value: Fog | FogOptions, owner = 'fog'): Fog {
    // An existing Fog is returned as it is, so whoever passes the same one shares its later
    // changes.
    if (value instanceof Fog) return value;
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return new Fog(value);
    const expected = "'fog' must be { color, density } or { color, near, far }, or null";
    return throwTovrelError(owner, `${expected}, got ${describeValue(value)}`);
  }

  get linear(): boolean {
    return this.density === 0;
  }

  toJSON(): FogOptions {
    const { near, far, density } = this;
    // Just one mode's fields are written, since the constructor throws when it gets both.
    return { color: this.color.getStyle(), ...(this.linear ? { near, far } : { density }) };
  }
}
