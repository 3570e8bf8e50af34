/*
 * Decides which lights of a frame get shadow maps and caustics, and lists what has to be drawn for
 * each. Things that cast shadows are first turned into draw items with world boxes; point, spot
 * and sun plans are then fitted around those boxes and stored on the frame. Caustics come last,
 * because they need the sun's plan or the tile given to a spot. The lights are changed on the way:
 * they may be jittered, given a tile, or put in a new order.
 */
import { warnOnce } from '../checks';
import { Box3, Mat4, type Numbers } from '../math';
import type { DirectionalLight, Drawable, FrameLight } from '../scene';
import { createDrawItem } from './createDrawItem';
import type { DrawItem, FrameClip, FrameRecord } from './FrameRecord';
import { boxInFrustum, frustumPlanes } from './frustum';
import { isGlass } from './materialFeatures';
import { jitterShadowLight, shadowSoftnessOf, SOFT_SHADOW_SPREAD } from './jitterShadowLight';
import { coneAngle, fitDirectionalShadow, pointShadowFrusta, spotShadowFrustum, type SunShadow } from './shadowFrusta';

/** What the walk through the scene found. */
export interface ShadowParts {
  /** An item that is null lies outside the view; it may still shade what is in it. */
  casters: { node: Drawable; clip: FrameClip | null; item: DrawItem | null }[];
  receivers: Drawable[];
}

export interface SunShadowPlan extends SunShadow {
  light: FrameLight;
  casters: DrawItem[];
}
export interface SpotShadowPlan {
  light: FrameLight;
  tile: number;
  viewProjection: Mat4;
  texelAngle: number;
  near: number;
  far: number;
  casters: DrawItem[];
}
export interface PointShadowPlan {
  light: FrameLight;
  faces: { viewProjection: Mat4; casters: DrawItem[] }[];
  near: number;
  far: number;
  texelAngle: number;
}
/** Light that glass gathers. */
export interface CausticsPlan {
  light: FrameLight;
  /** -1 for the sun, else the light's tile among the shadows. */
  tile: number;
  viewProjection: Mat4;
  /**
   * Null for the sun, which has a direction but no place.
   */
  from: Numbers | null;
  direction: Numbers;
  /** Of the glass. Along a sun's light, distances are counted from here: half floats hold only small ones exactly. */
  center: Numbers;
  /** How far light is followed behind the glass. */
  reach: number;
  /** In texels. */
  blur: number;
  /** In the world. */
  tolerance: number;
  glass: DrawItem[];
  surfaces: DrawItem[];
}

const SPOT_TILES = 4;
const CAUSTICS_SIZE = 512;

/** A thing that shades, and its box in the world. */
interface Shading {
  item: DrawItem;
  box: Box3;
}

function boundsOf(node: Drawable): Box3 {
  return node.expandBounds(new Box3());
}

