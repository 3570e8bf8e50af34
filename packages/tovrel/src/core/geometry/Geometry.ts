import { checkOptions, describeValue, throwTovrelError } from '../checks';
import { Box3, crossVec3, normalizeVec3, subVec3, type Numbers } from '../math';

/** Numbers for each vertex. */
const VERTEX_ATTRIBUTES = {
  positions: 3,
  normals: 3,
  uvs: 2,
  uvs2: 2,
  colors: 3,
  sizes: 1,
  opacities: 1,
  angles: 1,
} as const;
export type VertexAttribute = keyof typeof VERTEX_ATTRIBUTES;

/** The attributes that may be missing and are plain fields: all but the positions and the normals. */
const OPTIONAL_ATTRIBUTES = ['uvs', 'uvs2', 'colors', 'sizes', 'opacities', 'angles'] as const;

export interface GeometryOptions {
  /** x, y and z of each vertex. */
  positions: Numbers;
  /** Where each vertex faces. Worked out by default. */
  normals?: Numbers | null;
  /** Where each vertex lies on a picture, from 0 to 1. */
  uvs?: Numbers | null;
  uvs2?: Numbers | null;
  /** Red, green and blue of each vertex, for `vertexColors`. */
  colors?: Numbers | null;
  sizes?: Numbers | null;
  opacities?: Numbers | null;
  angles?: Numbers | null;
  /** Vertices by their number, three for each triangle and two for each line. By default all in order. */
  indices?: Numbers | null;
}

/** What made a geometry: saved in place of its arrays. */
export type GeometrySource = { readonly type: string } & Record<string, unknown>;

export interface MorphTarget {
  positions: Float32Array;
  normals?: Float32Array;
  /** At least the largest distance by which the target moves a vertex. */
  reach: number;
}

/** What skinned and morphed meshes need of their vertices: four joints and weights for each, and the targets. */
export interface Deform {
  joints?: Float32Array;
  weights?: Float32Array;
  targets?: MorphTarget[];
}

function readAttribute(name: string, value: unknown, perVertex: number, vertexCount?: number): Float32Array {
  if (typeof value !== 'object' || value === null || !('length' in value) || typeof value.length !== 'number') {
    return throwTovrelError('Geometry', `'${name}' must be an array of numbers, got ${describeValue(value)}`);
  }
  const { length } = value;
  if (length % perVertex !== 0) {
    throwTovrelError('Geometry', `'${name}' has ${length} numbers - expected ${perVertex} per vertex`);
  }
  if (vertexCount !== undefined && length !== vertexCount * perVertex) {
    const entries = length / perVertex;
    throwTovrelError('Geometry', `'${name}' has ${entries} entries but 'positions' has ${vertexCount} vertices`);
  }
  const numbers = new Float32Array(value as Numbers);
  const wrong = numbers.findIndex(Number.isNaN);
  if (wrong !== -1) throwTovrelError('Geometry', `'${name}' contains a non-number at index ${wrong}`);
  return numbers;
}

function readIndices(value: Numbers, vertexCount: number): Uint16Array | Uint32Array {
  let largest = -1;
  for (let i = 0; i < value.length; i++) {
    const index = value[i]!;
    if (!Number.isInteger(index) || index < 0) {
      const found = describeValue(index);
      throwTovrelError('Geometry', `'indices' must be whole numbers 0 or more, found ${found} at ${i}`);
    }
    if (index > largest) largest = index;
  }
  if (largest >= vertexCount) {
    const text = `'indices' refers to vertex ${largest} but there are only ${vertexCount} vertices`;
    throwTovrelError('Geometry', text);
  }
  return vertexCount > 65535 ? new Uint32Array(value) : new Uint16Array(value);
}

/** One entry for each index, so that no two triangles share a vertex. */
function spread(values: Float32Array, indices: Numbers, perVertex: number): Float32Array {
  const out = new Float32Array(indices.length * perVertex);
  for (let i = 0; i < indices.length; i++) {
    for (let k = 0; k < perVertex; k++) out[i * perVertex + k] = values[indices[i]! * perVertex + k]!;
  }
  return out;
}

/** The vertices of one drawable. `version` rises with every change, so that the graphics card gets only what is new. */
export class Geometry {
  static readonly name: string = 'Geometry';
  static readonly OPTIONS: readonly string[] = [...Object.keys(VERTEX_ATTRIBUTES), 'indices'];

  positions: Float32Array;
  uvs: Float32Array | null = null;
  uvs2: Float32Array | null = null;
  colors: Float32Array | null = null;
  sizes: Float32Array | null = null;
  opacities: Float32Array | null = null;
  angles: Float32Array | null = null;
  indices: Uint16Array | Uint32Array | null = null;
  version = 0;
  /** What changed in the latest step of the version; null for everything. */
  changedOnly: VertexAttribute[] | null = null;
  /** How many elements are drawn; null for all. */
  drawCount: number | null = null;
  source: GeometrySource | null = null;
  deform: Deform | null = null;

