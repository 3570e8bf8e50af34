/*
 * Defines light nodes, checks their options and turns them into plain records for a frame. The
 * record is built in layers: `toFrameLight` of the base gives kind, group, colour and intensity,
 * and subclasses spread that and add their own fields; `cloneOptions` and `jsonOptions` are
 * layered the same way. Positions, targets and directions are kept in the parent's space and
 * become world values when read. Those reads take the parent's `worldMatrix` without calling
 * `updateWorld`, so the tree has to be brought up to date before records are made.
 */
import { describeValue, requireNumber, throwTovrelError, warnOnce, type Hints } from '../checks';
import {
  Box3,
  crossVec3,
  invertMat4,
  optionalVec3,
  rotationOfMat4,
  mat3FromMat4,
  Vec3,
  type VectorInput,
} from '../math';
import { Color, type ColorInput } from '../materials/Color';
import { Node } from './Node';
import { NODE_OPTIONS, type NodeOptions } from './nodeOptions';

export type LightKind = 'ambient' | 'hemisphere' | 'directional' | 'rect' | 'point' | 'spot';
/** Lights of one group share a limit. */
export type LightGroup = 'directional' | 'punctual' | 'rect';

/** What a frame knows of a light. */
export interface FrameLight {
  kind: LightKind;
  /**
   * Null for ambient and hemisphere lights, which belong to no group.
   */
  group: LightGroup | null;
  node: Node;
  /**
   * The light's own Color object, not a copy, so writing to it changes the light.
   */
  color: Color;
  intensity: number;
  ground?: Color;
  /**
   * In the world. Directional lights leave it out, since only their direction counts.
   */
  position?: Vec3;
  /**
   * In the world and of length 1, pointing the way the light travels.
   */
  direction?: Vec3;
  /**
   * Half a side as a world vector: a panel 4 wide has one of length 2.
   */
  halfWidth?: Vec3;
  halfHeight?: Vec3;
  castShadow?: boolean;
  shadowSoftness?: number;
  caustics?: boolean;
  shadowTile?: number;
  /** Set for one of several pictures: the one point from which this one's shadow falls. */
  shadowFrom?: Vec3;
  hardShadow?: boolean;
  /** Of point and spot lights; 0 for no end. */
  range?: number;
  /** Half the cone of a spot light in radians, and the part of it that fades. */
  angle?: number;
  penumbra?: number;
}

export interface LightOptions extends NodeOptions {
  /** White by default. */
  color?: ColorInput;
  /** 0 or more. 1 by default: a white surface that faces the light is white. */
  intensity?: number;
}

const SOFTNESS = "use 'shadowSoftness' - 0-1: 0 is the plain edge, 1 a large, soft light";
/**
 * Keyed by option names that these lights don't take; the text leads to what to use or know
 * instead.
 */
const LIGHT_HINTS: Hints = {
  distance: "use 'range' (0 = infinite)",
  decay: 'falloff is physical (inverse square), as in glTF - limit it with range',
  attenuation: "use 'range' - falloff is physical (inverse square)",
  shadow: "use 'castShadow: true' (directional, spot and point lights)",
  shadowRadius: SOFTNESS,
  shadowBlur: SOFTNESS,
  softShadows: "use 'shadowSoftness' (0-1) - contact-hardening soft shadows",
  lightSize: "use 'shadowSoftness' - how soft the shadow's edge grows away from the caster",
};

/** Light from everywhere; the base of all others. */
export class Light extends Node {
  static override readonly name: string = 'Light';
  static override readonly OPTIONS: readonly string[] = [...NODE_OPTIONS, 'color', 'intensity'];
  static override readonly HINTS: Hints = LIGHT_HINTS;

  readonly isLight = true;
  intensity = 1;
  /**
   * One object for the light's whole life. The setter writes into it, so a Color obtained earlier
   * from the getter or a frame record keeps showing the current colour.
   */
  #color = new Color();

  constructor(options: LightOptions = {}) {
    super(options);
    // The `= {}` default covers undefined but not null, hence the `?.` here and in the subclasses.
    if (options?.color !== undefined) this.color = options.color;
    if (options?.intensity !== undefined) {
      this.intensity = requireNumber(this.ownerName, 'intensity', options.intensity);
      if (this.intensity < 0) {
        throwTovrelError(this.ownerName, `'intensity' can't be negative, got ${this.intensity}`);
      }
    }
  }

