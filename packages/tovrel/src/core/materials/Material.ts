/*
 * Holds the look of a surface and checks what it is given on construction. Numbers and flags are
 * plain fields, while colours, texture slots, shader hooks and `transparent` sit behind accessors
 * that convert or derive. The constructor checks the option names and then hands each value to
 * #apply, which picks the way by the kind of key. Everything that changes a slot goes through
 * setMap, since that also drops the cached list behind mapEntries. Cloning runs through toJSON and
 * the constructor, so an option has to be known to both.
 */
import {
  checkBoolean,
  checkEnum,
  checkOptions,
  describeValue,
  requireNumber,
  throwTovrelError,
  warnOnce,
  withDefaults,
} from '../checks';
import { Color, type ColorInput } from './Color';
import {
  BLENDINGS,
  COLOR_DEFAULTS,
  FLAG_DEFAULTS,
  MATERIAL_HINTS,
  MATERIAL_OPTIONS,
  NUMBERS,
  SLOT_KEYS,
  TEXTURE_SLOTS,
  type Blending,
  type ColorKey,
  type FlagKey,
  type NumberKey,
  type SlotKey,
  type TextureSlot,
} from './materialOptions';
import { parseShaderHooks, shaderHooksToJSON, type ShaderHooks, type ShaderHooksInput } from './parseShaderHooks';
import { Texture } from './Texture';
import type { TextureOptions } from './textureOptions';

export type TextureInput = Texture | TextureOptions | string;

interface OtherOptions {
  /** For messages. Empty by default. */
  name?: unknown;
  /** How it mixes with what is behind: `normal`, the default, `additive`, as light, or `multiply`, as coloured glass. */
  blending?: Blending;
  /** Lines of GLSL that move vertices and change colours: `{ vertex, fragment, lit, uniforms }`. */
  shader?: ShaderHooksInput | null;
}
// `keyof typeof` stands here itself, as only then do editors show the words of the tables.
export type MaterialOptions = OtherOptions & { -readonly [Key in keyof typeof COLOR_DEFAULTS]?: ColorInput } & {
  -readonly [Key in keyof typeof TEXTURE_SLOTS]?: TextureInput | null;
} & { -readonly [Key in keyof typeof FLAG_DEFAULTS]?: boolean } & { [Key in keyof typeof NUMBERS]?: number };

/**
 * `transparent` is left out because Material has an accessor for it.
 */
type Fields = { -readonly [Key in keyof typeof NUMBERS]: number } & {
  -readonly [Key in keyof Omit<typeof FLAG_DEFAULTS, 'transparent'>]: boolean;
} & { -readonly [Key in keyof typeof TEXTURE_SLOTS]: Texture | null };

/** The options that are plain fields. Only the constructor of a material looks at what they are given. */
class MaterialFields {
  constructor() {
    // `this` is already the Material here, but its private fields don't exist until this
    // constructor has returned. No key set here may therefore lead to an accessor that uses them.
    for (const [key, { usual }] of Object.entries(NUMBERS)) Object.assign(this, { [key]: usual });
    // Assigning `transparent` would call Material's setter, which writes #transparent too early
    // and would throw.
    const { transparent: _, ...flags } = FLAG_DEFAULTS;
    Object.assign(this, flags);
  }
}
const PlainFields = MaterialFields as new () => Fields;

/**
 * Looks at own keys only, so inherited names such as `toString` are not taken for options.
 */
const isColorKey = (key: string): key is ColorKey => Object.hasOwn(COLOR_DEFAULTS, key);
const isSlotKey = (key: string): key is SlotKey => Object.hasOwn(TEXTURE_SLOTS, key);
const isNumberKey = (key: string): key is NumberKey => Object.hasOwn(NUMBERS, key);
const isFlagKey = (key: string): key is FlagKey => Object.hasOwn(FLAG_DEFAULTS, key);

function checkRange(key: NumberKey, value: unknown): number {
  const number = requireNumber('Material', key, value);
  const { min, max } = NUMBERS[key];
  // Both ends are allowed. NaN fails both comparisons and so ends in the error.
  if (number >= min && number <= max) return number;
  const range = max === Infinity ? `${min} or more` : `${min}-${max}`;
  return throwTovrelError('Material', `'${key}' must be ${range}, got ${number}`);
}

/** How a surface, a line or a point looks. There is one material for everything. */
export class Material extends PlainFields {
  static override readonly name: string = 'Material';
  static readonly OPTIONS = MATERIAL_OPTIONS;
  static readonly HINTS = MATERIAL_HINTS;

  name = '';
  blending: Blending = 'normal';
  #transparent = false;
  /**
   * One Color per key for the life of the material. Setters write into it, so a reference someone
   * holds stays current.
   */
  #colors = Object.fromEntries(Object.entries(COLOR_DEFAULTS).map(([key, usual]) => [key, new Color(usual)])) as Record<
    ColorKey,
    Color
  >;
  /**
   * Holds filled slots only; an empty one has no entry.
   */
  #slots = new Map<SlotKey, Texture>();
  #mapEntries: readonly [SlotKey, Texture][] | null = null;
  #shader: ShaderHooks | null = null;
  #disposers = new Set<() => void>();

