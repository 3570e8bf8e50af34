/*
 * Casts a ray into the scene on the processor and reports hits with point, normal, uv and datum. A
 * camera is set first and the ray aimed through a place of the view; then a node tree, a list of
 * drawn items or one known element is tested. Meshes are tested in their own space, with the ray
 * moved there by the inverse matrix, and the results are carried back to the world, where
 * distances can be compared. Points and lines are tested by closeness to the ray instead. The clip
 * of the nearest node above or at a thing applies to it.
 */
import type { DrawItem, FrameClip } from '../../core/frame/FrameRecord';
import { invertMat4, Mat4, multiplyMat4, normalMatrix3, Vec3, type Numbers } from '../../core/math';
import {
  deformGeometry,
  Drawable,
  InstancedMesh,
  Mesh,
  worldClipPlane,
  type ClipPlane,
  type Hit,
  type Node,
} from '../../core/scene';
import { OrthographicCamera, type Camera } from '../camera/cameras';
import { nearestTriangleHit, type NearestTriangle } from './nearestTriangle';
import { faceNormal, Ray } from './Ray';
import { countThin, pointOf, segmentOf } from './thinElements';
import { distanceToBox } from './triangleBvh';

const columnSq = (m: Numbers, c: number) => m[c]! ** 2 + m[c + 1]! ** 2 + m[c + 2]! ** 2;
/**
 * Columns 0, 4 and 8 are the images of the three axes; for a matrix that scales by 1, 2 and 3 the
 * result is 3.
 */
export const largestScale = (m: Numbers) => Math.sqrt(Math.max(columnSq(m, 0), columnSq(m, 4), columnSq(m, 8)));

function clipOf(node: Node): FrameClip | null {
  return node.clip && { plane: worldClipPlane(node as Node & { clip: ClipPlane }), cap: node.clip.cap };
}
/** What cuts the things below a node. */
function clipInForce(node: Node | null): FrameClip | null {
  // The nearest clip wins outright; clips further up are not combined with it.
  for (let above = node; above; above = above.parent) if (above.clip) return clipOf(above);
  return null;
}

/** Finds what lies under a point of the view, without the graphics card. */
export class RayPicker {
  readonly ray = new Ray();
  near = 0;
  far = Infinity;
  /** How far from the ray a point or a line may lie, in the world. */
  threshold = 0.1;
  camera: Camera | null = null;
  /**
   * Used for orthographic rays alone, and as it was at the last call of `from`: call that again
   * once such a camera has changed.
   */
  #clipToWorld = new Mat4();
  /**
   * Scratch space that each instance overwrites. A hit must therefore not keep this matrix.
   */
  readonly #placed = new Float32Array(16);

  from(camera: Camera): this {
    this.camera = camera;
    camera.updateWorld();
    this.#clipToWorld = camera.projectionMatrix.multiply(camera.viewMatrix).invert();
    return this;
  }

