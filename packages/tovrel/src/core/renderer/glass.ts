/*
 * Tells which draw items are glass and makes the textures that glass is drawn with: a copy of the
 * picture so far with its smaller levels, and the depth of a single glass item. Both are drawn
 * into targets that the context hands out by name, and both bind the caller's framebuffer again
 * before they return. The copy holds what was drawn up to the call, so anything to be seen through
 * the glass has to be drawn first.
 */
import type { ShaderSources } from '../../shaders/assembleShader';
import { BEHIND_DOWN_FRAGMENT, FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import type { DrawItem, FrameRecord } from '../frame/FrameRecord';
import { isGlass } from '../frame/materialFeatures';
import type { GlContext } from '../gpu/GlContext';
import type { PassesModule } from '../gpu/passModules';
import { Mesh } from '../scene';

const BEHIND_DOWN: ShaderSources = [FULLSCREEN_VERTEX, BEHIND_DOWN_FRAGMENT];
/** Seen from outside, no part of these hides another. */
const ANALYTIC_SHAPES = ['box', 'roundedBox', 'sphere', 'icosphere', 'cylinder', 'plane'];

export function isGlassItem({ node, material }: DrawItem): boolean {
  return node.drawMode === 'triangles' && isGlass(material);
}

/** Whether the back of a thing could show through its own front. */
export function needsGlassSelfDepth(item: DrawItem): boolean {
  const { node, geometry, material, instances } = item;
  if (!isGlassItem(item) || material.doubleSided) return false;
  const deformed = node instanceof Mesh && node.isDeformed;
  // A box with instances or a vertex hook isn't plain any more: its copies can hide one another,
  // and moved vertices can fold over.
  const plain = ANALYTIC_SHAPES.includes(geometry.source?.type ?? '') && !instances && !material.shader?.vertex;
  return !plain || deformed;
}

/** Where the scene is being drawn. */
export interface Drawing {
  framebuffer: WebGLFramebuffer | null;
  width: number;
  height: number;
  /** Of its colours. */
  format: number;
}

/** The picture so far, with smaller and smaller levels: rough glass reads those. */
export function copyBehind(context: GlContext, { framebuffer, width, height, format }: Drawing): WebGLTexture {
  const { gl, programs, targets } = context;
  // Enough levels to get down to a single pixel: for 1920 x 1080 the logarithm is about 10.9,
  // which gives 11 levels, 0 to 10.
  const levels = Math.floor(Math.log2(Math.max(width, height))) + 1;
  const target = targets.get('behind', { width, height, color: format, levels });
  const texture = target.texture!;
  gl.bindFramebuffer(gl.READ_FRAMEBUFFER, framebuffer);
  gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, target.framebuffer);
  // Both rectangles have the same size, which a blit from a multisampled framebuffer requires.
  gl.blitFramebuffer(0, 0, width, height, 0, 0, width, height, gl.COLOR_BUFFER_BIT, gl.NEAREST);
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  const program = programs.ready('behind-down', [], BEHIND_DOWN);
  const attach = (level: number) =>
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, level);
  // Narrows reading to the given levels. Without it the program could read the level it is drawing
  // into, a feedback loop that WebGL refuses.
  const readLevels = (first: number, last: number) => {
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_BASE_LEVEL, first);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAX_LEVEL, last);
  };
  programs.fullscreenPasses(() => {
    programs.use(program);
    for (let level = 1; level < levels; level++) {
      // Bound where the program reads, which is also where its levels are chosen.
      program.set('uSource', texture);
      gl.activeTexture(gl.TEXTURE0);
      readLevels(level - 1, level - 1);
      attach(level);
      // The shorter side reaches zero first: 800 x 200 at level 8 shifts to 3 x 0, and is drawn as
      // 3 x 1.
      gl.viewport(0, 0, Math.max(1, width >> level), Math.max(1, height >> level));
      // The size of a texel in the level that is read, one above the level being drawn.
      program.set('uTexel', [1 / Math.max(1, width >> (level - 1)), 1 / Math.max(1, height >> (level - 1))]);
      programs.drawFullscreen();
    }
    program.set('uSource', texture);
    gl.activeTexture(gl.TEXTURE0);
    // Opens the whole chain again, or later readers would be held to the last level that was read
    // here.
    readLevels(0, levels - 1);
  });
  // The next copy is blitted into whatever level is attached, so it has to be level 0 again.
  attach(0);
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.viewport(0, 0, width, height);
  return texture;
}

/** How near the front of a glass is, at each pixel. */
export function drawGlassSelfDepth(
  { gl, targets }: GlContext,
  passes: PassesModule,
  item: DrawItem,
  frame: FrameRecord,
  { framebuffer, width, height }: Drawing,
): WebGLTexture {
  const target = targets.get('glass-self', { width, height, color: null, depth: 'texture' });
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  gl.disable(gl.BLEND);
  gl.enable(gl.DEPTH_TEST);
  gl.depthFunc(gl.LEQUAL);
  // Clearing depth obeys this mask too, so it has to be on before the clear.
  gl.depthMask(true);
  gl.clear(gl.DEPTH_BUFFER_BIT);
  // Pushes the stored depth slightly away from the camera, a margin for when the same surface is
  // compared with it.
  gl.enable(gl.POLYGON_OFFSET_FILL);
  gl.polygonOffset(1, 2);
  passes.drawDepth([item], frame.camera.viewProjection);
  gl.disable(gl.POLYGON_OFFSET_FILL);
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  // Blending is on afterwards, whatever it was before. Depth writes stay on as well.
  gl.enable(gl.BLEND);
  return target.depthTexture!;
}
