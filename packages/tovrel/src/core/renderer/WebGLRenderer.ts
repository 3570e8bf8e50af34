/*
 * Draws a scene from start to finish and presents it in a canvas or a given framebuffer. A scene
 * is collected into a frame record; pictures used as textures are drawn first, then the main
 * picture: passes are prepared, the target is cleared, and opaque items, caps, ground shadow,
 * transparent items and outlines follow in that order. Depending on the options the result goes
 * straight to the output or through an average and a chain of effects. Several renderers can use
 * one context, and then each copies its part into its own 2D canvas. The look and the counts are
 * single objects shared with the item drawer, so they are changed in place.
 */
import { inverseToneMap, TONE_MAPPING_MODES, type ToneMapping } from '../../shaders/toneMapping';
import { checkEnum, checkNumber, checkOptions, throwTovrelError, type Hints } from '../checks';
import { collectFrame, nextStamp } from '../frame/collectFrame';
import type { FrameCamera, FrameRecord } from '../frame/FrameRecord';
import { BoundState } from '../gpu/BoundState';
import { GlContext, type Canvas, type ContextUser } from '../gpu/GlContext';
import type { BloomSettings } from '../gpu/gpuModules';
import type { AmbientOcclusionSettings, GpuPick, GroundShadowSettings } from '../gpu/passModules';
import { Color, Texture } from '../materials';
import type { Scene } from '../scene';
import type { DrawState } from './DrawState';
import { parseAmbientOcclusion, parseBloom, parseGroundShadow, type EffectInput } from './effectOptions';
import { ClipCaps } from './ClipCaps';
import { copyBehind, drawGlassSelfDepth, isGlassItem, needsGlassSelfDepth, type Drawing } from './glass';
import { ItemDrawer } from './ItemDrawer';
import { packLights } from './packLights';
import {
  accumulateSample,
  copyStep,
  encodeStep,
  resolvePicture,
  runPostChain,
  sceneTargets,
  type PostStep,
} from './PostChain';
import { preparePasses, type PreparedPasses } from './preparePasses';
import { drawRenderTextures } from './renderTextures';

export interface RendererOptions {
  canvas: Canvas;
  /** Draw through the one context that many small views share. */
  shared?: boolean;
  /** Smooth edges. True by default. */
  antialias?: boolean;
  /** Smooth outlines. As `antialias` by default. */
  outlineAntialias?: boolean;
  /** How light that is too bright for a screen is shown: 'neutral', the default, 'aces' or 'none'. */
  toneMapping?: ToneMapping;
  /** How bright the picture is. 0 or more, 1 by default. */
  exposure?: number;
  /** Pixels for each CSS pixel. 1 by default. */
  pixelRatio?: number;
  /** Bright things shine beyond their edges: true, or `{ strength, radius, threshold }`. False by default. */
  bloom?: EffectInput<BloomSettings>;
  /** Darkens corners: true, or `{ strength, radius }`. False by default. */
  ambientOcclusion?: EffectInput<AmbientOcclusionSettings>;
  /** A soft shadow under everything: true, or `{ opacity, softness, height, y, size }`. False by default. */
  groundShadow?: EffectInput<GroundShadowSettings>;
  /** Smooths edges in the finished picture. False by default. */
  fxaa?: boolean;
}

export interface RenderOptions {
  /** Finish what is being compiled first; else it is left out of this picture. */
  wait?: boolean;
  /** Draw there and not into the canvas. */
  target?: { framebuffer: WebGLFramebuffer; width: number; height: number; srgb: boolean };
  /**
   * Leave the result as linear light. This has an effect just where float targets are available.
   */
  linear?: boolean;
  /** The picture is one of several whose average is shown. */
  accumulate?: { index: number; show: boolean };
}

const OWNER = 'WebGLRenderer';
const HINTS: Hints = { alpha: 'the canvas is always transparent where the scene has no background' };
const TONE_MAPPINGS = ['aces', 'neutral', 'none'] as const;

/**
 * Goes up with each renderer, so that their averages get different names and do not mix in a
 * shared context.
 */
let rendererCount = 0;

