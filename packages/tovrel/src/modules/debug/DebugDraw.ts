/*
 * Turns debug settings into coloured line segments and puts them into a frame that has already
 * been collected. For each frame the segments are gathered in one list and copied into one
 * geometry, which two Lines in a private scene share. That scene is collected with the frame's own
 * camera, and its items go behind the items of the frame. The numbers about the renderer take a
 * separate way, through an HTML overlay.
 */
import { collectFrame } from '../../core/frame/collectFrame';
import type { FrameCamera, FrameRecord } from '../../core/frame/FrameRecord';
import { Geometry } from '../../core/geometry';
import { Box3, Mat4, normalizeVec3, transformMat4Vec3, type Numbers } from '../../core/math';
import { InstancedMesh, Lines, Scene, type Drawable, type Hit, type Node } from '../../core/scene';
import type { DebugSettings, StatsCorner } from '../../view/debugOptions';
import { addLightGlyph, type SceneSize } from './lightGlyphs';
import { moved, SegmentList } from './SegmentList';
import { StatsOverlay, type RendererInfo } from './StatsOverlay';

export type { RendererInfo } from './StatsOverlay';

/** What the drawings need to know besides the frame. */
export interface DebugSurroundings {
  camera: FrameCamera & { readonly target?: Numbers | null };
  hovered: Hit | null;
  /** Of all that the camera is shown. */
  bounds: () => Box3;
}

const COLORS = { shadow: [1, 0.8, 0], bounds: [0, 0.9, 1], normal: [1, 0.31, 0.85], camera: [1, 1, 1] } as const;
const AXES = [
  { along: [1, 0, 0], color: [1, 0.2, 0.2] },
  { along: [0, 1, 0], color: [0.3, 1, 0.3] },
  { along: [0, 0, 1], color: [0.3, 0.5, 1] },
] as const;
/** What the camera sees, before its matrix. */
const CLIP_SPACE = new Box3([-1, -1, -1], [1, 1, 1]);
/** More normals than these hide the mesh and cost too much. One mesh that was asked for has all of its own. */
const NODE_NORMALS = 5000;
/**
 * Counts vertices over all meshes of a frame, not for each mesh.
 */
const ALL_NORMALS = 40_000;

/**
 * Gives null for a node without a draw mode, so that it fails the comparison with 'triangles'.
 */
const drawMode = (node: Node) => ('drawMode' in node ? (node as Drawable).drawMode : null);

/** Lines that show what a picture does not: lights, shadows, boxes, normals, axes. */
export class DebugDraw {
  readonly #segments = new SegmentList();
  /**
   * Made without colours, which #fillGeometry looks for before it reuses the arrays.
   */
  #geometry = new Geometry({ positions: [0, 0, 0, 0, 0, 0] });
  readonly #lines: readonly Lines[];
  readonly #scene: Scene;
  readonly #stats = new StatsOverlay();

  constructor(readonly overlay: () => HTMLElement | null) {
    const common = { geometry: this.#geometry, pickable: false, frustumCulled: false };
    const material = { vertexColors: true, fog: false };
    this.#lines = [
      new Lines({ ...common, material: { ...material, width: 1.5 } }),
      // What things hide shows through them, faintly.
      new Lines({
        ...common,
        renderOrder: 1e9,
        material: { ...material, width: 1, opacity: 0.22, depthTest: false, depthWrite: false },
      }),
    ];
    this.#scene = new Scene({ children: [...this.#lines] });
  }

  /** Puts the drawings at the ends of the frame's lists, and tells how many there are. */
  add(
    frame: FrameRecord,
    settings: DebugSettings,
    surroundings: DebugSurroundings,
  ): { opaque: number; transparent: number } {
    this.#segments.clear();
    this.#collect(frame, settings, surroundings);
    // The geometry keeps its old lines here, but they are not drawn because no item is pushed.
    if (this.#segments.positions.length === 0) return { opaque: 0, transparent: 0 };
    this.#fillGeometry();
    this.#scene.updateWorldTree();
    // The full lines land in the opaque list and the faint ones, with opacity 0.22, in the
    // transparent list.
    const { opaque, transparent } = collectFrame(this.#scene, surroundings.camera);
    // Appending keeps the frame's own items in front, so the returned counts tell how long the
    // added tail of each list is.
    frame.opaque.push(...opaque);
    frame.transparent.push(...transparent);
    return { opaque: opaque.length, transparent: transparent.length };
  }

  #collect(frame: FrameRecord, settings: DebugSettings, { camera, hovered, bounds }: DebugSurroundings): void {
    const lines = this.#segments;
    const { lights, shadows, normals, axes } = settings;
    const target = settings.camera ? camera.target : null;
    // bounds() is called only when a drawing depends on the size of the scene. Otherwise an empty
    // box takes its place, which sizeOf turns into a radius of 1.
    const size = lights || normals || axes || target ? sizeOf(bounds()) : sizeOf(new Box3());
    const { radius } = size;
    if (lights) for (const light of frame.lights) addLightGlyph(lines, light, size);
    if (shadows) {
      // The inverse of a shadow's view-projection takes the corners of the clip cube back into the
      // world, so the box shows the space that the shadow covers. It is inverted on a copy,
      // because the plan's own matrix belongs to the frame.
      for (const plan of [frame.shadow, ...frame.spotShadows]) {
        if (plan) lines.addBox(CLIP_SPACE, COLORS.shadow, new Mat4().copy(plan.viewProjection).invert());
      }
    }
    // A node can have several items, and the set gives it one box and one set of normals. It is
    // built before the debug lines join the frame, so they get no boxes themselves.
    const nodes =
      settings.bounds || normals ? new Set([...frame.opaque, ...frame.transparent].map(({ node }) => node)) : [];
    if (settings.bounds === 'hovered') this.#addBounds(hoveredBounds(hovered));
    else if (settings.bounds) for (const node of nodes) this.#addBounds(node.bounds);
    // Normals are a fortieth of the scene's radius long: 0.1 for a radius of 4.
    if (normals === 'hovered') {
      if (hovered) this.#addNormals([hovered.node], radius * 0.025, Infinity, Infinity);
    } else if (normals) {
      this.#addNormals(nodes, radius * 0.025, NODE_NORMALS, ALL_NORMALS);
    }
    // The axes start at the origin of the world, not at the middle of the scene.
    for (const { along, color } of AXES) {
      if (axes) lines.add([0, 0, 0], moved([0, 0, 0], [along, radius / 2]), color);
    }
    // A cross of three lines marks the camera's target, each 0.08 of the radius long. A camera
    // without a target gets none.
    for (const { along } of AXES) {
      const half = radius * 0.04;
      if (target) lines.add(moved(target, [along, -half]), moved(target, [along, half]), COLORS.camera);
    }
  }

  /**
   * With nothing hovered the box is empty, and no edges are added.
   */
  #addBounds(box: Box3): void {
    if (!box.isEmpty()) this.#segments.addBox(box, COLORS.bounds);
  }

