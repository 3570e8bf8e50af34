/*
 * Reads a colour written as text into its sRGB parts from 0 to 1, and holds the conversions
 * between sRGB and linear light. A leading `#` leads straight to the hex reader; other text is
 * looked up as a CSS name first and matched against the `rgb(...)` and `hsl(...)` pattern last.
 * Text that fits none of them ends in an error for `owner` that shows how a colour may be written.
 */
import { suggestionText, throwTovrelError } from '../checks';
import { cssColorNames } from './cssColorNames';

/** How a colour may be written; the end of most messages about colours. */
export const COLOR_USAGE =
  "use '#rrggbb', a CSS name, 'rgb(...)', 'hsl(...)', 0xrrggbb or [r, g, b] with components 0-1";

export type ColorParts = [number, number, number];

export function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}

export function srgbToLinear(c: number): number {
  return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
}

/**
 * The inverse of `srgbToLinear`. Its limit is the same point on the other scale: 0.04045 / 12.92
 * is about 0.0031308.
 */
export function linearToSrgb(c: number): number {
  return c <= 0.0031308 ? 12.92 * c : 1.055 * c ** (1 / 2.4) - 0.055;
}

/**
 * Bits above the lowest 24 are masked away: 0xff8000 gives about [1, 0.502, 0].
 */
export function hexToParts(hex: number): ColorParts {
  return [((hex >> 16) & 255) / 255, ((hex >> 8) & 255) / 255, (hex & 255) / 255];
}

// Digits are read in one way only: a long row of them would else be tried in all ways, for seconds.
const NUMBER = String.raw`([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)`;
const GAP = String.raw`(?:\s*,\s*|\s+)`;
/**
 * Groups 2, 4 and 6 are the numbers, 3, 5 and 7 their marks, and 8 the alpha. `parseColorText`
 * reads them by position, so a new capturing group would shift them.
 */
const FUNCTION = new RegExp(
  String.raw`^(rgb|hsl)a?\(\s*${NUMBER}(%|deg)?${GAP}${NUMBER}(%)?${GAP}${NUMBER}(%)?(?:\s*[,/]\s*${NUMBER}%?)?\s*\)$`,
  'i',
);

function hslToParts(degrees: number, saturation: number, lightness: number): ColorParts {
  // The second remainder brings negative angles into range: -90 becomes 270, a hue of 0.75.
  const hue = (((degrees % 360) + 360) % 360) / 360;
  const s = clamp01(saturation / 100);
  const l = clamp01(lightness / 100);
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s;
  const p = 2 * l - q;
  // For hsl(120, 100%, 50%), `q` is 1 and `p` is 0; green sits at 1/3 and gets `q`, red and blue
  // end at `p`.
  const channel = (position: number) => {
    const t = ((position % 1) + 1) % 1;
    if (t < 1 / 6) return p + (q - p) * 6 * t;
    if (t < 1 / 2) return q;
    return t < 2 / 3 ? p + (q - p) * (2 / 3 - t) * 6 : p;
  };
  return [channel(hue + 1 / 3), channel(hue), channel(hue - 1 / 3)];
}

function parseHex(owner: string, text: string): ColorParts {
  let digits = text.slice(1);
  // Short forms double each digit and drop the alpha: `#f80c` becomes `ff8800`.
  if (/^[\da-f]{3,4}$/i.test(digits)) digits = Array.from(digits.slice(0, 3), (digit) => digit + digit).join('');
  if (/^([\da-f]{2}){3,4}$/i.test(digits)) return hexToParts(Number.parseInt(digits.slice(0, 6), 16));
  return throwTovrelError(owner, `color '${text}' is not a valid hex colour - ${COLOR_USAGE}`);
}

/** The sRGB parts of a trimmed text. An alpha is read and left out. */
export function parseColorText(owner: string, text: string): ColorParts {
  const lower = text.toLowerCase();
  if (text.startsWith('#')) return parseHex(owner, text);
  const named = cssColorNames.get(lower);
  if (named !== undefined) return hexToParts(named);
  const match = FUNCTION.exec(text);
  if (!match) {
    const suggestion = suggestionText(lower, [...cssColorNames.keys()]);
    return throwTovrelError(owner, `'${text}' is not a colour${suggestion} - ${COLOR_USAGE}`);
  }
  const [first, second, third] = [Number(match[2]), Number(match[4]), Number(match[6])];
  if (match[1]!.toLowerCase() === 'hsl') return hslToParts(first, second, third);
  // Each part goes by its own mark, so `rgb(50%, 128, 0)` gives about [0.5, 0.502, 0].
  const channel = (value: number, mark: string | undefined) => clamp01(value / (mark === '%' ? 100 : 255));
  return [channel(first, match[3]), channel(second, match[5]), channel(third, match[7])];
}
