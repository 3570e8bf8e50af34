/*
 * Answers, for one ray after another, whether a drawn triangle mesh lies nearer than a given
 * distance. The drawn items are flattened into numbered bounding spheres in world space, one for
 * each instance, and that number ties the lists together. A ray is tried against a sphere first
 * and against the real triangles only when the sphere lets it through. Camera and solids come
 * first, then the optional sorting, then a ray and its question. A new camera or new solids drop
 * the sorting, and questions go back to scanning every sphere.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import { multiplyMat4, transformMat4Vec3 } from '../../core/math';
import type { Mesh, Node } from '../../core/scene';
import type { Camera } from '../../view/camera/cameras';
import { largestScale, RayPicker } from '../../view/picking/RayPicker';
import { ScreenGrid } from './ScreenGrid';

/** Tells for many rays whether something drawn is in their way. Its lists live on from frame to frame. */
export class OcclusionPicker extends RayPicker {
  #solids: DrawItem[] = [];
  /** Where the spheres of each solid start. */
  #starts: number[] = [];
  /** One around each instance: x, y, z and the radius. */
  #spheres = new Float64Array(0);
  /**
   * The way back from a sphere to its solid. Like the spheres it may be longer than needed, and
   * what lies past the count is left over from earlier frames.
   */
  #solidOf = new Int32Array(0);
  #count = 0;
  readonly #grid = new ScreenGrid();
  /**
   * True only while the grid fits both the present camera and the present spheres, so whatever
   * changes either has to clear it.
   */
  #isSorted = false;
  /**
   * Scratch space for one instance's matrix. The next instanced sphere overwrites it, so a result
   * must be used up before another is asked for.
   */
  readonly #matrix = new Float32Array(16);

  override from(camera: Camera): this {
    this.#isSorted = false;
    return super.from(camera);
  }

  /** What can be in the way. */
  solids({ opaque, transparent }: Pick<FrameRecord, 'opaque' | 'transparent'>): this {
    this.#isSorted = false;
    // Transparent things block as well. Lines, points and empty geometries are left out here, so
    // later steps can count on triangles being there.
    this.#solids = [...opaque, ...transparent].filter(
      ({ node, geometry }) => node.drawMode === 'triangles' && geometry.vertexCount > 0,
    );
    this.#starts = [];
    this.#count = 0;
    // Running totals: a plain item, one with three instances and another plain one give the starts
    // 0, 1 and 4, and a count of 5.
    for (const { instances } of this.#solids) {
      this.#starts.push(this.#count);
      this.#count += instances ? instances.count : 1;
    }
    // Both lists grow together, so one length check serves for both. Five spheres make room for
    // ten, at four numbers each. Nothing is copied over, because the loop below fills them afresh.
    if (this.#solidOf.length < this.#count) {
      this.#solidOf = new Int32Array(this.#count * 2);
      this.#spheres = new Float64Array(this.#count * 8);
    }
    const centre = new Float64Array(3);
    this.#solids.forEach(({ node }, solid) => {
      const bounds = node.localBounds();
      const [middle, radius] = [bounds.getCenter(), bounds.getRadius()];
      // The last solid has no start after it, so its spheres end at the count.
      const end = this.#starts[solid + 1] ?? this.#count;
      for (let sphere = this.#starts[solid]!; sphere < end; sphere++) {
        // Has to be written before the matrix is asked for, which looks up the solid through it.
        this.#solidOf[sphere] = solid;
        const matrix = this.#matrixOf(sphere);
        this.#spheres.set(transformMat4Vec3(centre, middle, matrix), sphere * 4);
        // The largest scale keeps an unevenly stretched thing inside its sphere. Too small a
        // radius would lose hits, while one too large just costs an exact test.
        this.#spheres[sphere * 4 + 3] = radius * largestScale(matrix);
      }
    });
    return this;
  }

  /**
   * A plain item gives its own world matrix, not a copy. For an instance the offset counts from
   * the solid's start: sphere 3 of a solid that starts at 1 is instance 2, whose matrix begins at
   * number 32.
   */
  #matrixOf(sphere: number): Float32Array {
    const solid = this.#solidOf[sphere]!;
    const { worldMatrix, instances } = this.#solids[solid]!;
    if (!instances) return worldMatrix;
    return multiplyMat4(this.#matrix, worldMatrix, instances.instanceMatrices, (sphere - this.#starts[solid]!) * 16);
  }

  /** Pays off for several rays. */
  sortForScreen(): this {
    this.#isSorted = this.camera !== null && this.#grid.sort(this.#spheres, this.#count, this.camera);
    return this;
  }

  /** Whether the ray meets something before that distance, other than the node, or its one instance. */
  blocked(
    distance: number,
    node: Node | null = null,
    index: number | null = null,
    place: readonly [x: number, y: number] | null = null,
  ): boolean {
    // Goes from cheap to costly: the sphere, then the exception, then the triangles. A hit at
    // exactly the given distance does not block.
    const isNear = this.#sphereTest(distance);
    const blocks = (sphere: number) =>
      isNear(sphere) && !this.#isSkipped(sphere, node, index) && this.#hitDistance(sphere) < distance;
    // The grid leaves out spheres beside the view, so a place beyond -1 to 1, or none at all,
    // needs the full scan. The place must be the one the ray was sent through, or the wrong cell
    // is searched.
    if (this.#isSorted && place?.every((part) => Math.abs(part) <= 1)) return this.#grid.someAt(place, blocks);
    for (let sphere = 0; sphere < this.#count; sphere++) if (blocks(sphere)) return true;
    return false;
  }

  /**
   * Without a node nothing is skipped. Without an index, or for an item that has no instances, the
   * whole node is.
   */
  #isSkipped(sphere: number, node: Node | null, index: number | null): boolean {
    const solid = this.#solidOf[sphere]!;
    const { node: own, instances } = this.#solids[solid]!;
    return own === node && (index === null || !instances || sphere - this.#starts[solid]! === index);
  }

  /** Nearly all things end here, so nothing is read twice. */
  #sphereTest(distance: number): (sphere: number) => boolean {
    const [ox, oy, oz] = this.ray.origin.toArray() as [number, number, number];
    const [dx, dy, dz] = this.ray.direction.toArray() as [number, number, number];
    const spheres = this.#spheres;
    return (sphere) => {
      const at = sphere * 4;
      const x = spheres[at]! - ox;
      const y = spheres[at + 1]! - oy;
      const z = spheres[at + 2]! - oz;
      const along = x * dx + y * dy + z * dz;
      // The squared radius less the squared distance from the centre to the ray's line, which
      // needs a direction of length one. With radius 2 and a centre 10 ahead and 1 aside this is 4
      // - (101 - 100) = 3, so the ray is inside from about 8.27 to 11.73.
      const inside = spheres[at + 3]! ** 2 - (x * x + y * y + z * z - along * along);
      if (inside < 0) return false;
      const half = Math.sqrt(inside);
      // The stretch inside the sphere must overlap the one from 0 to the distance. A sphere around
      // the origin therefore counts, and one wholly behind it does not.
      return along - half <= distance && along + half >= 0;
    };
  }

  #hitDistance(sphere: number): number {
    const { node, clip } = this.#solids[this.#solidOf[sphere]!]!;
    // A miss becomes Infinity, which is below no distance. The clip goes along so that parts cut
    // away do not block.
    return this.hitMesh(node as Mesh, this.#matrixOf(sphere), null, clip)?.distance ?? Infinity;
  }
}
