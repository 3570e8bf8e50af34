/*
 * Supplies the two lookup textures and the shader parts with which panels light a surface. The
 * shader parts are registered on construction, while each texture is decoded and uploaded when
 * first read and then kept. After reset, the next read uploads it again.
 */
import { registerShaderParts } from '../../shaders/shaderParts';
import type { GlContext } from '../../core/gpu/GlContext';
import type { LtcModule } from '../../core/gpu/passModules';
import { SCRATCH_TEXTURE_UNIT } from '../../core/gpu/renderTargets';
import { LTC_AMPLITUDE, LTC_MATRIX } from './ltcTables';
import { RECT_PARTS } from './rectParts';

/**
 * Texels per side. ltcPlace in the shader parts counts on the same 64.
 */
const SIZE = 64;

/** The light of panels. */
export class Ltc implements LtcModule {
  #matrix: WebGLTexture | null = null;
  #amplitude: WebGLTexture | null = null;

  constructor(readonly context: GlContext) {
    registerShaderParts('rect', RECT_PARTS);
  }

  get matrix(): WebGLTexture {
    const { gl } = this.context;
    return (this.#matrix ??= this.#createTexture(LTC_MATRIX, gl.RGBA16F, gl.RGBA));
  }
  get amplitude(): WebGLTexture {
    const { gl } = this.context;
    return (this.#amplitude ??= this.#createTexture(LTC_AMPLITUDE, gl.RG16F, gl.RG));
  }

  #createTexture(table: string, internal: number, format: number): WebGLTexture {
    const { gl } = this.context;
    // atob yields one character per byte; the bytes are then viewed as 16-bit half floats, four
    // per texel for the matrix and two for the amplitude.
    const bytes = Uint8Array.from(atob(table), (character) => character.charCodeAt(0));
    const texture = gl.createTexture();
    gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    // This setting belongs to the context and may linger from another upload; flipped rows would
    // swap the table's second axis.
    gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
    gl.texImage2D(gl.TEXTURE_2D, 0, internal, SIZE, SIZE, 0, format, gl.HALF_FLOAT, new Uint16Array(bytes.buffer));
    for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
      // There are no mipmaps, and the default minifying filter needs them for a usable texture.
      gl.texParameteri(gl.TEXTURE_2D, filter, gl.LINEAR);
    }
    for (const wrap of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, wrap, gl.CLAMP_TO_EDGE);
    gl.bindTexture(gl.TEXTURE_2D, null);
    return texture;
  }

  reset(): void {
    const { gl } = this.context;
    // After a lost context they are gone already.
    for (const texture of [this.#matrix, this.#amplitude])
      if (texture && gl.isTexture(texture)) gl.deleteTexture(texture);
    // Cleared even when nothing was deleted, so the getters never hand out a texture of a lost
    // context.
    this.#matrix = null;
    this.#amplitude = null;
  }
}
