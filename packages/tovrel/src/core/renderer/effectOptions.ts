/*
 * Turns what a caller gives for bloom, ambient occlusion or a ground shadow into a full set of
 * numbers, or into null when the effect is off. Three tables hold the defaults, ranges and hints,
 * and the exported functions pass theirs to one shared parser. That parser starts from a copy of
 * the defaults and replaces what the caller gave, so the tables themselves stay unchanged between
 * calls.
 */
import {
  checkNumber,
  checkOptions,
  describeValue,
  requireNumber,
  throwTovrelError,
  warnOnce,
  type Hints,
} from '../checks';
import type { BloomSettings } from '../gpu/gpuModules';
import type { AmbientOcclusionSettings, GroundShadowSettings } from '../gpu/passModules';

export type EffectInput<Settings> = boolean | Partial<Settings> | null | undefined;

interface Effect<Settings> {
  name: string;
  defaults: Settings;
  /**
   * A key without an entry, like 'y' of the ground shadow, takes numbers from -Infinity to
   * Infinity.
   */
  ranges: { [Key in keyof Settings]?: readonly [min: number, max: number] };
  hints: Hints;
  /** A number out of its range is drawn as the nearest one within it. */
  lenient?: boolean;
}

const STRENGTH = "use 'strength'";

const BLOOM: Effect<BloomSettings> = {
  name: 'bloom',
  defaults: { strength: 1, radius: 0.6, threshold: 0.6 },
  ranges: { strength: [0, Infinity], radius: [0, 1], threshold: [0, Infinity] },
  hints: { intensity: STRENGTH, amount: STRENGTH, size: "use 'radius'", blur: "use 'radius'" },
  lenient: true,
};
/**
 * A radius left at null makes prepareEffects measure the bounds of the scene before occlusion is
 * drawn.
 */
const AMBIENT_OCCLUSION: Effect<AmbientOcclusionSettings> = {
  name: 'ambientOcclusion',
  defaults: { strength: 1, radius: null },
  ranges: { strength: [0, Infinity], radius: [0, Infinity] },
  hints: { intensity: STRENGTH, amount: STRENGTH, distance: "use 'radius'", size: "use 'radius'" },
};
const GROUND_SHADOW: Effect<GroundShadowSettings> = {
  name: 'groundShadow',
  defaults: { opacity: 0.6, softness: 0.5, height: null, y: null, size: null },
  ranges: { opacity: [0, 1], softness: [0, 1], height: [0, Infinity], size: [0, Infinity] },
  hints: {
    intensity: "use 'opacity'",
    strength: "use 'opacity'",
    darkness: "use 'opacity'",
    blur: "use 'softness'",
    far: "use 'height'",
    distance: "use 'height'",
    width: "use 'size'",
  },
};

function parseEffect<Settings extends object>(
  owner: string,
  value: EffectInput<Settings>,
  effect: Effect<Settings>,
): Settings | null {
  const { name, defaults, ranges, hints, lenient = false } = effect;
  // An empty object is not off: it passes this line and comes out as the plain defaults, just as
  // true does.
  if (value == null || value === false) return null;
  if (value === true) return { ...defaults };
  const keys = Object.keys(defaults) as (keyof Settings & string)[];
  if (typeof value !== 'object' || Array.isArray(value)) {
    return throwTovrelError(owner, `${name} is true, false or { ${keys.join(', ')} }, got ${describeValue(value)}`);
  }
  const whole = `${owner} ${name}`;
  checkOptions(whole, value, keys, hints);
  const settings = { ...defaults };
  for (const key of keys) {
    const given: unknown = value[key];
    // Null counts as "not given" where the default is null too. Elsewhere, as for 'opacity', it
    // goes on to the number check.
    if (given === undefined || (given === null && defaults[key] === null)) continue;
    const [min, max] = ranges[key] ?? [-Infinity, Infinity];
    // The lenient check isn't told the range, so a number outside it can get as far as the warning
    // below.
    const number = lenient ? requireNumber(whole, key, given) : checkNumber(whole, key, given, min, max);
    // With a bloom radius of 1.5 the warning says "from 0 to 1, got 1.5". The number is stored as
    // given, not clamped here.
    if (number < min || number > max) {
      const range = max === Infinity ? `${min} or more` : `from ${min} to ${max}`;
      warnOnce(value, `${whole}: '${key}' is ${range}, got ${number} - drawn as the nearest that is`);
    }
    Object.assign(settings, { [key]: number });
  }
  return settings;
}

export function parseBloom(owner: string, value: EffectInput<BloomSettings>): BloomSettings | null {
  return parseEffect(owner, value, BLOOM);
}
export function parseAmbientOcclusion(
  owner: string,
  value: EffectInput<AmbientOcclusionSettings>,
): AmbientOcclusionSettings | null {
  return parseEffect(owner, value, AMBIENT_OCCLUSION);
}
export function parseGroundShadow(
  owner: string,
  value: EffectInput<GroundShadowSettings>,
): GroundShadowSettings | null {
  return parseEffect(owner, value, GROUND_SHADOW);
}