  /**
   * Adds one line for each vertex. A mesh above either limit is skipped whole, but a smaller one
   * after it may still fit: with 39,000 of 40,000 used, a mesh of 2,000 vertices is left out and
   * one of 500 is drawn.
   */
  #addNormals(nodes: Iterable<Node>, length: number, nodeLimit: number, limit: number): void {
    let left = limit;
    for (const node of nodes) {
      // One world matrix would not place the separate instances, so instanced meshes are left out.
      if (drawMode(node) !== 'triangles' || node instanceof InstancedMesh) continue;
      const { geometry, worldMatrix: m } = node as Drawable;
      const { vertexCount, positions } = geometry;
      if (!geometry.hasNormals || vertexCount > Math.min(nodeLimit, left)) continue;
      left -= vertexCount;
      const { normals } = geometry;
      const [from, normal] = [new Float32Array(3), new Float32Array(3)];
      for (let i = 0; i < positions.length; i += 3) {
        transformMat4Vec3(from, positions.subarray(i, i + 3), m);
        const [x, y, z] = [normals[i]!, normals[i + 1]!, normals[i + 2]!];
        for (let row = 0; row < 3; row++) normal[row] = m[row]! * x + m[4 + row]! * y + m[8 + row]! * z;
        // Without this, the scale in the matrix would change the length of the drawn line.
        normalizeVec3(normal, normal);
        this.#segments.add(from, moved(from, [normal, length]), COLORS.normal);
      }
    }
  }

  /** As many lines as before go into the same arrays. */
  #fillGeometry(): void {
    const { positions, colors } = this.#segments;
    const geometry = this.#geometry;
    // Typed arrays cannot grow or shrink, so they are reused only when the number of values is
    // exactly the same.
    if (geometry.colors && geometry.positions.length === positions.length) {
      geometry.positions.set(positions);
      geometry.colors.set(colors);
      geometry.needsUpdate();
      return;
    }
    geometry.dispose();
    this.#geometry = new Geometry({ positions, colors });
    // Both Lines must change together, or one would go on using the disposed geometry.
    for (const lines of this.#lines) lines.geometry = this.#geometry;
  }

  /** Times are in milliseconds. Without a corner the numbers go away. */
  stats(corner: false): void;
  stats(corner: StatsCorner | false, info: RendererInfo, frameTime: number, cpuTime: number): void;
  /**
   * The overlay element is asked for only when there is something to show. If it is null, numbers
   * that were shown before are removed.
   */
  stats(corner: StatsCorner | false, info?: RendererInfo, frameTime = 0, cpuTime = 0): void {
    const root = corner && info ? this.overlay() : null;
    if (corner && info && root) this.#stats.show(root, corner, info, frameTime, cpuTime);
    else this.#stats.remove();
  }

  dispose(): void {
    this.#stats.remove();
    this.#geometry.dispose();
  }
}

/**
 * An empty scene counts as radius 1 around the origin. The lower limit of 0.001 keeps the lines of
 * a scene that is a single point from having no length.
 */
function sizeOf(bounds: Box3): SceneSize {
  if (bounds.isEmpty()) return { radius: 1, center: [0, 0, 0] };
  return { radius: Math.max(bounds.getRadius(), 0.001), center: bounds.getCenter() };
}

/**
 * A hit on one instance gives the box of that instance, and other hits give the bounds of the
 * whole node. Without a hit the box stays empty.
 */
function hoveredBounds(hit: Hit | null): Box3 {
  if (!hit) return new Box3();
  const { node, instance } = hit;
  if (instance === null || !(node instanceof InstancedMesh)) return node.bounds;
  const box = new Box3();
  // The instance is found by the index that comes with each box, not by counting the calls.
  node.eachInstanceBox((x0, y0, z0, x1, y1, z1, index) => {
    if (index === instance) box.expandByXYZ(x0, y0, z0).expandByXYZ(x1, y1, z1);
  });
  return box;
}
