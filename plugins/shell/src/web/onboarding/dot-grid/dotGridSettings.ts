export const dotGridSettings = {
  /** Half the size of a dot at rest, in CSS pixels as all lengths but those of ripples. */
  dotSize: 1,
  gap: 25,
  hoverRadius: 90,
  neighborScale: 5.5,
  /** How far the points of the trail stay behind the pointer. */
  trail: 0.5,
  /** In milliseconds, as the next one. */
  rippleDuration: 2600,
  introDelay: 280,
  rippleTravelEase: 2,
  /** In heights of the canvas, as the next two. */
  rippleWidthStart: 0.025,
  rippleWidthEnd: 0.075,
  rippleTailSpacing: 0.22,
  rippleTailStrength: 0.15,
  rippleFadeStart: 0.66,
  rippleFadePower: 3.3,
  /** The dots leave room for the words in the middle. */
  clearHalfSize: [210, 172],
  clearRadius: 80,
  clearFalloff: 130,
  maxPixelRatio: 2,
  maxPixelCount: 4_000_000,
} as const;

/** What the shader reads once, by the names that it gives them after `u_`. */
export const SHADER_SETTINGS = [
  'dotSize',
  'gap',
  'hoverRadius',
  'neighborScale',
  'rippleTravelEase',
  'rippleWidthStart',
  'rippleWidthEnd',
  'rippleTailSpacing',
  'rippleTailStrength',
  'rippleFadeStart',
  'rippleFadePower',
  'clearRadius',
  'clearFalloff',
] as const;

const dotGridPalettes = {
  dark: { fill: '#383838', gradient: ['#f9f576', '#25bec1', '#7420d9'] },
  light: { fill: '#d6d6d6', gradient: ['#e3d400', '#1fa9ac', '#7420d9'] },
} as const;

const hexToRgb = (hex: string): number[] =>
  [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255);

/** The colours by the names that the shader gives them. */
export function paletteUniforms(isDark: boolean): [name: string, rgb: number[]][] {
  const { fill, gradient } = dotGridPalettes[isDark ? 'dark' : 'light'];
  return [
    ['u_colorFill', hexToRgb(fill)],
    ...gradient.map((color, index): [string, number[]] => [`u_gradientColor${index}`, hexToRgb(color)]),
  ];
}

/** How many pixels of the buffer one CSS pixel gets: a large window gets fewer. */
export function pixelRatioFor(width: number, height: number, deviceRatio: number): number {
  const { maxPixelRatio, maxPixelCount } = dotGridSettings;
  const ratio = Math.min(deviceRatio || 1, maxPixelRatio);
  const count = width * height * ratio ** 2;
  return count > maxPixelCount ? ratio * Math.sqrt(maxPixelCount / count) : ratio;
}
