/*
 * Holds one ordered table of what a material can switch on, and turns a material into a number
 * that says which entries apply to a kind of draw. `variantBits` asks the entries,
 * `frameVariantBits` remembers the answer for one frame stamp, and `variantOf` turns the number
 * back into a cached list of entries. Names, defines and uniform senders are then read from that
 * list. Bits and keys both come from an entry's index, so a number means something only together
 * with this table and the kind it was made for.
 */
import type { DrawKind } from '../../shaders/assembleShader';
import type { Geometry } from '../geometry';
import {
  SLOT_KEYS,
  slotDefine,
  slotUniform,
  TEXTURE_SLOTS,
  type Color,
  type Material,
  type SlotKey,
  type Texture,
} from '../materials';
import type { TextureSlot } from '../materials/materialOptions';

/** Through which a feature sends what its shader reads. */
export interface MaterialBinder {
  /**
   * The features take `set` and `map` out of the binder by destructuring, so an implementation
   * must work without `this`.
   */
  set(name: string, value: number | ArrayLike<number>): void;
  map(name: string, texture: Texture, withUv: boolean): void;
}

/** Something that a material can switch on. Its place in the table is its bit. */
export interface MaterialFeature {
  /**
   * An entry without a name still has its bit and its place in the key; it merely adds nothing to
   * the variant's readable name.
   */
  name?: string;
  define?: string;
  kinds: readonly DrawKind[];
  /** Only for lit materials. */
  lit?: boolean;
  slot?: SlotKey;
  /** Its shader comes with these parts. */
  part?: string;
  /** Its define also asks whether the geometry has what it needs. */
  geometric?: boolean;
  /**
   * Asked without a geometry when the bits are made, so it has to give an answer from the material
   * alone.
   */
  when: (material: Material, geometry?: Geometry) => boolean;
  uniforms?: (material: Material, bind: MaterialBinder) => void;
}

const MESH = ['mesh'] as const;
const ALL = ['mesh', 'points', 'lines'] as const;
const always = () => true;

/** A colour with so much of its light. */
function scaled([r, g, b]: Color, scale: number): [number, number, number] {
  return [r! * scale, g! * scale, b! * scale];
}
/** How much a surface mirrors that is looked at straight. */
function reflectance({ ior, specularColor }: Material): [number, number, number] {
  // An `ior` of 1.5 gives (0.5 / 2.5) ** 2 = 0.04, which is then tinted by the specular colour.
  return scaled(specularColor, ((ior - 1) / (ior + 1)) ** 2);
}

const slotFeatures = SLOT_KEYS.map((slot): MaterialFeature => {
  const { lit = false, needs }: TextureSlot = TEXTURE_SLOTS[slot];
  return {
    name: slot,
    define: slotDefine(slot),
    kinds: MESH,
    lit,
    slot,
    // Some slots also depend on a number of the material: their picture counts only while that
    // number is above 0.
    when: (material) => material.getMap(slot) !== null && (!needs || material[needs] > 0),
    uniforms: (material, { map }) => map(slotUniform(slot), material.getMap(slot)!, slot !== 'matcap'),
  };
});

/** A layer over the surface, on while its strength is above 0. Its shader comes later. */
function layer(
  name: string,
  define: string,
  strength: 'transmission' | 'clearcoat' | 'sheen' | 'iridescence' | 'anisotropy' | 'toon',
  uniforms: MaterialFeature['uniforms'],
): MaterialFeature {
  return {
    name,
    define,
    kinds: MESH,
    lit: true,
    part: 'materials',
    when: (material) => material[strength] > 0,
    uniforms,
  };
}

/**
 * Moving an entry changes its bit and its character in the key. Order also decides the shader
 * part: when several entries that are on name one, the last of them wins.
 */
