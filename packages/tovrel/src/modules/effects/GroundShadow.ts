/*
 * Draws the shadow that things throw straight down onto a level square, and later lays it on the
 * ground. draw() fits a square around the bounds, renders solids into a depth target and glass
 * into a layer of its own, turns both into darkness and blurs that. A fingerprint of what went
 * into the textures lets an unchanged frame return before any drawing. drawGround() takes what
 * draw() returned, so draw() has to come first.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import { Fingerprint } from '../../core/frame/Fingerprint';
import type { GlContext } from '../../core/gpu/GlContext';
import type { GroundShadowResult, GroundShadowSettings, PassesModule } from '../../core/gpu/passModules';
import type { Box3 } from '../../core/math';
import { blurBothWays } from './blurBothWays';
import { GROUND, GROUND_BLUR, GROUND_DARKNESS } from './effectShaders';

interface GroundSquare {
  x: number;
  z: number;
  /** Half its side. */
  size: number;
}
interface Result extends GroundShadowResult {
  texture: WebGLTexture;
  glass: WebGLTexture | null;
  /**
   * The order that uRect has in the GROUND shader: centre in xy, half the side in z, height of the
   * ground in w.
   */
  rect: readonly [x: number, z: number, size: number, y: number];
  opacity: number;
}

/**
 * Has to stay twice SHADOW_SIZE: GROUND_DARKNESS reads a block of 2 x 2 depth texels for each
 * pixel it writes.
 */
const DEPTH_SIZE = 512;
const SHADOW_SIZE = 256;
/** Of clear glass, and of dark glass. */
const GLASS_SHADOW = [0.7, 1];

/** A soft shadow under everything, as if a wide light hung above. */
export class GroundShadow {
  #square: GroundSquare | null = null;
  readonly #print = new Fingerprint();

  constructor(readonly context: GlContext) {}

  reset(): void {
    this.#square = null;
    this.#print.forget();
  }

  /** The same square while things move a little: its shadow can be kept, and does not swim. */
  snap(x: number, z: number, size: number): GroundSquare {
    const known = this.#square;
    // Growing past the known square always makes a new one, or the shadow would be cut off.
    // Shrinking does so only at 70% or less, so a size that wavers does not switch back and forth.
    if (known && size > 0.7 * known.size && size <= known.size) {
      const near = Math.max(Math.abs(x - known.x), Math.abs(z - known.z)) < 0.1 * known.size;
      if (near) return known;
    }
    // Rounds half the side up to a quarter power of two, less than 19% too large, and the centre
    // to sixteenths of that. For 0.875, log2 times 4 is about -0.77, which rounds up to 0, so the
    // result is 1 with steps of 0.0625.
    const stepped = 2 ** (Math.ceil(Math.log2(size) * 4) / 4);
    const step = stepped / 16;
    this.#square = { x: Math.round(x / step) * step, z: Math.round(z / step) * step, size: stepped };
    return this.#square;
  }

  draw(
    casters: readonly DrawItem[],
    glass: readonly DrawItem[],
    bounds: Box3,
    passes: PassesModule,
    settings: GroundShadowSettings,
  ): Result | null {
    if ((casters.length === 0 && glass.length === 0) || bounds.isEmpty()) return null;
    const { gl, targets, programs } = this.context;
    const { min, max } = bounds;
    const size = bounds.getSize();
    const y = settings.y ?? min.y;
    // The shadow fades over this height: toGround puts depth 0 at y and depth 1 at y + height, and
    // darkness is 1 minus depth. The 1e-6 avoids a division by zero when the bounds are a single
    // point.
    const height = settings.height ?? Math.max(size.x, size.y, size.z, 1e-6) / 2;
    const wanted = settings.size === null ? Math.max(size.x, size.z) * 0.5 + height * 0.75 : settings.size / 2;
    const { x: cx, z: cz, size: s } = this.snap((min.x + max.x) / 2, (min.z + max.z) / 2, Math.max(wanted, 1e-6));
    // From above: what is lowest over a place is drawn there.
    const toGround = [1 / s, 0, 0, 0, 0, 0, 2 / height, 0, 0, 1 / s, 0, 0, -cx / s, -cz / s, (-2 * y) / height - 1, 1];
    // Softness 0 gives 1 texel and softness 1 gives 32, which is where the loop in GROUND_BLUR
    // ends.
    const radius = Math.round(1 + settings.softness * 31);

    const depth = targets.get('ground-depth', {
      width: DEPTH_SIZE,
      height: DEPTH_SIZE,
      color: null,
      depth: 'texture',
    });
    const small = { width: SHADOW_SIZE, height: SHADOW_SIZE };
    const [dark, blurred] = [targets.get('ground-a', small), targets.get('ground-b', small)];
    const layer = glass.length > 0 ? passes.glassTarget('ground-glass', 2 * DEPTH_SIZE) : null;
    // Opacity is left out because drawGround applies it, so changing it alone keeps the textures.
    const print = this.#print.begin().object(depth).object(dark).object(blurred).numbers(toGround).number(radius);
    const kept = print.casters(casters).object(layer).casters(glass, true).same();
    const result = {
      texture: dark.texture!,
      glass: layer?.texture ?? null,
      rect: [cx, cz, s, y] as const,
      opacity: settings.opacity,
      kept,
    };
    if (kept) return result;

    gl.bindFramebuffer(gl.FRAMEBUFFER, depth.framebuffer);
    gl.viewport(0, 0, DEPTH_SIZE, DEPTH_SIZE);
    // Clearing depth obeys the depth mask, so the mask has to be on before the clear.
    gl.depthMask(true);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    gl.disable(gl.BLEND);
    gl.disable(gl.CULL_FACE);
    gl.clear(gl.DEPTH_BUFFER_BIT);
    passes.drawDepth(casters, toGround);
    if (layer) passes.glassLayer(layer, glass, toGround);
    programs.fullscreenPasses(() => {
      gl.viewport(0, 0, SHADOW_SIZE, SHADOW_SIZE);
      gl.bindFramebuffer(gl.FRAMEBUFFER, dark.framebuffer);
      const darkness = programs.ready('ground-darkness', layer ? ['GLASS'] : [], GROUND_DARKNESS);
      programs.use(darkness);
      darkness.set('uDepth', depth.depthTexture);
      if (layer) darkness.set('uGlass', layer.texture);
      darkness.set('uGlassShadow', GLASS_SHADOW);
      programs.drawFullscreen();
      const blur = programs.ready('ground-blur', [], GROUND_BLUR);
      programs.use(blur);
      blur.set('uRadius', radius);
      blurBothWays(this.context, blur, dark, blurred);
    });
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return result;
  }

  /** Lays the shadow on the ground in what is bound. */
  drawGround(shadow: GroundShadowResult, frame: FrameRecord): void {
    const { gl, programs } = this.context;
    const { texture, glass, rect, opacity } = shadow as Result;
    const program = programs.ready('ground', glass ? ['GLASS'] : [], GROUND);
    programs.use(program);
    program.set('uViewProjection', frame.camera.viewProjection);
    program.set('uRect', rect);
    program.set('uShadow', texture);
    if (glass) program.set('uGlass', glass);
    program.set('uOpacity', opacity);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    gl.depthMask(false);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    // It wins over a real floor at the same height.
    gl.enable(gl.POLYGON_OFFSET_FILL);
    gl.polygonOffset(-1, -4);
    programs.drawEmpty(gl.TRIANGLE_STRIP, 4);
    gl.disable(gl.POLYGON_OFFSET_FILL);
    gl.disable(gl.BLEND);
    gl.depthMask(true);
  }
}
