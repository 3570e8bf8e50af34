/** The texture unit on which textures are made and filled. Programs read from those below it. */
export const SCRATCH_TEXTURE_UNIT = 15;
/** A target that was not used for so many frames is given back. */
const TARGET_KEEP_FRAMES = 30;
/**
 * Caps `samples` even where the context offers more: a MAX_SAMPLES of 8 gives 4, one of 2 gives 2.
 * The cap is applied in RenderTargets only; createRenderTarget takes its sample count as given.
 */
const LARGEST_SAMPLE_COUNT = 4;

export interface RenderTargetOptions {
  width: number;
  height: number;
  /** One internal format, several, or null for no colour at all. */
  color?: number | readonly number[] | null;
  /**
   * Only 'texture' can be read by programs later. It is made with one sample, so it goes with
   * `samples` of 0; the other two become renderbuffers with as many samples as the colours.
   */
  depth?: 'texture' | 'buffer' | 'stencil' | null;
  /**
   * Above 0, the colours become renderbuffers, which no program can read; blitRenderTarget brings
   * them into a target with textures.
   */
  samples?: number;
  filter?: 'linear' | 'nearest';
  /**
   * How many mip levels the colour textures get. They are only allocated here, and whoever draws
   * the picture has to fill those above level 0.
   */
  levels?: number;
}

export interface RenderTarget {
  framebuffer: WebGLFramebuffer;
  width: number;
  height: number;
  /** The first of `textures`; null when several samples are taken. */
  texture: WebGLTexture | null;
  /**
   * In the order of the formats, so index 1 is colour attachment 1. Empty when several samples are
   * taken or there is no colour.
   */
  textures: WebGLTexture[];
  depthTexture: WebGLTexture | null;
  renderbuffers: WebGLRenderbuffer[];
}

/**
 * Leaves the new texture bound and the scratch unit active, so code that binds next must choose
 * its own unit first.
 */
function createTargetTexture(
  gl: WebGL2RenderingContext,
  format: number,
  { width, height, filter = 'linear', levels = 1 }: RenderTargetOptions,
): WebGLTexture {
  const texture = gl.createTexture();
  gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  // This storage can't change its size or format afterwards. Another size therefore needs a new
  // target, which is why the size is part of targetKey.
  gl.texStorage2D(gl.TEXTURE_2D, levels, format, width, height);
  const nearest = filter === 'nearest';
  const plain = nearest ? gl.NEAREST : gl.LINEAR;
  const layered = nearest ? gl.NEAREST_MIPMAP_NEAREST : gl.LINEAR_MIPMAP_LINEAR;
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, plain);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, levels === 1 ? plain : layered);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  return texture;
}

export function createRenderTarget(gl: WebGL2RenderingContext, options: RenderTargetOptions): RenderTarget {
  const { width, height, color = gl.RGBA8, depth, samples = 0 } = options;
  // The default above stands in for undefined only, so null gets here and means no colour, while a
  // single format becomes a list of one.
  const formats = color === null ? [] : typeof color === 'number' ? [color] : color;
  const framebuffer = gl.createFramebuffer();
  const renderbuffers: WebGLRenderbuffer[] = [];
  // Attaches to whatever framebuffer is bound, so it may only be called between the two
  // bindFramebuffer calls below.
  const attachBuffer = (format: number, attachment: number) => {
    const buffer = gl.createRenderbuffer();
    renderbuffers.push(buffer);
    gl.bindRenderbuffer(gl.RENDERBUFFER, buffer);
    if (samples > 0) gl.renderbufferStorageMultisample(gl.RENDERBUFFER, samples, format, width, height);
    else gl.renderbufferStorage(gl.RENDERBUFFER, format, width, height);
    gl.framebufferRenderbuffer(gl.FRAMEBUFFER, attachment, gl.RENDERBUFFER, buffer);
  };
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);

  const textures: WebGLTexture[] = [];
  formats.forEach((format, i) => {
    if (samples > 0) return attachBuffer(format, gl.COLOR_ATTACHMENT0 + i);
    const texture = createTargetTexture(gl, format, options);
    textures.push(texture);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0 + i, gl.TEXTURE_2D, texture, 0);
  });
  // A new framebuffer draws to attachment 0 alone. With three formats this lists attachments 0, 1
  // and 2, and without it the shader's further outputs would be dropped.
  if (formats.length > 1) gl.drawBuffers(formats.map((_, i) => gl.COLOR_ATTACHMENT0 + i));
  if (formats.length === 0) {
    gl.drawBuffers([gl.NONE]);
    gl.readBuffer(gl.NONE);
  }

  let depthTexture: WebGLTexture | null = null;
  if (depth === 'texture') {
    // The options are written out anew so that `levels` and a linear filter meant for the colours
    // don't carry over: 24-bit depth can't be filtered linearly when it is read as plain values.
    depthTexture = createTargetTexture(gl, gl.DEPTH_COMPONENT24, { width, height, filter: 'nearest' });
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.DEPTH_ATTACHMENT, gl.TEXTURE_2D, depthTexture, 0);
  } else if (depth === 'buffer') {
    attachBuffer(gl.DEPTH_COMPONENT24, gl.DEPTH_ATTACHMENT);
  } else if (depth === 'stencil') {
    attachBuffer(gl.DEPTH24_STENCIL8, gl.DEPTH_STENCIL_ATTACHMENT);
  }
  // Goes back to the canvas, not to what was bound before, so callers in the middle of a pass must
  // bind their own framebuffer again.
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  gl.bindRenderbuffer(gl.RENDERBUFFER, null);
  return { framebuffer, width, height, texture: textures[0] ?? null, textures, depthTexture, renderbuffers };
}

