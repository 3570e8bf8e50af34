/*
 * Draws coloured rings around chosen things in two calls. mask() first draws their shapes as flat
 * colour with the wanted ring width kept in alpha, then runs a full-screen pass that looks along
 * the pixel's row for a shape close enough to reach it. composite() finishes the search along the
 * columns and blends the rings over the bound framebuffer, so it needs the object that mask()
 * returned. Two line searches cost at most 33 steps each with hard edges, where one square search
 * would take 33 by 33. Hard and smooth edges have their own pair of shaders but follow the same
 * path.
 */
import { COLOR_CHUNK, PRECISION } from '../../shaders/chunks';
import { FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import { MASK_FRAGMENT } from '../../shaders/maskFragment';
import { MESH_VERTEX } from '../../shaders/meshVertex';
import type { ShaderSources } from '../../shaders/assembleShader';
import type { DrawItem, FrameOutline, FrameRecord } from '../../core/frame/FrameRecord';
import type { GlContext } from '../../core/gpu/GlContext';
import type { OutlineMasks } from '../../core/gpu/passModules';
import { blitRenderTarget, type RenderTarget } from '../../core/gpu/renderTargets';
import { cutoutDefines, setCutoutUniforms, setDeformUniforms, setHookUniforms } from '../../core/renderer/silhouette';
import type { DepthPass } from './DepthPass';

/** Device pixels. The masks hold widths as parts of this. */
const LARGEST_WIDTH = 16;

/**
 * What mask() hands to composite(). Callers see the narrower OutlineMasks, and composite() casts
 * it back to reach these fields.
 */
interface Masks extends OutlineMasks {
  /**
   * Colour in rgb and ring width / 16 in alpha. With hard edges, alpha 0 is bare ground and 1/255
   * marks a part that is hidden.
   */
  mask: WebGLTexture;
  /**
   * Result of the row pass. With hard edges it holds the colour and width of the source that was
   * found; with smooth edges red holds the column offset to that source, plus 32, over 255.
   */
  wide: WebGLTexture;
  /** How much of each pixel is covered; null for hard edges. */
  coverage: WebGLTexture | null;
  /**
   * The widest ring of this call in device pixels, from 1 to 16. The shader loops skip offsets
   * beyond it, the smooth ones only from one pixel further out.
   */
  radius: number;
  height: number;
}

const MASK: ShaderSources = [MESH_VERTEX, MASK_FRAGMENT];

/**
 * Puts a shared head before a fragment body, so a body can use vUv, uRadius and fragColor without
 * declaring them.
 */
const fullscreen = (code: string): ShaderSources => [
  FULLSCREEN_VERTEX,
  `${PRECISION}
${COLOR_CHUNK}
in vec2 vUv;
uniform int uRadius;
out vec4 fragColor;
${code}`,
];

/** The nearest source along one direction that is wide enough to reach here. */
const WIDEN = `
uniform sampler2D uSource;
uniform vec2 uStep;
vec4 widened() {
  vec4 found = vec4(0.0);
  int nearest = 99;
  for (int i = -16; i <= 16; i++) {
    if (abs(i) > uRadius || abs(i) >= nearest) continue;
    vec4 s = textureLod(uSource, vUv + float(i) * uStep, 0.0);
    if (s.a > 0.03125 && float(abs(i)) <= s.a * 16.0) {
      found = s;
      nearest = abs(i);
    }
  }
  return found;
}
`;
/**
 * Row pass. A width of 4 is stored as alpha 0.25 and is found from 4 columns away, because 4 <=
 * 0.25 * 16, but not from 5. The limit 0.03125 lies between the hidden mark 1/255 and the smallest
 * width 1/16, so hidden parts send out no ring.
 */
const HARD_WIDEN = fullscreen(`${WIDEN}
void main() {
  fragColor = widened();
}
`);
/**
 * Column pass, with the output of the row pass as uSource. Mask alpha above 0 discards, the hidden
 * mark included, which keeps rings off the things themselves. Rows and columns are each tested
 * against the full width, so the ring around a corner is square, not round.
 */
const HARD_COMPOSITE = fullscreen(`${WIDEN}
uniform sampler2D uMask;
void main() {
  if (textureLod(uMask, vUv, 0.0).a > 0.0) discard;
  vec4 ring = widened();
  if (ring.a <= 0.0) discard;
  fragColor = outputColor(ring.rgb, 1.0, 1.0);
}
`);

// Smooth edges: a pixel that is half covered has the edge in its middle, and distances are measured to there.
const SMOOTH_WIDEN = fullscreen(`
uniform sampler2D uMask;
uniform sampler2D uCoverage;
uniform vec2 uTexel;
void main() {
  float nearest = 99.0;
  int found = 99;
  for (int i = -17; i <= 17; i++) {
    if (abs(i) > uRadius + 1) continue;
    vec2 at = vUv + vec2(float(i) * uTexel.x, 0.0);
    float c = textureLod(uCoverage, at, 0.0).r;
    if (c <= 0.0) continue;
    float d = float(abs(i)) - (c - 0.5);
    float width = textureLod(uMask, at, 0.0).a / c * 16.0;
    if (d < width + 0.5 && d < nearest) {
      nearest = d;
      found = i;
    }
  }
  fragColor = found == 99 ? vec4(0.0) : vec4(float(found + 32) / 255.0, 0.0, 0.0, 1.0);
}
`);
/**
 * The row pass gave only an offset, so colour and width are read again at the source and divided
 * by its coverage, which undoes the averaging of samples: width 4 at half coverage is stored as
 * 0.125, and 0.125 / 0.5 * 16 = 4. A half covered source 4 pixels away then gives alpha 4 - 4 +
 * 0.5 = 0.5, a fully covered one 4 - 3.5 + 0.5 = 1.
 */
const SMOOTH_COMPOSITE = fullscreen(`
uniform sampler2D uNearest;
uniform sampler2D uMask;
uniform sampler2D uCoverage;
uniform vec2 uTexel;
void main() {
  float here = textureLod(uCoverage, vUv, 0.0).g;
  if (here >= 1.0) discard;
  float nearest = 99.0;
  float width = 0.0;
  vec3 colour = vec3(0.0);
  for (int j = -17; j <= 17; j++) {
    if (abs(j) > uRadius + 1) continue;
    vec4 row = textureLod(uNearest, vUv + vec2(0.0, float(j) * uTexel.y), 0.0);
    if (row.a <= 0.0) continue;
    int i = int(row.r * 255.0 + 0.5) - 32;
    vec2 at = vUv + vec2(i, j) * uTexel;
    float c = textureLod(uCoverage, at, 0.0).r;
    if (c <= 0.0) continue;
    float d = length(vec2(i, j)) - (c - 0.5);
    if (d >= nearest) continue;
    vec4 mask = textureLod(uMask, at, 0.0);
    nearest = d;
    width = mask.a / c * 16.0;
    colour = mask.rgb / c;
  }
  float alpha = clamp(width - nearest + 0.5, 0.0, 1.0) * (1.0 - here);
  if (alpha <= 0.0) discard;
  fragColor = outputColor(colour, alpha, alpha);
}
`);

/** Rings around things. Their shapes are drawn first, then widened along rows and along columns. */
export class Outlines {
  constructor(
    readonly context: GlContext,
    readonly depth: DepthPass,
  ) {}

  /**
   * Ends with no framebuffer bound, so the caller has to bind the picture's target before
   * composite().
   */
  mask(
    outlines: readonly FrameOutline[],
    frame: FrameRecord,
    width: number,
    height: number,
    pixelRatio: number,
    smooth: boolean,
  ): Masks {
    const { gl, targets, programs } = this.context;
    const size = { width, height };
    const mask = targets.get('outline-mask', { ...size, filter: 'nearest' });
    const wide = targets.get('outline-wide', { ...size, filter: 'nearest' });
    const coverage = smooth ? targets.get('outline-coverage', { ...size, color: gl.RG8, filter: 'nearest' }) : null;
    // Shaders cannot read a multisampled target as a plain texture, so smooth shapes are drawn
    // there and resolved further down. Hard shapes go straight into the mask.
    const drawn = smooth
      ? targets.get('outline-msaa', { ...size, color: [gl.RGBA8, gl.RG8], samples: targets.samples })
      : mask;
    // Has to come before the bind below, because it binds a framebuffer and sets a viewport of its
    // own.
    const sceneDepth = outlines.some(({ occlude }) => occlude) ? this.#drawSceneDepth(frame, width, height) : null;

    gl.bindFramebuffer(gl.FRAMEBUFFER, drawn.framebuffer);
    gl.viewport(0, 0, width, height);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    // With neither depth test nor blending, the later draw wins wherever shapes overlap, which
    // makes the order of the two loops below matter.
    for (const capability of [gl.DEPTH_TEST, gl.BLEND, gl.CULL_FACE]) gl.disable(capability);
    gl.depthMask(false);
    // No ring is drawn over any part of a thing, not even one that is hidden.
    const inside = [0, 0, 0, smooth ? 0 : 1 / 255];
    // Things that can be hidden are first drawn whole with the inside mark. The next loop draws
    // them again with the scene's depth and puts colour over the mark; the other way round, the
    // mark would wipe out the colours.
    for (const { occlude, items } of outlines) if (occlude) this.#drawItems(items, frame, inside, smooth, null);
    let radius = 1;
    for (const { color, width: wanted, occlude, items } of outlines) {
      // A width of 3 at pixel ratio 2 gives 6 pixels, stored as 6 / 16 = 0.375. A width of 10 is
      // cut from 20 to 16, and 0 still gives a ring of 1.
      const pixels = Math.min(LARGEST_WIDTH, Math.max(1, Math.round(wanted * pixelRatio)));
      radius = Math.max(radius, pixels);
      this.#drawItems(items, frame, [...color, pixels / LARGEST_WIDTH], smooth, occlude ? sceneDepth : null);
    }
    // Resolves both attachments, colour and width from 0 and coverage from 1, before the row pass
    // reads them.
    if (coverage) {
      blitRenderTarget(gl, drawn, mask, 0);
      blitRenderTarget(gl, drawn, coverage, 1);
    }
    const masks = {
      mask: mask.texture!,
      wide: wide.texture!,
      coverage: coverage?.texture ?? null,
      radius,
      width,
      height,
    };
    programs.fullscreenPasses(() => this.#widen(masks, wide));
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return masks;
  }

  #drawSceneDepth(frame: FrameRecord, width: number, height: number): WebGLTexture {
    const { gl, targets } = this.context;
    const target = targets.get('outline-depth', { width, height, color: null, depth: 'texture' });
    // Only opaque triangles that write depth can hide an outlined thing; lines and points never
    // do.
    const solid = frame.opaque.filter(({ node, material }) => node.drawMode === 'triangles' && material.depthWrite);
    gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
    gl.viewport(0, 0, width, height);
    this.depth.beginShadow();
    this.depth.draw(solid, frame.camera.viewProjection, { culled: true });
    gl.disable(gl.CULL_FACE);
    this.depth.endShadow();
    return target.depthTexture!;
  }

  #drawItems(
    items: readonly DrawItem[],
    frame: FrameRecord,
    mask: readonly number[],
    smooth: boolean,
    sceneDepth: WebGLTexture | null,
  ): void {
    const { programs, resources } = this.context;
    for (const item of items) {
      const { defines, hook, holes } = cutoutDefines(item, false);
      const all = [...defines, ...(sceneDepth ? ['OCCLUDE'] : []), ...(smooth ? ['SMOOTH'] : [])];
      const program = programs.ready('outline-mask', all, MASK, hook?.source);
      // An item whose program failed is left out of the mask and so gets no ring, while the rest
      // are still drawn.
      if (program.failed !== null) continue;
      programs.use(program);
      if (hook) setHookUniforms(program, item.material, frame.time, frame.camera.position, resources);
      program.set('uViewProjection', frame.camera.viewProjection);
      program.model(item.worldMatrix);
      setDeformUniforms(program, item, resources);
      program.set('uMask', mask);
      if (sceneDepth) program.set('uSceneDepth', sceneDepth);
      setCutoutUniforms(program, item, holes, resources);
      resources.drawTriangles(item.geometry, item.instances);
    }
  }

  /**
   * Both programs are given the same names, though they read different ones: the hard one uses
   * uSource and uStep, the smooth one uMask, uCoverage and uTexel.
   */
  #widen({ mask, coverage, radius, width, height }: Masks, wide: RenderTarget): void {
    const { gl, programs } = this.context;
    gl.bindFramebuffer(gl.FRAMEBUFFER, wide.framebuffer);
    gl.viewport(0, 0, width, height);
    const program = coverage
      ? programs.ready('outline-smooth-widen', [], SMOOTH_WIDEN)
      : programs.ready('outline-widen', [], HARD_WIDEN);
    programs.use(program);
    program.set('uSource', mask);
    program.set('uMask', mask);
    if (coverage) program.set('uCoverage', coverage);
    program.set('uStep', [1 / width, 0]);
    program.set('uTexel', [1 / width, 1 / height]);
    program.set('uRadius', radius);
    programs.drawFullscreen();
  }

  /** Lays the rings over what is bound. */
  composite(masks: OutlineMasks, linear: boolean): void {
    const { gl, programs } = this.context;
    const { mask, wide, coverage, radius, width, height } = masks as Masks;
    const defines = linear ? ['LINEAR_OUTPUT'] : [];
    const program = coverage
      ? programs.ready('outline-smooth-composite', defines, SMOOTH_COMPOSITE)
      : programs.ready('outline-composite', defines, HARD_COMPOSITE);
    programs.fullscreenPasses(() => {
      gl.enable(gl.BLEND);
      // Takes colour as already multiplied by alpha: it is added whole, and what lies below is
      // dimmed by 1 - alpha.
      gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
      programs.use(program);
      program.set('uSource', wide);
      program.set('uNearest', wide);
      program.set('uMask', mask);
      if (coverage) program.set('uCoverage', coverage);
      // Steps from row to row, where the first pass stepped from column to column.
      program.set('uStep', [0, 1 / height]);
      program.set('uTexel', [1 / width, 1 / height]);
      program.set('uRadius', radius);
      programs.drawFullscreen();
    });
  }
}
