/*
 * Runs the full-screen effects that darken corners and smooth edges, and passes the ground shadow
 * on to its own class. Occlusion first draws the normals and depth of solid meshes at half size,
 * then computes the darkening from them and blurs it, and returns the texture with the values
 * needed to look it up. Programs and render targets come from the shared context by name.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import type { GlContext } from '../../core/gpu/GlContext';
import type {
  AmbientOcclusionSettings,
  EffectsModule,
  GroundShadowResult,
  GroundShadowSettings,
  OcclusionResult,
  PassesModule,
} from '../../core/gpu/passModules';
import { invertMat4, setIdentityMat4, type Box3 } from '../../core/math';
import { blurBothWays } from './blurBothWays';
import { FXAA, OCCLUSION, OCCLUSION_BLUR } from './effectShaders';
import { GroundShadow } from './GroundShadow';

/** Darker corners, a shadow on the ground, and smoother edges. */
export class Effects implements EffectsModule {
  readonly #ground: GroundShadow;

  constructor(readonly context: GlContext) {
    this.#ground = new GroundShadow(context);
  }

  /**
   * The other effects keep no fields here, so only the ground shadow has something to reset.
   */
  reset(): void {
    this.#ground.reset();
  }

  occlusion(
    frame: FrameRecord,
    passes: PassesModule,
    { strength, radius }: AmbientOcclusionSettings,
    fullWidth: number,
    fullHeight: number,
    sceneSize: number,
  ): OcclusionResult {
    const { gl, targets, programs } = this.context;
    const { float } = targets;
    // Rounded up and at least 1: a width of 801 gives 401.
    const size = { width: Math.max(1, Math.ceil(fullWidth / 2)), height: Math.max(1, Math.ceil(fullHeight / 2)) };
    const seen = targets.get('ao-normals', { ...size, filter: 'nearest', depth: 'texture' });
    // Without float targets the result holds no depth: the blur is then built without DEPTH, and
    // the returned depth flag is false.
    const color = float ? gl.RG16F : gl.RGBA8;
    const [occluded, blurred] = [targets.get('ao', { ...size, color }), targets.get('ao-blurred', { ...size, color })];
    const { view, projection, viewProjection } = frame.camera;

    gl.bindFramebuffer(gl.FRAMEBUFFER, seen.framebuffer);
    gl.viewport(0, 0, size.width, size.height);
    gl.clearColor(0.5, 0.5, 1, 0);
    // Must come before the clear, because WebGL leaves the depth buffer as it is while depth
    // writes are off.
    gl.depthMask(true);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    gl.disable(gl.BLEND);
    // Lines and materials that do not write depth neither cast nor receive this darkening.
    const solid = frame.opaque.filter(({ node, material }) => node.drawMode === 'triangles' && material.depthWrite);
    passes.drawDepth(solid, viewProjection, { normals: view });

    const inverse = new Float32Array(16);
    programs.fullscreenPasses(() => {
      const program = programs.ready('ssao', [], OCCLUSION);
      gl.bindFramebuffer(gl.FRAMEBUFFER, occluded.framebuffer);
      programs.use(program);
      program.set('uDepth', seen.depthTexture);
      program.set('uNormals', seen.texture);
      // A projection that cannot be inverted gives the identity instead of null.
      program.set('uInverseProjection', invertMat4(inverse, projection) ?? setIdentityMat4(inverse));
      program.set('uSize', [size.width, size.height]);
      // Without a radius it is a twentieth of the scene: 0.5 for a size of 10. The small minimum
      // keeps it above 0 when the scene has no size.
      program.set('uRadius', radius ?? Math.max(sceneSize, 1e-6) / 20);
      // How many pixels one unit covers, at distance 1 in a perspective view. A projection scale
      // of 2 and a height of 400 give 400.
      program.set('uPixels', (projection[5]! * size.height) / 2);
      // The last element of the matrix is 0 for a perspective projection and 1 for an orthographic
      // one.
      program.set('uPerspective', projection[15] === 0 ? 1 : 0);
      program.set('uStrength', strength);
      programs.drawFullscreen();
      const blur = programs.ready('ssao-blur', float ? ['DEPTH'] : [], OCCLUSION_BLUR);
      programs.use(blur);
      blurBothWays(this.context, blur, occluded, blurred);
    });
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    // The scale turns pixels of the full picture into texture coordinates from 0 to 1. viewZ is
    // the third row of the view matrix, which gives the view depth of a point in the world.
    return {
      texture: occluded.texture!,
      depth: float,
      scale: [1 / fullWidth, 1 / fullHeight],
      viewZ: [view[2]!, view[6]!, view[10]!, view[14]!],
    };
  }

  groundShadow(
    casters: readonly DrawItem[],
    glass: readonly DrawItem[],
    bounds: Box3,
    passes: PassesModule,
    settings: GroundShadowSettings,
  ): GroundShadowResult | null {
    return this.#ground.draw(casters, glass, bounds, passes, settings);
  }
  drawGround(shadow: GroundShadowResult, frame: FrameRecord): void {
    this.#ground.drawGround(shadow, frame);
  }

  /**
   * The source must not be the texture behind the target, since WebGL does not allow reading from
   * a texture that is being drawn to.
   */
  fxaa(source: WebGLTexture, target: WebGLFramebuffer | null, width: number, height: number): void {
    const { gl, programs } = this.context;
    const program = programs.ready('fxaa', [], FXAA);
    programs.fullscreenPasses(() => {
      gl.bindFramebuffer(gl.FRAMEBUFFER, target);
      gl.viewport(0, 0, width, height);
      programs.use(program);
      program.set('uSource', source);
      program.set('uTexel', [1 / width, 1 / height]);
      programs.drawFullscreen();
    });
  }
}
