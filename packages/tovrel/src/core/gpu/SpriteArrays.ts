/*
 * Turns the points of a geometry into instances of a quad, ten floats for each, and keeps one
 * array per geometry. `current` returns what is there while version, count and order still hold;
 * otherwise it refills the array, or makes a larger one first. With a view the points are sorted
 * by depth before they are written, using scratch arrays that belong to the entry, so that
 * refilling allocates little.
 */
import { ATTRIBUTE_LOCATIONS as AT } from '../../shaders/attributes';
import type { Geometry } from '../geometry';
import type { Numbers } from '../math';
import { VertexArrays, type VertexArray } from './VertexArrays';

/** Position, colour, size, opacity, angle, and the point's own number. */
const SPRITE_FLOATS = 10;
const LARGEST_KEY = 65535;

/**
 * Room for one sort of up to `capacity` points. The contents mean nothing between sorts, except
 * that the returned order is one of these arrays.
 */
interface SortScratch {
  depth: Float32Array;
  keys: Uint16Array;
  order: Uint32Array<ArrayBuffer>;
  spare: Uint32Array<ArrayBuffer>;
  counts: Uint32Array;
}

export interface SpriteArray extends VertexArray {
  buffer: WebGLBuffer;
  count: number;
  capacity: number;
  data: Float32Array;
  /** The row of the view by which the points were sorted; null for points as they come. */
  sortedBy: Float32Array | null;
  scratch: SortScratch;
}

function createScratch(capacity: number): SortScratch {
  return {
    depth: new Float32Array(capacity),
    keys: new Uint16Array(capacity),
    order: new Uint32Array(capacity),
    spare: new Uint32Array(capacity),
    counts: new Uint32Array(256),
  };
}

/** The far ones first. Points equally far keep their order. */
export function sortPointsBackToFront(
  positions: Float32Array,
  count: number,
  row: Numbers,
  { depth, keys, order, spare, counts }: SortScratch,
): Uint32Array {
  // Smaller depths come first, so `row` must give smaller values for farther points, as the z of a
  // view that looks along -z does.
  let [smallest, largest] = [Infinity, -Infinity];
  for (let i = 0; i < count; i++) {
    const at = i * 3;
    const z = row[0]! * positions[at]! + row[1]! * positions[at + 1]! + row[2]! * positions[at + 2]! + row[3]!;
    depth[i] = z;
    if (z < smallest) smallest = z;
    if (z > largest) largest = z;
  }
  // Depths are spread over 0 to 65535. For -10, -2 and -6 the scale is 8191.875 and the keys are
  // 0, 65535 and 32767, which gives the order 0, 2, 1. When all depths are equal, 0 avoids a
  // division by zero and leaves the order as it was.
  const scale = largest > smallest ? LARGEST_KEY / (largest - smallest) : 0;
  for (let i = 0; i < count; i++) {
    keys[i] = (depth[i]! - smallest) * scale;
    order[i] = i;
  }
  // Two passes over the keys, low byte first, each keeping the order of equal ones.
  let [from, to] = [order, spare];
  for (const shift of [0, 8]) {
    counts.fill(0);
    for (let i = 0; i < count; i++) counts[(keys[i]! >> shift) & 255]! += 1;
    let start = 0;
    // Turns the counts into the place where each byte value starts: counts of 2, 0, 3 become 0, 2,
    // 2.
    for (let byte = 0; byte < 256; byte++) {
      const those = counts[byte]!;
      counts[byte] = start;
      start += those;
    }
    for (let i = 0; i < count; i++) {
      const point = from[i]!;
      to[counts[(keys[point]! >> shift) & 255]!++] = point;
    }
    [from, to] = [to, from];
  }
  // After two swaps this is `order` itself, not a copy: the next sort overwrites it, and only the
  // first `count` entries are valid.
  return from;
}

/** Points that are quads with a size, an opacity and an angle each. */
export class SpriteArrays extends VertexArrays<SpriteArray> {
  /** With a view the far points come first. */
  current(geometry: Geometry, corners: WebGLBuffer, view: Numbers | null): SpriteArray {
    // The third row of a matrix stored by columns, which gives the depth. As 32-bit floats it
    // compares exactly with the row kept from the last fill, and later changes to the view do not
    // reach it.
    const row = view && Float32Array.of(view[2]!, view[6]!, view[10]!, view[14]!);
    const known = this.get(geometry);
    const sorted = known?.sortedBy ?? null;
    const sameOrder = row ? sorted?.every((part, i) => part === row[i]) : sorted === null;
    if (known && known.version === geometry.version && known.count === geometry.drawnVertices && sameOrder)
      return known;
    // Room is measured by all vertices, not by the drawn ones, so drawing more of the same
    // geometry later needs no new buffer.
    const sprites = known && known.capacity >= geometry.vertexCount ? known : this.#create(geometry, corners);
    this.#fill(sprites, row);
    return sprites;
  }

  #create(geometry: Geometry, corners: WebGLBuffer): SpriteArray {
    const { gl } = this;
    const { vao, buffers, add } = this.begin();
    const capacity = geometry.vertexCount;
    const buffer = add(
      capacity * SPRITE_FLOATS * 4,
      [
        { location: AT.position, size: 3 },
        { location: AT.color, size: 3, offset: 3 },
        { location: AT.pointSize, size: 1, offset: 6 },
        { location: AT.pointOpacity, size: 1, offset: 7 },
        { location: AT.pointAngle, size: 1, offset: 8 },
        { location: AT.pointIndex, size: 1, offset: 9 },
      ],
      { stride: SPRITE_FLOATS, divisor: 1, usage: gl.DYNAMIC_DRAW },
    );
    // The corners are shared and belong to the caller. They bypass `add` because the buffers it
    // lists are deleted with the entry. Without a divisor they advance with each vertex of the
    // quad, while the rest advances with each point.
    gl.bindBuffer(gl.ARRAY_BUFFER, corners);
    gl.enableVertexAttribArray(AT.corner);
    gl.vertexAttribPointer(AT.corner, 2, gl.FLOAT, false, 0, 0);
    const sprites: SpriteArray = {
      vao,
      buffers,
      buffer,
      geometry,
      version: -1,
      count: 0,
      capacity,
      data: new Float32Array(capacity * SPRITE_FLOATS),
      sortedBy: null,
      scratch: createScratch(capacity),
    };
    this.set(geometry, sprites);
    return sprites;
  }

  #fill(sprites: SpriteArray, row: Float32Array | null): void {
    const { geometry, data, buffer, scratch } = sprites;
    const { positions, colors, sizes, opacities, angles } = geometry;
    const count = geometry.drawnVertices;
    const order = row && sortPointsBackToFront(positions, count, row, scratch);
    for (let place = 0; place < count; place++) {
      const point = order ? order[place]! : place;
      const at = place * SPRITE_FLOATS;
      for (let k = 0; k < 3; k++) {
        data[at + k] = positions[point * 3 + k]!;
        data[at + 3 + k] = colors ? colors[point * 3 + k]! : 1;
      }
      data[at + 6] = sizes?.[point] ?? 1;
      data[at + 7] = opacities?.[point] ?? 1;
      data[at + 8] = angles?.[point] ?? 0;
      // The number before sorting, so the shader can still tell which point it is.
      data[at + 9] = point;
    }
    const { gl } = this;
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.bufferSubData(gl.ARRAY_BUFFER, 0, data, 0, count * SPRITE_FLOATS);
    // Noted after the upload, so that `current` compares with what the buffer really holds.
    Object.assign(sprites, { count, version: geometry.version, sortedBy: row });
  }
}
