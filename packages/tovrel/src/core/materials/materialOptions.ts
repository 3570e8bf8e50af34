import type { Hints } from '../checks';

export const COLOR_DEFAULTS = {
  /** The surface's own colour. White by default. */
  color: 0xffffff,
  /** The light that it gives off by itself. Black by default: none. */
  emissive: 0x000000,
  /** The colour of `sheen`. White by default. */
  sheenColor: 0xffffff,
  /** The tint of a non-metal's reflections. White by default. */
  specularColor: 0xffffff,
  /** The colour of the light that comes through with `translucency`. White by default. */
  translucencyColor: 0xffffff,
  /** What light turns to on its way through glass, over `attenuationDistance`. White by default. */
  attenuationColor: 0xffffff,
} as const;
export type ColorKey = keyof typeof COLOR_DEFAULTS;

const number = (usual: number, min = -Infinity, max = Infinity) => ({ usual, min, max });

export const NUMBERS = {
  /** From 0, not to be seen, to 1, solid. 1 by default. */
  opacity: number(1, 0, 1),
  /** From 0, a mirror, to 1, matte. 0.5 by default. */
  roughness: number(0.5, 0, 1),
  /** From 0, plastic or wood, to 1, metal, whose reflections have its colour. 0 by default. */
  metalness: number(0, 0, 1),
  /** How many times as strong `emissive` is. 0 or more, 1 by default. */
  emissiveIntensity: number(1, 0),
  /** Of points: in the scene's units, or in pixels without `sizeAttenuation`. 0 or more, 1 by default. */
  size: number(1, 0),
  /** Of lines, in CSS pixels, near and far alike. 0 or more, 1 by default. */
  width: number(1, 0),
  /** Cuts out whatever is less solid than this. From 0, off, to 1. 0 by default. */
  alphaTest: number(0, 0, 1),
  /** The strength of `normalMap`. Any number, 1 by default. */
  normalScale: number(1),
  /** The strength of `aoMap`, from 0 to 1. 1 by default. */
  aoMapIntensity: number(1, 0, 1),
  /** Lays pictures on from three sides, so many to a unit, with no need of UVs. 0 or more, 0 by default: off. */
  triplanar: number(0, 0),
  /** The strength of `bumpMap`. Any number, 1 by default. */
  bumpScale: number(1),
  /** Glass: how much light passes through, from 0 to 1. 0 by default. */
  transmission: number(0, 0, 1),
  /** How deep glass is, in the scene's units: it bends what is behind it. 0 or more, 0 by default. */
  thickness: number(0, 0),
  /** How far into glass light takes on `attenuationColor`. 0 or more, endless by default: clear glass. */
  attenuationDistance: number(Infinity, 0),
  /** How far glass spreads light into its colours. 0 or more, 0 by default. */
  dispersion: number(0, 0),
  /** A coat of varnish, from 0 to 1. 0 by default. */
  clearcoat: number(0, 0, 1),
  /** Of the varnish, from 0, a mirror, to 1, matte. 0 by default. */
  clearcoatRoughness: number(0, 0, 1),
  /** The strength of `clearcoatNormalMap`. Any number, 1 by default. */
  clearcoatNormalScale: number(1),
  /** The soft shine of cloth at its edges, from 0 to 1. 0 by default. */
  sheen: number(0, 0, 1),
  /** From 0, a narrow shine, to 1, a wide one. 0.5 by default. */
  sheenRoughness: number(0.5, 0, 1),
  /** The index of refraction: 1.33 is water, 1.5 glass, 2.4 diamond. 1 or more, 1.5 by default. */
  ior: number(1.5, 1),
  /** The shifting colours of a thin film, as on soap, from 0 to 1. 0 by default. */
  iridescence: number(0, 0, 1),
  /** The film's index of refraction. 1 or more, 1.3 by default. */
  iridescenceIor: number(1.3, 1),
  /** The film where it is thickest, in nanometres. 0 or more, 400 by default. */
  iridescenceThickness: number(400, 0),
  /** The film where `iridescenceThicknessMap` makes it thinnest, in nanometres. 0 or more, 100 by default. */
  iridescenceThicknessMin: number(100, 0),
  /** The strength of a non-metal's reflections, from 0 to 1. 1 by default. */
  specularIntensity: number(1, 0, 1),
  /** Stretches reflections, as on brushed metal, from 0 to 1. 0 by default. */
  anisotropy: number(0, 0, 1),
  /** The way of the brush, in radians. Any number, 0 by default. */
  anisotropyRotation: number(0),
  /** Light from behind shows through, as in leaves and paper, from 0 to 1. 0 by default. */
  translucency: number(0, 0, 1),
  /** Shades in so many flat tones, 2 to 16. 0 by default: smoothly. */
  toon: number(0, 0, 16),
  /** The strength of `lightMap`. 0 or more, 1 by default. */
  lightMapIntensity: number(1, 0),
  /** The strength of the light that the scene's `environment` gives. 0 or more, 1 by default. */
  environmentIntensity: number(1, 0),
  /** Of lines: how long a dash is, in the scene's units. 0 or more, 0 by default: not dashed. */
  dash: number(0, 0),
  /** Of lines: how far dashes are apart. 0 or more, 0 by default: as far as a dash is long. */
  gap: number(0, 0),
  /** Of lines: moves the dashes along. Any number, 0 by default. */
  dashOffset: number(0),
} as const;
export type NumberKey = keyof typeof NUMBERS;

