/*
 * Takes a drawn scene through a row of full-screen steps to its final framebuffer. The scene goes
 * into a target that may be multisampled, is resolved to a plain texture, may be blended into a
 * running average, and then passes from step to step until the last one writes the output. Steps
 * for encoding and copying are made here; others can join if they read a source texture and write
 * a target. Targets are asked for by name, so the names decide which pictures share memory.
 */
import type { ShaderSources } from '../../shaders/assembleShader';
import { ACCUMULATE_FRAGMENT, ENCODE_FRAGMENT, FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import type { GlContext } from '../gpu/GlContext';
import { blitRenderTarget, type RenderTarget } from '../gpu/renderTargets';

/** One way from a picture to the next. */
export interface PostStep {
  /** What it makes is linear light. */
  linear: boolean;
  /**
   * A null target is the default framebuffer of the context.
   */
  run: (source: WebGLTexture, target: WebGLFramebuffer | null) => void;
}

const ENCODE: ShaderSources = [FULLSCREEN_VERTEX, ENCODE_FRAGMENT];
const ACCUMULATE: ShaderSources = [FULLSCREEN_VERTEX, ACCUMULATE_FRAGMENT];

/** Where a scene is drawn that goes on through other steps, and the picture that comes of it. */
export function sceneTargets(
  context: GlContext,
  width: number,
  height: number,
  float: boolean,
): { drawn: RenderTarget; picture: RenderTarget } {
  const { gl, targets, antialias } = context;
  const size = { width, height, color: float ? gl.RGBA16F : gl.RGBA8 };
  const samples = antialias ? targets.samples : 0;
  if (samples === 0) {
    const picture = targets.get('scene', { ...size, depth: 'stencil' });
    // Without multisampling both names stand for one object, by which the resolving step knows
    // that there is nothing to copy.
    return { drawn: picture, picture };
  }
  const drawn = targets.get('scene-multisampled', { ...size, depth: 'stencil', samples });
  // Just the colours are resolved, so this target needs no depth.
  return { drawn, picture: targets.get('scene', size) };
}

export function resolvePicture(context: GlContext, drawn: RenderTarget, picture: RenderTarget): WebGLTexture {
  // A multisampled target cannot be sampled like a plain texture, so its colours are copied over
  // first.
  if (drawn !== picture) blitRenderTarget(context.gl, drawn, picture);
  return picture.texture!;
}

export function runPostChain(
  context: GlContext,
  source: WebGLTexture,
  steps: readonly PostStep[],
  output: WebGLFramebuffer | null,
  width: number,
  height: number,
): void {
  const { gl, targets } = context;
  let picture = source;
  // The steps between take turns with two targets, since a texture must not be read while it is
  // drawn into. Of three steps, the first writes post-0, the second reads it and writes post-1,
  // and the third reads that and writes the output. With no steps at all, nothing is written.
  steps.forEach((step, i) => {
    if (i === steps.length - 1) {
      step.run(picture, output);
      return;
    }
    const color = step.linear ? gl.RGBA16F : gl.RGBA8;
    const target = targets.get(`post-${i % 2}`, { width, height, color });
    step.run(picture, target.framebuffer);
    picture = target.texture!;
  });
}

interface FullscreenPass {
  name: string;
  sources: ShaderSources;
  defines?: readonly string[];
  source: WebGLTexture;
  target: WebGLFramebuffer | null;
  width: number;
  height: number;
  prepare?: () => void;
}

function fullscreenPass({ gl, programs }: GlContext, pass: FullscreenPass): void {
  programs.fullscreenPasses(() => {
    gl.bindFramebuffer(gl.FRAMEBUFFER, pass.target);
    gl.viewport(0, 0, pass.width, pass.height);
    // Runs once the target is bound and before the draw, so a pass can set up blending for itself.
    pass.prepare?.();
    const program = programs.ready(pass.name, pass.defines ?? [], pass.sources);
    programs.use(program);
    program.set('uSource', pass.source);
    programs.drawFullscreen();
  });
}

/** From linear light to the colours of a screen. */
export function encodeStep(context: GlContext, width: number, height: number): PostStep {
  return {
    linear: false,
    run: (source, target) =>
      fullscreenPass(context, { name: 'encode', sources: ENCODE, source, target, width, height }),
  };
}

/**
 * The shader for averaging serves as a plain copy here, as no blending is set up for it.
 */
export function copyStep(context: GlContext, width: number, height: number): PostStep {
  const defines = ['LINEAR_INPUT'];
  return {
    linear: true,
    run: (source, target) =>
      fullscreenPass(context, { name: 'accumulate', sources: ACCUMULATE, defines, source, target, width, height }),
  };
}

/** Adds one of several pictures of the same scene to their average, and gives the average. */
export function accumulateSample(
  context: GlContext,
  name: string,
  sample: { source: WebGLTexture; index: number; linear: boolean },
  width: number,
  height: number,
): WebGLTexture {
  const { gl, targets } = context;
  // The target keeps its content from call to call, so the name must belong to one picture alone.
  const average = targets.get(name, { width, height, color: gl.RGBA16F });
  fullscreenPass(context, {
    name: 'accumulate',
    sources: ACCUMULATE,
    defines: sample.linear ? ['LINEAR_INPUT'] : [],
    source: sample.source,
    target: average.framebuffer,
    width,
    height,
    prepare: () => {
      gl.enable(gl.BLEND);
      // The new sample weighs 1/(index + 1) and the old average the rest, so indices must run up
      // from 0. Samples of 6, 0 and 3 give 6, then 3, then 3 * 2/3 + 3 * 1/3 = 3. Index 0 has the
      // full weight and wipes out the average before it.
      gl.blendColor(0, 0, 0, 1 / (sample.index + 1));
      gl.blendFunc(gl.CONSTANT_ALPHA, gl.ONE_MINUS_CONSTANT_ALPHA);
    },
  });
  return average.texture!;
}
