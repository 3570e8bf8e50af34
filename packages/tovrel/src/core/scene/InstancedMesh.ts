/*
 * Keeps a 4×4 matrix and, once it is needed, a linear colour for each instance in flat arrays, and
 * works out the bounds of all of them together. The length of the matrix array sets the capacity,
 * while `count` says how many are drawn. setInstance(), setColor(), reserve() and needsUpdate()
 * raise version counters, and the cached bounds and mirror test compare these to see whether they
 * still hold. Code that writes into the arrays directly therefore has to call needsUpdate()
 * afterwards. Bounds also rest on `worldMatrix`, which must be up to date first.
 */
import { describeValue, throwTovrelError, type Hints } from '../checks';
import {
  Box3,
  composeMat4,
  Euler,
  multiplyMat4,
  Quat,
  quatFromEuler,
  setIdentityMat4,
  Vec3,
  type Numbers,
  type QuatInput,
  type VectorInput,
} from '../math';
import type { Geometry } from '../geometry';
import { Color, type ColorInput } from '../materials/Color';
import { Drawable, type DrawableOptions } from './Drawable';
import { parseInstanceLabels, type InstanceLabels, type InstanceLabelsInput } from './labelPlacement';
import { Mesh, type MeshOptions } from './Mesh';

export interface InstanceOptions {
  /** `[x, y, z]`. The middle by default. */
  position?: VectorInput;
  /** In radians around x, y and z. */
  rotation?: Euler | Numbers;
  /** In place of `rotation`. */
  quaternion?: QuatInput;
  /** A number, or `[x, y, z]`. 1 by default; with 0 it is hidden. */
  scale?: VectorInput;
  /** Times the material's colour. */
  color?: ColorInput;
}

export interface InstancedMeshOptions<Row = unknown> extends DrawableOptions<Row> {
  /** One row for each instance. Handlers, tooltips and labels get it. */
  data?: readonly Row[] | Row;
  /** By default as many as there are `instances`, or rows of `data`. */
  count?: number;
  /** The place and the colour of each. */
  instances?: readonly InstanceOptions[];
  /** In place of `instances`: 16 numbers for each. */
  instanceMatrices?: Numbers;
  /** Red, green and blue for each, as linear light. */
  instanceColors?: Numbers;
  /** A text at each instance, or at some: `{ text: (row) => row.name }`. */
  labels?: InstanceLabelsInput<Row> | null;
}

const INSTANCE_KEYS = ['position', 'rotation', 'quaternion', 'scale', 'color'];

interface CachedBounds {
  box: Box3;
  worldMatrix: Float32Array;
  /** All else that the box was made for. */
  key: readonly unknown[];
}

/**
 * Scratch objects shared by all instanced meshes: setInstance() fills the first four and
 * eachInstanceBox() fills `placed`, so their values hold just until the next call.
 */
const position = new Vec3();
const scale = new Vec3();
const quaternion = new Quat();
const angles = new Euler();
const placed = new Float32Array(16);

/** An instance scaled to nothing is not there. */
export function isHiddenInstance(matrices: Numbers, index: number): boolean {
  // Matrices lie column by column, so the three axes start at 0, 4 and 8. All nine numbers must be
  // 0: a scale of [1, 0, 1] flattens an instance but does not hide it. The translation is not
  // looked at.
  const start = index * 16;
  for (const column of [0, 4, 8]) {
    for (let row = 0; row < 3; row++) if (matrices[start + column + row] !== 0) return false;
  }
  return true;
}

function isMirrored(m: Numbers, start: number): boolean {
  // The sign of the 3×3 determinant tells: the first axis dotted with the cross product of the
  // other two. A scale of [-1, 1, 1] gives -1 and is mirrored, [-1, -1, 1] gives 1 and is not, and
  // a hidden instance gives 0 and does not count.
  const [x, y, z] = [start, start + 4, start + 8];
  const across = m[y + 1]! * m[z + 2]! - m[y + 2]! * m[z + 1]!;
  const up = m[y + 2]! * m[z]! - m[y]! * m[z + 2]!;
  const along = m[y]! * m[z + 1]! - m[y + 1]! * m[z]!;
  return m[x]! * across + m[x + 1]! * up + m[x + 2]! * along < 0;
}

function identityMatrices(capacity: number, kept: Float32Array = new Float32Array()): Float32Array {
  const matrices = new Float32Array(capacity * 16);
  // Identity goes just into the places after `kept`. With capacity 3 and 16 kept numbers, it is
  // written at 16 and 32, and the kept matrix fills 0 to 15. `kept` must not be longer than the
  // new array, or set() throws.
  for (let start = kept.length; start < matrices.length; start += 16) {
    setIdentityMat4(matrices.subarray(start, start + 16));
  }
  matrices.set(kept);
  return matrices;
}

/** One geometry drawn many times, each with its own place and, if it likes, colour. */
export class InstancedMesh<Row = unknown> extends Mesh<Row> {
  static override readonly name: string = 'InstancedMesh';
  static override readonly type: string = 'instanced-mesh';
  static override readonly OPTIONS: readonly string[] = [
    ...Drawable.OPTIONS,
    'count',
    'instances',
    'instanceMatrices',
    'instanceColors',
    'labels',
  ];
  static override readonly HINTS: Hints = Drawable.HINTS;

