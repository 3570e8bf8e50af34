/*
 * Turns a scene and a camera into one FrameRecord, before anything is drawn. startFrame brings the
 * camera up to date and makes a record with empty lists. A Collection then walks the tree once
 * from the root, hands the clip and the outline in force down from parent to child, and sorts
 * drawables, labels and lights into the record. Caps, shadows and the order of drawing need the
 * finished walk, so they wait for `finish`, which must be called once, after `visit`. The counter
 * behind the stamps is shared by all calls.
 */
import { warnOnce } from '../checks';
import { Box3, Mat4 } from '../math';
import {
  Drawable,
  Label,
  Light,
  worldClipPlane,
  type ClipPlane,
  type LightGroup,
  type Node,
  type Scene,
} from '../scene';
import { collectDrawableLabels, collectLabel } from './collectLabels';
import { createDrawItem } from './createDrawItem';
import type { DrawItem, FrameCamera, FrameCap, FrameClip, FrameOutline, FrameRecord } from './FrameRecord';
import { frustumPlanes, type FrustumPlanes } from './frustum';
import { isGlass } from './materialFeatures';
import { orderItems } from './orderItems';
import { planShadows, type ShadowParts } from './planShadows';

export interface CollectOptions {
  /** What a person meets: labels, outlines, and what answers the pointer. */
  display?: boolean;
  /**
   * Follows `display` when left out.
   */
  labels?: boolean;
  /** The frame is one of several whose average has soft shadows: a point of the lights, from 0 to 1 both ways. */
  lightSample?: readonly [number, number] | null;
}

/**
 * Raised before it is handed out, so the first stamp is 1.
 */
let lastStamp = 0;
/** A number that no other frame or pass has. */
export function nextStamp(): number {
  lastStamp += 1;
  return lastStamp;
}

/** How many lights of a group a frame can have. */
export const lightLimits: Readonly<Record<LightGroup, number>> = { directional: 2, punctual: 4, rect: 4 };
const LIGHT_WARNINGS: Readonly<Record<LightGroup, (limit: number) => string>> = {
  directional: (limit) =>
    `more than ${limit} directional lights - the extras are ignored; use scene.environment for more light`,
  punctual: (limit) => `more than ${limit} point and spot lights - the extras are ignored`,
  rect: (limit) => `more than ${limit} rect-area lights - the extras are ignored`,
};

function startFrame(scene: Scene, camera: FrameCamera): FrameRecord {
  // Must come before the view matrix and the position are read, or the record could hold those of
  // an earlier frame.
  camera.updateWorld();
  const view = camera.viewMatrix;
  const projection = camera.projectionMatrix;
  const viewProjection = new Mat4().multiplyMatrices(projection, view);
  const { background, environment, environmentIntensity, backgroundBlur, fog } = scene;
  const { near, far, worldPosition: position } = camera;
  return {
    camera: { view, projection, viewProjection, position, near, far, camera },
    lights: [],
    opaque: [],
    transparent: [],
    labels: [],
    background,
    environment,
    environmentIntensity,
    backgroundBlur,
    fog,
    stamp: nextStamp(),
    caps: [],
    stats: { drawn: 0, culled: 0 },
    time: 0,
    highlight: null,
    spectrum: 1,
    noiseShift: [0, 0],
    shadowTexels: false,
    overlays: [],
    interactive: false,
    draggable: false,
    tooltips: false,
    outlines: [],
    solids: [],
    glassy: [],
    shadow: null,
    spotShadows: [],
    pointShadow: null,
    caustics: null,
    scene,
  };
}

/** Walks a scene once and puts down all that its picture needs. Its places must be up to date. */
class Collection {
  readonly #planes: FrustumPlanes;
  readonly #lightCounts: Record<LightGroup, number> = { directional: 0, punctual: 0, rect: 0 };
  /**
   * Keyed by the clip object, not by its plane: a node's clip is handed down as one object, so
   * what inherits it shares a cap, while two nodes with equal planes get one each.
   */
  readonly #capItems = new Map<FrameClip, DrawItem[]>();
  readonly #shadowParts: ShadowParts = { casters: [], receivers: [] };

  constructor(
    readonly frame: FrameRecord,
    readonly display: boolean,
    readonly labels: boolean,
  ) {
    this.#planes = frustumPlanes(frame.camera.viewProjection);
  }

  /**
   * A node that is not shown to this camera takes everything below it along. A node's own clip or
   * outline replaces the inherited one; they are not combined.
   */
  visit(node: Node, clipAbove: FrameClip | null, outlineAbove: FrameOutline | null): void {
    const { frame } = this;
    if (!node.shownTo(frame.camera.camera)) return;
    const clip = node.clip
      ? { plane: worldClipPlane(node as Node & { clip: ClipPlane }), cap: node.clip.cap }
      : clipAbove;
    const outline = this.display ? this.#visitDisplay(node, outlineAbove) : outlineAbove;
    if (node instanceof Drawable) {
      this.#visitDrawable(node, clip, outline);
    } else if (node instanceof Label) {
      if (!this.labels) return;
      collectLabel(node, frame);
    } else if (node instanceof Light) {
      this.#visitLight(node);
    }
    for (const child of node.children) this.visit(child, clip, outline);
  }

