export type ToneMapping = 'none' | 'aces' | 'neutral';

/** What the shaders read in `uToneMapping`. */
export const TONE_MAPPING_MODES: Readonly<Record<ToneMapping, number>> = { none: 0, aces: 1, neutral: 2 };

/** The widely used rational fit of the ACES filmic curve. */
export const ACES_FIT = { A: 2.51, B: 0.03, C: 2.43, D: 0.59, E: 0.14 } as const;
/** Colours stay as they are up to `START`; above it they are pressed together and lose some of their hue. */
export const NEUTRAL_CURVE = { START: 0.8, TOE: 0.04, DESATURATION: 0.15 } as const;
/** The brightest light that a shown colour is traced back to. */
export const TONE_PEAK = 16;

function glslFloat(value: number): string {
  return Number.isInteger(value) ? `${value}.0` : String(value);
}

const constants: [string, string][] = [
  ...Object.entries(ACES_FIT).map(([name, value]): [string, string] => [`ACES_${name}`, glslFloat(value)]),
  ['ACES_TOP', 'ACES_A / ACES_C'],
  ...Object.entries(NEUTRAL_CURVE).map(([name, value]): [string, string] => [`NEUTRAL_${name}`, glslFloat(value)]),
  ['TONE_PEAK', glslFloat(TONE_PEAK)],
];
export const TONE_CONSTANTS = constants.map(([name, value]) => `const float ${name} = ${value};\n`).join('');

export const TONE_CHUNK = `
${TONE_CONSTANTS}
uniform float uExposure;
uniform int uToneMapping;

vec3 toneCurve(vec3 c) {
  if (uToneMapping == 1) return max(c * (ACES_A * c + ACES_B) / (c * (ACES_C * c + ACES_D) + ACES_E), 0.0);
  if (uToneMapping != 2) return c;
  float x = min(c.r, min(c.g, c.b));
  c -= x < 2.0 * NEUTRAL_TOE ? x - x * x / (4.0 * NEUTRAL_TOE) : NEUTRAL_TOE;
  float peak = max(c.r, max(c.g, c.b));
  if (peak <= NEUTRAL_START) return c;
  float d = 1.0 - NEUTRAL_START;
  float newPeak = 1.0 - d * d / (peak + d - NEUTRAL_START);
  c *= newPeak / peak;
  float g = 1.0 - 1.0 / (NEUTRAL_DESATURATION * (peak - newPeak) + 1.0);
  return mix(c, vec3(newPeak), g);
}
vec3 toneMap(vec3 c) {
  return toneCurve(c * uExposure);
}
`;

/** The light that the ACES curve shows as y. */
function inverseAcesChannel(y: number): number {
  const { A, B, C, D, E } = ACES_FIT;
  const shown = Math.min(y, A / C);
  const a = Math.min(C * shown - A, -0.0001);
  const b = D * shown - B;
  const root = Math.sqrt(Math.max(b * b - 4 * a * E * shown, 0));
  return Math.min((-b - root) / (2 * a), TONE_PEAK);
}

function inverseNeutral(color: number[]): number[] {
  const { START, TOE, DESATURATION } = NEUTRAL_CURVE;
  const top = Math.max(...color);
  let light = color;
  if (top > START) {
    const d = 1 - START;
    const peak = top < 1 ? Math.min(START - d + (d * d) / (1 - top), TONE_PEAK) : TONE_PEAK;
    const pressed = 1 - (d * d) / (peak + d - START);
    const grey = 1 - 1 / (DESATURATION * (peak - pressed) + 1);
    light = color.map((c) => (Math.max((Math.min(c, pressed) - grey * pressed) / (1 - grey), 0) * peak) / pressed);
  }
  const least = Math.min(...light);
  const offset = least < TOE ? 2 * Math.sqrt(TOE * least) - least : TOE;
  return light.map((c) => c + offset);
}

/** The light that exposure and tone mapping turn into a colour. */
export function inverseToneMap(color: ArrayLike<number>, mode: number, exposure: number): number[] {
  let light = Array.from(color, (channel) => Math.max(channel, 0));
  if (mode === TONE_MAPPING_MODES.aces) light = light.map(inverseAcesChannel);
  else if (mode === TONE_MAPPING_MODES.neutral) light = inverseNeutral(light);
  return light.map((channel) => channel / Math.max(exposure, 1e-6));
}