  /** How many are drawn. There may be places for more. */
  count: number;
  instanceMatrices: Float32Array;
  instanceColors: Float32Array | null = null;
  labels: InstanceLabels | InstanceLabels[] | null;
  version = 0;
  /**
   * Raised when matrices change, `colorVersion` when colours do, and `version` with either of
   * them.
   */
  matrixVersion = 0;
  colorVersion = 0;
  #bounds: CachedBounds | null = null;
  /**
   * The -1 matches no real version, so the first read of `hasMirrored` does the work.
   */
  #mirrored = { version: -1, count: 0, some: false };

  constructor(options: InstancedMeshOptions<Row>) {
    super(options as MeshOptions<Row>);
    this.labels = parseInstanceLabels('InstancedMesh', options.labels as InstanceLabelsInput);
    const { instances, instanceMatrices, instanceColors, data } = options;
    // An explicit `count` wins, then the length of `instances`, then the rows of an array in
    // `data`. `instanceMatrices` alone gives no count and ends in the error below.
    const count = options.count ?? instances?.length ?? (Array.isArray(data) ? data.length : undefined);
    if (!Number.isInteger(count) || count! < 0) {
      throwTovrelError('InstancedMesh', `'count' must be a whole number, got ${describeValue(count)}`);
    }
    this.count = count!;
    this.instanceMatrices = identityMatrices(this.count);
    // With more `instances` than `count`, setInstance() throws on the first index past the end;
    // with fewer, the rest stay at identity.
    instances?.forEach((instance, i) => this.setInstance(i, instance));
    if (instanceMatrices) {
      this.#checkLength('instanceMatrices', instanceMatrices, 16, '16 per instance');
      // Comes after `instances`, so these matrices replace the ones composed there, while colours
      // set there stay unless `instanceColors` is given too.
      this.instanceMatrices.set(instanceMatrices);
    }
    if (instanceColors) {
      this.#checkLength('instanceColors', instanceColors, 3, 'linear rgb per instance');
      this.instanceColors = new Float32Array(instanceColors);
    }
  }