  /** Aims the ray at a place of the view, from -1 to 1. */
  through([x, y]: readonly [x: number, y: number]): this {
    const { camera, ray } = this;
    if (!camera) return this;
    if (camera instanceof OrthographicCamera) {
      // The rays of an orthographic camera are parallel, so the origin moves with the place aimed
      // at. It lies at depth -1 of clip space, and distances count from there, not from the
      // camera.
      ray.origin.set(x, y, -1).applyMatrix4(this.#clipToWorld);
      ray.direction.set(x, y, 1).applyMatrix4(this.#clipToWorld).sub(ray.origin).normalize();
      return this;
    }
    const m = camera.worldMatrix;
    const projection = camera.projectionMatrix;
    // Undoes the projection at depth 1 before the camera; entries 8 and 9 hold the shift of an
    // off-centre view. With x = 0.5, a scale of 1.25 and no shift, `right` is 0.4.
    const [right, up] = [(x + projection[8]!) / projection[0]!, (y + projection[9]!) / projection[5]!];
    // The third column of the world matrix points backwards from the view, hence the minus.
    const part = (axis: number) => right * m[axis]! + up * m[4 + axis]! - m[8 + axis]!;
    ray.origin.copy(camera.worldPosition);
    ray.direction.set(part(0), part(1), part(2)).normalize();
    return this;
  }

  setFromCamera(place: readonly [x: number, y: number], camera: Camera): this {
    return this.from(camera).through(place);
  }

  /** Everything that the ray meets, near things first. */
  intersect(target: Node | readonly Node[]): Hit[] {
    const hits: Hit[] = [];
    for (const node of [target].flat() as Node[]) {
      node.updateWorld();
      // The walk goes downwards only, so a clip set above the target has to be looked up here. A
      // node listed together with one of its ancestors is visited twice and can give its hits
      // twice.
      this.#visit(node, clipInForce(node.parent), hits);
    }
    return this.#inOrder(hits);
  }

  /** The meshes among the things of a picture that the ray meets, near ones first. */
  intersectDrawn(items: readonly DrawItem[]): Hit[] {
    const hits = items.flatMap(({ node, worldMatrix, instances, clip }) => {
      // The matrices are used as they stand, without `updateWorld`. Other things than meshes yield
      // nothing here.
      if (instances) return Array.from({ length: instances.count }, (_, i) => this.#hitInstance(instances, i, clip));
      return node instanceof Mesh ? [this.hitMesh(node, worldMatrix, null, clip)] : [];
    });
    return this.#inOrder(hits.filter((hit) => hit !== null));
  }

  #inOrder(hits: readonly Hit[]): Hit[] {
    const { near, far } = this;
    // Both limits are included. The sort is stable, so hits at equal distance stay in the order in
    // which they were found.
    return hits
      .filter(({ distance }) => distance >= near && distance <= far)
      .toSorted((a, b) => a.distance - b.distance);
  }

  /** Where the ray meets a thing that is known to lie there: an instance, a point, a segment, or a whole mesh. */
  intersectElement(node: Drawable, element: number): Hit | null {
    node.updateWorld();
    const clip = clipInForce(node);
    // `near`, `far`, visibility and `pickable` play no part in this method. For a plain mesh
    // `element` is ignored.
    if (node instanceof InstancedMesh) return element < node.count ? this.#hitInstance(node, element, clip) : null;
    return node instanceof Mesh ? this.hitMesh(node, node.worldMatrix, null, clip) : this.#hitThin(node, element);
  }

  #visit(node: Node, clipAbove: FrameClip | null, hits: Hit[]): void {
    const shown = this.camera ? node.shownTo(this.camera) : node.visible;
    // Ends the walk for the whole branch: children of a hidden or unpickable node are not tried
    // either.
    if (!shown || !node.pickable) return;
    const clip = clipOf(node) ?? clipAbove;
    if (node instanceof InstancedMesh) {
      for (let instance = 0; instance < node.count; instance++) {
        const hit = this.#hitInstance(node, instance, clip);
        if (hit) hits.push(hit);
      }
    } else if (node instanceof Drawable) {
      const hit = node instanceof Mesh ? this.hitMesh(node, node.worldMatrix, null, clip) : this.#hitThin(node);
      if (hit) hits.push(hit);
    }
    for (const child of node.children) this.#visit(child, clip, hits);
  }

  #hitInstance(node: InstancedMesh, instance: number, clip: FrameClip | null): Hit | null {
    const matrix = multiplyMat4(this.#placed, node.worldMatrix, node.instanceMatrices, instance * 16);
    return this.hitMesh(node, matrix, instance, clip);
  }
  protected hitMesh(node: Mesh, matrix: Numbers, instance: number | null, clip: FrameClip | null): Hit | null {
    const { geometry, material, isDeformed } = node;
    if (geometry.vertexCount === 0) return null;
    const { ray } = this;
    const bounds = node.localBounds();
    const centre = bounds.getCenter().applyMatrix4(matrix);
    // The cheap test in the world comes first and spares most misses the inverse. The radius grows
    // by the largest scale, as one taken too small would lose hits at the rim.
    if (ray.intersectSphere(centre, bounds.getRadius() * largestScale(matrix)) === null) return null;
    const inverse = invertMat4(new Float64Array(16), matrix);
    // A matrix that cannot be inverted, such as one with a scale of 0, gives no hit.
    if (!inverse) return null;
    const local = ray.clone().applyMatrix4(inverse);
    if (!bounds.isEmpty()) {
      // A flat thing has no thickness that a rounded ray could meet.
      const size = bounds.getSize();
      // For a box of 2 by 2 by 0 the margin is about 0.00004 on each side.
      const margin = 1e-5 * (size.x + size.y + size.z) + 1e-9;
      const box = [...bounds.min.toArray().map((at) => at - margin), ...bounds.max.toArray().map((at) => at + margin)];
      if (distanceToBox(box, 0, local.origin, local.direction) === Infinity) return null;
    }
    const positions = isDeformed ? deformGeometry(node) : geometry.positions;
    // A deformed mesh passes its moved positions but no geometry, so the search tries each
    // triangle: a tree kept for the geometry would not fit them. With a cap, back faces must be
    // found too, since a ray that enters through the cut meets the inside first. An incomplete
    // last triangle is dropped: a count of 7 gives 2.
    const found = nearestTriangleHit(
      {
        positions,
        indices: geometry.indices,
        count: Math.floor(geometry.drawnCount / 3),
        cullBack: !material.doubleSided && !clip?.cap,
        clip: clip && localPlane(clip.plane, matrix),
        geometry: isDeformed ? null : geometry,
      },
      local.origin,
      local.direction,
    );
    // `found.t` is a length in the space of the mesh, so only the point is taken from it; the
    // distance is measured again in the world.
    return found && this.#worldHit(node, matrix, instance, clip, positions, found, local.at(found.t));
  }

  #worldHit(
    node: Mesh,
    matrix: Numbers,
    instance: number | null,
    clip: FrameClip | null,
    positions: Numbers,
    found: NearestTriangle,
    localPoint: Vec3,
  ): Hit {
    const { ray } = this;
    const point = localPoint.applyMatrix4(matrix);
    const [a, b, c] = found.corners;
    let normal = worldNormal(faceNormal(positions, a * 3, b * 3, c * 3), matrix);
    if (clip?.cap && normal && normal.dot(ray.direction) > 0) {
      // The inside was met through the cut: what is seen there is the cap.
      const plane = new Vec3(clip.plane[0], clip.plane[1], clip.plane[2]);
      const towards = plane.dot(ray.direction);
      // The positive side of the plane is cut away, so a ray that enters the kept side runs
      // against its normal. With the plane (0, 1, 0, -2) and a ray from (0, 5, 0) straight down,
      // the length is -(5 - 2) / -1 = 3 and the point (0, 2, 0). Face, uv and datum still come
      // from the triangle behind the cut.
      if (towards < 0) ray.at(-(plane.dot(ray.origin) + clip.plane[3]!) / towards, point);
      normal = plane;
    }
    return {
      node,
      point,
      distance: point.distanceTo(ray.origin),
      normal,
      face: found.face,
      instance,
      uv: uvAt(node, found),
      datum: triangleDatum(node, instance, found),
    };
  }