/** Draws scenes into a canvas. */
export class WebGLRenderer implements ContextUser {
  static readonly OPTIONS: readonly string[] = [
    'canvas',
    'shared',
    'antialias',
    'outlineAntialias',
    'toneMapping',
    'exposure',
    'pixelRatio',
    'bloom',
    'ambientOcclusion',
    'groundShadow',
    'fxaa',
  ];
  static readonly HINTS = HINTS;

  readonly canvas: Canvas;
  onReady: (() => void) | null = null;
  /** What the last picture took. */
  readonly info = {
    drawCalls: 0,
    triangles: 0,
    programs: 0,
    geometries: 0,
    textures: 0,
    compiling: 0,
    renderTextures: 0,
    shadowMaps: 0,
    shadowMapsKept: 0,
  };

  readonly #context: GlContext;
  /** Where the pictures of a shared context are copied to. */
  readonly #copyContext: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D | null;
  readonly #drawer: ItemDrawer;
  readonly #caps: ClipCaps;
  readonly #averageName: string;
  /**
   * The item drawer holds this same object, so a setter that changes a value here reaches the next
   * draw with no further call.
   */
  readonly #look = { toneMapping: TONE_MAPPING_MODES.neutral, exposure: 1, pixelRatio: 1 };
  #toneMapping: ToneMapping = 'neutral';
  #outlineAntialias: boolean;
  #fxaa: boolean;
  #bloom: BloomSettings | null;
  #ambientOcclusion: AmbientOcclusionSettings | null;
  #groundShadow: GroundShadowSettings | null;

  constructor(options: RendererOptions) {
    checkOptions(OWNER, options, WebGLRenderer.OPTIONS, HINTS);
    if (!options?.canvas) throwTovrelError(OWNER, "'canvas' is required");
    const { canvas, shared = false, antialias = true } = options;
    this.canvas = canvas;
    // Goes through the setters, so values given at the start are checked by the same rules as
    // later ones.
    if (options.toneMapping !== undefined) this.toneMapping = options.toneMapping;
    if (options.exposure !== undefined) this.exposure = options.exposure;
    if (options.pixelRatio !== undefined) this.pixelRatio = options.pixelRatio;
    this.#bloom = parseBloom(OWNER, options.bloom);
    this.#ambientOcclusion = parseAmbientOcclusion(OWNER, options.ambientOcclusion);
    this.#groundShadow = parseGroundShadow(OWNER, options.groundShadow);
    this.#fxaa = Boolean(options.fxaa);
    // The shared context is not told of this renderer's antialias option, so with it outlines are
    // smooth unless the caller says otherwise.
    this.#outlineAntialias = Boolean(options.outlineAntialias ?? (shared || antialias));
    // Comes before the renderer joins a context: if the canvas cannot give a 2D context, this
    // throws and no user is left behind to be released.
    this.#copyContext = shared ? copyContextOf(canvas) : null;
    this.#context = shared ? GlContext.shared() : new GlContext(canvas, { antialias });
    // Being listed as a user ends with the call to dispose.
    this.#context.users.add(this);
    this.#drawer = new ItemDrawer(this.#context, this.#look, this.info);
    this.#caps = new ClipCaps(this.#context, this.#drawer, this.info);
    rendererCount += 1;
    this.#averageName = `refine-${rendererCount}`;
  }

  get gl(): WebGL2RenderingContext {
    return this.#context.gl;
  }
  get context(): GlContext {
    return this.#context;
  }
  get shared(): boolean {
    return this.#context.isShared;
  }
  /** The largest width and height that can be drawn. */
  get largestPicture(): number {
    return this.#context.targets.largest;
  }
  /** Whether pictures can be averaged. */
  get canRefine(): boolean {
    // An average is kept in half floats, whatever the format of the samples, so it depends on
    // float targets.
    return !this.#context.lost && this.#context.targets.float;
  }

