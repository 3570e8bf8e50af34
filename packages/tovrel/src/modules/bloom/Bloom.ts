/*
 * Makes a glow in three stages, all inside one run of fullscreen passes. The picture is halved
 * again and again into a chain of levels, and the first halving keeps only the bright part. Then
 * the chain is climbed from the smallest level up, adding a blurred copy of each level to the one
 * above it. Last, level 0 holds the whole glow and is laid over the untouched picture in the
 * target.
 */
import type { GlContext } from '../../core/gpu/GlContext';
import type { BloomModule, BloomSettings } from '../../core/gpu/gpuModules';
import type { RenderTarget } from '../../core/gpu/renderTargets';
import type { ShaderSources } from '../../shaders/assembleShader';
import { FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import { BLOOM_COMPOSITE_FRAGMENT, BLOOM_DOWN_FRAGMENT, BLOOM_UP_FRAGMENT } from './bloomShaders';

const DOWN: ShaderSources = [FULLSCREEN_VERTEX, BLOOM_DOWN_FRAGMENT];
const UP: ShaderSources = [FULLSCREEN_VERTEX, BLOOM_UP_FRAGMENT];
const COMPOSITE: ShaderSources = [FULLSCREEN_VERTEX, BLOOM_COMPOSITE_FRAGMENT];

const MOST_LEVELS = 6;
const SMALLEST_SIDE = 8;

/** The sizes of the chain of halves. The first two are always there. */
export function bloomLevels(width: number, height: number): [width: number, height: number][] {
  const half = (size: number) => Math.max(1, size >> 1);
  const levels: [number, number][] = [];
  for (let [w, h] = [half(width), half(height)]; levels.length < MOST_LEVELS; [w, h] = [half(w), half(h)]) {
    // A 20×20 picture gives 10×10 and 5×5, and stops before 2×2.
    if (levels.length >= 2 && Math.min(w, h) < SMALLEST_SIDE) break;
    levels.push([w, h]);
  }
  return levels;
}

/** A glow around what is bright. */
export class Bloom implements BloomModule {
  constructor(readonly context: GlContext) {}

  /** It keeps nothing but targets, and the context has those. */
  reset(): void {}

  apply(
    picture: WebGLTexture,
    target: WebGLFramebuffer | null,
    width: number,
    height: number,
    { strength, radius, threshold }: BloomSettings,
    { toneMapping, linear }: { toneMapping: number; linear: boolean },
  ): void {
    const { gl, programs, targets } = this.context;
    // Half floats keep light above 1, while with RGBA8 the sums are cut off at 1.
    const color = targets.float ? gl.RGBA16F : gl.RGBA8;
    const levels = bloomLevels(width, height).map(([w, h], i) =>
      targets.get(`bloom-${i}`, { width: w, height: h, color }),
    );
    const defines = linear ? ['LINEAR_INPUT'] : [];
    const drawInto = (into: Pick<RenderTarget, 'width' | 'height'> & { framebuffer: WebGLFramebuffer | null }) => {
      gl.bindFramebuffer(gl.FRAMEBUFFER, into.framebuffer);
      gl.viewport(0, 0, into.width, into.height);
    };
    programs.fullscreenPasses(() => {
      const down = programs.ready('bloom-down', defines, DOWN);
      programs.use(down);
      levels.forEach((level, i) => {
        const source = i === 0 ? { texture: picture, width, height } : levels[i - 1]!;
        drawInto(level);
        down.set('uSource', source.texture!);
        down.set('uTexel', [1 / source.width, 1 / source.height]);
        // A negative threshold tells the shader to average only. The caller's value is held at 0
        // or more, so that the first level can't lose its bright pass.
        down.set('uThreshold', i === 0 ? Math.max(0, threshold) : -1);
        down.set('uToneMapping', toneMapping);
        programs.drawFullscreen();
      });

      gl.enable(gl.BLEND);
      gl.blendFunc(gl.ONE, gl.ONE);
      const up = programs.ready('bloom-up', [], UP);
      programs.use(up);
      // From the smallest up, so that a level already holds what lies below it when it is spread.
      // With a radius of 0.5, level 2 reaches level 0 at a weight of 0.25.
      for (let i = levels.length - 1; i > 0; i--) {
        const source = levels[i]!;
        drawInto(levels[i - 1]!);
        up.set('uSource', source.texture!);
        up.set('uTexel', [1 / source.width, 1 / source.height]);
        up.set('uWeight', Math.min(1, Math.max(0, radius)));
        programs.drawFullscreen();
      }

      // The composite shader adds the glow itself and writes the finished colour, so nothing may
      // be blended with what the target held.
      gl.disable(gl.BLEND);
      const composite = programs.ready('bloom-composite', defines, COMPOSITE);
      programs.use(composite);
      drawInto({ framebuffer: target, width, height });
      composite.set('uSource', picture);
      composite.set('uGlow', levels[0]!.texture!);
      composite.set('uStrength', Math.max(0, strength));
      composite.set('uToneMapping', toneMapping);
      programs.drawFullscreen();
    });
  }
}