/** Which lights of a frame have shadows, how their maps lie, and what is drawn into each. */
export function planShadows(frame: FrameRecord, parts: ShadowParts, sample: readonly [number, number] | null): void {
  const { lights, scene } = frame;
  const casting = lights.filter(({ castShadow }) => castShadow);
  if (casting.length === 0) return;
  const sun = casting.find(({ kind }) => kind === 'directional');
  const spots = casting.filter(({ kind }) => kind === 'spot' || kind === 'rect');
  const points = casting.filter(({ kind }) => kind === 'point');
  if (spots.length > SPOT_TILES) {
    warnOnce(scene, "more than 4 spot and rect-area lights cast shadows - the extras don't");
  }
  if (points.length > 1) warnOnce(scene, 'more than one point light casts shadows - only the first does');

  const { view } = frame.camera;
  const shading = parts.casters.flatMap(({ node, clip, item }): Shading[] => {
    // Made without planes, so a thing outside the view is kept as a caster. It can still drop out
    // by being empty or clipped away.
    const drawn = item ?? createDrawItem(node, view, null, clip);
    return drawn ? [{ item: drawn, box: boundsOf(node) }] : [];
  });
  // With nothing to cast a shadow, caustics are not planned either.
  if (shading.length === 0) return;
  // Has to come before any plan is made, since it replaces the direction or starting point that
  // the plans are fitted to.
  if (sample) for (const light of [...(sun ? [sun] : []), ...spots]) jitterShadowLight(light, sample);

  const boxes = shading.map(({ box }) => box);
  const casters = new Set(parts.casters.map(({ node }) => node));
  const receivers = parts.receivers.map(boundsOf);
  // Receivers that also cast are already in `boxes`, so only the remaining ones are added.
  const onlyReceivers = parts.receivers.filter((node) => !casters.has(node)).map(boundsOf);

  if (points[0]) frame.pointShadow = planPoint(points[0], shading, boxes, onlyReceivers);
  for (const light of spots.slice(0, SPOT_TILES)) {
    // The tile is the number of plans so far, so a light without a plan leaves no gap: if the
    // second of three has none, the third gets tile 1.
    const plan = planSpot(light, frame.spotShadows.length, shading, receivers);
    if (!plan) continue;
    light.shadowTile = plan.tile;
    frame.spotShadows.push(plan);
  }
  if (sun) {
    const { shadowBounds } = sun.node as DirectionalLight;
    const fit = fitDirectionalShadow(sun.direction!, boxes, onlyReceivers, undefined, shadowBounds);
    if (fit) {
      frame.shadow = { light: sun, ...fit, casters: shading.map(({ item }) => item) };
      // The shaders look for its shadow at the first light.
      frame.lights = [sun, ...lights.filter((light) => light !== sun)];
    }
  }
  frame.caustics = planCaustics(frame, parts, shading);
}

function itemsInView(shading: readonly Shading[], viewProjection: Mat4): DrawItem[] {
  const planes = frustumPlanes(viewProjection);
  // The test uses the sphere around each box, so it may keep an item slightly outside but does not
  // lose one whose box reaches in.
  return shading.filter(({ box }) => boxInFrustum(planes, box)).map(({ item }) => item);
}

function planPoint(
  light: FrameLight,
  shading: readonly Shading[],
  boxes: readonly Box3[],
  receivers: readonly Box3[],
): PointShadowPlan | null {
  const frusta = pointShadowFrusta(light.position!, light.range ?? 0, boxes, receivers);
  if (!frusta) return null;
  const { viewProjections, ...rest } = frusta;
  const faces = viewProjections.map((viewProjection) => ({
    viewProjection,
    casters: itemsInView(shading, viewProjection),
  }));
  return { light, faces, ...rest };
}

/**
 * Leaves out a caster whose box holds the light, except for instanced ones: their box spans all
 * the instances, so a light inside it need not be inside any of them.
 */
function planSpot(
  light: FrameLight,
  tile: number,
  shading: readonly Shading[],
  receivers: readonly Box3[],
): SpotShadowPlan | null {
  const from = light.shadowFrom ?? light.position!;
  // A lamp does not stand in the shadow of its own shade.
  const others = shading.filter(({ item, box }) => item.instances !== null || !box.containsPoint(from));
  const boxes = others.map(({ box }) => box);
  // A rect light has no cone of its own, so its angle is derived from the casters; a spot without
  // an angle gets 45 degrees.
  const angle = light.kind === 'rect' ? coneAngle(from, light.direction!, boxes) : (light.angle ?? Math.PI / 4);
  const frustum = spotShadowFrustum(from, light.direction!, angle, light.range ?? 0, boxes, receivers);
  return frustum && { light, tile, ...frustum, casters: itemsInView(others, frustum.viewProjection) };
}

function makesCaustics({ node, material }: DrawItem): boolean {
  return isGlass(material) && material.thickness > 0 && !material.thinWalled && node.drawMode === 'triangles';
}

