import { checkEnum, checkNumber, checkOptions, throwTovrelError } from '../core/checks';
import { collectFrame, type CollectOptions } from '../core/frame/collectFrame';
import type { FrameRecord } from '../core/frame/FrameRecord';
import { pendingLazyLoads } from '../core/lazyModule';
import type { Box3, VectorInput } from '../core/math';
import { WebGLRenderer, type RenderOptions } from '../core/renderer/WebGLRenderer';
import type { Color, ColorInput } from '../core/materials';
import type { Hit, HitHandler, Node, Scene, TooltipFunction } from '../core/scene';
import type { ImageOptions } from '../modules/snapshot/makeImage';
import { AutoLights } from './AutoLights';
import type { CameraPlace } from './camera/CameraFlight';
import type { Camera } from './camera/cameras';
import type { DebugInput, DebugSettings } from './debugOptions';
import { FrameLoop } from './FrameLoop';
import { MotionPreference } from './MotionPreference';
import { OrbitControl } from './camera/OrbitControl';
import { pickArea, type PickRegion } from './picking/pickArea';
import { pick, pickAll, rayAt, type CanvasPlace } from './picking/pickAt';
import type { Ray } from './picking/Ray';
import { SceneChangeDetector } from './SceneChangeDetector';
import { project, screenBounds, type ScreenBounds, type ScreenPlace } from './screenPlaces';
import { ViewAccess } from './ViewAccess';
import { ViewCamera, type FrameOptions, type FramingOptions } from './camera/ViewCamera';
import type { ViewHost } from './ViewHost';
import { ViewHover, type ViewEvent } from './ViewHover';
import {
  FRAMING_OPTIONS,
  readCamera,
  readCanvas,
  readFraming,
  readKeyboard,
  readOrbit,
  readScene,
  RENDERER_KEYS,
  VIEW_HINTS,
  VIEW_OPTIONS,
  type ReducedMotion,
  type RenderMode,
  type ViewOptions,
} from './viewOptions';
import { ViewDebug } from './ViewDebug';
import { ViewLabels } from './ViewLabels';
import { ViewPointer } from './ViewPointer';
import { readRefine, ViewRefinement, type RefineInput, type RefineSettings } from './ViewRefinement';
import { ViewSize } from './ViewSize';

const OWNER = 'View';
/** A page has few contexts. From so many on, further views draw through the shared one. */
const OWN_CONTEXTS = 4;
let ownContextCount = 0;

export type FrameCallback = (dt: number, time: number) => void;

function fullWindowCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: fixed; inset: 0; width: 100vw; height: 100vh; display: block;';
  return canvas;
}

/** A scene on a canvas: drawn when something has changed, and there for the pointer. */
export class View {
  static readonly OPTIONS = VIEW_OPTIONS;
  static readonly HINTS = VIEW_HINTS;
  static readonly FRAMING_OPTIONS = FRAMING_OPTIONS;

  readonly canvas: HTMLCanvasElement;
  readonly scene: Scene;
  readonly renderer: WebGLRenderer;
  /** Seconds that the scene has lived through. */
  time = 0;
  /** Lights a scene that has no light of its own. */
  autoLight = true;
  maxDelta = 0.1;
  renderMode: RenderMode = 'auto';
  /** Asked in each frame. While it says no, changes wait, and are drawn as one picture later. */
  mayDraw: () => boolean = () => true;

  readonly #camera: ViewCamera;
  readonly #host: ViewHost;
  readonly #hover: ViewHover;
  readonly #labels: ViewLabels;
  readonly #access: ViewAccess;
  readonly #debug: ViewDebug;
  readonly #refinement: ViewRefinement;
  readonly #size: ViewSize;
  readonly #motion: MotionPreference;
  readonly #loop: FrameLoop;
  readonly #detector = new SceneChangeDetector();
  readonly #autoLights = new AutoLights();
  /** Settles when the last picture is made, or cannot be. Never fails: whoever wanted it is told. */
  #images: Promise<unknown> = Promise.resolve();

