/*
 * Draws what a frame needs before its scene: environment maps, shadow maps, occlusion, the ground
 * shadow, caustics and outline masks. It first works out which modules the frame calls for, then
 * runs the passes in order and gathers their results in one record. Whatever isn't wanted, or
 * can't be had yet, stays null or is missing from the list, and the scene is drawn without it.
 * Shadow maps are also counted, as drawn or as kept.
 */
import { warnOnce } from '../checks';
import { createDrawItem } from '../frame/createDrawItem';
import type { DrawItem, FrameClip, FrameRecord } from '../frame/FrameRecord';
import type { GlContext } from '../gpu/GlContext';
import type {
  AmbientOcclusionSettings,
  EffectsModule,
  EnvironmentMaps,
  GroundShadowResult,
  GroundShadowSettings,
  OcclusionResult,
  OutlineMasks,
  PassesModule,
  ShadowBinding,
} from '../gpu/passModules';
import { Box3 } from '../math';
import { Texture } from '../materials';
import type { Drawable } from '../scene';
import { needsGlassSelfDepth } from './glass';

export interface PassSettings {
  ambientOcclusion: AmbientOcclusionSettings | null;
  groundShadow: GroundShadowSettings | null;
  fxaa: boolean;
  outlineAntialias: boolean;
  pixelRatio: number;
}
/** What is drawn before the scene itself, as far as its modules are there. */
export interface PreparedPasses {
  passes: PassesModule | null;
  effects: EffectsModule | null;
  environment: EnvironmentMaps | null;
  shadows: ShadowBinding[];
  occlusion: OcclusionResult | null;
  ground: GroundShadowResult | null;
  outlines: OutlineMasks | null;
}
/**
 * The counts are added to, not reset here, so the caller decides what they span.
 */
export interface ShadowCounts {
  shadowMaps: number;
  shadowMapsKept: number;
}

/**
 * A background that is a plain colour, or a texture whose image isn't there yet, counts as no
 * picture.
 */
const pictureOf = (value: unknown) => (value instanceof Texture && value.image ? value : null);

export function preparePasses(
  context: GlContext,
  frame: FrameRecord,
  settings: PassSettings,
  size: { width: number; height: number },
  info: ShadowCounts,
): PreparedPasses {
  const { ambientOcclusion, groundShadow } = settings;
  const surroundings = pictureOf(frame.environment);
  const background = pictureOf(frame.background);
  // Glass that needs its own depth is in this list just to have the module loaded:
  // drawGlassSelfDepth takes it as an argument, and nothing here draws that depth.
  const needed =
    frame.shadow !== null ||
    frame.spotShadows.length > 0 ||
    frame.pointShadow !== null ||
    frame.outlines.length > 0 ||
    surroundings !== null ||
    background !== null ||
    ambientOcclusion !== null ||
    groundShadow !== null ||
    frame.transparent.some(needsGlassSelfDepth);
  const passes = needed ? context.loadModule('passes') : context.module('passes');
  // FXAA asks for effects but not for passes, so a frame with nothing but FXAA can have the one
  // without the other.
  const wantsEffects = ambientOcclusion !== null || groundShadow !== null || settings.fxaa;
  const effects = wantsEffects ? context.loadModule('effects') : null;
  const prepared: PreparedPasses = {
    passes,
    effects,
    environment: null,
    shadows: [],
    occlusion: null,
    ground: null,
    outlines: null,
  };
  // Every step below draws through this module. The effects module is still handed back, for what
  // doesn't need passes.
  if (!passes) return prepared;

  // Set before anything is drawn: the module outlives the frame and would still hold the time and
  // camera position of an earlier one.
  passes.time = frame.time;
  passes.cameraPosition = frame.camera.position;
  if (surroundings) prepared.environment = prepareEnvironment(passes, surroundings);
  // Called for what it prepares, as the result isn't used here.
  if (background?.isHDR) passes.environment(background);
  if (frame.shadow) prepared.shadows.push(passes.shadowMap(frame.shadow));
  if (frame.spotShadows.length > 0) prepared.shadows.push(passes.spotShadowMaps(frame.spotShadows));
  if (frame.pointShadow) prepared.shadows.push(passes.pointShadowMap(frame.pointShadow));
  if (effects) prepareEffects(prepared, effects, passes, frame, settings, size);
  // Has to come after prepareEffects, which sets the ground shadow, and before the caustics join
  // the list, as those aren't counted.
  for (const { kept } of [...prepared.shadows, ...(prepared.ground ? [prepared.ground] : [])]) {
    info[kept ? 'shadowMapsKept' : 'shadowMaps'] += 1;
  }
  const caustics = prepareCaustics(context, passes, frame);
  if (caustics) prepared.shadows.push(caustics);
  if (frame.outlines.length > 0) {
    const { pixelRatio, outlineAntialias } = settings;
    const { width, height } = size;
    prepared.outlines = passes.outlineMask(frame.outlines, frame, width, height, pixelRatio, outlineAntialias);
  }
  return prepared;
}