function planCaustics(frame: FrameRecord, parts: ShadowParts, shading: readonly Shading[]): CausticsPlan | null {
  const asking = frame.lights.filter(
    ({ kind, castShadow, caustics }) => caustics && castShadow && ['directional', 'spot', 'rect'].includes(kind),
  );
  // The sun has been moved to the front of `frame.lights` if it got a shadow, so it is preferred
  // here over spots that ask too.
  const [light] = asking;
  if (!light) return null;
  if (asking.length > 1) warnOnce(frame.scene, 'more than one light asks for caustics - only the first has them');
  const sunny = light.kind === 'directional';
  // Without a shadow of its own in this frame, the light gets no caustics.
  if (sunny ? frame.shadow?.light !== light : (light.shadowTile ?? -1) < 0) return null;

  const region = new Box3();
  let largestReach = 0;
  const glass = shading.filter(({ item, box }) => makesCaustics(item) && !box.isEmpty());
  for (const { item, box } of glass) {
    const size = box.getSize();
    const [a, b, c] = item.worldMatrix;
    // Glass of size 2 by 1 by 2 with thickness 0.5 at scale 1 gives the largest of 1, 0.25 and
    // 0.2. Its box then grows by 2 on each side, to 6 by 5 by 6.
    const reach = Math.max(
      size.y,
      (item.material.thickness * Math.hypot(a!, b!, c!)) / 2,
      0.1 * Math.max(size.x, size.z),
    );
    region.union(new Box3(box.min.clone().sub(2 * reach), box.max.clone().add(2 * reach)));
    largestReach = Math.max(largestReach, reach);
  }
  if (region.isEmpty()) return null;

  const casters = new Set(parts.casters.map(({ node }) => node));
  const landing = parts.receivers.filter(({ material, drawMode }) => !material.transparent && drawMode === 'triangles');
  const receivers = landing.map(boundsOf);
  // Solid casters and solid receivers, each node once: a receiver that also casts is skipped in
  // the second half. Receivers are made without planes, so they are not limited to the view.
  const surfaces = [
    ...shading.flatMap(({ item }) => (item.material.transparent ? [] : [item])),
    ...landing.flatMap((node) =>
      casters.has(node) ? [] : (createDrawItem(node, frame.camera.view, null, null) ?? []),
    ),
  ];
  const size = region.getSize();
  const texel = Math.max(size.x, size.y, size.z) / CAUSTICS_SIZE;
  // Width in the world becomes texels, held between 1.5 and 24. With a region 6 wide a texel is 6
  // / 512, about 0.0117, so a width of 0.1 gives about 8.5.
  const blurOf = (width: number) => Math.min(24, Math.max(1.5, width / texel));
  // Softness 0.5 and a reach of 1 give 0.2 * 0.5 * 1 = 0.1.
  const soft = SOFT_SHADOW_SPREAD * shadowSoftnessOf(light) * largestReach;
  const rest = {
    light,
    direction: light.direction!,
    center: region.getCenter(),
    reach: 4 * largestReach,
    glass: glass.map(({ item }) => item),
    surfaces,
  };
  if (sunny) {
    const fit = fitDirectionalShadow(light.direction!, [region], receivers, CAUSTICS_SIZE);
    if (!fit) return null;
    const blur = blurOf(soft);
    return { ...rest, tile: -1, viewProjection: fit.viewProjection, from: null, blur, tolerance: (blur + 3) * texel };
  }
  const from = light.shadowFrom ?? light.position!;
  const angle = coneAngle(from, light.direction!, [region]);
  const frustum = spotShadowFrustum(from, light.direction!, angle, light.range ?? 0, [region], receivers);
  if (!frustum) return null;
  // The lower limit prevents a division by zero when the light sits at the centre of the region.
  const distance = Math.max(region.getCenter().distanceTo(from), 0.001);
  const panel = Math.max(light.halfWidth?.len() ?? 0, light.halfHeight?.len() ?? 0);
  // A jittered rect light is a single point for this picture, so it gets only the smallest blur.
  // Otherwise the width follows from similar triangles: a panel of 1 at distance 4 with reach 1
  // gives 0.5.
  const width = light.hardShadow ? 0 : light.kind === 'rect' ? (2 * panel * largestReach) / distance : 2 * soft;
  const blur = blurOf(width);
  const { viewProjection } = frustum;
  return { ...rest, tile: light.shadowTile!, viewProjection, from, blur, tolerance: (blur + 3) * texel };
}
