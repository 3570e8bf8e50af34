/*
 * Builds vertex arrays for meshes and later sends only what changed into the same buffers.
 * current() takes one of three ways: it returns the array as it is, updates it, or makes a new one
 * when the layout key or the geometry differs. Equal keys mean equal buffer lengths, which is why
 * the updates can write without making room. Version numbers and counts of what was sent, kept on
 * each array, decide what has to go again.
 */
import { ATTRIBUTE_LOCATIONS as AT } from '../../shaders/attributes';
import type { Geometry } from '../geometry';
import type { InstancedMesh } from '../scene';
import { computeTangents } from './computeTangents';
import { VertexArrays, type VertexArray } from './VertexArrays';

type Name = 'positions' | 'normals' | 'uvs' | 'uvs2' | 'colors';

/**
 * Floats for each vertex. The names are also the geometry's own fields, from which valuesOf()
 * reads.
 */
const ATTRIBUTES: readonly [name: Name, location: number, size: number][] = [
  ['positions', AT.position, 3],
  ['normals', AT.normal, 3],
  ['uvs', AT.uv, 2],
  ['uvs2', AT.uv2, 2],
  ['colors', AT.color, 3],
];

export interface MeshArray extends VertexArray {
  /**
   * The WebGL type of the indices, or 0 when there are none.
   */
  indexType: number;
  /** What the buffers were made for: with other lengths they are made anew. */
  layout: string;
  hasTangents: boolean;
  attributes: Map<Name, WebGLBuffer>;
  /** How many vertices were sent of each attribute, and the least of them. */
  filled: Map<Name, number>;
  filledTo: number;
  tangents: WebGLBuffer | null;
  indices: WebGLBuffer | null;
  matrices: WebGLBuffer | null;
  colors: WebGLBuffer | null;
  instanceVersion: number;
  matrixVersion: number;
  colorVersion: number;
  /**
   * How many instances the buffers hold in their present state; those beyond it may be out of
   * date.
   */
  instancesSent: number;
}

export class MeshArrays extends VertexArrays<MeshArray> {
  /** Made or brought up to date. Without normals it serves passes that draw no colour. */
  current(
    geometry: Geometry,
    instances: InstancedMesh | null,
    withNormals: boolean,
    wantsTangents: boolean,
  ): MeshArray {
    const source = instances ?? geometry;
    const known = this.get(source);
    if (known && isCurrent(known, geometry, instances) && (known.hasTangents || !wantsTangents)) return known;
    // Asked before all else: working them out raises the geometry's version.
    const normals = withNormals ? geometry.normals : null;
    const sameGeometry = known?.geometry === geometry;
    // Tangents once made are kept for the same geometry, even for a caller that doesn't want them.
    // Otherwise two materials taking turns on one mesh would change the layout, and have the
    // arrays made anew, at each draw.
    const hasTangents = normals !== null && (wantsTangents || Boolean(sameGeometry && known.hasTangents));
    const layout = layoutKey(geometry, instances, withNormals, hasTangents);
    if (!known || !sameGeometry || known.layout !== layout) {
      const made = this.#create(geometry, instances, withNormals, hasTangents, layout);
      this.set(source, made);
      return made;
    }
    this.#updateVertices(known, withNormals);
    if (instances) this.#updateInstances(known, instances);
    return known;
  }

