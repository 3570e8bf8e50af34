/*
 * Turns whatever is passed as `debug` into a complete settings object, or into false when it is
 * left out or off. The outer shape is settled first, then the names are checked, then each key is
 * read by itself. The keys are taken from the defaults, so a setting added there is also accepted,
 * listed in the error text and filled in.
 */
import { checkEnum, checkOptions, describeValue, throwTovrelError } from '../core/checks';

const STATS_CORNERS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'] as const;
export type StatsCorner = (typeof STATS_CORNERS)[number];

/** What is drawn over a scene for whoever builds it. */
export interface DebugSettings {
  lights: boolean;
  shadows: boolean | 'texels';
  bounds: boolean | 'hovered';
  normals: boolean | 'hovered';
  axes: boolean;
  camera: boolean;
  stats: StatsCorner | false;
}
export type DebugInput = boolean | null | (Partial<Omit<DebugSettings, 'stats'>> & { stats?: StatsCorner | boolean });

const ALL: DebugSettings = {
  lights: true,
  shadows: true,
  bounds: true,
  normals: false,
  axes: true,
  camera: true,
  stats: 'top-left',
};
const KEYS = Object.keys(ALL) as (keyof DebugSettings)[];
/** What a setting may be besides true and false. */
const THIRD_VALUES: Partial<Record<keyof DebugSettings, string>> = {
  shadows: 'texels',
  bounds: 'hovered',
  normals: 'hovered',
};
const HINTS = {
  helpers: 'list what to draw: { lights: true, bounds: true, ... }',
  fps: "use 'stats: true'",
  wireframe: 'use new Lines({ geometry: edges(geometry) }) for a wireframe',
};

function readSetting(key: keyof DebugSettings, value: unknown): unknown {
  // Null does not count as off here, though it does for `debug` as a whole: `{ axes: null }` ends
  // in the error below.
  if (value === undefined || value === false) return false;
  // `stats: true` becomes 'top-left', so later code meets a corner or false but never true.
  if (key === 'stats') return value === true ? ALL.stats : checkEnum('View', 'debug.stats', value, STATS_CORNERS);
  const third = THIRD_VALUES[key];
  if (value === true || (third !== undefined && value === third)) return value;
  const allowed = third === undefined ? 'true or false' : `true, false or '${third}'`;
  return throwTovrelError('View', `debug.${key} is ${allowed}, got ${describeValue(value)}`);
}

/** What an object leaves out is off. */
export function readDebug(value: unknown): DebugSettings | false {
  if (value === undefined || value === null || value === false) return false;
  // A copy, so that changing the result cannot alter the shared defaults. Normals stay off even
  // with `debug: true`.
  if (value === true) return { ...ALL };
  if (typeof value !== 'object' || Array.isArray(value)) {
    const expected = `'debug' is true, false or { ${KEYS.join(', ')} }`;
    return throwTovrelError('View', `${expected}, got ${describeValue(value)}`);
  }
  checkOptions('View', value, KEYS, HINTS, 'debug');
  const given = value as Record<string, unknown>;
  // `{ bounds: 'hovered' }` yields that value and false for the six other keys. An empty object
  // yields settings that are all off, not a plain false.
  return Object.fromEntries(KEYS.map((key) => [key, readSetting(key, given[key])])) as unknown as DebugSettings;
}
