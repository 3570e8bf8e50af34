import type { Numbers } from '../math';
import type { Material, ShaderHooks, Texture } from '../materials';
import { Mesh } from '../scene';
import { uvTransform } from '../scene/uvTransform';
import type { DrawItem } from './FrameRecord';
import { glassShadowTint } from './glassPassage';

const ids = new WeakMap<object, number>();
let lastId = 0;

/** The same number for the same object as long as it lives; 0 for none. */
export function objectId(object: object | null | undefined): number {
  if (!object) return 0;
  const known = ids.get(object);
  if (known !== undefined) return known;
  lastId += 1;
  ids.set(object, lastId);
  return lastId;
}

/** Whether hooks can change the shape of a shadow from frame to frame. */
export function hookMovesShadows({ vertex, fragment }: ShaderHooks): boolean {
  const changesAlpha = /\bbase\s*(?:[+\-*/]?=(?!=))|\bbase\.[xyzrgbstp]*[aw]/.test(fragment);
  return vertex !== '' || /\bdiscard\b/.test(fragment) || changesAlpha;
}

/** Everything that a picture depends on, as numbers. While they are the same, the picture of the last frame is too. */
export class Fingerprint {
  #current = new Float64Array(64);
  #previous = new Float64Array();
  #count = 0;
  #previousCount = 0;
  #previousHolds = false;
  #steady = true;

  begin(): this {
    this.#count = 0;
    this.#steady = true;
    return this;
  }

  number(value: number): this {
    if (this.#count === this.#current.length) {
      const larger = new Float64Array(this.#current.length * 2);
      larger.set(this.#current);
      this.#current = larger;
    }
    this.#current[this.#count] = value;
    this.#count += 1;
    return this;
  }
  numbers(values: Numbers): this {
    for (let i = 0; i < values.length; i++) this.number(values[i]!);
    return this;
  }
  object(object: object | null | undefined): this {
    return this.number(objectId(object));
  }

  casters(items: readonly DrawItem[], glass = false): this {
    this.number(items.length);
    for (const item of items) this.#caster(item, glass);
    return this;
  }

  #caster({ node, geometry, material, worldMatrix, instances, clip }: DrawItem, glass: boolean): void {
    this.object(node).object(geometry).number(geometry.version).number(geometry.drawnCount).numbers(worldMatrix);
    const mesh = node instanceof Mesh ? node : null;
    if (mesh?.skin) {
      mesh.skin.update(worldMatrix);
      this.number(mesh.skin.version);
    } else {
      this.number(-1);
    }
    if (mesh?.morphWeights) this.numbers(mesh.morphWeights);
    if (instances) this.number(glass ? instances.version : instances.matrixVersion).number(instances.count);
    else this.number(-1).number(-1);
    if (clip) this.number(1).numbers(clip.plane);
    else this.number(0);
    const { alphaTest, shader } = material;
    this.number(alphaTest).number(alphaTest > 0 ? material.opacity : 1);
    this.#texture(material, alphaTest > 0 ? material.map : null);
    if (glass) {
      this.numbers(glassShadowTint(material, worldMatrix)).number(material.ior);
      this.number(Number(material.flatShading)).number(Number(material.doubleSided));
      this.#texture(material, material.thicknessMap);
      this.#texture(material, material.map);
    }
    if (shader && (glass || hookMovesShadows(shader))) this.#steady = false;
  }

  #texture({ triplanar }: Material, texture: Texture | null): void {
    if (!texture) {
      this.number(0);
      return;
    }
    this.object(texture).number(texture.version).number(texture.uvSet).number(triplanar).numbers(uvTransform(texture));
  }

  /** Something in it changes in every frame. */
  get moving(): boolean {
    return !this.#steady;
  }
  never(): this {
    this.#steady = false;
    return this;
  }

  /** Whether this is what the last frame had. From then on it is what the next one is compared with. */
  same(): boolean {
    let equal = this.#previousHolds && this.#steady && this.#count === this.#previousCount;
    for (let i = 0; equal && i < this.#count; i++) equal = Object.is(this.#current[i]! + 0, this.#previous[i]! + 0);
    const spare = this.#previous.length > 0 ? this.#previous : new Float64Array(this.#current.length);
    this.#previous = this.#current;
    this.#previousCount = this.#count;
    this.#previousHolds = this.#steady;
    this.#current = spare;
    return equal;
  }
  /** What was drawn is gone. */
  forget(): void {
    this.#previousHolds = false;
  }
}