export const materialFeatures: readonly MaterialFeature[] = [
  { name: 'lit', define: 'LIT', kinds: MESH, when: (material) => !material.unlit },
  { name: 'unlit', kinds: MESH, when: (material) => material.unlit },
  {
    kinds: ALL,
    when: always,
    uniforms: (material, { set }) => {
      set('uColor', material.color);
      set('uOpacity', material.opacity);
      set('uAlphaTest', material.alphaTest);
    },
  },
  {
    kinds: MESH,
    when: always,
    uniforms: (material, { set }) => {
      const { specularIntensity } = material;
      set('uEmissive', scaled(material.emissive, material.emissiveIntensity));
      set('uRoughness', material.roughness);
      set('uMetalness', material.metalness);
      set('uNormalScale', material.normalScale);
      set('uAoMapIntensity', material.aoMapIntensity);
      set('uEnvStrength', material.environmentIntensity);
      const [r, g, b] = reflectance(material);
      // The limit of 1 comes before the intensity, so a bright specular colour cannot push a
      // channel above `specularIntensity`.
      const shown = (part: number) => Math.min(part, 1) * specularIntensity;
      set('uSpecular', [shown(r), shown(g), shown(b), specularIntensity]);
    },
  },
  ...slotFeatures,
  {
    kinds: MESH,
    when: (material) => material.clearcoatNormalMap !== null && material.clearcoat > 0,
    uniforms: (material, { set }) => set('uClearcoatNormalScale', material.clearcoatNormalScale),
  },
  {
    kinds: MESH,
    lit: true,
    when: (material) => material.specularIntensityMap !== null || material.specularColorMap !== null,
    // Here the reflectance goes out without the limit and without the intensity multiplied in,
    // unlike in `uSpecular`, and the intensity follows as a fourth number.
    uniforms: (material, { set }) => set('uSpecularParts', [...reflectance(material), material.specularIntensity]),
  },
  {
    kinds: MESH,
    when: (material) => material.bumpMap !== null,
    uniforms: (material, { set }) => set('uBumpScale', material.bumpScale),
  },
  {
    kinds: MESH,
    when: (material) => material.lightMap !== null,
    uniforms: (material, { set }) => set('uLightMapIntensity', material.lightMapIntensity),
  },
  { name: 'cutout', define: 'ALPHA_TEST', kinds: MESH, when: (material) => material.alphaTest > 0 },
  layer('glass', 'TRANSMISSION', 'transmission', (material, { set }) => {
    const { ior, thickness, dispersion, thinWalled, attenuationColor, attenuationDistance } = material;
    set('uTransmission', material.transmission);
    // The third number grows with both `ior` and `dispersion`: 1.5 and 1 give 0.5 * 0.025 =
    // 0.0125.
    set('uRefraction', [ior, thickness, (ior - 1) * 0.025 * dispersion, thinWalled ? 1 : 0]);
    // An infinite distance, which means no absorption in `glassPassage` either, is sent as 0.
    set('uAttenuation', [...attenuationColor, Number.isFinite(attenuationDistance) ? attenuationDistance : 0]);
  }),
  layer('clearcoat', 'CLEARCOAT', 'clearcoat', (material, { set }) => {
    set('uClearcoat', material.clearcoat);
    set('uClearcoatRoughness', material.clearcoatRoughness);
  }),
  layer('sheen', 'SHEEN', 'sheen', (material, { set }) => {
    set('uSheenColor', scaled(material.sheenColor, material.sheen));
    set('uSheenRoughness', material.sheenRoughness);
  }),
  layer('iridescent', 'IRIDESCENCE', 'iridescence', (material, { set }) => {
    const { iridescence, iridescenceIor, iridescenceThicknessMin, iridescenceThickness } = material;
    set('uIridescence', [iridescence, iridescenceIor, iridescenceThicknessMin, iridescenceThickness]);
  }),
  layer('brushed', 'ANISOTROPY', 'anisotropy', (material, { set }) => {
    set('uAnisotropy', material.anisotropy);
    // Sent as a unit vector instead of an angle: a rotation of 0 becomes [1, 0].
    set('uAnisotropyDirection', [Math.cos(material.anisotropyRotation), Math.sin(material.anisotropyRotation)]);
  }),
  {
    name: 'translucent',
    define: 'TRANSLUCENCY',
    kinds: MESH,
    lit: true,
    when: (material) => material.translucency > 0,
    uniforms: ({ translucency, translucencyColor }, { set }) =>
      set('uTranslucency', [...scaled(translucencyColor, translucency), translucency]),
  },
  layer('toon', 'TOON', 'toon', (material, { set }) => set('uToon', Math.max(2, Math.round(material.toon)))),
  { name: 'flat', define: 'FLAT_SHADING', kinds: MESH, when: (material) => material.flatShading },
  { name: 'double', define: 'DOUBLE_SIDED', kinds: MESH, when: (material) => material.doubleSided },
  {
    name: 'triplanar',
    define: 'TRIPLANAR',
    kinds: MESH,
    // A matcap alone does not switch this on, as it is not read by a place on the surface.
    when: (material) => material.triplanar > 0 && material.mapEntries.some(([slot]) => slot !== 'matcap'),
    uniforms: (material, { set }) => set('uTriplanar', material.triplanar),
  },
  {
    name: 'vcolor',
    define: 'VERTEX_COLORS',
    kinds: ALL,
    geometric: true,
    // Without a geometry this says only what the material wants. `variantDefines` asks again with
    // the geometry and leaves the define out when there are no colours.
    when: (material, geometry) => material.vertexColors && (!geometry || geometry.colors !== null),
  },
  {
    name: 'map',
    define: 'MAP',
    kinds: ['points'],
    when: (material) => material.map !== null,
    uniforms: (material, { map }) => map('uMap', material.map!, true),
  },
  { name: 'sized', define: 'SIZE_ATTENUATION', kinds: ['points'], when: (material) => material.sizeAttenuation },
  {
    name: 'dashed',
    define: 'DASHED',
    kinds: ['lines'],
    when: (material) => material.dash > 0,
    uniforms: ({ dash, gap, dashOffset }, { set }) => {
      set('uDash', dash);
      // A gap of 0 falls back to the dash length, so a dash of 2 alone gives gaps of 2.
      set('uGap', gap || dash);
      set('uDashOffset', dashOffset);
    },
  },
  { name: 'additive', kinds: ALL, when: (material) => material.blending === 'additive' },
  { name: 'multiply', kinds: ALL, when: (material) => material.blending === 'multiply' },
];

