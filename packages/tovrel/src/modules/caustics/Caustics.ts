/*
 * Works out, from the light's point of view, where light that passes through glass ends up, and
 * hands the result to the surface shaders as textures and uniforms. A draw first takes a
 * fingerprint of its inputs, and when it matches the last one the kept picture is returned as it
 * is. Otherwise three steps run in a fixed order, since each reads targets that the one before has
 * filled: the depth maps of surfaces and glass, the gathering of light band by band, and the blur.
 * The matrix and the light's origin go out with the textures, so that a surface can look itself
 * up.
 */
import { DEPTH_FRAGMENT } from '../../shaders/depthFragment';
import { MESH_VERTEX } from '../../shaders/meshVertex';
import type { ShaderSources } from '../../shaders/assembleShader';
import type { DrawItem } from '../../core/frame/FrameRecord';
import { Fingerprint } from '../../core/frame/Fingerprint';
import type { CausticsPlan } from '../../core/frame/planShadows';
import { CLIP_TO_MAP } from '../../core/frame/shadowFrusta';
import type { GlContext } from '../../core/gpu/GlContext';
import type { CausticsModule, PassesModule, ShadowBinding } from '../../core/gpu/passModules';
import type { RenderTarget } from '../../core/gpu/renderTargets';
import { createIdentityMat4, invertMat4, multiplyMat4, type Numbers } from '../../core/math';
import {
  cutoutDefines,
  glassMapDefines,
  setCutoutUniforms,
  setDeformUniforms,
  setGlassUniforms,
  setHookUniforms,
  setNormalMatrix,
} from '../../core/renderer/silhouette';
import { CAUSTIC_BLUR, LANDING, SPLAT } from './causticShaders';

/**
 * Both the side of the targets in texels and the number of light points along a side of the grid.
 * 512 points make 511 cells.
 */
const CAUSTIC_GRID = 512;
/** How much of a new picture is shown while the glass moves: it would flicker otherwise. */
const MOVING_SHARE = 0.35;
const CAUSTIC_GLASS: ShaderSources = [MESH_VERTEX, DEPTH_FRAGMENT];

interface Band {
  /** How much more or less than usual its light is bent. */
  shift: number;
  color: readonly number[];
}

/** Seven colours that are white together. */
function createSpectrum(): Band[] {
  const hill = (at: number, centre: number, width: number) => Math.exp(-(((at - centre) / width) ** 2));
  const bands = [0, 1, 2, 3, 4, 5, 6].map((k) => {
    const r = k / 6;
    // The shift runs from -1 over 0 to 1. It is added to the index of refraction, so the red end,
    // at -1, is bent least and the blue end most.
    return { shift: 2 * r - 1, color: [hill(r, 0.05, 0.3), hill(r, 0.5, 0.25), hill(r, 0.95, 0.3)] };
  });
  // Dividing by the sum of a channel makes the seven bands add up to 1 in it, so dispersed light
  // is as bright in total as the single white band.
  const sums = [0, 1, 2].map((channel) => bands.reduce((sum, { color }) => sum + color[channel]!, 0));
  return bands.map(({ shift, color }) => ({ shift, color: color.map((part, channel) => part / sums[channel]!) }));
}
const SPECTRUM = createSpectrum();
const WHITE: readonly Band[] = [{ shift: 0, color: [1, 1, 1] }];

interface Targets {
  depth: RenderTarget;
  /**
   * The nearest side of the glass. Its textures are, in order, the normal, the optical values, the
   * tint and the cover.
   */
  glass: RenderTarget;
  back: RenderTarget;
  /**
   * One texel for a point of the grid: where its light lands in the map, how far along the light
   * that is, and its strength.
   */
  landed: RenderTarget;
  /**
   * Two textures, like the two targets after it: the light, and the landing distance weighted by
   * the amount of light.
   */
  gathered: RenderTarget;
  blurred: RenderTarget;
  shown: RenderTarget;
}

