import { ATTRIBUTE_LOCATIONS as AT } from '../../shaders/attributes';
import type { Geometry } from '../geometry';
import { VertexArrays, type VertexArray } from './VertexArrays';

export interface LineArray extends VertexArray {
  segments: number;
}

/** For each segment its two points, their colours, and where it lies in its line. */
function segmentsOf(geometry: Geometry): { points: Float32Array; colors: Float32Array; info: Float32Array } {
  const { positions, colors: vertexColors, indices } = geometry;
  const segments = geometry.elementCount / 2;
  const points = new Float32Array(segments * 6);
  const colors = new Float32Array(segments * 6).fill(1);
  // How far along its line the segment starts, and whether the line starts and ends with it.
  const info = new Float32Array(segments * 3);
  for (let segment = 0; segment < segments; segment++) {
    for (let end = 0; end < 2; end++) {
      const element = segment * 2 + end;
      const vertex = (indices ? indices[element]! : element) * 3;
      const place = element * 3;
      for (let k = 0; k < 3; k++) {
        points[place + k] = positions[vertex + k]!;
        if (vertexColors) colors[place + k] = vertexColors[vertex + k]!;
      }
    }
    const at = segment * 6;
    const goesOn =
      segment > 0 &&
      points[at] === points[at - 3] &&
      points[at + 1] === points[at - 2] &&
      points[at + 2] === points[at - 1];
    if (goesOn) {
      const before = at - 6;
      const length = Math.hypot(
        points[before + 3]! - points[before]!,
        points[before + 4]! - points[before + 1]!,
        points[before + 5]! - points[before + 2]!,
      );
      info[segment * 3] = info[segment * 3 - 3]! + length;
      info[segment * 3 - 1] = 0;
    } else {
      info[segment * 3 + 1] = 1;
    }
    info[segment * 3 + 2] = 1;
  }
  return { points, colors, info };
}

export class LineArrays extends VertexArrays<LineArray> {
  current(geometry: Geometry): LineArray {
    const known = this.get(geometry);
    if (known?.version === geometry.version) return known;
    const { points, colors, info } = segmentsOf(geometry);
    const { vao, buffers, add } = this.begin();
    const each = { stride: 6, divisor: 1 };
    const pair = (start: number, end: number) => [
      { location: start, size: 3 },
      { location: end, size: 3, offset: 3 },
    ];
    add(points, pair(AT.segmentStart, AT.segmentEnd), each);
    add(colors, pair(AT.segmentColorStart, AT.segmentColorEnd), each);
    add(info, [{ location: AT.segmentInfo, size: 3 }], { divisor: 1 });
    const made = { vao, buffers, geometry, version: geometry.version, segments: geometry.elementCount / 2 };
    this.set(geometry, made);
    return made;
  }
}