  constructor(options: MaterialOptions = {}) {
    super();
    checkOptions('Material', options, MATERIAL_OPTIONS, MATERIAL_HINTS);
    // An option that is undefined counts as not given and leaves the usual value. Null goes on to
    // #apply, where it empties a slot.
    for (const [key, value] of Object.entries(options ?? {})) {
      if (value !== undefined) this.#apply(key, value);
    }
  }

  /**
   * A material comes back as itself, so two owners given the same one share its later changes.
   */
  static fromInput(value: Material | MaterialOptions): Material {
    if (value instanceof Material) return value;
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return new Material(value);
    const expected = "expected material options such as { color: 'orange' }";
    return throwTovrelError('Material', `${expected}, got ${describeValue(value)}`);
  }

  /**
   * Whatever matches no branch ends up as shader hooks, so a new kind of option needs its own
   * branch before the last.
   */
  #apply(key: string, value: unknown): void {
    if (isColorKey(key)) this.#colors[key].set(value as ColorInput, 'Material');
    else if (isSlotKey(key)) this.setMap(key, value as TextureInput);
    else if (isFlagKey(key)) this[key] = checkBoolean('Material', key, value);
    else if (isNumberKey(key)) this[key] = checkRange(key, value);
    else if (key === 'blending') this.blending = checkEnum('Material', key, value, BLENDINGS);
    else if (key === 'name') this.name = String(value);
    else this.shader = value as ShaderHooksInput;
  }

  get color(): Color {
    return this.#colors.color;
  }
  /**
   * Copies the value: after `a.color = b.color`, changing one doesn't change the other.
   */
  set color(value: ColorInput) {
    this.#colors.color.set(value, 'Material');
  }
  get emissive(): Color {
    return this.#colors.emissive;
  }
  set emissive(value: ColorInput) {
    this.#colors.emissive.set(value, 'Material');
  }
  get sheenColor(): Color {
    return this.#colors.sheenColor;
  }
  set sheenColor(value: ColorInput) {
    this.#colors.sheenColor.set(value, 'Material');
  }
  get specularColor(): Color {
    return this.#colors.specularColor;
  }
  set specularColor(value: ColorInput) {
    this.#colors.specularColor.set(value, 'Material');
  }
  get translucencyColor(): Color {
    return this.#colors.translucencyColor;
  }
  set translucencyColor(value: ColorInput) {
    this.#colors.translucencyColor.set(value, 'Material');
  }
  get attenuationColor(): Color {
    return this.#colors.attenuationColor;
  }
  set attenuationColor(value: ColorInput) {
    this.#colors.attenuationColor.set(value, 'Material');
  }

  /** Blended over what lies behind: asked for, or because another option needs it. */
  get transparent(): boolean {
    // Setting false can't win over the other reasons: with an opacity of 0.5 this stays true, and
    // it falls back to the stored choice once opacity is 1 again.
    return this.#transparent || this.opacity < 1 || this.transmission > 0 || this.blending !== 'normal';
  }
  set transparent(value: boolean) {
    this.#transparent = Boolean(value);
  }

  get shader(): ShaderHooks | null {
    return this.#shader;
  }
  /**
   * Hooks are parsed on assignment, so mistakes that the parser finds show up here and not when
   * drawing.
   */
  set shader(value: ShaderHooksInput | null) {
    this.#shader = parseShaderHooks(value);
  }

  getMap(slot: SlotKey): Texture | null {
    return this.#slots.get(slot) ?? null;
  }

  /**
   * A texture that is replaced or removed is not disposed, as others may use it; that is left to
   * its owner.
   */
  setMap(slot: SlotKey, value: TextureInput | null | undefined): void {
    if (value == null) this.#slots.delete(slot);
    else this.#slots.set(slot, this.#toTexture(slot, value));
    this.#mapEntries = null;
  }

  #toTexture(slot: SlotKey, value: TextureInput): Texture {
    // Slots that don't say so hold colour.
    const { data = false }: TextureSlot = TEXTURE_SLOTS[slot];
    if (value instanceof Texture) {
      // May change the given texture itself, which everyone who shares it will notice.
      if (data && value.colorSpace === 'srgb') this.#readAsData(slot, value);
      return value;
    }
    if (typeof value !== 'string' && (typeof value !== 'object' || Array.isArray(value))) {
      const text = `'${slot}' must be a Texture, a url or texture options, got ${describeValue(value)}`;
      return throwTovrelError('Material', text);
    }
    const options = typeof value === 'string' ? { url: value } : value;
    // The slot decides the usual colour space, so the same url is read as linear in a data slot
    // and as sRGB in a colour slot.
    return new Texture(withDefaults({ colorSpace: data ? 'linear' : 'srgb' }, options));
  }

  #readAsData(slot: SlotKey, texture: Texture): void {
    // Nobody chose sRGB, so it can be put right. Afterwards the space counts as chosen, since the
    // setter marks it.
    if (!texture.colorSpaceSet) {
      texture.colorSpace = 'linear';
      // Setting the colour space leaves the version alone; this raises it, so that those who
      // compare versions see a change.
      texture.needsUpdate();
      return;
    }
    const should = `'${slot}' holds data, not colour, so its texture should be colorSpace: 'linear'`;
    warnOnce(texture, `${should} - this one is 'srgb', and will be decoded as colour`);
  }

  /** The filled slots, in the order of the slots. The same list until one changes. */
  get mapEntries(): readonly [SlotKey, Texture][] {
    // Built on first use and kept until setMap clears it. The order follows SLOT_KEYS and not the
    // order in which slots were filled.
    return (this.#mapEntries ??= SLOT_KEYS.flatMap((slot) => {
      const texture = this.#slots.get(slot);
      return texture ? [[slot, texture] satisfies [SlotKey, Texture]] : [];
    }));
  }
  get textures(): [SlotKey, Texture][] {
    // A copy, which callers may change without touching the cached list.
    return [...this.mapEntries];
  }
  /** With those that hooks read. */
  get allTextures(): [string, Texture][] {
    const uniforms = Object.entries(this.#shader?.uniforms ?? {});
    // The prefix keeps a hook's texture apart from a slot of the same name: a uniform `glow` is
    // listed as `shader.glow`.
    const fromHooks = uniforms.flatMap(([name, value]) =>
      value instanceof Texture ? [[`shader.${name}`, value] satisfies [string, Texture]] : [],
    );
    return [...this.mapEntries, ...fromHooks];
  }

  async ready(): Promise<void> {
    // Waits for the textures present at the call, not for later ones, and fails as soon as one of
    // them fails.
    await Promise.all(this.allTextures.map(([, texture]) => texture.ready));
  }

  /** Shares the textures. */
  clone(): Material {
    // Passing true keeps the Texture objects, so even those without a url survive. Callbacks from
    // onDispose stay with the original.
    const copy = new Material(this.toJSON(true) as MaterialOptions);
    // The saved form rounds colours to bytes.
    for (const key of Object.keys(COLOR_DEFAULTS) as ColorKey[]) copy.#colors[key].set(this.#colors[key]);
    return copy;
  }

  dispose(): void {
    // Runs the callbacks and leaves the textures alone. The callbacks remain registered, so a
    // second call runs them again.
    for (const dispose of this.#disposers) dispose();
  }
  onDispose(callback: () => void): () => void {
    this.#disposers.add(callback);
    // The returned function takes the callback off again; owners that go before the material
    // should call it.
    return () => this.#disposers.delete(callback);
  }

  /**
   * Writes only what differs from the usual values, which the constructor fills in again.
   */
  toJSON(keepTextures = false): Record<string, unknown> {
    const json: Record<string, unknown> = {};
    for (const key of Object.keys(NUMBERS) as NumberKey[]) {
      if (this[key] !== NUMBERS[key].usual) json[key] = this[key];
    }
    for (const key of Object.keys(FLAG_DEFAULTS) as FlagKey[]) {
      // The stored choice, not the derived one. Otherwise a material saved at opacity 0.5 would
      // stay transparent after its opacity was raised to 1.
      const value = key === 'transparent' ? this.#transparent : this[key];
      if (value !== FLAG_DEFAULTS[key]) json[key] = value;
    }
    if (this.name !== '') json.name = this.name;
    if (this.blending !== 'normal') json.blending = this.blending;
    for (const key of Object.keys(COLOR_DEFAULTS) as ColorKey[]) {
      // Compared as bytes, so a colour that differs by less than a rounding step from the usual
      // one is left out.
      if (this.#colors[key].getHex() !== COLOR_DEFAULTS[key]) json[key] = this.#colors[key].getStyle();
    }
    for (const [slot, texture] of this.mapEntries) {
      // A texture without a url gives null and is left out, as its picture can't be written down.
      const saved = keepTextures ? texture : texture.toJSON();
      if (saved) json[slot] = saved;
    }
    if (this.#shader) json.shader = shaderHooksToJSON(this.#shader, keepTextures);
    return json;
  }
}

// Gives each slot a property by its name. As both directions go through getMap and setMap,
// assigning to a slot converts urls and options and renews the cached list.
for (const slot of SLOT_KEYS) {
  Object.defineProperty(Material.prototype, slot, {
    get(this: Material) {
      return this.getMap(slot);
    },
    set(this: Material, value: TextureInput | null) {
      this.setMap(slot, value);
    },
  });
}