/** The bright patterns of light that went through glass. */
export class Caustics implements CausticsModule {
  readonly #print = new Fingerprint();
  /**
   * The target that holds the last finished picture. Only that one may be mixed with a new
   * picture.
   */
  #lastShown: RenderTarget | null = null;

  constructor(readonly context: GlContext) {}

  reset(): void {
    this.#print.forget();
    this.#lastShown = null;
  }

  #targets(): Targets {
    const { gl, targets } = this.context;
    const size = { width: CAUSTIC_GRID, height: CAUSTIC_GRID };
    const half = gl.RGBA16F;
    const two = [half, half];
    // The landed target has 32-bit floats, which WebGL2 doesn't filter without an extension, hence
    // nearest. The shaders fetch its texels directly.
    return {
      depth: targets.get('caustic-depth', { ...size, color: null, depth: 'texture' }),
      glass: targets.get('caustic-glass', { ...size, color: [half, half, half, half], depth: 'texture' }),
      back: targets.get('caustic-glass-back', { ...size, color: half, depth: 'texture' }),
      landed: targets.get('caustic-landed', { ...size, color: gl.RGBA32F, filter: 'nearest' }),
      gathered: targets.get('caustics', { ...size, color: two }),
      blurred: targets.get('caustics-blur', { ...size, color: two }),
      shown: targets.get('caustics-shown', { ...size, color: two }),
    };
  }

  draw(
    plan: CausticsPlan,
    passes: PassesModule,
    spectrum: number,
    time: number,
    cameraPosition: Numbers,
  ): ShadowBinding {
    const { light, viewProjection, direction, glass, surfaces, reach, blur } = plan;
    const targets = this.#targets();
    const { angle = Math.PI / 4, penumbra = 0 } = light;
    // The cosines of the outer and the inner edge of the cone. An angle of 45° with a penumbra of
    // 0.5 gives 0.707 and 0.924. The pair for other lights lies at or below any cosine, so they
    // shine fully in all directions.
    const cone = light.kind === 'spot' ? [Math.cos(angle), Math.cos(angle * (1 - penumbra))] : [-2, -1];
    const disperses = glass.some(({ material }) => material.dispersion > 0);
    const print = this.#print.begin();
    // The targets count as inputs too: one that was made anew doesn't hold the old picture.
    for (const target of Object.values(targets)) print.object(target);
    print.numbers(viewProjection).numbers(fromUniform(plan)).numbers(direction).numbers(cone);
    // Without dispersion the spectrum changes nothing in the picture, so a fixed 1 stands in for
    // it and no redraw follows from it.
    print
      .number(reach)
      .number(blur)
      .number(disperses ? spectrum : 1);
    print.casters(surfaces).casters(glass, true);
    for (const { material } of glass) print.number(material.thickness).number(material.dispersion);
    const isMoving = print.moving;
    const kept = print.same();
    if (!kept) {
      this.#drawScene(plan, targets, passes, time, cameraPosition);
      const bands = disperses ? SPECTRUM : WHITE;
      // A spectrum of 1 leaves the bands where they are. A value of 2 moves them by 1/6, which is
      // half the step of 1/3 between neighbours.
      this.#gather(plan, targets, cone, bands, (spectrum - 1) / 6);
      this.#blur(targets, blur, isMoving && this.#lastShown === targets.shown);
      this.#lastShown = targets.shown;
      this.context.gl.bindFramebuffer(this.context.gl.FRAMEBUFFER, null);
    }
    return {
      define: 'CAUSTICS',
      sampler: 'uCaustics',
      texture: targets.shown.textures[0]!,
      textures: { uCausticLanding: targets.shown.textures[1]!, uCausticCover: targets.glass.textures[3]! },
      uniforms: {
        uCausticMatrix: multiplyMat4(new Float32Array(16), CLIP_TO_MAP, viewProjection),
        uCausticTile: plan.tile,
        uCausticFrom: fromUniform(plan),
        uCausticDirection: direction,
        uCausticTolerance: plan.tolerance,
      },
      soft: null,
      glass: null,
      kept,
    };
  }

  /** As the light sees it: the surfaces, and the nearest and the farthest side of the glass. */
  #drawScene(
    plan: CausticsPlan,
    { depth, glass, back }: Targets,
    passes: PassesModule,
    time: number,
    cameraPosition: Numbers,
  ): void {
    const { gl } = this.context;
    gl.viewport(0, 0, CAUSTIC_GRID, CAUSTIC_GRID);
    // A depth clear does nothing while the depth mask is off.
    gl.depthMask(true);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    gl.disable(gl.BLEND);
    // Both faces of the glass must be drawn, as the depth test alone picks the nearest or the
    // farthest.
    gl.disable(gl.CULL_FACE);
    gl.bindFramebuffer(gl.FRAMEBUFFER, depth.framebuffer);
    gl.clear(gl.DEPTH_BUFFER_BIT);
    passes.drawDepth(plan.surfaces, plan.viewProjection);

    // A normal with w at 0 means that no glass covers the texel, and the landing shader then stops
    // early.
    gl.clearColor(0, 0, 0, 0);
    gl.bindFramebuffer(gl.FRAMEBUFFER, glass.framebuffer);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    for (const item of plan.glass) this.#drawGlass(item, plan, time, cameraPosition);
    gl.bindFramebuffer(gl.FRAMEBUFFER, back.framebuffer);
    // The depth test is turned round to keep the farthest side. Of faces at 0.4 and 0.6, the pass
    // before keeps 0.4 and this one 0.6. The usual function and clear value are put back
    // afterwards, or later depth passes would fail.
    gl.clearDepth(0);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    gl.depthFunc(gl.GREATER);
    for (const item of plan.glass) this.#drawGlass(item, plan, time, cameraPosition);
    gl.depthFunc(gl.LEQUAL);
    gl.clearDepth(1);
  }

  #drawGlass(item: DrawItem, plan: CausticsPlan, time: number, cameraPosition: Numbers): void {
    const { programs, resources } = this.context;
    const { material, worldMatrix, geometry, instances } = item;
    const { defines, hook, holes } = cutoutDefines(item, true);
    const all = new Set([...defines, 'CAUSTIC_GLASS', ...glassMapDefines(item)]);
    if (material.flatShading) all.add('FLAT_SHADING');
    const program = programs.ready('caustic-glass', [...all], CAUSTIC_GLASS, hook?.source);
    // Glass whose program failed is left out, and the rest is still drawn.
    if (program.failed !== null) return;
    programs.use(program);
    if (hook) setHookUniforms(program, material, time, cameraPosition, resources);
    program.set('uViewProjection', plan.viewProjection);
    program.model(worldMatrix);
    setNormalMatrix(program, worldMatrix);
    setDeformUniforms(program, item, resources);
    // The length of the matrix's x axis takes the thickness into world units. At a scale of 2, a
    // thickness of 0.1 becomes 0.2.
    const scale = Math.hypot(worldMatrix[0]!, worldMatrix[1]!, worldMatrix[2]!);
    const { thickness, ior, dispersion } = material;
    // The last value is how far the index moves for a shift of 1. With an index of 1.5 and a
    // dispersion of 1 it is 0.0125, so the unjittered bands run from 1.4875 to 1.5125.
    program.set('uCausticGlass', [thickness * scale, ior, (ior - 1) * 0.025 * dispersion]);
    setGlassUniforms(program, item, resources);
    program.set('uCausticFrom', fromUniform(plan));
    program.set('uCausticDirection', plan.direction);
    setCutoutUniforms(program, item, holes, resources);
    resources.drawTriangles(geometry, instances);
  }

  #gather(
    plan: CausticsPlan,
    { depth, glass, back, landed, gathered }: Targets,
    cone: readonly number[],
    bands: readonly Band[],
    jitter: number,
  ): void {
    const { gl, programs } = this.context;
    const { viewProjection, direction, reach } = plan;
    const landing = programs.ready('caustic-landing', [], LANDING);
    const splat = programs.ready('caustic-splat', [], SPLAT);
    const inverse = invertMat4(new Float32Array(16), viewProjection) ?? createIdentityMat4();
    programs.fullscreenPasses(() => {
      gl.viewport(0, 0, CAUSTIC_GRID, CAUSTIC_GRID);
      gl.bindFramebuffer(gl.FRAMEBUFFER, gathered.framebuffer);
      // Cleared once, before the loop, because the bands are summed here.
      gl.clearColor(0, 0, 0, 0);
      gl.clear(gl.COLOR_BUFFER_BIT);
      for (const { shift, color } of bands) {
        // Landing places are positions, not light, so a band must replace those of the band
        // before.
        gl.disable(gl.BLEND);
        gl.bindFramebuffer(gl.FRAMEBUFFER, landed.framebuffer);
        programs.use(landing);
        landing.set('uSurfaceDepth', depth.depthTexture);
        landing.set('uGlassDepth', glass.depthTexture);
        landing.set('uGlassNormal', glass.textures[0]!);
        landing.set('uGlassInfo', glass.textures[1]!);
        landing.set('uBackDepth', back.depthTexture);
        landing.set('uBackNormal', back.texture);
        landing.set('uLight', viewProjection);
        landing.set('uLightInverse', inverse);
        landing.set('uCausticFrom', fromUniform(plan));
        landing.set('uCausticDirection', direction);
        landing.set('uCone', cone);
        landing.set('uReach', reach);
        landing.set('uShift', shift + jitter);
        landing.set('uGrid', CAUSTIC_GRID);
        programs.drawFullscreen();

        // Cells that land on the same spot add their light, and so do the bands. Bright lines come
        // from this overlap.
        gl.enable(gl.BLEND);
        gl.blendFunc(gl.ONE, gl.ONE);
        gl.bindFramebuffer(gl.FRAMEBUFFER, gathered.framebuffer);
        programs.use(splat);
        splat.set('uLanded', landed.texture);
        splat.set('uTint', glass.textures[2]!);
        splat.set('uChannel', color);
        splat.set('uGrid', CAUSTIC_GRID);
        splat.set('uTexels', CAUSTIC_GRID);
        // Two triangles for each of the 511 × 511 cells, 1,566,726 vertices in all. They need no
        // buffer, since the shader finds the corner from the vertex number.
        programs.drawEmpty(gl.TRIANGLES, (CAUSTIC_GRID - 1) ** 2 * 6);
      }
    });
  }

  #blur({ gathered, blurred, shown }: Targets, radius: number, isMoving: boolean): void {
    const { gl, programs } = this.context;
    const program = programs.ready('caustic-blur', [], CAUSTIC_BLUR);
    programs.fullscreenPasses(() => {
      programs.use(program);
      program.set('uRadius', radius);
      // Across first, then down: two passes of a line of texels do the work of a whole square.
      const ways = [
        [gathered, blurred, [1, 0]],
        [blurred, shown, [0, 1]],
      ] as const;
      for (const [source, target, step] of ways) {
        gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
        // Only the second pass mixes, over the picture still in the target. A texel that jumps
        // from 0 to 1 shows 0.35, then 0.5775, and so closes in on 1.
        if (isMoving && target === shown) {
          gl.enable(gl.BLEND);
          gl.blendColor(0, 0, 0, MOVING_SHARE);
          gl.blendFunc(gl.CONSTANT_ALPHA, gl.ONE_MINUS_CONSTANT_ALPHA);
        }
        program.set('uSource', source.textures[0]!);
        program.set('uLanding', source.textures[1]!);
        program.set('uStep', step);
        programs.drawFullscreen();
      }
    });
  }
}

/**
 * With w at 1 the light shines from this point. With w at 0 it has only a direction, and the
 * centre is the origin from which distances along it are measured.
 */
function fromUniform({ from, center }: CausticsPlan): number[] {
  return [...Array.from(from ?? center), from ? 1 : 0];
}