/**
 * Numbers are taken before the table is split by kind, so an entry has the same bit in each kind.
 * Sums of these powers are exact as long as the table has no more than 53 entries.
 */
const numbered = materialFeatures.map((feature, index) => ({ feature, index, bit: 2 ** index }));
type Numbered = (typeof numbered)[number];
const featuresOf: Record<DrawKind, readonly Numbered[]> = {
  mesh: numbered.filter(({ feature }) => feature.kinds.includes('mesh')),
  points: numbered.filter(({ feature }) => feature.kinds.includes('points')),
  lines: numbered.filter(({ feature }) => feature.kinds.includes('lines')),
};

/** Which features are on. There are more than 32, so the bits are added, and asked for by division. */
export function variantBits(material: Material, kind: DrawKind): number {
  // With no pictures at all, the slot entries are passed over without asking each one.
  const plain = material.mapEntries.length === 0;
  let bits = 0;
  for (const { feature, bit } of featuresOf[kind]) {
    // An unlit material gets none of the lit entries, even if its clearcoat or transmission is
    // above 0.
    if ((plain && feature.slot) || (feature.lit && material.unlit)) continue;
    if (feature.when(material)) bits += bit;
  }
  return bits;
}

interface FrameBits {
  stamp: number;
  mesh: number;
  points: number;
  lines: number;
}
const frameBits = new WeakMap<Material, FrameBits>();
/**
 * No sum of bits is negative, whereas 0 would be a valid answer and cannot mark a gap.
 */
const UNKNOWN = -1;

/** The same, looked at once in each frame. */
export function frameVariantBits(material: Material, kind: DrawKind, stamp: number): number {
  let known = frameBits.get(material);
  if (!known) {
    known = { stamp: -1, mesh: UNKNOWN, points: UNKNOWN, lines: UNKNOWN };
    frameBits.set(material, known);
  }
  // A new stamp throws away the answers for all three kinds. Within one stamp a change to the
  // material goes unnoticed, so changes have to be made before the first question of the frame.
  if (known.stamp !== stamp) {
    known.stamp = stamp;
    known.mesh = UNKNOWN;
    known.points = UNKNOWN;
    known.lines = UNKNOWN;
  }
  if (known[kind] === UNKNOWN) known[kind] = variantBits(material, kind);
  return known[kind];
}