  /** Points and lines: the nearest that passes the ray closely, or a certain one at any distance. */
  #hitThin(node: Drawable, only: number | null = null): Hit | null {
    const { ray } = this;
    const threshold = only === null ? this.threshold : Infinity;
    const count = countThin(node);
    const [first, end] = only === null ? [0, count] : [only, Math.min(count, only + 1)];
    let best: Pick<Hit, 'point' | 'distance' | 'face'> | null = null;
    const consider = (distanceSq: number, distance: number, face: number, point: () => Vec3) => {
      // Nearness along the ray decides among those within the threshold, not closeness to it; at
      // equal distance the first stays. `point` is a function so that a vector for a line is made
      // only for a new best.
      if (distanceSq > threshold ** 2 || (best && best.distance <= distance)) return;
      best = { point: point(), distance, face };
    };
    for (let face = first; face < end; face++) {
      if (node.drawMode === 'points') {
        const at = pointOf(node, face);
        // A point reports its own place and its distance from the origin, whereas a line below
        // reports the place on the ray that passes it.
        consider(ray.distanceSqToPoint(at).distanceSq, at.distanceTo(ray.origin), face, () => at);
      } else {
        const { distanceSq, t } = ray.distanceSqToSegment(...segmentOf(node, face));
        consider(distanceSq, t, face, () => ray.at(t));
      }
    }
    // TypeScript does not see the assignment inside `consider` and would take `best` for null
    // here.
    const found = best as Pick<Hit, 'point' | 'distance' | 'face'> | null;
    return found && { ...found, node, normal: null, instance: null, uv: null, datum: node.datumAt(found.face) };
  }
}

/** A plane of the world in the space that the matrix comes from. */
function localPlane(plane: Numbers, m: Numbers): number[] {
  // Each number is the plane multiplied by one column of the matrix, so no inverse is needed. With
  // a shift of 3 along y, (0, 1, 0, -2) becomes (0, 1, 0, 1): world y above 2 is local y above -1.
  // The result is not normalized, which suffices for telling sides.
  return [0, 4, 8, 12].map((column) => [0, 1, 2, 3].reduce((sum, row) => sum + plane[row]! * m[column + row]!, 0));
}

function worldNormal(normal: Vec3, matrix: Numbers): Vec3 | null {
  // Normals need a matrix of their own, as uneven scaling would tilt them off the surface. Without
  // one the hit has no normal.
  const turn = normalMatrix3(new Float64Array(9), matrix);
  if (!turn) return null;
  const row = (r: number) => turn[r]! * normal.x + turn[3 + r]! * normal.y + turn[6 + r]! * normal.z;
  return new Vec3(row(0), row(1), row(2)).normalize();
}

/**
 * `u` and `v` belong to the second and third corner, and the first gets the rest: 0.2 and 0.5 give
 * [0.3, 0.2, 0.5].
 */
const weightsOf = ({ u, v }: NearestTriangle) => [1 - u - v, u, v] as const;

function uvAt({ geometry: { uvs } }: Drawable, found: NearestTriangle): [number, number] | null {
  if (!uvs) return null;
  const weights = weightsOf(found);
  const part = (axis: number) => found.corners.reduce((sum, at, i) => sum + weights[i]! * uvs[at * 2 + axis]!, 0);
  return [part(0), part(1)];
}

/** Data with a row for each vertex tells of the corner that is nearest to the hit. */
function triangleDatum(node: Mesh, instance: number | null, found: NearestTriangle): unknown {
  const { data, geometry } = node;
  // Only an array with exactly one row per vertex is read by corner; an instance, or data of
  // another length, is left to `datumAt`.
  if (instance !== null || !Array.isArray(data) || data.length !== geometry.vertexCount) return node.datumAt(instance);
  const weights = weightsOf(found);
  // The greatest weight marks the corner: [0.3, 0.2, 0.5] picks the third. Equal weights pick the
  // earlier one.
  const corner = weights.indexOf(Math.max(...weights));
  return (data as unknown[])[found.corners[corner]!] ?? null;
}