  get toneMapping(): ToneMapping {
    return this.#toneMapping;
  }
  /**
   * Kept in two forms: the name for who reads the property, and the number for the shaders.
   */
  set toneMapping(value: ToneMapping) {
    this.#toneMapping = checkEnum(OWNER, 'toneMapping', value, TONE_MAPPINGS);
    this.#look.toneMapping = TONE_MAPPING_MODES[value];
  }
  get exposure(): number {
    return this.#look.exposure;
  }
  set exposure(value: number) {
    this.#look.exposure = checkNumber(OWNER, 'exposure', value, 0);
  }
  get pixelRatio(): number {
    return this.#look.pixelRatio;
  }
  set pixelRatio(value: number) {
    this.#look.pixelRatio = checkNumber(OWNER, 'pixelRatio', value, 0, Infinity, true);
  }
  get outlineAntialias(): boolean {
    return this.#outlineAntialias;
  }
  set outlineAntialias(value: boolean) {
    this.#outlineAntialias = Boolean(value);
  }
  get fxaa(): boolean {
    return this.#fxaa;
  }
  set fxaa(value: boolean) {
    this.#fxaa = Boolean(value);
  }
  get bloom(): BloomSettings | null {
    return this.#bloom;
  }
  /**
   * Reading the property back gives the parsed settings or null, not the value that was assigned.
   */
  set bloom(value: EffectInput<BloomSettings>) {
    this.#bloom = parseBloom(OWNER, value);
  }
  get ambientOcclusion(): AmbientOcclusionSettings | null {
    return this.#ambientOcclusion;
  }
  set ambientOcclusion(value: EffectInput<AmbientOcclusionSettings>) {
    this.#ambientOcclusion = parseAmbientOcclusion(OWNER, value);
  }
  get groundShadow(): GroundShadowSettings | null {
    return this.#groundShadow;
  }
  set groundShadow(value: EffectInput<GroundShadowSettings>) {
    this.#groundShadow = parseGroundShadow(OWNER, value);
  }

  /** In CSS pixels. */
  setSize(width: number, height: number, pixelRatio = this.pixelRatio): void {
    // The ratio is kept for later pictures and for picking, also when it was passed just for this
    // call.
    this.pixelRatio = pixelRatio;
    // Rounded, and at least one pixel: 301 at a ratio of 1.5 gives 452, and 0 gives 1. Setting the
    // size of a canvas empties it, so a picture has to be drawn afterwards.
    this.canvas.width = Math.max(1, Math.round(width * pixelRatio));
    this.canvas.height = Math.max(1, Math.round(height * pixelRatio));
  }

  /**
   * The scene is brought up to date before it is collected, and the record that comes back can be
   * drawn again with renderFrame or be asked what lies at a place.
   */
  render(scene: Scene, camera: FrameCamera, options?: RenderOptions): FrameRecord {
    scene.updateWorld();
    return this.renderFrame(collectFrame(scene, camera), options);
  }

