import type { Geometry } from '../geometry';
import type { Skin } from '../scene';
import { GpuCopies } from './GpuCopies';
import { SCRATCH_TEXTURE_UNIT } from './renderTargets';

const MORPH_TEXTURE_WIDTH = 4096;

/** A texture of numbers, four in each texel. */
export function fillDataTexture(
  gl: WebGL2RenderingContext,
  texture: WebGLTexture,
  width: number,
  height: number,
  data: Float32Array,
): void {
  gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, width, height, 0, gl.RGBA, gl.FLOAT, data);
  for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
    gl.texParameteri(gl.TEXTURE_2D, filter, gl.NEAREST);
  }
  for (const wrap of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, wrap, gl.CLAMP_TO_EDGE);
}

/** Numbers that vertex shaders look up: the matrices of joints, and how far morph targets move each vertex. */
export class DataTextures {
  #joints = new WeakMap<Skin, { texture: WebGLTexture; version: number; rows: number }>();
  readonly #morphs = new GpuCopies<WebGLTexture>((texture) => this.gl.deleteTexture(texture));

  constructor(readonly gl: WebGL2RenderingContext) {}

  /** A row for each joint, with the four columns of its matrix. */
  joints(skin: Skin, matrices: Float32Array): WebGLTexture {
    const { gl } = this;
    const rows = matrices.length / 16;
    const known = this.#joints.get(skin);
    if (known?.version === skin.version && known.rows === rows) return known.texture;
    const texture = known?.texture ?? gl.createTexture();
    if (known?.rows === rows) {
      gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
      gl.bindTexture(gl.TEXTURE_2D, texture);
      gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, 4, rows, gl.RGBA, gl.FLOAT, matrices);
    } else {
      fillDataTexture(gl, texture, 4, rows, matrices);
    }
    this.#joints.set(skin, { texture, version: skin.version, rows });
    return texture;
  }

  /** For each target and vertex a position, and a normal after it when any target has normals. */
  morphs(geometry: Geometry): WebGLTexture {
    const known = this.#morphs.get(geometry);
    if (known) return known;
    const { gl } = this;
    const targets = geometry.deform?.targets ?? [];
    const stride = targets.some(({ normals }) => normals) ? 2 : 1;
    const texels = targets.length * geometry.vertexCount * stride;
    const largest = (gl.getParameter(gl.MAX_TEXTURE_SIZE) as number | null) ?? MORPH_TEXTURE_WIDTH;
    const width = Math.max(1, Math.min(texels, MORPH_TEXTURE_WIDTH, largest));
    const height = Math.max(1, Math.ceil(texels / width));
    const data = new Float32Array(width * height * 4);
    targets.forEach(({ positions, normals }, target) => {
      for (let vertex = 0; vertex < geometry.vertexCount; vertex++) {
        const texel = (target * geometry.vertexCount + vertex) * stride;
        data.set(positions.subarray(vertex * 3, vertex * 3 + 3), texel * 4);
        if (normals) data.set(normals.subarray(vertex * 3, vertex * 3 + 3), texel * 4 + 4);
      }
    });
    const texture = gl.createTexture();
    fillDataTexture(gl, texture, width, height, data);
    this.#morphs.set(geometry, texture, geometry);
    return texture;
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    this.#joints = new WeakMap();
    this.#morphs.reset();
  }
}