  get lightKind(): LightKind {
    return 'ambient';
  }
  get lightGroup(): LightGroup | null {
    return null;
  }
  get color(): Color {
    return this.#color;
  }
  set color(value: ColorInput) {
    this.#color.set(value, this.ownerName);
  }

  /**
   * Kind and group are read through getters that subclasses override, so this base part is already
   * right for them and they only add fields.
   */
  toFrameLight(): FrameLight {
    const { lightKind: kind, lightGroup: group, color, intensity } = this;
    return { kind, group, node: this, color, intensity };
  }

  /**
   * The colour is cloned so that changing the options later can't recolour this light.
   */
  override cloneOptions(): LightOptions {
    return { ...super.cloneOptions(), color: this.#color.clone(), intensity: this.intensity };
  }
  protected override jsonOptions(): Record<string, unknown> {
    return {
      ...super.jsonOptions(),
      ...(this.#color.getHex() !== 0xffffff && { color: this.#color.getStyle() }),
      ...(this.intensity !== 1 && { intensity: this.intensity }),
    };
  }
}

export interface HemisphereLightOptions extends LightOptions {
  /** The light from above. White by default. */
  sky?: ColorInput;
  /** The light from below. Dark grey by default. */
  ground?: ColorInput;
}

/** One colour from above and one from below. */
export class HemisphereLight extends Light {
  static override readonly name: string = 'HemisphereLight';
  static override readonly type: string = 'hemisphere-light';
  /**
   * Both 'sky' and 'color' are accepted, because they name the same stored colour.
   */
  static override readonly OPTIONS: readonly string[] = [...NODE_OPTIONS, 'sky', 'ground', 'intensity', 'color'];
  #ground = new Color('#444444');

  constructor(options: HemisphereLightOptions = {}) {
    super(options);
    // Has to follow `super`, which has already applied `color`: when both are given, `sky` wins.
    // `#ground` also exists only once `super` has returned.
    if (options?.sky !== undefined) this.sky = options.sky;
    if (options?.ground !== undefined) this.ground = options.ground;
  }

  override get lightKind(): LightKind {
    return 'hemisphere';
  }
  /** The same as `color`. */
  get sky(): Color {
    return this.color;
  }
  set sky(value: ColorInput) {
    this.color = value;
  }
  get ground(): Color {
    return this.#ground;
  }
  set ground(value: ColorInput) {
    this.#ground.set(value, 'HemisphereLight');
  }

  /**
   * The sky travels as `color`, so only the ground is added.
   */
  override toFrameLight(): FrameLight {
    return { ...super.toFrameLight(), ground: this.#ground };
  }
  override cloneOptions(): HemisphereLightOptions {
    return { ...super.cloneOptions(), ground: this.#ground.clone() };
  }
  protected override jsonOptions(): Record<string, unknown> {
    // The base writes the colour under `color`; it is renamed to `sky` here. A white sky is absent
    // from the base's result and stays absent.
    const { color, ...rest } = super.jsonOptions();
    return {
      ...rest,
      ...(color !== undefined && { sky: color }),
      ...(this.#ground.getHex() !== 0x444444 && { ground: this.#ground.getStyle() }),
    };
  }
}

export interface OrientedLightOptions extends LightOptions {
  /** Where it shines, from wherever it stands. By default straight down. */
  direction?: VectorInput;
  /** A point to shine at, from the light's position. In place of `direction`. */
  target?: VectorInput | null;
}

/** A light that shines somewhere: along a direction, or from its place to a target. */
export abstract class OrientedLight extends Light {
  /**
   * In the parent's space and of length 1. It decides the aim only while `#target` is null.
   */
  #direction = new Vec3(0, -1, 0);
  /**
   * A point in the parent's space, as `position` is. While set, it overrides `#direction` for the
   * world direction, for clones and for JSON.
   */
  #target: Vec3 | null = null;

  constructor(options: OrientedLightOptions = {}) {
    super(options);
    const { direction, target }: OrientedLightOptions = options ?? {};
    // `target: null` counts as not given, so it may stand beside a direction.
    if (direction !== undefined && target != null) {
      throwTovrelError(this.ownerName, "give 'direction' or 'target', not both");
    }
    if (direction !== undefined) this.direction = direction;
    if (target !== undefined) this.target = target;
  }

  /**
   * The stored direction, even while a target is set; `worldDirection` is the one that takes the
   * target into account.
   */
  get direction(): Vec3 {
    return this.#direction;
  }
  /**
   * Doesn't clear the target, which goes on deciding the aim until it is set to null. A zero
   * vector is refused before normalizing, as it points nowhere.
   */
  set direction(value: VectorInput) {
    const direction = Vec3.fromInput(value, this.ownerName);
    if (direction.len() === 0) throwTovrelError(this.ownerName, "'direction' can't be [0, 0, 0]");
    this.#direction.copy(direction.normalize());
  }
  get target(): Vec3 | null {
    return this.#target;
  }
  set target(value: VectorInput | null) {
    this.#target = optionalVec3(this.#target, value, this.ownerName);
  }

  /**
   * Aims the light without touching its rotation, which plays no part in where it shines. The
   * point starts out in the world.
   */
  override lookAt(target: Node | VectorInput): this {
    const point =
      target instanceof Node
        ? target.updateWorld().worldPosition
        : Vec3.fromInput(target, `${this.ownerName}.lookAt()`);
    // Target, direction and position are all in the parent's space, so the world point is taken
    // there first. If no inverse comes back, the point is used as it is.
    if (this.parent) {
      const toParent = invertMat4(new Float32Array(16), this.parent.updateWorld().worldMatrix);
      if (toParent) point.applyMatrix4(toParent);
    }
    // An existing target is moved, and the light keeps aiming at it when it moves itself.
    // Otherwise the aim is fixed as a direction: from [0, 5, 0] towards [3, 1, 0] the difference
    // is [3, -4, 0], stored as [0.6, -0.8, 0]. A point on the light itself is ignored, because the
    // direction setter would throw on a zero vector.
    if (this.#target) this.#target.copy(point);
    else if (!point.equals(this.position, 1e-9)) this.direction = point.sub(this.position);
    return this;
  }

  /** Turned by the parent. The light's own rotation plays no part. */
  get worldDirection(): Vec3 {
    // Cloned because `normalize` and `sub` work in place and would otherwise change the stored
    // vectors.
    const local = this.#target ? this.#target.clone().sub(this.position) : this.#direction.clone();
    if (!this.parent) return local.normalize();
    // Nine numbers in columns, so `row` takes one from each column, and the parent's position
    // doesn't enter. With a parent turned 90 degrees about z, `turn` is [0, 1, 0, -1, 0, 0, 0, 0,
    // 1] and straight down, [0, -1, 0], becomes [1, 0, 0]. Normalizing at the end removes what the
    // parent's scale adds to the length.
    const turn = mat3FromMat4(new Float32Array(9), this.parent.worldMatrix);
    const row = (r: number) => turn[r]! * local.x + turn[3 + r]! * local.y + turn[6 + r]! * local.z;
    return new Vec3(row(0), row(1), row(2)).normalize();
  }

  override cloneOptions(): OrientedLightOptions {
    // Only the aim in use is passed on, because the constructor throws when it gets both.
    const aim = this.#target ? { target: this.#target.toArray() } : { direction: this.#direction.toArray() };
    return { ...super.cloneOptions(), ...aim };
  }
  protected override jsonOptions(): Record<string, unknown> {
    // Written even when it is the default straight down, unlike the colour and intensity, which
    // are left out at their defaults.
    const aim = this.#target ? { target: this.#target.toArray() } : { direction: this.#direction.toArray() };
    return { ...super.jsonOptions(), ...aim };
  }
}

/**
 * A Box3 fits this shape too, which `cloneOptions` relies on.
 */
export interface ShadowBounds {
  readonly min: VectorInput;
  readonly max: VectorInput;
}
export interface DirectionalLightOptions extends OrientedLightOptions {
  /** Matters only together with `target`: alone it does not turn the light, which shines straight down. */
  position?: VectorInput;
  /** Things with `castShadow` throw a shadow in it. False by default. */
  castShadow?: boolean;
  /** What the shadow covers; null for whatever casts one. */
  shadowBounds?: ShadowBounds | null;
  /** From 0, a plain edge and the default, to 1, that of a large soft light. */
  shadowSoftness?: number;
  /** Glass with a `thickness` gathers it into bright spots. False by default. */
  caustics?: boolean;
}

/** Light from far away, as the sun's. */
export class DirectionalLight extends OrientedLight {
  static override readonly name: string = 'DirectionalLight';
  static override readonly type: string = 'directional-light';
  static override readonly OPTIONS: readonly string[] = [
    ...Light.OPTIONS,
    'direction',
    'target',
    'castShadow',
    'shadowBounds',
    'shadowSoftness',
    'caustics',
  ];
  castShadow: boolean;
  caustics: boolean;
  shadowSoftness: number;
  #shadowBounds: Box3 | null = null;

  constructor(options: DirectionalLightOptions = {}) {
    super(options);
    this.castShadow = Boolean(options?.castShadow);
    this.caustics = Boolean(options?.caustics);
    this.shadowSoftness = requireNumber(this.ownerName, 'shadowSoftness', options?.shadowSoftness ?? 0);
    if (this.shadowSoftness < 0 || this.shadowSoftness > 1) {
      const text = "'shadowSoftness' must be 0-1 (0 the plain edge, 1 a large studio light)";
      throwTovrelError(this.ownerName, `${text}, got ${this.shadowSoftness}`);
    }
    if (options?.shadowBounds !== undefined) this.shadowBounds = options.shadowBounds;
    // A direction, even straight down, keeps the warning away, and so does a target; `target:
    // null` doesn't.
    if (options?.position !== undefined && options.direction === undefined && options.target == null) {
      const help = 'add target: [0, 0, 0] to shine from there to the middle';
      warnOnce(DirectionalLight, `DirectionalLight: 'position' alone doesn't turn it, so it shines down - ${help}`);
    }
  }

  override get lightKind(): LightKind {
    return 'directional';
  }
  override get lightGroup(): LightGroup {
    return 'directional';
  }

  get shadowBounds(): Box3 | null {
    return this.#shadowBounds;
  }
  set shadowBounds(value: ShadowBounds | null) {
    if (value == null) {
      this.#shadowBounds = null;
      return;
    }
    // The `typeof` test has to come first, since `in` throws a TypeError of its own on a number or
    // a text.
    if (typeof value !== 'object' || !('min' in value && 'max' in value)) {
      const expected = "'shadowBounds' is a box - { min: [x, y, z], max: [x, y, z] } or a Box3 - or null";
      throwTovrelError(this.ownerName, `${expected}, got ${describeValue(value)}`);
    }
    const box = new Box3(Vec3.fromInput(value.min, this.ownerName), Vec3.fromInput(value.max, this.ownerName));
    // For example, min [0, 0, 0] with max [5, -1, 5] is refused for its y axis. The field is
    // assigned only after the checks, so a refused value leaves the former bounds in place.
    if (box.isEmpty()) {
      const text = `'shadowBounds' min must not be above max on any axis, got ${describeValue(value)}`;
      throwTovrelError(this.ownerName, text);
    }
    this.#shadowBounds = box;
  }

  /**
   * The shadow bounds are not part of the record; they can be reached through its `node`.
   */
  override toFrameLight(): FrameLight {
    const { worldDirection: direction, castShadow, shadowSoftness, caustics } = this;
    return { ...super.toFrameLight(), direction, castShadow, shadowSoftness, caustics };
  }
  override cloneOptions(): DirectionalLightOptions {
    const { castShadow, caustics, shadowSoftness } = this;
    return { ...super.cloneOptions(), castShadow, caustics, shadowSoftness, shadowBounds: this.#shadowBounds };
  }
  protected override jsonOptions(): Record<string, unknown> {
    const { castShadow, caustics, shadowSoftness } = this;
    const box = this.#shadowBounds;
    return {
      ...super.jsonOptions(),
      ...(castShadow && { castShadow }),
      ...(caustics && { caustics }),
      ...(box && { shadowBounds: { min: box.min.toArray(), max: box.max.toArray() } }),
      ...(shadowSoftness !== 0 && { shadowSoftness }),
    };
  }
}

export interface RectAreaLightOptions extends OrientedLightOptions {
  /** Above 0. 1 by default. */
  width?: number;
  /** Above 0. 1 by default. */
  height?: number;
  /** Things with `castShadow` throw a shadow in it, the softer the larger it is. False by default. */
  castShadow?: boolean;
  /** Glass with a `thickness` gathers it into bright spots. False by default. */
  caustics?: boolean;
}

/** A shining panel. */
export class RectAreaLight extends OrientedLight {
  static override readonly name: string = 'RectAreaLight';
  static override readonly type: string = 'rect-area-light';
  static override readonly OPTIONS: readonly string[] = [
    ...Light.OPTIONS,
    'direction',
    'target',
    'width',
    'height',
    'castShadow',
    'caustics',
  ];
  /**
   * `shadowSoftness` is an option of directional lights but not of this one, so it gets a text of
   * its own here.
   */
  static override readonly HINTS: Hints = {
    ...LIGHT_HINTS,
    size: "use 'width' and 'height'",
    shadowSoftness: "a rect light's shadow is as soft as the light is big - set 'width' and 'height'",
    range: 'a rect light has no range - it fades with distance as a point light does',
    angle: "a rect light shines over everything in front of it - size it with 'width' and 'height'",
  };
  width: number;
  height: number;
  castShadow: boolean;
  caustics: boolean;

  constructor(options: RectAreaLightOptions = {}) {
    super(options);
    // A missing size becomes 1, while 0 and below throw: the panel's edges would have no length.
    const readSize = (key: 'width' | 'height') => {
      const size = requireNumber('RectAreaLight', key, options?.[key] ?? 1);
      return size > 0 ? size : throwTovrelError('RectAreaLight', `'${key}' must be above 0, got ${size}`);
    };
    this.width = readSize('width');
    this.height = readSize('height');
    this.castShadow = Boolean(options?.castShadow);
    this.caustics = Boolean(options?.caustics);
  }

  override get lightKind(): LightKind {
    return 'rect';
  }
  override get lightGroup(): LightGroup {
    return 'rect';
  }

  /** From the middle of the panel to the middles of its sides. */
  get worldEdges(): { halfWidth: Vec3; halfHeight: Vec3 } {
    // Two sides at right angles to the direction and to each other. The width runs along direction
    // × the parent's y axis. Without a parent, shining along [0, 0, -1] with width 4 and height 2
    // gives halfWidth [2, 0, 0] and halfHeight [0, 1, 0].
    const direction = this.worldDirection;
    // The parent's x axis, then its y axis; without a parent, those of the world.
    const turn = this.parent ? rotationOfMat4(this.parent.worldMatrix) : [1, 0, 0, 0, 1, 0];
    const right = crossVec3(new Vec3(), direction, [turn[3]!, turn[4]!, turn[5]!]);
    // When the light shines along the parent's y axis, as it does by default, that product is
    // almost zero and gives no usable side. The part of the x axis at right angles to the
    // direction then takes its place: straight down yields right [1, 0, 0] and a height along [0,
    // 0, -1].
    if (right.len() < 0.001) {
      const across = crossVec3(new Vec3(), [turn[0]!, turn[1]!, turn[2]!], direction);
      right.copy(across.cross(direction)).negate();
    }
    // Back to length 1, so that the size comes from `width` and `height` alone and the parent's
    // scale has no say in it.
    right.normalize();
    // Computed from a clone and before the return line scales `right` in place; in the other order
    // the width would get into the height.
    const halfHeight = right
      .clone()
      .cross(direction)
      .multiplyScalar(this.height / 2);
    return { halfWidth: right.multiplyScalar(this.width / 2), halfHeight };
  }

  /**
   * Rect lights start with `shadowTile` at -1, while directional lights leave it unset.
   */
  override toFrameLight(): FrameLight {
    const { worldPosition: position, worldDirection: direction, castShadow, caustics } = this;
    return { ...super.toFrameLight(), position, direction, ...this.worldEdges, castShadow, caustics, shadowTile: -1 };
  }
  override cloneOptions(): RectAreaLightOptions {
    const { width, height, castShadow, caustics } = this;
    return { ...super.cloneOptions(), width, height, castShadow, caustics };
  }
  protected override jsonOptions(): Record<string, unknown> {
    const { width, height, castShadow, caustics } = this;
    return {
      ...super.jsonOptions(),
      ...(width !== 1 && { width }),
      ...(height !== 1 && { height }),
      ...(castShadow && { castShadow }),
      ...(caustics && { caustics }),
    };
  }
}
