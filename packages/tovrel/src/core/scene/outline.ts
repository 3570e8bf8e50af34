/*
 * Turns what is given as an outline, a bare colour or an object of options, into a checked
 * `Outline` with its defaults filled in, and turns that back into plain data. A bare colour is
 * first wrapped as options, so both forms pass the same checks.
 */
import { checkOptions, describeValue, throwTovrelError } from '../checks';
import { Color, type ColorInput } from '../materials/Color';

export interface Outline {
  color: Color;
  /** In pixels. */
  width: number;
  /** Hidden parts of the node have none. */
  occlude: boolean;
}
export type OutlineInput = ColorInput | { color?: ColorInput; width?: number; occlude?: boolean };

const LARGEST_WIDTH = 8;

function isOptions(value: unknown): value is { color?: ColorInput; width?: unknown; occlude?: unknown } {
  // Arrays and typed arrays are objects too, but `[1, 0, 0]` is a colour here.
  return typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);
}

export function parseOutline(owner: string, value: OutlineInput | null | undefined): Outline | null {
  if (value == null) return null;
  const options = isOptions(value) ? value : { color: value };
  checkOptions(owner, options, ['color', 'width', 'occlude'], {}, 'outline');
  const { color = '#ffcc00', width = 2, occlude = false } = options;
  // Written with `!` so that NaN is refused too: every comparison with it is false.
  if (typeof width !== 'number' || !(width > 0 && width <= LARGEST_WIDTH)) {
    const text = `'outline.width' is in pixels, above 0 and up to ${LARGEST_WIDTH}, got ${describeValue(width)}`;
    return throwTovrelError(owner, text);
  }
  if (typeof occlude !== 'boolean') {
    return throwTovrelError(owner, `'outline.occlude' is true or false, got ${describeValue(occlude)}`);
  }
  return { color: Color.fromInput(color, owner), width, occlude };
}

export function outlineToJSON({ color, width, occlude }: Outline): Record<string, unknown> {
  // Spreading `false` adds nothing, so `occlude` is saved only when true.
  return { color: color.getStyle(), width, ...(occlude && { occlude }) };
}