  #visitDisplay(node: Node, outlineAbove: FrameOutline | null): FrameOutline | null {
    const { frame } = this;
    if (node.overlay) frame.overlays.push(node.overlay);
    const bits = node.pointerBits;
    if (node.onDrag) frame.draggable = true;
    if (node.tooltip) frame.tooltips = true;
    if (node.onDrag || node.tooltip || node.highlight || bits & 3) frame.interactive = true;
    if (!node.outline) return outlineAbove;
    // A copy with a list of its own, so that items do not pile up on the node's outline from frame
    // to frame.
    const outline = { ...node.outline, items: [] };
    frame.outlines.push(outline);
    return outline;
  }

  #visitDrawable(node: Drawable, clip: FrameClip | null, outline: FrameOutline | null): void {
    const { frame } = this;
    const { material } = node;
    const item = createDrawItem(node, frame.camera.view, this.#planes, clip);
    const triangles = node.drawMode === 'triangles';
    // Noted before the culling below, because a thing outside the view can still shade what lies
    // inside it. What is transparent but not glass goes into neither list.
    if (triangles && (node.castShadow || !node.receiveShadow)) {
      if (!material.transparent) frame.solids.push([node, clip]);
      else if (isGlass(material)) frame.glassy.push([node, clip]);
    }
    if (node.castShadow && triangles) this.#shadowParts.casters.push({ node, clip, item });
    if (node.receiveShadow) this.#shadowParts.receivers.push(node);
    // Without an item the thing is culled: it is counted and not drawn, but stays among the
    // casters and receivers noted above.
    if (!item) {
      frame.stats.culled += 1;
      return;
    }
    frame.stats.drawn += 1;
    // Points with a map count as blended even when their material is not marked transparent, and
    // so get no cap either.
    const blended = material.transparent || (node.drawMode === 'points' && material.map !== null);
    (blended ? frame.transparent : frame.opaque).push(item);
    if (triangles) outline?.items.push(item);
    if (!blended && item.clip?.cap) {
      const capped = this.#capItems.get(item.clip) ?? [];
      capped.push(item);
      this.#capItems.set(item.clip, capped);
    }
    if (this.labels) collectDrawableLabels(node, frame);
  }

  #visitLight(light: Light): void {
    const { frame } = this;
    const { lightGroup: group } = light;
    if (group) {
      this.#lightCounts[group] += 1;
      // The first lights in tree order win. A third directional light raises the count to 3, above
      // the limit of 2, so it is left out with a warning given once per scene. Lights without a
      // group are not counted.
      if (this.#lightCounts[group] > lightLimits[group]) {
        warnOnce(frame.scene, LIGHT_WARNINGS[group](lightLimits[group]));
        return;
      }
    }
    frame.lights.push(light.toFrameLight());
  }

  finish(lightSample: readonly [number, number] | null): FrameRecord {
    const { frame } = this;
    // An outline whose things were all culled, or are no triangles, has nothing to draw.
    frame.outlines = frame.outlines.filter(({ items }) => items.length > 0);
    for (const [clip, items] of this.#capItems) frame.caps.push(createCap(clip, items));
    planShadows(frame, this.#shadowParts, lightSample);
    orderItems(frame);
    return frame;
  }
}

/** What closes the cut through some things: their middle on the plane, and how far they reach. */
function createCap({ plane, cap }: FrameClip, items: DrawItem[]): FrameCap {
  const box = new Box3();
  for (const { node } of items) node.expandBounds(box);
  const center = box.getCenter();
  const normal = plane.subarray(0, 3);
  // The signed distance of the middle from the plane, right only for a normal of length 1. For the
  // plane 0, 1, 0, -2 and the middle (1, 5, 0) it is 3, and taking 3 normals away gives (1, 2, 0),
  // which lies on the plane.
  const distance = center.dot(normal) + plane[3]!;
  center.sub(Array.from(normal, (part) => part * distance));
  // The `!` holds because only clips with a cap get into #capItems. The radius is that of the
  // whole box, not of the cut.
  return { plane, color: cap!, items, center, radius: box.getRadius() };
}

export function collectFrame(scene: Scene, camera: FrameCamera, options: CollectOptions = {}): FrameRecord {
  // With `display` off, overlays, outlines and the pointer flags stay empty, but labels can still
  // be asked for by themselves.
  const { display = true, labels = display } = options;
  const collection = new Collection(startFrame(scene, camera), display, labels);
  collection.visit(scene, null, null);
  return collection.finish(options.lightSample ?? null);
}