  renderFrame(frame: FrameRecord, options: RenderOptions = {}): FrameRecord {
    const context = this.#context;
    const { info } = this;
    // With a lost context nothing is drawn, and the counts stay those of the picture before.
    if (context.lost) return frame;
    context.resources.owner = this;
    // Written into the same object, since the drawer and the caps hold on to it. A new object
    // would leave them counting into the old one.
    Object.assign(info, { drawCalls: 0, triangles: 0, compiling: 0, renderTextures: 0 });
    Object.assign(info, { shadowMaps: 0, shadowMapsKept: 0 });
    this.#drawer.awaitingCode = 0;
    // Where averaging is not possible the request is dropped, and the picture is drawn and shown
    // like any single one.
    const accumulate = this.canRefine ? options.accumulate : undefined;
    // These come before the main scene because its materials may read them. They go through the
    // same drawing code, so their draws are part of the counts too.
    info.renderTextures = drawRenderTextures(context, frame, (picture, { framebuffer, width, height }) => {
      const target = { framebuffer, width, height, srgb: true };
      this.#drawScene(picture, { wait: options.wait, target }, true);
    });
    this.#drawScene(frame, { ...options, accumulate });
    // Of 3 draws left out, 1 may wait for code to be fetched; the other 2 wait for the compiler,
    // and for those the context is asked to report back.
    if (info.compiling > this.#drawer.awaitingCode) context.whenCompiled();
    // There is nothing to copy when the picture went to another target or was a sample that is not
    // shown yet.
    if (this.#copyContext && !options.target && (accumulate?.show ?? true)) this.#copyToCanvas(this.#copyContext);
    context.targets.sweep(context.users.size);
    info.programs = context.programs.count;
    info.geometries = context.resources.counts.geometries;
    info.textures = context.resources.counts.textures;
    return frame;
  }

  #copyToCanvas(copy: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D): void {
    const { width, height } = this.canvas;
    const shared = this.#context.canvas;
    // Replaces what the canvas held, transparent pixels included. Ordinary drawing would let the
    // old picture show through.
    copy.globalCompositeOperation = 'copy';
    // The view was drawn from the lower left corner, while a 2D canvas counts rows from the top: a
    // view 200 high in a shared canvas of 600 starts at row 400.
    copy.drawImage(shared, 0, shared.height - height, width, height, 0, 0, width, height);
  }

  /** Plain pictures are those of textures: they have no effects. */
  #drawScene(
    frame: FrameRecord,
    { wait = false, target, linear = false, accumulate }: RenderOptions,
    plain = false,
  ): void {
    const context = this.#context;
    const { gl, targets } = context;
    const { width, height } = target ?? this.canvas;
    // Makes each program take the uniforms of camera and lights anew for this scene, also when
    // several scenes are drawn for one picture.
    context.frame += 1;
    BoundState.of(gl).forget();
    // A target brings its own size; just pictures drawn into the shared canvas depend on how large
    // that is.
    if (context.isShared && !target) context.fit(width, height);

    // An sRGB framebuffer encodes what is written to it, so the shaders must hand it linear light.
    const toLinear = (linear && targets.float) || Boolean(target?.srgb);
    const settings = {
      ambientOcclusion: plain ? null : this.#ambientOcclusion,
      groundShadow: plain ? null : this.#groundShadow,
      fxaa: !plain && this.#fxaa,
      outlineAntialias: this.#outlineAntialias,
      pixelRatio: this.pixelRatio,
    };
    const prepared = preparePasses(context, frame, settings, { width, height }, this.info);
    const state = this.#startState(frame, prepared, wait, toLinear, width, height);
    const shown = accumulate?.show ?? true;
    // An average is held as linear light even when its samples were not drawn so, and what follows
    // it has to expect that.
    const linearChain = toLinear || accumulate !== undefined;
    // A sample that is not shown gets no steps: it goes into the average and no further.
    const steps = shown && !plain ? this.#postSteps(linearChain, Boolean(target?.srgb), width, height) : [];
    // What follows needs no finer colours than a screen has.
    const float = toLinear || ((steps.length > 0 || accumulate !== undefined) && targets.float);
    // Comes after the encoding, on colours as the screen shows them. An averaged picture does
    // without it.
    if (prepared.effects && settings.fxaa && !accumulate) {
      const { effects } = prepared;
      steps.push({ linear: false, run: (source, into) => effects.fxaa(source, into, width, height) });
    }
    // With an sRGB target and no bloom the chain is empty, and an empty chain writes nothing. The
    // copy brings the average to the output.
    if (accumulate && shown && steps.length === 0) steps.push(copyStep(context, width, height));

    const output = target?.framebuffer ?? null;
    // With neither steps nor an average the scene is drawn directly into the output, which saves a
    // target and a copy.
    const offscreen = steps.length > 0 || accumulate ? sceneTargets(context, width, height, float) : null;
    const framebuffer = offscreen?.drawn.framebuffer ?? output;
    const format = offscreen ? (float ? gl.RGBA16F : gl.RGBA8) : target?.srgb ? gl.SRGB8_ALPHA8 : gl.RGBA8;
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.viewport(0, 0, width, height);
    this.#clear(frame, toLinear, width, height);
    // A picture as background is drawn over the cleared colours and before the items. One whose
    // image is not there yet leaves the background transparent.
    if (frame.background instanceof Texture && frame.background.image) {
      const { exposure, toneMapping } = this.#look;
      prepared.passes?.background(frame, frame.background, { exposure, toneMapping, linear: toLinear });
    }
    this.#drawItems(frame, state, prepared, { framebuffer, width, height, format });
    if (!offscreen) return;

    // Has to wait until the last item is drawn, since the steps read the resolved copy and not the
    // target itself.
    let source = resolvePicture(context, offscreen.drawn, offscreen.picture);
    if (accumulate) {
      const sample = { source, index: accumulate.index, linear: toLinear };
      source = accumulateSample(context, this.#averageName, sample, width, height);
    }
    // For a sample that is not shown the list is empty, so the output keeps the picture it had.
    runPostChain(context, source, steps, output, width, height);
  }

  #startState(
    frame: FrameRecord,
    { environment, shadows, occlusion }: PreparedPasses,
    wait: boolean,
    linear: boolean,
    width: number,
    height: number,
  ): DrawState {
    const { exposure, toneMapping } = this.#look;
    // The tables are loaded just for scenes with a rectangular light. Until they are there the
    // value is null, and the packing of the lights is told so.
    const ltc = frame.lights.some(({ group }) => group === 'rect') ? this.#context.loadModule('ltc') : null;
    // The two glass textures start as null and are filled in while transparent items are drawn.
    // The fog colour is taken backwards through tone mapping and exposure, so that it comes out as
    // the colour that was asked for.
    return {
      wait,
      linear,
      width,
      height,
      lights: packLights(frame, ltc !== null),
      studio: frame.environment === 'studio',
      environment,
      shadows,
      occlusion,
      ltc,
      behind: null,
      glassSelf: null,
      fogLight: frame.fog && inverseToneMap(frame.fog.color, toneMapping, exposure),
      programs: new Map(),
      serial: nextStamp(),
      stamp: frame.stamp,
    };
  }

