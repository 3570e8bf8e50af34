import { SEGMENTS_PER_ROW, TEXELS_PER_SEGMENT } from '../../shaders/lines';
import type { Geometry } from '../geometry';
import { fillDataTexture } from './DataTextures';
import { VertexArrays, type VertexArray } from './VertexArrays';

export interface LineArray extends VertexArray {
  texture: WebGLTexture;
  segments: number;
}

const FLOATS = TEXELS_PER_SEGMENT * 4;
// Which ends of its line a segment has.
const [START, END] = [1, 2];

/** For each segment its two points, where it lies in its line, and its colours. */
function writeSegments({ positions, colors, indices }: Geometry, segments: number, texels: Float32Array): void {
  for (let segment = 0; segment < segments; segment++) {
    const at = segment * FLOATS;
    let goesOn = segment > 0;
    let lengthBefore = 0;
    for (let end = 0; end < 2; end++) {
      const element = segment * 2 + end;
      const vertex = (indices ? indices[element]! : element) * 3;
      for (let k = 0; k < 3; k++) {
        texels[at + end * 4 + k] = positions[vertex + k]!;
        if (colors) texels[at + 8 + end * 4 + k] = colors[vertex + k]!;
      }
    }
    for (let k = 0; k < 3 && goesOn; k++) {
      const [from, to] = [texels[at - FLOATS + k]!, texels[at - FLOATS + 4 + k]!];
      goesOn = texels[at + k] === to;
      lengthBefore = Math.hypot(lengthBefore, to - from);
    }
    texels[at + 7] = goesOn ? END : START + END;
    if (!goesOn) continue;
    texels[at - FLOATS + 7]! -= END;
    texels[at + 3] = texels[at - FLOATS + 3]! + lengthBefore;
  }
}

/**
 * Lines as the shader looks them up. An instance for each segment would be the usual way, but without a graphics card each
 * instance costs nearly as much as a draw of its own.
 */
export class LineArrays extends VertexArrays<LineArray> {
  current(geometry: Geometry): LineArray {
    const known = this.get(geometry);
    if (known?.version === geometry.version) return known;
    const segments = geometry.elementCount / 2;
    const columns = Math.min(Math.max(segments, 1), SEGMENTS_PER_ROW);
    const rows = Math.ceil(Math.max(segments, 1) / columns);
    const texels = new Float32Array(columns * rows * FLOATS);
    writeSegments(geometry, segments, texels);
    const { vao, buffers } = this.begin();
    const texture = this.gl.createTexture();
    fillDataTexture(this.gl, texture, columns * TEXELS_PER_SEGMENT, rows, texels);
    const made = { vao, buffers, texture, geometry, version: geometry.version, segments };
    this.set(geometry, made);
    return made;
  }
}