/** A set of features that materials share. */
export interface Variant {
  readonly all: readonly MaterialFeature[];
  /** Those that send uniforms. */
  readonly uniforms: readonly MaterialFeature[];
  readonly key: string;
  readonly name: string;
  readonly part: string | null;
}
/**
 * Kept for good and shared by all materials. Each kind has its own map because the same number
 * selects from a different list.
 */
const variants: Record<DrawKind, Map<number, Variant>> = { mesh: new Map(), points: new Map(), lines: new Map() };

export function variantOf(bits: number, kind: DrawKind): Variant {
  const known = variants[kind].get(bits);
  if (known) return known;
  // For a mesh with bits 13, dividing by 1, 2, 4 and 8 gives 13, 6, 3 and 1, so entries 0, 2 and 3
  // are on. Bitwise operators would cut the number to 32 bits.
  const on = featuresOf[kind].filter(({ bit }) => Math.floor(bits / bit) % 2 === 1);
  const all = on.map(({ feature }) => feature);
  // Those bits, 13 for a mesh, give the key "m023" and the name "lit", because entries 2 and 3
  // have no name.
  const variant: Variant = {
    all,
    uniforms: all.filter((feature) => feature.uniforms),
    key: kind[0] + on.map(({ index }) => String.fromCharCode(48 + index)).join(''),
    name: all.flatMap((feature) => feature.name ?? []).join('+'),
    part: all.findLast((feature) => feature.part)?.part ?? null,
  };
  variants[kind].set(bits, variant);
  return variant;
}

export function variantName(bits: number, kind: DrawKind, hasHooks: boolean): string {
  const { name } = variantOf(bits, kind);
  return hasHooks ? (name === '' ? 'hooks' : `${name}+hooks`) : name;
}

export function variantDefines(variant: Variant, material: Material, geometry: Geometry): string[] {
  return variant.all.flatMap((feature) => {
    // Only entries marked `geometric` are asked a second time; for the others the bits have
    // already settled it.
    const missing = feature.geometric && !feature.when(material, geometry);
    return feature.define && !missing ? [feature.define] : [];
  });
}

/** The slots of a variant that are read by a place on the surface, with their pictures. */
export function placedSlots(material: Material, variant: Variant): [SlotKey, Texture][] {
  // Entries without a slot put undefined into this set, which matches no slot of the material.
  const on = new Set(variant.all.map((feature) => feature.slot));
  return material.mapEntries.filter(([slot]) => slot !== 'matcap' && on.has(slot));
}

/** A picture in two slots is read once: the later slot looks at the earlier one's. */
export function sharedTextureDefines(material: Material, variant: Variant): string[] {
  const first = new Map<Texture, string>();
  return placedSlots(material, variant).flatMap(([slot, texture]) => {
    // Textures are compared as objects, so two that merely show the same picture are read
    // separately. The order of `mapEntries` decides which slot counts as the earlier one.
    const earlier = first.get(texture);
    if (earlier) return [`${slotDefine(slot)}_FROM ${earlier}`];
    first.set(texture, slotUniform(slot));
    return [];
  });
}

/** Pictures that lie on the surface by its second set of places, where it has one. */
export function secondUvDefines(geometry: Geometry, slots: readonly [SlotKey, Texture][]): string[] {
  if (!geometry.uvs2) return [];
  const second = slots.filter(([, texture]) => texture.uvSet === 1);
  // `UV2` is asked for only when some slot uses the second set, even if the geometry carries one.
  return second.length === 0 ? [] : ['UV2', ...second.map(([slot]) => `${slotUniform(slot)}Set vUv2`)];
}

/**
 * Matches when the 'glass' entry ends up in a mesh's bits: transmission above 0, and not held back
 * by being unlit.
 */
export function isGlass(material: Material): boolean {
  return material.transmission > 0 && !material.unlit;
}