  #running = true;
  #callback: FrameCallback | null = null;
  #drawRequested = true;
  /** In this frame: the state was compared, and everything has its place. */
  #isCompared = false;
  #isPlaced = false;
  #disposers: (() => void)[] = [];
  #disposed = false;

  constructor(options: ViewOptions = {}) {
    if (options instanceof Element) throwTovrelError(OWNER, 'takes one object - new View({ canvas })');
    checkOptions(OWNER, options, VIEW_OPTIONS, VIEW_HINTS);
    const given = readCanvas(options.canvas);
    this.canvas = given ?? fullWindowCanvas();
    this.scene = readScene(options.scene);
    if (options.background !== undefined) this.scene.background = options.background;
    this.#camera = new ViewCamera(readCamera(options.camera), this.scene);
    const context = checkEnum(OWNER, 'context', options.context ?? 'auto', ['auto', 'own', 'shared']);
    if (options.exposure !== undefined) checkNumber(OWNER, 'exposure', options.exposure, 0);
    const shared = context === 'shared' || (context === 'auto' && ownContextCount >= OWN_CONTEXTS);
    const rendererOptions = Object.fromEntries(RENDERER_KEYS.map((key) => [key, options[key]]));
    this.renderer = new WebGLRenderer({ canvas: this.canvas, shared, ...rendererOptions });
    this.#disposers.push(() => this.renderer.dispose(this.scene));
    this.#loop = new FrameLoop({
      maxDelta: () => this.maxDelta,
      wantsFrame: () => this.renderMode !== 'manual' || this.#hasWork,
      run: (dt) => this.#runFrame(dt),
    });
    this.#motion = new MotionPreference();
    this.#host = this.#createHost();
    this.#size = new ViewSize(this.#host);
    this.#hover = new ViewHover(this.#host);
    this.#disposers.push(() => this.#hover.dispose());
    this.#labels = new ViewLabels(this.#host, this.#hover);
    this.#access = new ViewAccess(this.#host, this.#hover);
    this.#debug = new ViewDebug(this.#host, this.#hover, () => this.overlay);
    this.#disposers.push(() => this.#debug.dispose());
    this.#refinement = this.#createRefinement();
    // From here on there is a context to give back.
    try {
      this.#start(options, shared, given === null);
    } catch (error) {
      this.dispose();
      throw error;
    }
  }

  #createHost(): ViewHost {
    return {
      canvas: this.canvas,
      scene: this.scene,
      renderer: this.renderer,
      camera: this.#camera,
      size: { width: 0, height: 0 },
      lastFrame: null,
      invalidate: () => void this.invalidate(),
      requestFrame: () => this.#loop.request(),
      sceneMayHaveMoved: () => {
        this.#isPlaced = false;
      },
    };
  }

  #createRefinement(): ViewRefinement {
    const camera = this.#camera;
    return new ViewRefinement({
      renderer: this.renderer,
      get camera() {
        return camera.current;
      },
      collect: (options) => this.#collect(options),
      draw: (frame, options) => this.#draw(frame, options),
      requestFrame: () => this.#loop.request(),
    });
  }

  #start(options: ViewOptions, shared: boolean, ownCanvas: boolean): void {
    const { canvas } = this;
    if (!shared) {
      ownContextCount += 1;
      this.#disposers.push(() => {
        ownContextCount -= 1;
      });
    }
    if (ownCanvas) {
      document.body.append(canvas);
      this.#disposers.push(() => canvas.remove());
    }
    this.renderer.onReady = () => {
      this.#hover.isStale = true;
      this.invalidate();
    };
    this.#applyOptions(options);
    this.resize();
    const pointer = new ViewPointer(this.#host, this.#hover, this.controls?.handOverPointer() ?? null, () =>
      this.#access.clearKeyboard(),
    );
    this.#disposers.push(() => pointer.dispose());
    this.#observe();
    this.#loop.request();
  }

  #applyOptions(options: ViewOptions): void {
    if (options.autoLight !== undefined) this.autoLight = Boolean(options.autoLight);
    if (options.reducedMotion !== undefined) this.#motion.choose(options.reducedMotion);
    if (options.maxDelta !== undefined) {
      this.maxDelta = checkNumber(OWNER, 'maxDelta', options.maxDelta, 0, Infinity, true);
    }
    if (options.renderMode !== undefined) {
      this.renderMode = checkEnum(OWNER, 'renderMode', options.renderMode, ['auto', 'always', 'manual']);
    }
    if (options.refine !== undefined) this.refine = options.refine;
    if (options.pixelRatio !== undefined) {
      this.#size.pixelRatio = checkNumber(OWNER, 'pixelRatio', options.pixelRatio, 0, Infinity, true);
    }
    const orbit = readOrbit(options.orbit);
    if (orbit) {
      const mode = options.camera === 'top' ? 'map' : 'orbit';
      const controls = new OrbitControl(this.camera, this.canvas, { mode, ...orbit });
      this.#camera.controls = controls;
      this.#disposers.push(() => controls.dispose());
    }
    if (options.highlight != null) this.highlight = options.highlight;
    if (options.tooltip != null) this.tooltip(options.tooltip);
    if (options.description != null) this.description = options.description;
    const keyboard = readKeyboard(options.keyboard);
    if (keyboard) this.#access.loadKeyboard(keyboard);
    if (options.debug != null) this.debug = options.debug;
    const { keep, aspect } = readFraming(options.framing);
    this.#camera.keep = keep;
    this.#camera.setUpAspect = aspect;
  }

  #observe(): void {
    const sizes = new ResizeObserver(() => {
      // A canvas is emptied when its size is set: the new picture must be there before the page is painted.
      this.resize();
      this.render();
    });
    sizes.observe(this.canvas);
    const invalidate = () => void this.invalidate();
    this.#disposers.push(
      () => sizes.disconnect(),
      this.#loop.watch(this.canvas, invalidate),
      this.#motion.follow(invalidate),
    );
  }

  /** Gives back everything. A canvas of the page stays. */
  dispose(): void {
    if (this.#disposed) return;
    this.#disposed = true;
    this.#running = false;
    this.#loop.end();
    this.#access.dispose();
    this.#labels.dispose();
    for (const dispose of this.#disposers.toReversed()) dispose();
    this.#disposers = [];
  }

  get controls(): OrbitControl | null {
    return this.#camera.controls;
  }
  get camera(): Camera {
    return this.#camera.current;
  }
  /** A camera, or the name of a preset, which frames the scene anew. */
  set camera(value: Camera | string) {
    this.#camera.replace(value);
    this.invalidate();
  }
  /** In CSS pixels. */
  get width(): number {
    return this.#host.size.width;
  }
  get height(): number {
    return this.#host.size.height;
  }
  /** What was drawn last. */
  get lastFrame(): FrameRecord | null {
    return this.#host.lastFrame;
  }
  get ready(): Promise<void> {
    return this.scene.ready;
  }
  get running(): boolean {
    return this.#running;
  }
  get hovered(): Hit | null {
    return this.#hover.current;
  }
  /** The element that holds the labels; null until their code has come. */
  get overlay(): HTMLElement | null {
    return this.#labels.request()?.root ?? null;
  }

  get toneMapping(): WebGLRenderer['toneMapping'] {
    return this.renderer.toneMapping;
  }
  set toneMapping(value: WebGLRenderer['toneMapping']) {
    this.renderer.toneMapping = value;
    this.invalidate();
  }
  get exposure(): number {
    return this.renderer.exposure;
  }
  set exposure(value: number) {
    this.renderer.exposure = value;
    this.invalidate();
  }
  get bloom(): WebGLRenderer['bloom'] {
    return this.renderer.bloom;
  }
  set bloom(value: ViewOptions['bloom']) {
    this.renderer.bloom = value;
    this.invalidate();
  }
  get ambientOcclusion(): WebGLRenderer['ambientOcclusion'] {
    return this.renderer.ambientOcclusion;
  }
  set ambientOcclusion(value: ViewOptions['ambientOcclusion']) {
    this.renderer.ambientOcclusion = value;
    this.invalidate();
  }
  get groundShadow(): WebGLRenderer['groundShadow'] {
    return this.renderer.groundShadow;
  }
  set groundShadow(value: ViewOptions['groundShadow']) {
    this.renderer.groundShadow = value;
    this.invalidate();
  }
  get fxaa(): boolean {
    return this.renderer.fxaa;
  }
  set fxaa(value: boolean) {
    this.renderer.fxaa = value;
    this.invalidate();
  }

  /** What is drawn for whoever builds the scene. */
  get debug(): DebugSettings | false {
    return this.#debug.settings;
  }
  set debug(value: DebugInput) {
    this.#debug.settings = value;
  }

  /** How a still picture is made better; null when it is not. */
  get refine(): RefineSettings | null {
    return this.#refinement.settings;
  }
  set refine(value: RefineInput) {
    this.#refinement.settings = readRefine(value);
    this.invalidate();
  }

  /** The tint of what is under the pointer. */
  get highlight(): Color | null {
    return this.#hover.highlight;
  }
  set highlight(value: ColorInput | null) {
    this.#hover.highlight = value;
    this.invalidate();
  }
  /** What holds now. It can be set to `auto`, the system's choice. */
  get reducedMotion(): boolean {
    return this.#motion.isReduced;
  }
  set reducedMotion(value: ReducedMotion) {
    this.#motion.choose(value);
    this.invalidate();
  }

  /** What a screen reader says in place of the picture. */
  get description(): string | null {
    return this.#access.description;
  }
  set description(value: string | null) {
    this.#access.description = value;
  }

  /** Fits the picture to its canvas. */
  resize(): void {
    if (this.#size.fit()) this.#drawRequested = true;
  }

  /** Runs the scene, with a callback before each frame if one is given. */
  start(callback?: FrameCallback): this {
    if (callback) this.#callback = callback;
    if (!this.#running) {
      this.#running = true;
      this.#loop.forgetTime();
    }
    this.#loop.request();
    return this;
  }
  /** Time stands still. The picture still follows the camera and all changes. */
  stop(): this {
    this.#running = false;
    return this;
  }
  invalidate(): this {
    this.#drawRequested = true;
    this.#loop.request();
    return this;
  }
  /** Draws now. */
  render(): FrameRecord {
    return this.#drawFrame(false);
  }
  /** Moves the scene on by so many seconds and draws it, with everything in it. */
  step(dt: number): FrameRecord {
    this.#live(dt);
    this.#camera.advance(dt, this.reducedMotion);
    const frame = this.#drawFrame(true);
    this.#isPlaced = false;
    return frame;
  }

  get #hasWork(): boolean {
    return (this.#running && this.#callback !== null) || this.#drawRequested || this.#hover.isStale || this.#canRefine;
  }

  #runFrame(dt: number): void {
    try {
      if (this.#running) this.#live(dt);
      if (this.#camera.advance(dt, this.reducedMotion)) this.#drawRequested = true;
      if (this.#hover.isStale) this.#hover.update();
      if (!this.mayDraw()) return;
      if (this.#needsDrawing()) this.render();
      else if (this.#canRefine) this.#refinement.drawNext();
    } finally {
      this.#isPlaced = false;
      this.#isCompared = false;
    }
  }

  #live(dt: number): void {
    this.time += dt;
    this.#callback?.(dt, this.time);
    this.scene.motionReduced = this.reducedMotion;
    this.scene.update(dt, this.time);
    this.#isPlaced = true;
  }

  #needsDrawing(): boolean {
    if (this.#drawRequested || this.renderMode === 'always') return true;
    if (this.renderMode === 'manual') return false;
    this.#isCompared = true;
    return this.#detector.changed(this.scene, this.camera, this.time);
  }

  get #canRefine(): boolean {
    return this.renderMode !== 'always' && !this.#debug.settings && this.#refinement.isDue;
  }

  #drawFrame(wait: boolean): FrameRecord {
    const start = performance.now();
    const mayFrame = this.#camera.awaitsContent;
    if (mayFrame) {
      this.resize();
      this.#camera.frameFirstContent();
    }
    const frame = this.#collect();
    this.#labels.testOcclusion(frame);
    this.#draw(frame, { wait });
    this.#debug.showStats(this.renderer.info, start);
    this.#labels.update(frame);
    if (frame.tooltips) this.#hover.loadTooltip();
    this.#host.lastFrame = frame;
    this.#drawRequested = false;
    this.#refinement.drawn = 0;
    // What was drawn is what the next frames are compared with.
    if (this.renderMode === 'auto' && (mayFrame || !this.#isCompared)) {
      this.#detector.changed(this.scene, this.camera, this.time);
    }
    this.#isCompared = false;
    // Things may have moved under a pointer that rests.
    if ((this.#hover.pointer || this.#hover.focus) && this.#hover.isWanted) this.#hover.isStale = true;
    return frame;
  }

  #draw(frame: FrameRecord, options: RenderOptions): void {
    this.#debug.draw(frame, () => this.renderer.renderFrame(frame, options));
  }

  #collect(options?: CollectOptions): FrameRecord {
    const { scene, camera } = this;
    if (!this.#isPlaced) scene.updateWorldTree();
    const frame = collectFrame(scene, camera, options);
    if (this.autoLight && frame.lights.length === 0) this.#autoLights.light(frame);
    frame.time = this.time;
    frame.shadowTexels = this.#debug.showsTexels;
    frame.highlight = this.#hover.highlighted;
    return frame;
  }

  /** Brings a node, a box or the whole scene into view. */
  frame(what: Node | Box3 = this.scene, options: FrameOptions = {}): this {
    this.#camera.frame(what, options, !this.reducedMotion);
    return this.invalidate();
  }
  /** Where `frame` would put the camera; null when there is nothing to see. */
  framing(what: Node | Box3 = this.scene, options: FramingOptions = {}): CameraPlace | null {
    return this.#camera.framing(what, options);
  }

  /** Where a point of the world shows up, in CSS pixels from the left top of the canvas. */
  project(point: VectorInput): ScreenPlace {
    return project(this.#host, point);
  }
  /** Null when a part of it is behind the camera or too far away. */
  screenBounds(what: Node | Box3 = this.scene): ScreenBounds | null {
    return screenBounds(this.#host, what);
  }

  /** A file with the picture and its labels, as large as wanted. Of several, one is made after the other. */
  toImage(options: ImageOptions = {}): Promise<Blob> {
    const image = this.#images.then(async () => {
      const { makeImage } = await import('../modules/snapshot/makeImage');
      const source = {
        isDisposed: () => this.#disposed,
        draw: () => void this.#drawFrame(true),
        setScale: (factor: number) => this.#size.scaleForImage(factor),
        refinement: this.#refinement,
        labels: () => this.#labels.layer,
      };
      return makeImage(this, source, options);
    });
    this.#images = image.catch(() => undefined);
    return image;
  }

  /** Draws, and says in words what is seen and what may be wrong with it. */
  async explain(): Promise<string> {
    const { explain } = await import('../modules/explain/explain');
    this.render();
    // What is fetched late belongs into the picture.
    await pendingLazyLoads();
    if (this.#disposed) throwTovrelError(OWNER, 'explain() needs a view that is not disposed');
    const frame = this.render();
    const handlers = this.#hover.viewWide;
    return explain({ view: this, frame, labels: this.#labels.counts, handlers, hasKeyboard: this.#access.hasKeyboard });
  }

  /** What lies nearest at a place on the canvas. */
  pick(place: CanvasPlace): Hit | null {
    return pick(this.#host, place);
  }
  pickAll(place: CanvasPlace): Hit[] {
    return pickAll(this.#host, place);
  }
  /** All things in a part of the canvas: a box, or a lasso of points. Each counts by its middle. */
  pickArea(region: PickRegion): Hit[] {
    return pickArea(this.#host, region);
  }
  rayAt(place: CanvasPlace): Ray {
    return rayAt(this.#host, place);
  }

  /** Hears of clicks and of what comes under the pointer; null is for empty space. Returns what ends that. */
  on(event: ViewEvent, handler: HitHandler): () => void {
    return this.#hover.on(event, handler);
  }
  /** What the box beside the pointer says, for nodes that have no text of their own. */
  tooltip(describe: TooltipFunction | null, { className }: { className?: string } = {}): this {
    this.#hover.setTooltip(describe, className);
    this.#loop.request();
    return this;
  }
}
