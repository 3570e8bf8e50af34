import { Geometry, type GeometrySource } from './Geometry';

export type Axis = 'x' | 'y' | 'z';

/** From a shape built along y to one along another axis. */
const AXIS_TURNS: Record<Exclude<Axis, 'y'>, (x: number, y: number, z: number) => [number, number, number]> = {
  x: (x, y, z) => [y, -x, z],
  z: (x, y, z) => [x, -z, y],
};

/** Collects the vertices and triangles of a shape. */
export class MeshBuilder {
  readonly positions: number[] = [];
  readonly normals: number[] = [];
  readonly uvs: number[] = [];
  readonly indices: number[] = [];

  get count(): number {
    return this.positions.length / 3;
  }

  vertex(x: number, y: number, z: number, nx: number, ny: number, nz: number, u: number, v: number): number {
    this.positions.push(x, y, z);
    this.normals.push(nx, ny, nz);
    this.uvs.push(u, v);
    return this.count - 1;
  }

  /** The triangles between rows of vertices. A pinched row is one point, where a cell has only one triangle. */
  grid(first: number, columns: number, rows: number, pinchTop = false, pinchBottom = false): void {
    for (let row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) {
        const a = first + row * (columns + 1) + column;
        const b = a + columns + 1;
        if (!(pinchBottom && row === rows - 1)) this.indices.push(a, b, b + 1);
        if (!(pinchTop && row === 0)) this.indices.push(a, b + 1, a + 1);
      }
    }
  }

  /** The shape was built along y. */
  turnTo(axis: Axis): void {
    if (axis === 'y') return;
    for (const values of [this.positions, this.normals]) {
      for (let i = 0; i < values.length; i += 3) {
        [values[i], values[i + 1], values[i + 2]] = AXIS_TURNS[axis](values[i]!, values[i + 1]!, values[i + 2]!);
      }
    }
  }

  build(source: GeometrySource): Geometry {
    const { positions, normals, uvs, indices } = this;
    const geometry = new Geometry({ positions, normals, uvs, indices });
    geometry.source = source;
    return geometry;
  }
}
