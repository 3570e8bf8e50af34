/*
 * Tables of what a material accepts: colours, numbers with default and range, flags, blendings and
 * texture slots. The key types are taken from the tables, and the list of accepted option names is
 * built from them when the module loads, so a new entry reaches both by itself. Two small
 * functions turn a slot's name into its names in a shader. A separate table holds advice for names
 * that are not options.
 */
import type { Hints } from '../checks';

export const COLOR_DEFAULTS = {
  color: 0xffffff,
  emissive: 0x000000,
  sheenColor: 0xffffff,
  specularColor: 0xffffff,
  translucencyColor: 0xffffff,
  attenuationColor: 0xffffff,
} as const;
export type ColorKey = keyof typeof COLOR_DEFAULTS;

/**
 * `usual` is the default. Bounds left out are infinite: `number(1)` takes negative values too,
 * while `number(1, 0)` has a lower bound only.
 */
const number = (usual: number, min = -Infinity, max = Infinity) => ({ usual, min, max });

/**
 * These are only records; the check happens where a material is made. A `roughness` of 1.2 lies
 * outside 0 to 1 and is refused there.
 */
export const NUMBERS = {
  opacity: number(1, 0, 1),
  roughness: number(0.5, 0, 1),
  metalness: number(0, 0, 1),
  emissiveIntensity: number(1, 0),
  size: number(1, 0),
  width: number(1, 0),
  alphaTest: number(0, 0, 1),
  normalScale: number(1),
  aoMapIntensity: number(1, 0, 1),
  triplanar: number(0, 0),
  bumpScale: number(1),
  transmission: number(0, 0, 1),
  thickness: number(0, 0),
  attenuationDistance: number(Infinity, 0),
  dispersion: number(0, 0),
  clearcoat: number(0, 0, 1),
  clearcoatRoughness: number(0, 0, 1),
  clearcoatNormalScale: number(1),
  sheen: number(0, 0, 1),
  sheenRoughness: number(0.5, 0, 1),
  ior: number(1.5, 1),
  iridescence: number(0, 0, 1),
  iridescenceIor: number(1.3, 1),
  iridescenceThickness: number(400, 0),
  iridescenceThicknessMin: number(100, 0),
  specularIntensity: number(1, 0, 1),
  anisotropy: number(0, 0, 1),
  anisotropyRotation: number(0),
  translucency: number(0, 0, 1),
  toon: number(0, 0, 16),
  lightMapIntensity: number(1, 0),
  environmentIntensity: number(1, 0),
  dash: number(0, 0),
  gap: number(0, 0),
  dashOffset: number(0),
} as const;
export type NumberKey = keyof typeof NUMBERS;

export const FLAG_DEFAULTS = {
  unlit: false,
  flatShading: false,
  doubleSided: false,
  vertexColors: false,
  depthWrite: true,
  depthTest: true,
  sizeAttenuation: true,
  transparent: false,
  fog: true,
  thinWalled: false,
} as const;
export type FlagKey = keyof typeof FLAG_DEFAULTS;

/**
 * Without `as const` this would be a `string[]`, and `Blending` would accept any text.
 */
export const BLENDINGS = ['normal', 'additive', 'multiply'] as const;
export type Blending = (typeof BLENDINGS)[number];

export interface TextureSlot {
  /** Matters to lit surfaces only. */
  lit?: boolean;
  /** Holds numbers, not colour. */
  data?: boolean;
  /** Counts only while this number is above 0. */
  needs?: NumberKey;
  /** Given up first when a device cannot read so many textures in one draw. */
  late?: boolean;
}

const colour: TextureSlot = { lit: true };
/**
 * Several slots share this one object, so it must not be changed: a field set through
 * `roughnessMap` would also show up in `normalMap`.
 */
const data: TextureSlot = { lit: true, data: true };
/**
 * Copies the slot, since marking the shared object would make the plain slots late as well.
 * `needs` stays undefined when it is not given, as for `specularIntensityMap`, which then depends
 * on no number.
 */
const late = (slot: TextureSlot, needs?: NumberKey): TextureSlot => ({ ...slot, needs, late: true });

/**
 * The assertion on the empty entries gives them the same type as the rest, so `lit` or `needs` can
 * be read from whichever slot. Having no flags, `map` and `emissiveMap` hold colour and matter to
 * unlit surfaces too.
 */
export const TEXTURE_SLOTS = {
  map: {} as TextureSlot,
  roughnessMap: data,
  metalnessMap: data,
  normalMap: data,
  bumpMap: data,
  aoMap: data,
  emissiveMap: {} as TextureSlot,
  lightMap: colour,
  iridescenceThicknessMap: data,
  thicknessMap: data,
  transmissionMap: late(data, 'transmission'),
  clearcoatMap: late(data, 'clearcoat'),
  clearcoatRoughnessMap: late(data, 'clearcoat'),
  clearcoatNormalMap: late(data, 'clearcoat'),
  sheenColorMap: late(colour, 'sheen'),
  sheenRoughnessMap: late(data, 'sheen'),
  iridescenceMap: late(data, 'iridescence'),
  specularIntensityMap: late(data),
  specularColorMap: late(colour),
  anisotropyMap: late(data, 'anisotropy'),
  translucencyMap: late(data, 'translucency'),
  translucencyColorMap: late(colour, 'translucency'),
  matcap: colour,
} as const;
export type SlotKey = keyof typeof TEXTURE_SLOTS;
/**
 * In the order written above, from `map` to `matcap`. The cast is needed because `Object.keys`
 * returns plain strings.
 */
