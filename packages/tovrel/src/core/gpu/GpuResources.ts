/*
 * Keeps one set of stores for each kind of thing a scene draws, and issues the draw calls for
 * meshes, lines, points and sprites from them. A draw first asks its store for an up-to-date
 * vertex array, which may send data, then binds it and draws. Meanwhile each geometry, instanced
 * mesh or texture asked for is noted under the current owner. release() reads these notes to free
 * only what no other renderer has used. All stores but the data textures share one counts object.
 */
import type { Geometry } from '../geometry';
import type { Numbers } from '../math';
import { Texture } from '../materials';
import { Drawable, InstancedMesh, type Scene, type Skin } from '../scene';
import type { RenderTexture } from '../scene/renderTexture';
import { BoundState } from './BoundState';
import { DataTextures } from './DataTextures';
import { GpuTextures, type RenderTextureEntry } from './GpuTextures';
import { LineArrays, type LineArray } from './LineArrays';
import { MeshArrays, type MeshArray } from './MeshArrays';
import type { Program } from './ProgramCache';
import { SpriteArrays } from './SpriteArrays';

/** What a context holds of scenes. Things are sent when they are drawn, and again as far as they changed. */
export class GpuResources {
  readonly counts = { geometries: 0, textures: 0 };
  /** The renderer that draws now: it shares in whatever is used. */
  owner: object | null = null;
  /** What each renderer has used. */
  readonly #used = new Map<object, WeakSet<object>>();
  readonly #bound: BoundState;
  /** With normals, for pictures. */
  readonly #lit: MeshArrays;
  /** Without them, for depths. */
  readonly #plain: MeshArrays;
  readonly #lines: LineArrays;
  readonly #sprites: SpriteArrays;
  readonly #textures: GpuTextures;
  readonly #data: DataTextures;
  #corners: WebGLBuffer | null = null;

  constructor(readonly gl: WebGL2RenderingContext) {
    this.#bound = BoundState.of(gl);
    this.#lit = new MeshArrays(gl, this.#bound, this.counts);
    this.#plain = new MeshArrays(gl, this.#bound, this.counts);
    this.#lines = new LineArrays(gl, this.#bound, this.counts);
    this.#sprites = new SpriteArrays(gl, this.#bound, this.counts);
    this.#textures = new GpuTextures(gl, this.counts);
    this.#data = new DataTextures(gl);
  }

