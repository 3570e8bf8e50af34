import type { DrawItem, FrameOutline, FrameRecord } from '../frame/FrameRecord';
import type { CausticsPlan, PointShadowPlan, SpotShadowPlan, SunShadowPlan } from '../frame/planShadows';
import type { Box3, Numbers } from '../math';
import type { Texture } from '../materials';
import type { RenderTarget } from './renderTargets';
import type { UniformData } from './uniformSetters';

// What the renderer asks of the modules that come later.

export interface GpuModule {
  /** Forgets everything on the graphics card. */
  reset(): void;
}

/** A picture that lit surfaces read: of shadows, or of light behind glass. */
export interface ShadowBinding {
  define: string;
  sampler: string;
  texture: WebGLTexture;
  uniforms: Readonly<Record<string, UniformData>>;
  /** For soft edges the depths are read as they are. */
  soft: {
    define: string;
    sampler: string;
    value: { texture: WebGLTexture; sampler: WebGLSampler };
    noise: WebGLTexture;
  } | null;
  /** The colours that glass gives it. */
  glass: { define: string; sampler: string; texture: WebGLTexture } | null;
  textures?: Readonly<Record<string, WebGLTexture>>;
  /** It is that of an earlier frame. */
  kept: boolean;
}

export interface EnvironmentMaps {
  prefiltered: WebGLTexture;
  /** The level that a matt surface reads. */
  maxLod: number;
  sh: Numbers;
}

export interface OcclusionResult {
  texture: WebGLTexture;
  /** It also holds depths. */
  depth: boolean;
  scale: Numbers;
  viewZ: Numbers;
}

export interface PictureLook {
  exposure: number;
  toneMapping: number;
  linear: boolean;
}

/** Opaque to the renderer: it comes from a module and goes back to it. */
export interface OutlineMasks {
  readonly width: number;
}
export interface GroundShadowResult {
  kept: boolean;
}

export interface DepthOptions {
  /** A view: normals are drawn in it. */
  normals?: Numbers;
  filter?: boolean;
  culled?: boolean;
}

export interface PassesModule extends GpuModule {
  time: number;
  cameraPosition: Numbers;
  environment(texture: Texture): EnvironmentMaps | null;
  background(frame: FrameRecord, texture: Texture, look: PictureLook): void;
  shadowMap(plan: SunShadowPlan): ShadowBinding;
  spotShadowMaps(plans: readonly SpotShadowPlan[]): ShadowBinding;
  pointShadowMap(plan: PointShadowPlan): ShadowBinding;
  drawDepth(items: readonly DrawItem[], viewProjection: Numbers, options?: DepthOptions): void;
  /** Where glass gives its colour to a shadow, half as fine as the map it goes with, and what fills it. */
  glassTarget(name: string, mapSize: number): RenderTarget;
  glassLayer(target: RenderTarget, items: readonly DrawItem[], viewProjection: Numbers): void;
  outlineMask(
    outlines: readonly FrameOutline[],
    frame: FrameRecord,
    width: number,
    height: number,
    pixelRatio: number,
    smooth: boolean,
  ): OutlineMasks;
  outlineComposite(masks: OutlineMasks, linear: boolean): void;
}

export interface AmbientOcclusionSettings {
  strength: number;
  /** Null for the size of the scene. */
  radius: number | null;
}
export interface GroundShadowSettings {
  opacity: number;
  softness: number;
  /** These three follow the scene when they are null. */
  height: number | null;
  y: number | null;
  size: number | null;
}

export interface EffectsModule extends GpuModule {
  occlusion(
    frame: FrameRecord,
    passes: PassesModule,
    settings: AmbientOcclusionSettings,
    width: number,
    height: number,
    sceneSize: number,
  ): OcclusionResult;
  groundShadow(
    casters: readonly DrawItem[],
    glass: readonly DrawItem[],
    bounds: Box3,
    passes: PassesModule,
    settings: GroundShadowSettings,
  ): GroundShadowResult | null;
  drawGround(shadow: GroundShadowResult, frame: FrameRecord): void;
  fxaa(source: WebGLTexture, target: WebGLFramebuffer | null, width: number, height: number): void;
}

export interface CausticsModule extends GpuModule {
  draw(
    plan: CausticsPlan,
    passes: PassesModule,
    spectrum: number,
    time: number,
    cameraPosition: Numbers,
  ): ShadowBinding;
}

/** Tables for the light of panels. */
export interface LtcModule extends GpuModule {
  readonly matrix: WebGLTexture;
  readonly amplitude: WebGLTexture;
}

export interface GpuPick {
  item: DrawItem;
  /** The instance, point or segment. */
  element: number;
  ndc: Numbers;
}
/** Places in pixels of the drawing, from the left and the top. */
type PickPlace = [frame: FrameRecord, x: number, y: number, width: number, height: number, pixelRatio: number];
export interface PickerModule extends GpuModule {
  pick(...place: PickPlace): GpuPick | null;
  pickAsync(...place: PickPlace): Promise<GpuPick | null> | null;
}