export const FLAG_DEFAULTS = {
  /** Shows exactly its colour, whatever the lights. False by default. */
  unlit: false,
  /** Shows each triangle as flat. False by default. */
  flatShading: false,
  /** Shows the insides too. False by default. */
  doubleSided: false,
  /** Tints with the `colors` of the geometry. False by default. */
  vertexColors: false,
  /** Hides what is behind it. True by default. */
  depthWrite: true,
  /** Is hidden by what is in front of it. True by default. */
  depthTest: true,
  /** Points look smaller from afar. True by default. */
  sizeAttenuation: true,
  /** Lets what is behind show where `map` does. False by default; `opacity` below 1 needs no mention. */
  transparent: false,
  /** Fades in the scene's fog. True by default. */
  fog: true,
  /** A pane, not a solid body: `thickness` is that of its wall. False by default. */
  thinWalled: false,
} as const;
export type FlagKey = keyof typeof FLAG_DEFAULTS;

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
const data: TextureSlot = { lit: true, data: true };
const late = (slot: TextureSlot, needs?: NumberKey): TextureSlot => ({ ...slot, needs, late: true });

export const TEXTURE_SLOTS = {
  /** A picture for the colour, times `color`. */
  map: {} as TextureSlot,
  /** Its green is `roughness`, times the number. */
  roughnessMap: data,
  /** Its blue is `metalness`, times the number. */
  metalnessMap: data,
  /** Fine relief, as directions. See `normalScale`. */
  normalMap: data,
  /** Fine relief, as heights: white is high. See `bumpScale`. */
  bumpMap: data,
  /** Its red says where light from all around does not reach. See `aoMapIntensity`. */
  aoMap: data,
  /** A picture for what shines by itself, times `emissive`, which must not be black. */
  emissiveMap: {} as TextureSlot,
  /** Light that was worked out beforehand. See `lightMapIntensity`. */
  lightMap: colour,
  /** Its green is the film's thickness, between `iridescenceThicknessMin` and `iridescenceThickness`. */
  iridescenceThicknessMap: data,
  /** Its green is `thickness`, times the number. */
  thicknessMap: data,
  /** Its red is `transmission`, times the number. */
  transmissionMap: late(data, 'transmission'),
  /** Its red is `clearcoat`, times the number. */
  clearcoatMap: late(data, 'clearcoat'),
  /** Its green is `clearcoatRoughness`, times the number. */
  clearcoatRoughnessMap: late(data, 'clearcoat'),
  /** Fine relief of the varnish. See `clearcoatNormalScale`. */
  clearcoatNormalMap: late(data, 'clearcoat'),
  /** A picture for `sheenColor`, times the colour. */
  sheenColorMap: late(colour, 'sheen'),
  /** Its alpha is `sheenRoughness`, times the number. */
  sheenRoughnessMap: late(data, 'sheen'),
  /** Its red is `iridescence`, times the number. */
  iridescenceMap: late(data, 'iridescence'),
  /** Its alpha is `specularIntensity`, times the number. */
  specularIntensityMap: late(data),
  /** A picture for `specularColor`, times the colour. */
  specularColorMap: late(colour),
  /** Its red and green are the way of the brush, its blue is `anisotropy`, times the number. */
  anisotropyMap: late(data, 'anisotropy'),
  /** Its alpha is `translucency`, times the number. */
  translucencyMap: late(data, 'translucency'),
  /** A picture for `translucencyColor`, times the colour. */
  translucencyColorMap: late(colour, 'translucency'),
  /** A picture of a lit ball, from which the surface takes its look in place of the lights. */
  matcap: colour,
} as const;
export type SlotKey = keyof typeof TEXTURE_SLOTS;
export const SLOT_KEYS = Object.keys(TEXTURE_SLOTS) as SlotKey[];

/** `roughnessMap` is `uRoughnessMap` in a shader. */
export function slotUniform(slot: SlotKey): string {
  return `u${slot[0]!.toUpperCase()}${slot.slice(1)}`;
}
/** `roughnessMap` turns on `ROUGHNESS_MAP`. */
export function slotDefine(slot: SlotKey): string {
  return slot.replace(/[A-Z]/g, '_$&').toUpperCase();
}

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
const instead = (option: string) => `use '${option}'`;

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
