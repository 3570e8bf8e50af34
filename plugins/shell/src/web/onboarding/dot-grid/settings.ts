/** Lengths are in CSS pixels, those of ripples in heights of the canvas. */
export const dotGridSettings = {
  dotSize: 1,
  gap: 25,
  hoverRadius: 90,
  neighborScale: 5.5,
  rippleTravelEase: 2,
  rippleWidthStart: 0.025,
  rippleWidthEnd: 0.075,
  rippleTailSpacing: 0.22,
  rippleTailStrength: 0.15,
  rippleFadeStart: 0.66,
  rippleFadePower: 3.3,
  /** The dots leave room for the words in the middle. */
  clearRadius: 80,
  clearFalloff: 130,
} as const;

export const CLEAR_HALF_SIZE = [210, 172] as const;
export const RIPPLE_DURATION_MS = 2600;
export const INTRO_DELAY_MS = 280;
const MAX_PIXEL_RATIO = 2;
export const MAX_PIXEL_COUNT = 4_000_000;

const PALETTES = {
  dark: { fill: '#383838', gradient: ['#f9f576', '#25bec1', '#7420d9'] },
  light: { fill: '#d6d6d6', gradient: ['#e3d400', '#1fa9ac', '#7420d9'] },
} as const;

const hexToRgb = (hex: string): number[] =>
  [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255);

/** The colours by the names that the shader gives them. */
export function paletteUniforms(isDark: boolean): [name: string, rgb: number[]][] {
  const { fill, gradient } = PALETTES[isDark ? 'dark' : 'light'];
  return [
    ['u_colorFill', hexToRgb(fill)],
    ...gradient.map((color, index): [string, number[]] => [`u_gradientColor${index}`, hexToRgb(color)]),
  ];
}

/** How many pixels of the buffer one CSS pixel gets: a large window gets fewer. */
export function pixelRatioFor(width: number, height: number, deviceRatio: number): number {
  const ratio = Math.min(deviceRatio || 1, MAX_PIXEL_RATIO);
  const count = width * height * ratio ** 2;
  return count > MAX_PIXEL_COUNT ? ratio * Math.sqrt(MAX_PIXEL_COUNT / count) : ratio;
}
