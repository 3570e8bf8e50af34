/*
 * Reads colours in many notations and keeps them as three linear numbers. Input goes through
 * readColor, which sends texts, numbers and lists each their own way and decodes them from sRGB,
 * while another Color is copied undecoded. The way back, toSRGB and the hex and style forms built
 * on it, encodes and clamps again, so values above 1 are lost there. Parsed texts are shared by
 * all colours through one bounded cache.
 */
import { describeValue, throwTovrelError } from '../checks';
import { plainArrayResults, type Numbers } from '../math';
import {
  clamp01,
  COLOR_USAGE,
  hexToParts,
  linearToSrgb,
  parseColorText,
  srgbToLinear,
  type ColorParts,
} from './parseColorText';

/** Every way to write a colour. All are read as sRGB, except another `Color`. */
export type ColorInput = Color | string | number | Numbers;

/**
 * When this many texts are known, the next new one empties the whole cache, so colours made from
 * ever new texts can't let it grow without end.
 */
const PARSED_TEXTS_LIMIT = 1024;
/** Linear parts by text: scenes set the same few texts in each frame. */
const parsedTexts = new Map<string, ColorParts>();

function toLinear(parts: ColorParts): ColorParts {
  return [srgbToLinear(parts[0]), srgbToLinear(parts[1]), srgbToLinear(parts[2])];
}

function readText(owner: string, text: string): ColorParts {
  const trimmed = text.trim();
  // The same array is handed out each time, so callers must only read it; `set` copies its parts.
  const known = parsedTexts.get(trimmed);
  if (known) return known;
  const parts = toLinear(parseColorText(owner, trimmed));
  if (parsedTexts.size >= PARSED_TEXTS_LIMIT) parsedTexts.clear();
  parsedTexts.set(trimmed, parts);
  return parts;
}

function readList(owner: string, list: Numbers): ColorParts {
  if (list.length < 3) throwTovrelError(owner, `color ${describeValue(list)} needs 3 components [r, g, b]`);
  // Further components, such as an alpha, are ignored.
  const parts: ColorParts = [list[0]!, list[1]!, list[2]!];
  if (!parts.every((part) => typeof part === 'number' && !Number.isNaN(part))) {
    throwTovrelError(owner, `color components must be numbers - ${COLOR_USAGE}`);
  }
  // Most likely bytes, so the message shows them converted: [255, 128, 0] suggests [1, 0.502, 0].
  if (parts.some((part) => part > 1)) {
    const bytes = parts.map((part) => Number((part / 255).toFixed(3)));
    const got = `color [${parts.join(', ')}] has components above 1`;
    throwTovrelError(owner, `${got} - components are 0-1, e.g. [${bytes.join(', ')}]`);
  }
  return toLinear(parts);
}

function readColor(owner: string, value: unknown): ColorParts {
  // Must come first: a Color is a typed array itself, and as a list its linear parts would be
  // decoded a second time.
  if (value instanceof Color) return [value[0], value[1], value[2]];
  if (typeof value === 'number') {
    if (Number.isInteger(value) && value >= 0 && value <= 0xffffff) return toLinear(hexToParts(value));
    return throwTovrelError(owner, `color ${value} is not 0x000000-0xffffff - ${COLOR_USAGE}`);
  }
  if (typeof value === 'string') return readText(owner, value);
  if (Array.isArray(value) || (ArrayBuffer.isView(value) && !(value instanceof DataView))) {
    return readList(owner, value as unknown as Numbers);
  }
  return throwTovrelError(owner, `${describeValue(value)} is not a colour - ${COLOR_USAGE}`);
}

/** Three parts in linear light, as lighting and blending need them. */
export class Color extends Float32Array {
  static override readonly name: string = 'Color';
  declare 0: number;
  declare 1: number;
  declare 2: number;

  constructor(value: ColorInput = 0xffffff) {
    // The length is fixed here and the value is read by `set`; passing the input to the typed
    // array would take a number as a length.
    super(3);
    this.set(value);
  }

  static fromInput(value: ColorInput, owner = 'Color'): Color {
    return new Color().set(value, owner);
  }

  get r(): number {
    return this[0];
  }
  set r(value: number) {
    this[0] = value;
  }
  get g(): number {
    return this[1];
  }
  set g(value: number) {
    this[1] = value;
  }
  get b(): number {
    return this[2];
  }
  set b(value: number) {
    this[2] = value;
  }

  override set(value: ColorInput, owner?: string): this;
  /** Linear parts, copied as they are. */
  override set(array: Numbers, offset: number): void;
  /**
   * The second argument decides: a number is an offset, and the parts are copied raw as in any
   * typed array; a text, or nothing, names the owner for error messages and has the value read as
   * a colour.
   */
  override set(value: ColorInput, second: string | number = 'Color'): this | void {
    if (typeof second === 'number') return super.set(value as Numbers, second);
    return this.setLinear(...readColor(second, value));
  }

  setSRGB(r: number, g: number, b: number): this {
    return this.setLinear(srgbToLinear(r), srgbToLinear(g), srgbToLinear(b));
  }
  setLinear(r: number, g: number, b: number): this {
    this[0] = r;
    this[1] = g;
    this[2] = b;
    return this;
  }
  clone(): Color {
    return new Color(this);
  }
  multiplyScalar(scale: number): this {
    return this.setLinear(this[0] * scale, this[1] * scale, this[2] * scale);
  }
  /** Toward another colour, in linear light. */
  lerp(value: ColorInput, t: number): this {
    const other = value instanceof Color ? value : Color.fromInput(value);
    // `t` isn't clamped: from 0 to 1 with a `t` of 1.5 gives 1.5.
    const toward = (from: number, to: number) => from + t * (to - from);
    return this.setLinear(toward(this[0], other[0]), toward(this[1], other[1]), toward(this[2], other[2]));
  }

  toSRGB(): ColorParts {
    return [clamp01(linearToSrgb(this[0])), clamp01(linearToSrgb(this[1])), clamp01(linearToSrgb(this[2]))];
  }
  getHex(): number {
    const [r, g, b] = this.toSRGB().map((part) => Math.round(part * 255)) as ColorParts;
    // Red takes the highest byte: 255, 165, 0 becomes 0xffa500.
    return (r << 16) | (g << 8) | b;
  }
  getStyle(): string {
    // Without the padding, pure blue would be `#ff` in place of `#0000ff`.
    return `#${this.getHex().toString(16).padStart(6, '0')}`;
  }
  /**
   * Compares linear parts, not sRGB ones. A NaN or a missing component makes it false.
   */
  equals(other: Numbers, eps = 1e-6): boolean {
    return this.every((part, i) => Math.abs(part - other[i]!) <= eps);
  }
  toJSON(): string {
    return this.getStyle();
  }
}
plainArrayResults(Color);
