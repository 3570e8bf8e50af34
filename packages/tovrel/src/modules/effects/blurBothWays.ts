import type { GlContext } from '../../core/gpu/GlContext';
import type { Program } from '../../core/gpu/ProgramCache';
import type { RenderTarget } from '../../core/gpu/renderTargets';

/** Along the rows into the spare target, then along the columns back into the picture. */
export function blurBothWays(
  { gl, programs }: GlContext,
  program: Program,
  picture: RenderTarget,
  spare: RenderTarget,
): void {
  const ways = [
    [picture, spare, [1, 0]],
    [spare, picture, [0, 1]],
  ] as const;
  for (const [from, to, step] of ways) {
    gl.bindFramebuffer(gl.FRAMEBUFFER, to.framebuffer);
    program.set('uSource', from.texture);
    program.set('uStep', step);
    programs.drawFullscreen();
  }
}