export const SLOT_KEYS = Object.keys(TEXTURE_SLOTS) as SlotKey[];

/** `roughnessMap` is `uRoughnessMap` in a shader. */
export function slotUniform(slot: SlotKey): string {
  return `u${slot[0]!.toUpperCase()}${slot.slice(1)}`;
}
/** `roughnessMap` turns on `ROUGHNESS_MAP`. */
export function slotDefine(slot: SlotKey): string {
  // `$&` puts the matched capital back behind an underscore: `clearcoatNormalMap` becomes
  // `clearcoat_Normal_Map`, then `CLEARCOAT_NORMAL_MAP`. This relies on slot names starting in
  // lower case; a leading capital would give a leading underscore.
  return slot.replace(/[A-Z]/g, '_$&').toUpperCase();
}

/**
 * `name`, `blending` and `shader` are written out because no table has them as keys; `BLENDINGS`
 * lists values, not option names.
 */
export const MATERIAL_OPTIONS: readonly string[] = [
  'name',
  ...Object.keys(COLOR_DEFAULTS),
  ...SLOT_KEYS,
  ...Object.keys(FLAG_DEFAULTS),
  ...Object.keys(NUMBERS),
  'blending',
  'shader',
];

const TOON = "use 'toon' - the number of flat tones";
/**
 * For a plain change of name: `instead('color')` gives "use 'color'".
 */
const instead = (option: string) => `use '${option}'`;

/**
 * Keyed by the name someone might write. No key here is also in `MATERIAL_OPTIONS`, and a name
 * that becomes a real option should leave this table.
 */
export const MATERIAL_HINTS: Hints = {
  type: "tovrel2 has one material - drop 'type' and set 'unlit: true' for a flat colour",
  side: "use 'doubleSided: true'",
  wireframe: 'use new Lines({ geometry: edges(geometry) }) for a wireframe',
  shininess: "use 'roughness' (0 = mirror, 1 = matte)",
  envMapIntensity: instead('environmentIntensity'),
  reflectivityScale: instead('environmentIntensity'),
  matcapMap: instead('matcap'),
  gradientMap: TOON,
  cel: TOON,
  celShading: TOON,
  specular: "use 'specularIntensity' and 'specularColor' for a non-metal's reflections, or 'roughness' and 'metalness'",
  reflectivity: "use 'ior' (1.5 by default) or 'specularIntensity'",
  anisotropyStrength: instead('anisotropy'),
  diffuseTransmission: instead('translucency'),
  subsurface: "use 'translucency' for light through thin surfaces",
  colour: instead('color'),
  iridescenceIOR: instead('iridescenceIor'),
  iridescenceThicknessRange: "use 'iridescenceThicknessMin' and 'iridescenceThickness' (the thickest), in nanometres",
  iridescenceThicknessTexture: instead('iridescenceThicknessMap'),
  thicknessTexture: instead('thicknessMap'),
  transmissionTexture: instead('transmissionMap'),
  clearcoatTexture: instead('clearcoatMap'),
  clearcoatRoughnessTexture: instead('clearcoatRoughnessMap'),
  clearcoatNormalTexture: "use 'clearcoatNormalMap' (and 'clearcoatNormalScale')",
  sheenColorTexture: instead('sheenColorMap'),
  sheenRoughnessTexture: instead('sheenRoughnessMap'),
  iridescenceTexture: instead('iridescenceMap'),
  specularTexture: instead('specularIntensityMap'),
  specularMap: "use 'specularIntensityMap' (alpha) and 'specularColorMap'",
  specularColorTexture: instead('specularColorMap'),
  anisotropyTexture: instead('anisotropyMap'),
  diffuseTransmissionTexture: instead('translucencyMap'),
  diffuseTransmissionColorTexture: instead('translucencyColorMap'),
  sheenMap: instead('sheenColorMap'),
  thinFilm: "use 'iridescence' - a thin film's shifting colours",
  emissiveColor: instead('emissive'),
  alpha: instead('opacity'),
  onBeforeCompile: "use 'shader': { vertex, fragment, lit, uniforms } - GLSL run inside tovrel2's own shader",
  vertexShader: "use 'shader': { vertex: 'local.y += sin(local.x + uTime);' } - a hook, not a whole shader",
  fragmentShader: "use 'shader': { fragment: 'base.rgb *= 0.5;' } - a hook, not a whole shader",
  uniforms: "use 'shader': { uniforms: { uAmount: 1 } }",
};