function prepareEnvironment(passes: PassesModule, texture: Texture): EnvironmentMaps | null {
  const maps = passes.environment(texture);
  // The scene is then lit without an environment. The reason depends on the image: an HDR one
  // failed because of the device, any other because of its format.
  if (!maps) {
    const reason = texture.isHDR
      ? "this device can't render to float textures, which HDR environments need"
      : "'environment' needs an HDR image (a .hdr file)";
    warnOnce(texture, `${reason} - lighting without it`);
  }
  return maps;
}

function prepareEffects(
  prepared: PreparedPasses,
  effects: EffectsModule,
  passes: PassesModule,
  frame: FrameRecord,
  { ambientOcclusion, groundShadow }: PassSettings,
  { width, height }: { width: number; height: number },
): void {
  // Walking the whole scene is spared when nobody reads the bounds. With occlusion off the radius
  // is undefined, not null, so that alone doesn't ask for them.
  const needsBounds = groundShadow !== null || ambientOcclusion?.radius === null;
  const bounds = new Box3();
  if (needsBounds) for (const [node] of [...frame.solids, ...frame.glassy]) node.expandBounds(bounds);
  if (ambientOcclusion) {
    // The diameter of the scene: a radius of 3 gives 6. An empty scene gives 1, and so do bounds
    // that weren't measured because the radius was given.
    const sceneSize = bounds.isEmpty() ? 1 : 2 * bounds.getRadius();
    prepared.occlusion = effects.occlusion(frame, passes, ambientOcclusion, width, height, sceneSize);
  }
  if (!groundShadow) return;
  // Things for which no draw item comes back are dropped, since an empty list adds nothing to a
  // flatMap.
  const itemsOf = (things: readonly [Drawable, FrameClip | null][]): DrawItem[] =>
    things.flatMap(([node, clip]) => createDrawItem(node, frame.camera.view, null, clip) ?? []);
  const [solids, glass] = [itemsOf(frame.solids), itemsOf(frame.glassy)];
  prepared.ground = effects.groundShadow(solids, glass, bounds, passes, groundShadow);
}

function prepareCaustics(context: GlContext, passes: PassesModule, frame: FrameRecord): ShadowBinding | null {
  const { caustics, spectrum, time, camera } = frame;
  if (!caustics) return null;
  // Checked before the module is asked for, so a device that can't use caustics doesn't fetch
  // them.
  if (!context.targets.float) {
    const text = "caustics need a device that can draw to float textures - this one can't";
    warnOnce(caustics.light.node, `${text}, so the light is drawn without them`);
    return null;
  }
  // While the module isn't there yet this gives null, and the light is drawn without caustics for
  // that frame.
  return context.loadModule('caustics')?.draw(caustics, passes, spectrum, time, camera.position) ?? null;
}