  #create(
    geometry: Geometry,
    instances: InstancedMesh | null,
    withNormals: boolean,
    hasTangents: boolean,
    layout: string,
  ): MeshArray {
    const { gl } = this;
    const { vao, buffers, add } = this.begin();
    const attributes = new Map<Name, WebGLBuffer>();
    for (const [name, location, size] of ATTRIBUTES) {
      const data = valuesOf(geometry, name, withNormals);
      if (data) attributes.set(name, add(data, [{ location, size }]));
    }
    // What is missing reads as this in all vertex arrays.
    gl.vertexAttrib2f(AT.uv, 0, 0);
    // White, so that a mesh without colours of its own keeps those of its material when they are
    // multiplied.
    gl.vertexAttrib3f(AT.color, 1, 1, 1);
    gl.vertexAttrib3f(AT.instanceColor, 1, 1, 1);

    const tangents = hasTangents ? add(computeTangents(geometry), [{ location: AT.tangent, size: 4 }]) : null;
    const { joints, weights } = geometry.deform ?? {};
    if (withNormals && joints && weights) {
      add(joints, [{ location: AT.joints, size: 4 }]);
      add(weights, [{ location: AT.weights, size: 4 }]);
    }
    // A matrix takes four locations in a row, one for each column. The columns start at floats 0,
    // 4, 8 and 12 of the 16, and the divisor below moves on by one matrix for each instance and
    // not for each vertex.
    const columns = [0, 1, 2, 3].map((column) => ({
      location: AT.instanceMatrix + column,
      size: 4,
      offset: column * 4,
    }));
    const matrices = instances && add(instances.instanceMatrices, columns, { stride: 16, divisor: 1 });
    const colors =
      instances?.instanceColors &&
      add(instances.instanceColors, [{ location: AT.instanceColor, size: 3 }], { divisor: 1 });
    let indices: WebGLBuffer | null = null;
    if (geometry.indices) {
      indices = gl.createBuffer();
      buffers.push(indices);
      // This binding is recorded in the vertex array that is bound at the moment, so it must
      // happen while the new one still is.
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, indices);
      gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, geometry.indices, gl.STATIC_DRAW);
    }
    // The lists were handed over in full, so the counts start at vertexCount and capacity, even if
    // less is drawn at first.
    return {
      vao,
      buffers,
      geometry,
      version: geometry.version,
      indexType: geometry.indices ? (isWide(geometry) ? gl.UNSIGNED_INT : gl.UNSIGNED_SHORT) : 0,
      layout,
      hasTangents,
      attributes,
      filled: new Map([...attributes.keys()].map((name) => [name, geometry.vertexCount])),
      filledTo: geometry.vertexCount,
      tangents,
      indices,
      matrices,
      colors: colors ?? null,
      instanceVersion: instances?.version ?? 0,
      matrixVersion: instances?.matrixVersion ?? 0,
      colorVersion: instances?.colorVersion ?? 0,
      instancesSent: instances?.capacity ?? 0,
    };
  }

  /** Sends what changed, and of a growing geometry only as far as it is drawn. */
  #updateVertices(array: MeshArray, withNormals: boolean): void {
    const { gl } = this;
    const { geometry } = array;
    // Indices can point at any vertex, so all must be there. Without them only the drawn ones are
    // needed, which spares a growing geometry from sending its unused end.
    const needed = geometry.indices ? geometry.vertexCount : geometry.drawnVertices;
    const changed = array.version !== geometry.version;
    if (!changed && array.filledTo >= needed) return;
    // The geometry's list tells of its last change only. If version 4 was sent and it is now 5,
    // the list is enough; at 6 a change was missed in between, and everything counts as changed.
    const changedOnly = geometry.version === array.version + 1 ? geometry.changedOnly : null;
    const hasChanged = (name: Name) => changed && (changedOnly === null || changedOnly.includes(name));
    for (const [name, , size] of ATTRIBUTES) {
      const buffer = array.attributes.get(name);
      const data = valuesOf(geometry, name, withNormals);
      if (!buffer || !data) continue;
      // An unchanged attribute goes again only if more is drawn than was sent. With 100 vertices
      // filled and 150 needed, all 150 are sent from the start.
      if (!hasChanged(name) && array.filled.get(name)! >= needed) continue;
      gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
      gl.bufferSubData(gl.ARRAY_BUFFER, 0, data, 0, needed * size);
      // This can also fall. If 50 of 100 vertices were sent after a change, the rest are old, and
      // drawing 80 later must send them.
      array.filled.set(name, needed);
    }
    array.filledTo = [...array.filled.values()].reduce((least, count) => Math.min(least, count), Infinity);
    if (array.tangents && (hasChanged('positions') || hasChanged('normals') || hasChanged('uvs'))) {
      gl.bindBuffer(gl.ARRAY_BUFFER, array.tangents);
      gl.bufferSubData(gl.ARRAY_BUFFER, 0, computeTangents(geometry));
    }
    if (changed && changedOnly === null && array.indices && geometry.indices) {
      // The index buffer's binding belongs to the bound vertex array. With another one bound, the
      // next line would give that one these indices.
      this.bound.bindVertexArray(array.vao);
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, array.indices);
      gl.bufferSubData(gl.ELEMENT_ARRAY_BUFFER, 0, geometry.indices);
    }
    array.version = geometry.version;
  }

  #updateInstances(array: MeshArray, instances: InstancedMesh): void {
    const { gl } = this;
    // The count can grow while the version stays the same. Then matrices and colours both go
    // again, as neither buffer is sure to be right beyond the old count.
    const more = instances.count > array.instancesSent;
    if (array.instanceVersion === instances.version && !more) return;
    if (array.matrices && (more || array.matrixVersion !== instances.matrixVersion)) {
      gl.bindBuffer(gl.ARRAY_BUFFER, array.matrices);
      gl.bufferSubData(gl.ARRAY_BUFFER, 0, instances.instanceMatrices, 0, instances.count * 16);
    }
    if (array.colors && instances.instanceColors && (more || array.colorVersion !== instances.colorVersion)) {
      gl.bindBuffer(gl.ARRAY_BUFFER, array.colors);
      gl.bufferSubData(gl.ARRAY_BUFFER, 0, instances.instanceColors, 0, instances.count * 3);
    }
    array.instanceVersion = instances.version;
    array.matrixVersion = instances.matrixVersion;
    array.colorVersion = instances.colorVersion;
    array.instancesSent = instances.count;
  }
}

/** The short way for what did not change since the last frame. */
function isCurrent(array: MeshArray, geometry: Geometry, instances: InstancedMesh | null): boolean {
  // With indices #updateVertices() sends all vertices, so filledTo matters only without them.
  return (
    array.geometry === geometry &&
    array.version === geometry.version &&
    (array.indexType !== 0 || array.filledTo >= geometry.drawnVertices) &&
    (!instances || (array.instanceVersion === instances.version && array.instancesSent >= instances.count))
  );
}

function valuesOf(geometry: Geometry, name: Name, withNormals: boolean): Float32Array | null {
  // The normals are read only when wanted, because asking for them can work them out and raise the
  // geometry's version.
  return name === 'normals' ? (withNormals ? geometry.normals : null) : geometry[name];
}

function isWide({ indices }: Geometry): boolean {
  return indices instanceof Uint32Array;
}

function layoutKey(
  geometry: Geometry,
  instances: InstancedMesh | null,
  withNormals: boolean,
  hasTangents: boolean,
): string {
  const { positions, uvs, uvs2, colors, indices, deform } = geometry;
  const lists = [positions, uvs, uvs2, colors, indices, instances?.instanceMatrices, instances?.instanceColors];
  // A missing list gives an empty place, unlike an empty one, which gives 0. With 24 position
  // values, 36 short indices, normals and nothing else the key is
  // "24,,,,36,,,false,true,false,false".
  const lengths = lists.map((list) => list?.length ?? '');
  return [...lengths, isWide(geometry), withNormals, hasTangents, Boolean(deform?.joints)].join(',');
}