  #normals: Float32Array | null = null;
  /** Nobody gave the normals: they are worked out anew after a change. */
  #normalsAreOurs = false;
  #bounds: Box3 | null = null;
  #disposers = new Set<() => void>();

  constructor(options: GeometryOptions) {
    checkOptions('Geometry', options, Geometry.OPTIONS);
    if (!options?.positions) {
      throwTovrelError('Geometry', "'positions' is required - an array of x, y, z per vertex");
    }
    this.positions = readAttribute('positions', options.positions, 3);
    const count = this.vertexCount;
    if (options.normals) this.#normals = readAttribute('normals', options.normals, 3, count);
    for (const name of OPTIONAL_ATTRIBUTES) {
      const value = options[name];
      if (value) this[name] = readAttribute(name, value, VERTEX_ATTRIBUTES[name], count);
    }
    if (options.indices) this.indices = readIndices(options.indices, count);
  }

  get vertexCount(): number {
    return this.positions.length / 3;
  }
  get elementCount(): number {
    return this.indices?.length ?? this.vertexCount;
  }
  get drawnCount(): number {
    return this.#drawnOf(this.elementCount);
  }
  get drawnVertices(): number {
    return this.#drawnOf(this.vertexCount);
  }
  #drawnOf(count: number): number {
    return this.drawCount === null ? count : Math.min(count, Math.max(0, this.drawCount));
  }

  get hasNormals(): boolean {
    return this.#normals !== null;
  }
  get normals(): Float32Array {
    if (!this.#normals) {
      this.computeNormals();
      this.#normalsAreOurs = true;
    }
    return this.#normals!;
  }
  set normals(values: Float32Array) {
    this.#normals = values;
    this.#normalsAreOurs = false;
  }

  get bounds(): Box3 {
    return (this.#bounds ??= new Box3().expandByPositions(this.positions));
  }

  /** To call after the arrays were changed in place. */
  needsUpdate(): this {
    this.source = null;
    if (this.#normalsAreOurs) this.#normals = null;
    this.#normalsAreOurs = false;
    return this.#raiseVersion();
  }

  #raiseVersion(): this {
    this.changedOnly = null;
    this.version += 1;
    this.#bounds = null;
    return this;
  }

  /** Smooth where triangles share a vertex, larger triangles counting more. `flat` gives each triangle its own. */
  computeNormals({ flat = false }: { flat?: boolean } = {}): this {
    if (flat && this.indices) this.#unindex(this.indices);
    const normals = new Float32Array(this.positions.length);
    const corner = (element: number) => (this.indices ? this.indices[element]! : element) * 3;
    const [ab, ac, face] = [new Float32Array(3), new Float32Array(3), new Float32Array(3)];
    for (let i = 0; i + 2 < this.elementCount; i += 3) {
      const corners = [corner(i), corner(i + 1), corner(i + 2)] as const;
      const [a, b, c] = corners.map((start) => this.positions.subarray(start, start + 3)) as [
        Float32Array,
        Float32Array,
        Float32Array,
      ];
      crossVec3(face, subVec3(ab, b, a), subVec3(ac, c, a));
      for (const start of corners) {
        for (let k = 0; k < 3; k++) normals[start + k]! += face[k]!;
      }
    }
    for (let i = 0; i < normals.length; i += 3) {
      const normal = normals.subarray(i, i + 3);
      normalizeVec3(normal, normal);
    }
    this.normals = normals;
    return this.#raiseVersion();
  }

  #unindex(indices: Numbers): void {
    this.positions = spread(this.positions, indices, 3);
    for (const name of OPTIONAL_ATTRIBUTES) {
      const values = this[name];
      if (values) this[name] = spread(values, indices, VERTEX_ATTRIBUTES[name]);
    }
    const { deform } = this;
    if (deform) {
      if (deform.joints) deform.joints = spread(deform.joints, indices, 4);
      if (deform.weights) deform.weights = spread(deform.weights, indices, 4);
      for (const target of deform.targets ?? []) {
        target.positions = spread(target.positions, indices, 3);
        if (target.normals) target.normals = spread(target.normals, indices, 3);
      }
    }
    this.indices = null;
    this.source = null;
  }

  clone(): Geometry {
    const copy = new Geometry({ ...this.#arrays(), positions: this.positions });
    copy.drawCount = this.drawCount;
    copy.source = this.source && { ...this.source };
    copy.deform = structuredClone(this.deform);
    return copy;
  }

  #arrays(): GeometryOptions {
    const { positions, uvs, uvs2, colors, sizes, opacities, angles, indices } = this;
    return { positions, normals: this.#normals, uvs, uvs2, colors, sizes, opacities, angles, indices };
  }

  dispose(): void {
    for (const dispose of this.#disposers) dispose();
  }
  onDispose(callback: () => void): () => void {
    this.#disposers.add(callback);
    return () => this.#disposers.delete(callback);
  }

  toJSON(): Record<string, unknown> {
    if (this.source) return { ...this.source };
    const present = Object.entries(this.#arrays()).filter(([, values]) => values !== null);
    return Object.fromEntries(present.map(([name, values]) => [name, Array.from(values as Numbers)]));
  }
}