export function disposeRenderTarget(gl: WebGL2RenderingContext, target: RenderTarget): void {
  gl.deleteFramebuffer(target.framebuffer);
  for (const texture of target.textures) gl.deleteTexture(texture);
  if (target.depthTexture) gl.deleteTexture(target.depthTexture);
  for (const buffer of target.renderbuffers) gl.deleteRenderbuffer(buffer);
}

/** Copies a picture; one of several samples becomes plain on the way. */
export function blitRenderTarget(
  gl: WebGL2RenderingContext,
  source: RenderTarget,
  destination: RenderTarget,
  attachment = 0,
): void {
  gl.bindFramebuffer(gl.READ_FRAMEBUFFER, source.framebuffer);
  // Chooses which of the source's colours is read. The choice stays with the source framebuffer
  // after the call.
  gl.readBuffer(gl.COLOR_ATTACHMENT0 + attachment);
  gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, destination.framebuffer);
  const { width, height } = destination;
  // Copies colour only, never depth. When the source has several samples, WebGL wants both
  // rectangles alike, so the two targets must then be of one size.
  gl.blitFramebuffer(0, 0, source.width, source.height, 0, 0, width, height, gl.COLOR_BUFFER_BIT, gl.NEAREST);
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
}

/**
 * Left-out options are written so that equal requests meet: 256 by 128 with a depth buffer gives
 * `256x128||buffer|0||1`, whether `samples` is 0 or missing. A colour of null becomes the text
 * `null`, apart from the empty text for the default.
 */
function targetKey({ width, height, color, depth, samples, filter, levels }: RenderTargetOptions): string {
  const format = color === undefined ? '' : String(color);
  return `${width}x${height}|${format}|${depth ?? ''}|${samples ?? 0}|${filter ?? ''}|${levels ?? 1}`;
}

/** The targets of a context by name. They are kept from frame to frame, and given back when nobody asks for them. */
export class RenderTargets {
  /**
   * Counts calls of sweep(), the clock against which `usedAt` is measured.
   */
  frame = 0;
  readonly #targets = new Map<string, { target: RenderTarget; usedAt: number }>();
  #limits: { float: boolean; samples: number; largest: number } | null = null;

  constructor(readonly gl: WebGL2RenderingContext) {}

  get size(): number {
    return this.#targets.size;
  }

  /**
   * The same name and options give the same target, so two passes that need separate pictures at
   * one time must use different names. After a resize the key differs, and the old target ages
   * until sweep() drops it.
   */
  get(name: string, options: RenderTargetOptions): RenderTarget {
    const key = `${name}|${targetKey(options)}`;
    const pooled = this.#targets.get(key) ?? { target: createRenderTarget(this.gl, options), usedAt: 0 };
    // Only asking renews a target. One that is held across frames without calling get() is deleted
    // under its holder.
    pooled.usedAt = this.frame;
    this.#targets.set(key, pooled);
    return pooled.target;
  }

  /**
   * Asks the context once and keeps the answers until reset().
   */
  get #known(): { float: boolean; samples: number; largest: number } {
    if (this.#limits) return this.#limits;
    const { gl } = this;
    // An answer of null or 0 counts as no limit, since Infinity never wins in Math.min.
    const read = (name: number) => (gl.getParameter(name) as number | null) || Infinity;
    const viewport = (gl.getParameter(gl.MAX_VIEWPORT_DIMS) as ArrayLike<number> | null) ?? [];
    this.#limits = {
      float: gl.getExtension('EXT_color_buffer_float') !== null,
      samples: Math.min(LARGEST_SAMPLE_COUNT, read(gl.MAX_SAMPLES)),
      largest: Math.min(read(gl.MAX_RENDERBUFFER_SIZE), read(gl.MAX_TEXTURE_SIZE), ...Array.from(viewport)),
    };
    return this.#limits;
  }
  /** Whether floats can be drawn. */
  get float(): boolean {
    return this.#known.float;
  }
  get samples(): number {
    return this.#known.samples;
  }
  /** The largest width and height of a picture. */
  get largest(): number {
    return this.#known.largest;
  }

  /** After each frame. Each renderer on the context counts its own, so targets are kept longer where there are many. */
  sweep(users: number): void {
    for (const [key, { target, usedAt }] of this.#targets) {
      // With 2 users the limit is 60 frames: a target last asked for in frame 10 stays through
      // frame 69 and goes in the sweep of frame 70. Zero users count as one.
      if (this.frame - usedAt < TARGET_KEEP_FRAMES * Math.max(1, users)) continue;
      disposeRenderTarget(this.gl, target);
      this.#targets.delete(key);
    }
    // Raised last, so what was used in the frame just drawn has an age of 0 in its own sweep.
    this.frame += 1;
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    // Nothing is deleted on the context, as its objects are already gone. The limits are dropped
    // too, because a restored context must be asked for its extensions again.
    this.#targets.clear();
    this.#limits = null;
  }
  dispose(): void {
    for (const { target } of this.#targets.values()) disposeRenderTarget(this.gl, target);
    this.#targets.clear();
  }
}
