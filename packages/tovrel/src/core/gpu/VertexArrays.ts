import type { Geometry } from '../geometry';
import type { BoundState } from './BoundState';
import { GpuCopies } from './GpuCopies';

export interface VertexArray {
  vao: WebGLVertexArrayObject;
  buffers: WebGLBuffer[];
  /** Where the shader looks up what it cannot have as an attribute. */
  texture?: WebGLTexture;
  geometry: Geometry;
  /** The geometry's version that was sent. */
  version: number;
}

/** Vertex arrays by what they were made for: a geometry, or an instanced mesh. They go when their geometry does. */
export class VertexArrays<Entry extends VertexArray> {
  readonly #entries = new GpuCopies<Entry>((entry) => this.#free(entry));

  constructor(
    readonly gl: WebGL2RenderingContext,
    readonly bound: BoundState,
    readonly counts: { geometries: number },
  ) {}

  get(source: object): Entry | undefined {
    return this.#entries.get(source);
  }
  /** Puts an entry in the place of an earlier one. */
  set(source: object, entry: Entry): void {
    this.counts.geometries += 1;
    this.#entries.set(source, entry, entry.geometry);
  }
  delete(source: object): void {
    this.#entries.delete(source);
  }

  #free({ vao, buffers, texture }: Entry): void {
    this.counts.geometries -= 1;
    this.bound.forget(vao);
    this.gl.deleteVertexArray(vao);
    for (const buffer of buffers) this.gl.deleteBuffer(buffer);
    if (texture) this.gl.deleteTexture(texture);
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    this.#entries.reset();
  }

  /** A new vertex array, bound, and what adds buffers to it. */
  begin(): { vao: WebGLVertexArrayObject; buffers: WebGLBuffer[]; add: AddBuffer } {
    const { gl } = this;
    const vao = gl.createVertexArray();
    const buffers: WebGLBuffer[] = [];
    this.bound.bindVertexArray(vao);
    const add: AddBuffer = (data, attributes, { stride = 0, divisor = 0, usage = gl.STATIC_DRAW } = {}) => {
      const buffer = gl.createBuffer();
      buffers.push(buffer);
      gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
      if (typeof data === 'number') gl.bufferData(gl.ARRAY_BUFFER, data, usage);
      else gl.bufferData(gl.ARRAY_BUFFER, data, usage);
      for (const { location, size, offset = 0 } of attributes) {
        gl.enableVertexAttribArray(location);
        gl.vertexAttribPointer(location, size, gl.FLOAT, false, stride * 4, offset * 4);
        gl.vertexAttribDivisor(location, divisor);
      }
      return buffer;
    };
    return { vao, buffers, add };
  }
}

/** Offsets and strides count floats. A number in place of data makes room for so many bytes. */
export type AddBuffer = (
  data: Float32Array | number,
  attributes: readonly { location: number; size: number; offset?: number }[],
  layout?: { stride?: number; divisor?: number; usage?: number },
) => WebGLBuffer;
