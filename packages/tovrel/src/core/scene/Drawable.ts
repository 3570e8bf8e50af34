/*
 * Joins a node to a geometry and a material and holds what a draw needs besides: shadow flags,
 * order, culling and data. The constructor and the `geometry` setter send input through the same
 * conversion and then through `checkGeometry`, which subclasses can override to refuse shapes.
 * Bounds start in the node's own space and go to the world in `expandBounds`, with room for hooks
 * that move vertices.
 */
import { describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';
import { Geometry, type GeometryOptions } from '../geometry';
import { Box3 } from '../math';
import { widen } from './deformGeometry';
import { Material, type MaterialOptions } from '../materials/Material';
import type { HitHandler, TooltipFunction } from './interaction';
import { Node, type NodeEvent } from './Node';
import { NODE_OPTIONS, type NodeOptions } from './nodeOptions';

export interface DrawableOptions<Datum = unknown> extends NodeOptions<Datum> {
  /** Its shape, such as `box(1)`, or `{ positions }`. */
  geometry: Geometry | GeometryOptions;
  /** How it looks, such as `{ color: 'orange' }`. */
  material?: Material | MaterialOptions;
  /** It throws a shadow, where a light makes some. False by default. */
  castShadow?: boolean;
  /** Shadows fall on it. False by default. */
  receiveShadow?: boolean;
  /** Higher ones are drawn later. 0 by default. */
  renderOrder?: number;
  /** Left out while the camera does not see it. True by default. */
  frustumCulled?: boolean;
  /** What the node stands for; for instances and segments a list with one row for each. */
  data?: Datum | readonly Datum[];
}

export type DrawMode = 'triangles' | 'lines' | 'points';

/** A node that is drawn from a geometry with a material. */
export abstract class Drawable<Datum = unknown> extends Node {
  static override readonly name: string = 'Drawable';
  static override readonly OPTIONS: readonly string[] = [
    ...NODE_OPTIONS,
    'geometry',
    'material',
    'castShadow',
    'receiveShadow',
    'renderOrder',
    'frustumCulled',
    'data',
  ];
  static override readonly HINTS: Hints = {
    mesh: "pass 'geometry' and 'material' directly",
    materials: "one 'material' per node - use a Group of meshes for several",
    rows: "use 'data' - one row per instance or point",
    color: "use material: { color: 'orange' }",
    positions: 'use geometry: { positions }',
    vertices: 'use geometry: { positions: [x, y, z, ...] }',
  };

  /**
   * Declared for the types only: a real field would be initialised after `super()` and overwrite
   * what Node put there.
   */
  declare tooltip: TooltipFunction<Datum> | null;
  declare onHover: HitHandler<Datum> | null;
  declare onClick: HitHandler<Datum> | null;
  readonly isDrawable = true;
  abstract readonly drawMode: DrawMode;
  castShadow = false;
  receiveShadow = false;
  renderOrder = 0;
  frustumCulled = true;
  data: unknown = null;
  #geometry: Geometry;
  #material: Material;

  constructor(options: DrawableOptions<Datum>) {
    // Catches `new Mesh(geometry, material)` before anything else. `this` does not exist before
    // `super()`, so the name comes from `new.target`.
    if (options instanceof Geometry) {
      const { name } = new.target;
      throwTovrelError(name, `takes one object - new ${name}({ geometry, material })`);
    }
    super(options);
    this.#geometry = this.#toGeometry(options?.geometry);
    this.#material = options.material === undefined ? new Material() : Material.fromInput(options.material);
    for (const key of ['castShadow', 'receiveShadow', 'frustumCulled'] as const) {
      if (options[key] !== undefined) this[key] = Boolean(options[key]);
    }
    if (options.renderOrder !== undefined) {
      this.renderOrder = requireNumber(this.ownerName, 'renderOrder', options.renderOrder);
    }
    if (options.data !== undefined) this.data = options.data;
    // A subclass's own fields are not initialised yet when this runs, so an override must judge by
    // the geometry alone.
    this.checkGeometry(this.#geometry);
  }

  override on(event: NodeEvent, callback: HitHandler<Datum>): () => void {
    return super.on(event, callback as HitHandler);
  }

  /**
   * A Geometry is kept as it is, so several nodes can share one. An object with `type` is refused
   * before it could be taken for plain geometry options.
   */
  #toGeometry(value: unknown): Geometry {
    const { ownerName, type } = this;
    if (value instanceof Geometry) return value;
    if (value == null) {
      const example = `new ${ownerName}({ geometry: box(1), material: { color: 'orange' } })`;
      return throwTovrelError(ownerName, `'geometry' is required, e.g. ${example}`);
    }
    if (typeof value !== 'object' || Array.isArray(value)) {
      return throwTovrelError(ownerName, `'geometry' must be a Geometry such as box(2), got ${describeValue(value)}`);
    }
    if ('type' in value) {
      const kind = String(value.type);
      const direct = `use the generator directly, e.g. ${kind}(...)`;
      const whole = `create({ type: '${type}', geometry: { type: '${kind}' } })`;
      const text = `'geometry' { type: '${kind}' } is a description - ${direct}, or build the whole node with ${whole}`;
      return throwTovrelError(ownerName, text);
    }
    return new Geometry(value as GeometryOptions);
  }

  get geometry(): Geometry {
    return this.#geometry;
  }
  set geometry(value: Geometry | GeometryOptions) {
    const geometry = this.#toGeometry(value);
    // Checked before it is stored, so the node keeps its old geometry when this throws. The old
    // one is not disposed here.
    this.checkGeometry(geometry);
    this.#geometry = geometry;
  }
  get material(): Material {
    return this.#material;
  }
  set material(value: Material | MaterialOptions) {
    this.#material = Material.fromInput(value);
  }

  /** Throws when the geometry cannot be drawn this way. */
  protected checkGeometry(_geometry: Geometry): void {}

  /** Whether `data` has a row for each thing drawn. */
  protected get hasRows(): boolean {
    return this.drawMode !== 'triangles';
  }
  /**
   * Triangles, or data that is no list, give the whole data for any index. Otherwise the index
   * picks a row: with ['a', 'b'], 1 gives 'b', while 5 and null give null.
   */
  datumAt(index: number | null): unknown {
    if (!this.hasRows || !Array.isArray(this.data)) return this.data ?? null;
    return index === null ? null : ((this.data as unknown[])[index] ?? null);
  }

  /** How far hooks may move vertices, in the world. */
  get shaderMargin(): number {
    const { shader } = this.#material;
    // A vertex hook without `bounds` counts as moving nothing, so one that moves vertices further
    // has to state how far.
    return shader?.vertex ? (shader.bounds ?? 0) : 0;
  }
  /** In its own space. */
  localBounds(): Box3 {
    return this.#geometry.bounds;
  }
  override expandBounds(box: Box3): Box3 {
    if (this.#geometry.vertexCount === 0) return box;
    // Cloned because the bounds belong to the geometry, which other nodes may share. The margin is
    // in world units and so is added after the matrix: a half width of 0.5 at scale 2 with margin
    // 0.5 gives 1.5, not 2.
    return box.union(widen(this.localBounds().clone().applyMatrix4(this.worldMatrix), this.shaderMargin));
  }

  /**
   * Geometry, material and data are handed on by reference, not copied.
   */
  override cloneOptions(): DrawableOptions {
    const { geometry, material, castShadow, receiveShadow, renderOrder, frustumCulled, data } = this;
    const own = { geometry, material, castShadow, receiveShadow, renderOrder, frustumCulled, data };
    return { ...super.cloneOptions(), ...own };
  }
  protected override jsonOptions(): Record<string, unknown> {
    const { castShadow, receiveShadow, renderOrder, frustumCulled, data } = this;
    // Options at their defaults are left out; geometry and material are always written.
    return {
      geometry: this.#geometry.toJSON(),
      material: this.#material.toJSON(),
      ...(castShadow && { castShadow }),
      ...(receiveShadow && { receiveShadow }),
      ...(renderOrder !== 0 && { renderOrder }),
      ...(!frustumCulled && { frustumCulled }),
      ...(data != null && { data }),
    };
  }

  override dispose(): void {
    // Reaches the geometry, the material and its textures even when other nodes use them too, so
    // dispose a node only when nothing else needs these.
    this.#geometry.dispose();
    this.#material.dispose();
    for (const [, texture] of this.#material.allTextures) texture.dispose();
    super.dispose();
  }
}

/** What messages call the elements of a geometry. */
export function elementsOf(geometry: Geometry): string {
  return `${geometry.elementCount} ${geometry.indices ? 'indices' : 'vertices'}`;
}
