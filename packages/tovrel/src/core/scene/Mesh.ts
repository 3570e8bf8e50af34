/*
 * Defines the node for triangle geometry, which a skin or morph weights can deform. Bounds take
 * one of two paths: an undeformed mesh uses those of its base class, and a deformed one is
 * measured from its deformed shape. `morphs` is a view by name onto `morphWeights`, with
 * `morphNames` giving the order.
 */
import { describeValue, requireNumber, throwTovrelError, warnOnce } from '../checks';
import type { Geometry } from '../geometry';
import { Box3 } from '../math';
import { deformedBounds, deformGeometry, isDeformed, widen, type Skin } from './deformGeometry';
import { Drawable, elementsOf, type DrawableOptions, type DrawMode } from './Drawable';

export interface MeshOptions<Datum = unknown> extends DrawableOptions<Datum> {
  /** What the mesh stands for. */
  data?: Datum;
}

/** Triangles. */
export class Mesh<Datum = unknown> extends Drawable<Datum> {
  static override readonly name: string = 'Mesh';
  static override readonly type: string = 'mesh';
  readonly drawMode: DrawMode = 'triangles';
  skin: Skin | null = null;
  /** One for each morph target of the geometry. */
  morphWeights: number[] | null = null;
  morphNames: string[] = [];

  // oxlint-disable-next-line no-useless-constructor -- its options are narrower
  constructor(options: MeshOptions<Datum>) {
    super(options);
  }

  protected override checkGeometry(geometry: Geometry): void {
    // An element count of 0 passes, while 7 leaves one over and throws.
    if (geometry.elementCount % 3 === 0) return;
    const text = `geometry has ${elementsOf(geometry)}, not a multiple of 3 - triangles need three each`;
    throwTovrelError('Mesh', `${text} (use Lines for pairs, Points for single vertices)`);
  }

  get isDeformed(): boolean {
    return isDeformed(this);
  }

  get morphs(): Record<string, number> {
    // The object is built at each read, so changing a property of it does not reach the mesh;
    // assign to `morphs` instead. A weight without a name appears under its index.
    const weights = this.morphWeights ?? [];
    return Object.fromEntries(weights.map((weight, i) => [this.morphNames[i] ?? String(i), weight]));
  }
  set morphs(value: Record<string, number>) {
    if (typeof value !== 'object' || value === null) {
      const text = `'morphs' must be an object of weights by name, like { smile: 0.7 }`;
      throwTovrelError('Mesh', `${text}, got ${describeValue(value)}`);
    }
    // Names that are left out keep their weight: assigning { smile: 0.7 } changes that one alone.
    // An unknown name gives a warning rather than an error, and the loop goes on.
    for (const [name, weight] of Object.entries(value)) {
      const index = this.morphNames.indexOf(name);
      if (this.morphWeights && index !== -1) {
        this.morphWeights[index] = requireNumber('Mesh', `morphs.${name}`, weight);
        continue;
      }
      const names = this.morphNames.map((other) => `'${other}'`).join(', ');
      const has = names === '' ? 'it has none' : `it has ${names}`;
      warnOnce(this, `Mesh '${this.name}': no morph target '${name}' - ${has}`);
    }
  }

  override localBounds(): Box3 {
    // InstancedMesh builds its instance boxes on this, so they follow the deformation too.
    return this.isDeformed ? deformedBounds(this) : super.localBounds();
  }
  override expandExactBounds(box: Box3): Box3 {
    if (!this.isDeformed) return this.expandBounds(box);
    // Deforms the geometry on the CPU at each call, which costs more than expandBounds(). The
    // margin is added after the world matrix and so is not scaled.
    const exact = new Box3().expandByPositions(deformGeometry(this)).applyMatrix4(this.worldMatrix);
    return box.union(widen(exact, this.shaderMargin));
  }
}