  #checkLength(name: string, values: Numbers, each: number, meaning: string): void {
    if (values.length === this.count * each) return;
    throwTovrelError('InstancedMesh', `'${name}' needs ${this.count * each} numbers (${meaning})`);
  }

  get capacity(): number {
    return this.instanceMatrices.length / 16;
  }
  protected override get hasRows(): boolean {
    return true;
  }

  #checkIndex(index: number): void {
    if (Number.isInteger(index) && index >= 0 && index < this.capacity) return;
    throwTovrelError('InstancedMesh', `instance ${describeValue(index)} is out of range 0-${this.capacity - 1}`);
  }

  /** Writes a whole instance: what is left out is as for a new one. Only the colour stays. */
  setInstance(index: number, options: InstanceOptions): this {
    // The limit is the capacity, not `count`, so places made by reserve() can be filled before
    // they are drawn.
    this.#checkIndex(index);
    const wrong = Object.keys(options).find((key) => !INSTANCE_KEYS.includes(key));
    if (wrong !== undefined) {
      const text = `unknown instance option '${wrong}' - expected position, rotation, quaternion, scale or color`;
      throwTovrelError('InstancedMesh', text);
    }
    position.copy(options.position ?? 0, 'InstancedMesh');
    scale.copy(options.scale ?? 1, 'InstancedMesh');
    // A quaternion wins when a rotation is given as well.
    if (options.quaternion) {
      quaternion.copy(options.quaternion, 'InstancedMesh').normalize();
    } else if (options.rotation) {
      const { x, y, z } = angles.copy(options.rotation, 'InstancedMesh');
      quatFromEuler(quaternion, x, y, z);
    } else {
      quaternion.identity();
    }
    // Parsed before anything is written, so a colour that throws leaves the matrix and the
    // versions as they were.
    const color = options.color === undefined ? null : Color.fromInput(options.color, 'InstancedMesh');
    composeMat4(this.instanceMatrices, quaternion, position, scale, index * 16);
    this.matrixVersion += 1;
    // #writeColor() raises `version` itself, so one call raises it once whether or not there is a
    // colour.
    if (color) return this.#writeColor(index, color);
    this.version += 1;
    return this;
  }

  setColor(index: number, color: ColorInput): this {
    this.#checkIndex(index);
    return this.#writeColor(index, Color.fromInput(color, 'InstancedMesh'));
  }
  #writeColor(index: number, color: Color): this {
    // Made at the first colour and filled with 1: colours multiply the material's, so instances
    // without their own look unchanged.
    this.instanceColors ??= new Float32Array(this.capacity * 3).fill(1);
    this.instanceColors.set(color, index * 3);
    this.colorVersion += 1;
    this.version += 1;
    return this;
  }

  /** Makes places for so many instances. `count` still says how many are drawn. */
  reserve(capacity: number): this {
    // Never shrinks, and written as a negation so that NaN also ends here.
    if (!(capacity > this.capacity)) return this;
    // Growing replaces the arrays, so a reference taken earlier no longer points at the live data.
    this.instanceMatrices = identityMatrices(capacity, this.instanceMatrices);
    if (this.instanceColors) {
      const colors = new Float32Array(capacity * 3).fill(1);
      colors.set(this.instanceColors);
      this.instanceColors = colors;
    }
    return this.needsUpdate();
  }

  /** To call after the arrays were changed in place. */
  needsUpdate(): this {
    this.version += 1;
    this.matrixVersion += 1;
    this.colorVersion += 1;
    return this;
  }

  /** Some instances are mirrored: what is the outside of the others is their inside. */
  get hasMirrored(): boolean {
    const { matrixVersion: version, count } = this;
    // `count` is compared too, because it can change without a new version and bring in or drop a
    // mirrored instance.
    if (this.#mirrored.version !== version || this.#mirrored.count !== count) {
      let some = false;
      for (let index = 0; index < count && !some; index++) some = isMirrored(this.instanceMatrices, index * 16);
      this.#mirrored = { version, count, some };
    }
    return this.#mirrored.some;
  }

  eachInstanceBox(
    callback: (
      minX: number,
      minY: number,
      minZ: number,
      maxX: number,
      maxY: number,
      maxZ: number,
      index: number,
    ) => void,
  ): void {
    // For a deformed mesh this is the deformed box, because Mesh overrides localBounds().
    const local = this.localBounds();
    if (local.isEmpty()) return;
    const centre = local.getCenter();
    const half = local.getSize().multiplyScalar(0.5);
    const [at, reach] = [
      [0, 0, 0],
      [0, 0, 0],
    ];
    for (let index = 0; index < Math.min(this.count, this.capacity); index++) {
      if (isHiddenInstance(this.instanceMatrices, index)) continue;
      const m = multiplyMat4(placed, this.worldMatrix, this.instanceMatrices, index * 16);
      for (let row = 0; row < 3; row++) {
        const [x, y, z] = [m[row]!, m[4 + row]!, m[8 + row]!];
        at[row] = x * centre.x + y * centre.y + z * centre.z + m[12 + row]!;
        // Absolute values give the half size of the upright box around the turned one. With half
        // sizes 1, 2, 3 and a quarter turn about z, the x row is (0, -1, 0) and the reach along x
        // is 2.
        reach[row] = Math.abs(x) * half.x + Math.abs(y) * half.y + Math.abs(z) * half.z;
      }
      const [x, y, z] = at as [number, number, number];
      const [rx, ry, rz] = reach as [number, number, number];
      callback(x - rx, y - ry, z - rz, x + rx, y + ry, z + rz, index);
    }
  }

  override expandBounds(box: Box3): Box3 {
    const geometry: Geometry = this.geometry;
    const margin = this.shaderMargin;
    const key = [this.matrixVersion, this.count, geometry, geometry.version, margin];
    const cached = this.#bounds;
    // A deformed mesh is measured anew each time, since nothing in the key follows its
    // deformation.
    const holds =
      cached !== null &&
      !this.isDeformed &&
      cached.key.every((value, i) => value === key[i]) &&
      cached.worldMatrix.every((value, i) => value === this.worldMatrix[i]);
    if (holds) return box.union(cached.box);
    const all = new Box3();
    this.eachInstanceBox((x0, y0, z0, x1, y1, z1) => {
      // The margin is added after the world matrix, so the node's scale does not change it.
      all.expandByXYZ(x0 - margin, y0 - margin, z0 - margin);
      all.expandByXYZ(x1 + margin, y1 + margin, z1 + margin);
    });
    // The matrix is copied because `worldMatrix` is rewritten in place; holding the same object
    // would make the comparison above succeed every time.
    this.#bounds = { box: all, worldMatrix: this.worldMatrix.slice(), key };
    return box.union(all);
  }
  override expandExactBounds(box: Box3): Box3 {
    // The exact version in Mesh places the geometry once by the world matrix and would miss the
    // instances.
    return this.expandBounds(box);
  }

  override cloneOptions(): InstancedMeshOptions {
    return { ...super.cloneOptions(), count: this.count, labels: this.labels };
  }
  /** Copies hold the instances that are drawn, not the places kept for more. */
  #drawnInstances(): { instanceMatrices: Float32Array; instanceColors: Float32Array | null } {
    const instanceColors = this.instanceColors?.slice(0, this.count * 3) ?? null;
    return { instanceMatrices: this.instanceMatrices.slice(0, this.count * 16), instanceColors };
  }
  override clone(options?: { deep?: boolean }): this {
    // The constructor has just made identity matrices for `count`, and these copies take their
    // place. The clone's capacity thus equals the number drawn, without the reserve.
    return Object.assign(super.clone(options), this.#drawnInstances());
  }
  protected override jsonOptions(): Record<string, unknown> {
    const { instanceMatrices, instanceColors } = this.#drawnInstances();
    return {
      ...super.jsonOptions(),
      count: this.count,
      instanceMatrices: Array.from(instanceMatrices),
      ...(instanceColors && { instanceColors: Array.from(instanceColors) }),
    };
  }
}
