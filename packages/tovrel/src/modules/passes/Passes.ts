/*
 * Puts the passes that run ahead of the picture behind one object that the renderer can call.
 * Nearly every member hands its arguments on to one of four helpers: depth drawing, shadow maps,
 * surroundings or outlines. The shadow and outline helpers are built on the same DepthPass, so the
 * time and camera position set here reach the depth draws they make as well. Both values should
 * therefore be set before a frame's shadows, depth or outlines are drawn.
 */
import { registerShaderParts } from '../../shaders/shaderParts';
import type { DrawItem, FrameOutline, FrameRecord } from '../../core/frame/FrameRecord';
import type { PointShadowPlan, SpotShadowPlan, SunShadowPlan } from '../../core/frame/planShadows';
import type { GlContext } from '../../core/gpu/GlContext';
import type {
  DepthOptions,
  EnvironmentMaps,
  OutlineMasks,
  PassesModule,
  PictureLook,
  ShadowBinding,
} from '../../core/gpu/passModules';
import type { RenderTarget } from '../../core/gpu/renderTargets';
import type { Numbers } from '../../core/math';
import type { Texture } from '../../core/materials';
import { DepthPass } from './DepthPass';
import { Outlines } from './Outlines';
import { ShadowMaps } from './ShadowMaps';
import { SHADOW_PARTS } from './shadowParts';
import { Surroundings } from './Surroundings';

/** All that is drawn before the picture itself: what lights see, what is around, and the rings around things. */
export class Passes implements PassesModule {
  /**
   * Made first in the constructor, because the shadow maps and outlines are handed this very
   * object.
   */
  readonly depth: DepthPass;
  readonly #shadows: ShadowMaps;
  readonly #surroundings: Surroundings;
  readonly #outlines: Outlines;

  constructor(context: GlContext) {
    // Registers the shader code for shadows under the name 'shadows' as soon as a Passes is made,
    // ahead of any shadow binding it returns.
    registerShaderParts('shadows', SHADOW_PARTS);
    this.depth = new DepthPass(context);
    this.#shadows = new ShadowMaps(context, this.depth);
    this.#surroundings = new Surroundings(context);
    this.#outlines = new Outlines(context, this.depth);
  }

  /**
   * Not stored here: getter and setter both go to the DepthPass, so there is a single value for
   * all who draw with it.
   */
  set time(seconds: number) {
    this.depth.time = seconds;
  }
  get time(): number {
    return this.depth.time;
  }
  set cameraPosition(position: Numbers) {
    this.depth.cameraPosition = position;
  }
  get cameraPosition(): Numbers {
    return this.depth.cameraPosition;
  }

  drawDepth(items: readonly DrawItem[], viewProjection: Numbers, options?: DepthOptions): void {
    this.depth.draw(items, viewProjection, options);
  }
  glassTarget(name: string, mapSize: number): RenderTarget {
    return this.depth.glassTarget(name, mapSize);
  }
  /**
   * Fills a target from glassTarget(). The items are drawn inside the callback, so drawGlass()
   * decides when that happens and what is set up around it.
   */
  glassLayer(target: RenderTarget, items: readonly DrawItem[], viewProjection: Numbers): void {
    this.depth.drawGlass(target, () => this.depth.draw(items, viewProjection, { filter: true }));
  }
  shadowMap(plan: SunShadowPlan): ShadowBinding {
    return this.#shadows.sun(plan);
  }
  spotShadowMaps(plans: readonly SpotShadowPlan[]): ShadowBinding {
    return this.#shadows.spots(plans);
  }
  pointShadowMap(plan: PointShadowPlan): ShadowBinding {
    return this.#shadows.point(plan);
  }
  environment(texture: Texture): EnvironmentMaps | null {
    return this.#surroundings.environment(texture);
  }
  background(frame: FrameRecord, texture: Texture, look: PictureLook): void {
    this.#surroundings.background(frame, texture, look);
  }
  /**
   * First half of the outlines. The result goes to outlineComposite(), once the target for the
   * picture is bound again.
   */
  outlineMask(
    outlines: readonly FrameOutline[],
    frame: FrameRecord,
    width: number,
    height: number,
    pixelRatio: number,
    smooth: boolean,
  ): OutlineMasks {
    return this.#outlines.mask(outlines, frame, width, height, pixelRatio, smooth);
  }
  outlineComposite(masks: OutlineMasks, linear: boolean): void {
    this.#outlines.composite(masks, linear);
  }

  /**
   * Outlines need no step here, since they keep no GPU objects in fields and ask the context for
   * their targets on each call.
   */
  reset(): void {
    this.#shadows.reset();
    this.#surroundings.reset();
  }
}