  /** What a finished picture goes through before it is shown. */
  #postSteps(linearChain: boolean, srgbTarget: boolean, width: number, height: number): PostStep[] {
    const context = this.#context;
    const settings = this.#bloom;
    const steps: PostStep[] = [];
    // Without settings the module is not even loaded; while it is still loading, the picture goes
    // without bloom.
    const bloom = settings && context.loadModule('bloom');
    if (bloom) {
      const look = { toneMapping: this.#look.toneMapping, linear: linearChain };
      steps.push({
        linear: linearChain,
        run: (source, target) => bloom.apply(source, target, width, height, settings, look),
      });
    }
    // Must stay behind bloom, which works on linear light in such a chain. An sRGB target does
    // this conversion itself, and doing it twice would make the picture too bright.
    if (linearChain && !srgbTarget) steps.push(encodeStep(context, width, height));
    return steps;
  }

  #clear({ background }: FrameRecord, linear: boolean, width: number, height: number): void {
    const { gl } = this;
    if (background instanceof Color) {
      // The clear colour passes through no shader, so it has to be in the form that the target
      // expects.
      const [r, g, b] = linear ? background : background.toSRGB();
      gl.clearColor(r!, g!, b!, 1);
    } else {
      gl.clearColor(0, 0, 0, 0);
    }
    // Clearing obeys the depth mask, and one left off by earlier draws would keep the old depths.
    gl.depthMask(true);
    // Clearing ignores the viewport, so the scissor is what keeps it to this picture's part of a
    // larger shared canvas.
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(0, 0, width, height);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    gl.disable(gl.SCISSOR_TEST);
  }

  #drawItems(frame: FrameRecord, state: DrawState, prepared: PreparedPasses, drawing: Drawing): void {
    const { gl } = this;
    const drawer = this.#drawer;
    gl.enable(gl.DEPTH_TEST);
    // Equal depths pass, so something drawn later at the very same depth as a surface is still
    // seen.
    gl.depthFunc(gl.LEQUAL);
    gl.disable(gl.BLEND);
    drawer.begin();
    for (const item of frame.opaque) drawer.draw(item, frame, state, false);
    // The row ends before the caps because each cap opens a row of its own with the same drawer.
    drawer.end();
    for (const cap of frame.caps) this.#caps.draw(cap, frame, state);
    // A shadow without what throws it would look wrong: it waits for the things that are still compiled.
    if (prepared.ground && this.info.compiling === 0) prepared.effects?.drawGround(prepared.ground, frame);
    this.#drawTransparent(frame, state, prepared, drawing);
    // Laid over everything else, so transparent things do not cover the outlines.
    if (prepared.outlines) prepared.passes?.outlineComposite(prepared.outlines, state.linear);
    // Transparent draws leave depth writing off and blending on; later passes start from the usual
    // state. Unbinding the vertex array keeps later buffer bindings from changing it.
    gl.depthMask(true);
    gl.disable(gl.BLEND);
    BoundState.of(gl).bindVertexArray(null);
  }

  #drawTransparent(frame: FrameRecord, state: DrawState, { passes }: PreparedPasses, drawing: Drawing): void {
    const context = this.#context;
    const { gl } = context;
    const drawer = this.#drawer;
    const glass = frame.transparent.filter(isGlassItem);
    const twoSided = new Set(glass.filter(({ material }) => material.doubleSided));
    // A shader cannot read the target it draws into, so glass gets a copy of what has been drawn
    // up to here.
    if (glass.length > 0) state.behind = copyBehind(context, drawing);
    gl.enable(gl.BLEND);
    if (twoSided.size > 0) {
      drawer.begin();
      // The backs of all two-sided glass come first, in a row of their own, so that the second
      // copy contains them and the fronts show them through the glass.
      for (const item of twoSided) drawer.draw(item, frame, state, true, 'back');
      drawer.end();
      state.behind = copyBehind(context, drawing);
      // Switched on again after the copy, as it was after the first one, so that the draws below
      // do not depend on the state that copying leaves.
      gl.enable(gl.BLEND);
    }
    drawer.begin();
    for (const item of frame.transparent) {
      if (passes && needsGlassSelfDepth(item)) {
        // The depth pass changes the context on its own, so the drawer's row is closed before it
        // and a new one begun after.
        drawer.end();
        state.glassSelf = drawGlassSelfDepth(context, passes, item, frame, drawing);
        drawer.begin();
      }
      // The backs of two-sided glass are already in the picture; other items leave the choice of
      // sides to their material.
      drawer.draw(item, frame, state, true, twoSided.has(item) ? 'front' : undefined);
      // Belongs to this item alone. Left in place, the next glass would be measured against the
      // front of another thing.
      state.glassSelf = null;
    }
    drawer.end();
  }

  /** What lies at a place of the last picture, in CSS pixels. Undefined while the code for it is being fetched. */
  pick(frame: FrameRecord, x: number, y: number): GpuPick | null | undefined {
    return this.#picker()?.pick(...this.#pickPlace(frame, x, y));
  }
  /** The same without waiting for the graphics card. Null when it cannot be asked now. */
  pickAsync(frame: FrameRecord, x: number, y: number): Promise<GpuPick | null> | null {
    // Turns the undefined of a picker that is not there into null, so callers have one value to
    // test for.
    return this.#picker()?.pickAsync(...this.#pickPlace(frame, x, y)) ?? null;
  }
  #picker() {
    if (this.#context.lost) return null;
    // As in drawing, the resources of a context that may be shared are told which renderer is
    // using them now.
    this.#context.resources.owner = this;
    return this.#context.loadModule('picker');
  }
  #pickPlace(frame: FrameRecord, x: number, y: number) {
    const { canvas, pixelRatio } = this;
    // The place comes in CSS pixels and is scaled to those of the canvas: x = 100 at a ratio of 2
    // becomes 200. Width and height of the canvas are in its own pixels already.
    return [frame, x * pixelRatio, y * pixelRatio, canvas.width, canvas.height, pixelRatio] as const;
  }

  /** Frees what nobody else uses of the scene, and the context with its last renderer. */
  dispose(scene?: Scene): void {
    this.#context.release(this, scene);
  }
}

function copyContextOf(canvas: Canvas): CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D {
  // A canvas keeps the kind of context it was first asked for, so one that already has WebGL
  // returns null here.
  const copy = canvas.getContext('2d') as CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D | null;
  if (copy) return copy;
  const help = 'give it a canvas that has no WebGL context yet';
  return throwTovrelError(OWNER, `a shared renderer's canvas needs a 2D context - ${help}`);
}
