import { invertMat4, type Numbers } from '../../core/math';
import { OrthographicCamera, type Camera } from '../../view/camera/cameras';

/** Cells both ways. */
const SIDE = 32;
/** After the cells comes a list of what is too near or too large for them. */
const EVERYWHERE = SIDE * SIDE;
const MOST_CELLS = EVERYWHERE / 2;
const AT_CAMERA = 1e-6;

const OFF_SCREEN = -1;
const IN_EVERY_CELL = -2;

const cellOf = (at: number) => Math.max(0, Math.min(SIDE - 1, Math.floor((at / 2 + 0.5) * SIDE)));

/** Sorts spheres by where they show up, so that a ray through a place of the view meets few of them. */
export class ScreenGrid {
  /** Of each sphere the first and the last cell both ways, or why it has none. */
  #cells = new Int16Array(0);
  /** Where the list of each cell starts, and at last where all of them end. */
  readonly #starts = new Int32Array(EVERYWHERE + 2);
  #lists = new Int32Array(0);

  /** False when the camera sees nothing. A sphere is x, y, z and a radius. */
  sort(spheres: Numbers, count: number, camera: Camera): boolean {
    const view = invertMat4(new Float64Array(16), camera.worldMatrix);
    if (!view) return false;
    if (this.#cells.length < count * 4) this.#cells = new Int16Array(count * 8);
    const place = placer(view, camera);
    const starts = this.#starts.fill(0);
    for (let sphere = 0; sphere < count; sphere++) {
      place(spheres, sphere * 4, this.#cells);
      this.#visitLists(sphere, (list) => {
        starts[list + 1]! += 1;
      });
    }
    for (let list = 0; list <= EVERYWHERE; list++) starts[list + 1]! += starts[list]!;
    const total = starts[EVERYWHERE + 1]!;
    if (this.#lists.length < total) this.#lists = new Int32Array(total * 2);
    const next = starts.slice();
    for (let sphere = 0; sphere < count; sphere++) {
      this.#visitLists(sphere, (list) => {
        this.#lists[next[list]!] = sphere;
        next[list]! += 1;
      });
    }
    return true;
  }

  #visitLists(sphere: number, visit: (list: number) => void): void {
    const cells = this.#cells;
    const at = sphere * 4;
    if (cells[at] === OFF_SCREEN) return;
    if (cells[at] === IN_EVERY_CELL) {
      visit(EVERYWHERE);
      return;
    }
    for (let y = cells[at + 2]!; y <= cells[at + 3]!; y++) {
      for (let x = cells[at]!; x <= cells[at + 1]!; x++) visit(y * SIDE + x);
    }
  }

  /** Whether the test holds for a sphere that can lie at a place of the view, from -1 to 1. */
  someAt([x, y]: readonly [x: number, y: number], test: (sphere: number) => boolean): boolean {
    return this.#some(EVERYWHERE, test) || this.#some(cellOf(y) * SIDE + cellOf(x), test);
  }
  #some(list: number, test: (sphere: number) => boolean): boolean {
    for (let i = this.#starts[list]!; i < this.#starts[list + 1]!; i++) if (test(this.#lists[i]!)) return true;
    return false;
  }
}

/** Writes down the cells that hold the whole picture of a sphere. */
function placer(view: Numbers, camera: Camera): (spheres: Numbers, at: number, out: Int16Array) => void {
  const projection = camera.projectionMatrix;
  const isFlat = camera instanceof OrthographicCamera;
  const alongView = (row: number, x: number, y: number, z: number) =>
    view[row]! * x + view[4 + row]! * y + view[8 + row]! * z + view[12 + row]!;
  return (spheres, at, out) => {
    const [x, y, z, radius] = [spheres[at]!, spheres[at + 1]!, spheres[at + 2]!, spheres[at + 3]!];
    const depth = -alongView(2, x, y, z);
    const [near, far] = isFlat ? [1, 1] : [depth - radius, depth + radius];
    out[at] = IN_EVERY_CELL;
    if (near <= AT_CAMERA) return;
    let isOutside = false;
    let covered = 1;
    let firstAcross = 0;
    for (let axis = 0; axis < 2; axis++) {
      const scale = projection[axis * 5]!;
      const offset = isFlat ? projection[12 + axis]! : -projection[8 + axis]!;
      const middle = alongView(axis, x, y, z);
      const [low, high] = [middle - radius, middle + radius];
      // Each side at the depth that moves it outwards.
      const from = (scale * low) / (low >= 0 ? far : near) + offset;
      const to = (scale * high) / (high >= 0 ? near : far) + offset;
      if (Number.isNaN(from) || Number.isNaN(to)) return;
      if (to < -1 || from > 1) isOutside = true;
      const [first, last] = [cellOf(from), cellOf(to)];
      covered *= last - first + 1;
      out[at + axis * 2 + 1] = last;
      if (axis === 0) firstAcross = first;
      else out[at + 2] = first;
    }
    if (isOutside) out[at] = OFF_SCREEN;
    else if (covered <= MOST_CELLS) out[at] = firstAcross;
  };
}