  /**
   * Without an owner nothing is noted. The sets are weak, so a note keeps no geometry or texture
   * alive, but the map holds its owners until release() or reset().
   */
  #use(source: object): void {
    if (!this.owner) return;
    const used = this.#used.get(this.owner);
    if (used) used.add(source);
    else this.#used.set(this.owner, new WeakSet([source]));
  }

  mesh(geometry: Geometry, instances: InstancedMesh | null, withNormals: boolean, tangents = false): MeshArray {
    // An instanced mesh has arrays of its own, kept under the mesh and not under its geometry, so
    // the mesh is what gets noted.
    this.#use(instances ?? geometry);
    const arrays = withNormals ? this.#lit : this.#plain;
    return arrays.current(geometry, instances, withNormals, tangents);
  }

  /** Draws whole triangles only. Returns how many. */
  drawTriangles(geometry: Geometry, instances: InstancedMesh | null, tangents = false): number {
    const { gl } = this;
    const { vao, indexType } = this.mesh(geometry, instances, true, tangents);
    this.#bound.bindVertexArray(vao);
    // A rest of one or two vertices is dropped: a drawnCount of 10 gives 9 vertices and 3
    // triangles, and with 4 instances 12 is returned.
    const count = Math.floor(geometry.drawnCount / 3) * 3;
    if (instances) {
      if (indexType) gl.drawElementsInstanced(gl.TRIANGLES, count, indexType, 0, instances.count);
      else gl.drawArraysInstanced(gl.TRIANGLES, 0, count, instances.count);
    } else if (indexType) {
      gl.drawElements(gl.TRIANGLES, count, indexType, 0);
    } else {
      gl.drawArrays(gl.TRIANGLES, 0, count);
    }
    return (count / 3) * (instances?.count ?? 1);
  }

  lines(geometry: Geometry): LineArray {
    this.#use(geometry);
    return this.#lines.current(geometry);
  }
  /** So many vertices make a segment: its body, or its body and two heads. */
  drawSegments(program: Program, geometry: Geometry, verticesEach: number): void {
    const { vao, texture, segments } = this.lines(geometry);
    program.set('uSegments', texture);
    program.set('uSegmentVertices', verticesEach);
    this.#bound.bindVertexArray(vao);
    // Two elements make a segment, and an odd one at the end is left out. With a drawnCount of 7
    // and 6 vertices each, 3 segments or 18 vertices are drawn, never more than the texture holds.
    const drawn = Math.min(segments, Math.floor(geometry.drawnCount / 2));
    this.gl.drawArrays(this.gl.TRIANGLES, 0, verticesEach * drawn);
  }

  /** Discs or squares of one size. */
  drawPoints(geometry: Geometry): void {
    const { vao } = this.mesh(geometry, null, false);
    this.#bound.bindVertexArray(vao);
    this.gl.drawArrays(this.gl.POINTS, 0, geometry.drawnVertices);
  }
  /** Quads of their own sizes; with a view the far ones first. */
  drawSprites(geometry: Geometry, view: Numbers | null): void {
    this.#use(geometry);
    const { vao, count } = this.#sprites.current(geometry, this.#cornerBuffer(), view);
    this.#bound.bindVertexArray(vao);
    this.gl.drawArraysInstanced(this.gl.TRIANGLE_STRIP, 0, 4, count);
  }
  #cornerBuffer(): WebGLBuffer {
    if (this.#corners) return this.#corners;
    const { gl } = this;
    this.#corners = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, this.#corners);
    // Four corners as pairs, in the order a triangle strip needs: the first number runs from 0 to
    // 1, the second from -1 to 1. All sprites share this one buffer, which is made at the first
    // need.
    gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([0, -1, 0, 1, 1, -1, 1, 1]), gl.STATIC_DRAW);
    return this.#corners;
  }

  jointTexture(skin: Skin, matrices: Float32Array): WebGLTexture {
    return this.#data.joints(skin, matrices);
  }
  morphTexture(geometry: Geometry): WebGLTexture {
    return this.#data.morphs(geometry);
  }
  renderTexture(texture: RenderTexture, samples: number): RenderTextureEntry {
    this.#use(texture);
    return this.#textures.renderTexture(texture, samples);
  }
  texture(texture: Texture): WebGLTexture {
    this.#use(texture);
    return this.#textures.get(texture);
  }

  /** A renderer goes: what no other one uses of its scene is freed. */
  release(owner: object, scene?: Scene): void {
    const used = this.#used.get(owner);
    // The owner's own notes must go before the check below, or it would count as another user and
    // nothing would be freed.
    this.#used.delete(owner);
    if (this.owner === owner) this.owner = null;
    if (!used || !scene) return;
    // A WeakSet can't be listed, so the scene is walked for candidates. The set takes care of
    // geometries and textures that several nodes share.
    const sources = new Set<object>();
    for (const picture of [scene.background, scene.environment]) if (picture instanceof Texture) sources.add(picture);
    scene.traverse((node) => {
      if (!(node instanceof Drawable)) return;
      sources.add(node.geometry);
      if (node instanceof InstancedMesh) sources.add(node);
      for (const [, texture] of node.material.allTextures) sources.add(texture);
    });
    for (const source of sources) {
      // Something is freed only if this owner used it and none of the remaining ones did. If two
      // renderers drew the same geometry, the first release keeps it and the second frees it.
      if (!used.has(source) || [...this.#used.values()].some((others) => others.has(source))) continue;
      for (const arrays of [this.#lit, this.#plain, this.#lines, this.#sprites]) arrays.delete(source);
      if (source instanceof Texture) this.#textures.delete(source);
    }
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    const vertices = [this.#lit, this.#plain, this.#lines, this.#sprites];
    for (const store of [...vertices, this.#textures, this.#data]) store.reset();
    this.#corners = null;
    this.#used.clear();
    // The stores hold this same object, so its numbers are set to zero and the object is not
    // replaced.
    this.counts.geometries = 0;
    this.counts.textures = 0;
  }
}
