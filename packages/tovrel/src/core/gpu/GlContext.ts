import { onShaderPartsLoaded } from '../../shaders/shaderParts';
import { throwTovrelError } from '../checks';
import { lazyModule } from '../lazyModule';
import type { Scene } from '../scene';
import { gpuModules, type GpuModuleCode, type GpuModuleName, type GpuModules } from './gpuModules';
import { GpuResources } from './GpuResources';
import type { GpuModule } from './passModules';
import { ProgramCache } from './ProgramCache';
import { RenderTargets } from './renderTargets';

export type Canvas = HTMLCanvasElement | OffscreenCanvas;
export interface ContextUser {
  /** Something that was missing is there: draw again. */
  onReady: (() => void) | null;
}

const COMPILE_CHECK_MS = 4;
const SHARED_SIZE_STEP = 256;

/** Code is fetched once for all contexts; each makes its own module of it. */
const loadedModuleCode = new Map<GpuModuleName, GpuModuleCode<GpuModule>>();
/** Contexts whose last user went, by canvas. A new user of the canvas takes its context over. */
const pendingLoss = new WeakMap<Canvas, { lose: WEBGL_lose_context | null; end: () => void }>();
/** The losses that are still to come, and their timers. */
const dueLosses = new Map<() => void, ReturnType<typeof setTimeout>>();
let sharedContext: GlContext | null = null;

/** A WebGL 2 context with everything that lives on it. When the system takes it away and gives it back, all is made anew. */
export class GlContext {
  readonly gl: WebGL2RenderingContext;
  readonly programs: ProgramCache;
  readonly resources: GpuResources;
  readonly targets: RenderTargets;
  readonly users = new Set<ContextUser>();
  readonly isShared: boolean;
  readonly antialias: boolean;
  lost = false;
  /** Counts pictures: uniforms that all draws of one share are set once. */
  frame = 0;

  readonly #modules = new Map<GpuModuleName, GpuModule>();
  readonly #requests = new Map<GpuModuleName, ReturnType<typeof lazyModule<GpuModuleCode<GpuModule>>>>();
  readonly #lose: WEBGL_lose_context | null;
  readonly #detached = new AbortController();
  #polling = false;
  /** The canvas came with a lost context, which is on its way back. */
  #awaitsReturn = false;

  constructor(
    readonly canvas: Canvas,
    { antialias = true, shared = false }: { antialias?: boolean; shared?: boolean } = {},
  ) {
    const taken = pendingLoss.get(canvas);
    if (taken) {
      clearTimeout(dueLosses.get(taken.end));
      dueLosses.delete(taken.end);
      pendingLoss.delete(canvas);
    } else {
      // A page has few contexts: with one too many it takes away the oldest, which may be in use.
      for (const end of dueLosses.keys()) end();
    }
    const gl = canvas.getContext('webgl2', {
      antialias,
      alpha: true,
      premultipliedAlpha: true,
      stencil: true,
      powerPreference: 'high-performance',
    }) as WebGL2RenderingContext | null;
    if (!gl) throwTovrelError('WebGLRenderer', 'WebGL 2 is not available in this browser or on this device');
    this.gl = gl;
    this.isShared = shared;
    this.antialias = antialias;
    this.#lose = taken?.lose ?? gl.getExtension('WEBGL_lose_context');
    this.programs = new ProgramCache(gl);
    this.resources = new GpuResources(gl);
    this.targets = new RenderTargets(gl);
    this.#listen();
    if (taken && gl.isContextLost()) {
      this.lost = true;
      this.#awaitsReturn = true;
      this.#lose?.restoreContext();
    }
  }

  /** The one context on which many small views draw. Its canvas is never shown. */
  static shared(): GlContext {
    const hidden = () =>
      typeof document === 'undefined' ? new OffscreenCanvas(1, 1) : document.createElement('canvas');
    sharedContext ??= new GlContext(hidden(), { shared: true });
    return sharedContext;
  }

  #listen(): void {
    const { signal } = this.#detached;
    this.canvas.addEventListener(
      'webglcontextlost',
      (event) => {
        // Without this the system never gives it back.
        event.preventDefault();
        this.lost = true;
        if (this.#awaitsReturn) setTimeout(() => this.#lose?.restoreContext());
      },
      { signal },
    );
    this.canvas.addEventListener('webglcontextrestored', () => this.#restore(), { signal });
    if (typeof window !== 'undefined') {
      window.addEventListener(
        'pageshow',
        ({ persisted }) => {
          if (persisted) setTimeout(() => this.lost && this.#lose?.restoreContext());
        },
        { signal },
      );
    }
    signal.addEventListener(
      'abort',
      onShaderPartsLoaded(() => this.notifyReady()),
    );
  }

  #restore(): void {
    this.lost = false;
    this.#awaitsReturn = false;
    for (const part of [this.programs, this.resources, this.targets, ...this.#modules.values()]) part.reset();
    this.notifyReady();
  }

  notifyReady(): void {
    for (const user of this.users) user.onReady?.();
  }

  /** Makes the shared canvas large enough; it never shrinks. */
  fit(width: number, height: number): void {
    const { canvas } = this;
    if (canvas.width >= width && canvas.height >= height) return;
    const step = (size: number) => Math.ceil(size / SHARED_SIZE_STEP) * SHARED_SIZE_STEP;
    canvas.width = Math.max(canvas.width, step(width));
    canvas.height = Math.max(canvas.height, step(height));
  }

  /** A module if it was made already. */
  module<Name extends GpuModuleName>(name: Name): GpuModules[Name] | null {
    return (this.#modules.get(name) as GpuModules[Name] | undefined) ?? null;
  }
  /** The same, fetching it when it is missing. */
  loadModule<Name extends GpuModuleName>(name: Name): GpuModules[Name] | null {
    const made = this.module(name);
    if (made) return made;
    const code = loadedModuleCode.get(name);
    if (code) return this.#makeModule(name, code) as GpuModules[Name];
    const entry = gpuModules[name];
    if (!entry) return null;
    const request = this.#requests.get(name) ?? lazyModule<GpuModuleCode<GpuModule>>(entry.feature, entry.code);
    this.#requests.set(name, request);
    request((loaded) => {
      loadedModuleCode.set(name, loaded);
      if (this.users.size === 0) return;
      if (!this.#modules.has(name)) this.#makeModule(name, loaded);
      this.notifyReady();
    });
    return null;
  }
  #makeModule(name: GpuModuleName, code: GpuModuleCode<GpuModule>): GpuModule {
    const module = code(this);
    this.#modules.set(name, module);
    return module;
  }

  /** Asks the users to draw again once nothing is being compiled any more. */
  whenCompiled(): void {
    if (this.#polling) return;
    this.#polling = true;
    const check = () => {
      if (!this.lost && this.users.size > 0 && this.programs.compiling > 0) {
        setTimeout(check, COMPILE_CHECK_MS);
        return;
      }
      this.#polling = false;
      if (!this.lost) this.notifyReady();
    };
    setTimeout(check, COMPILE_CHECK_MS);
  }

  /** A user goes. With the last one the context goes too, unless a new one comes to its canvas at once. */
  release(user: ContextUser, scene?: Scene): void {
    this.users.delete(user);
    this.resources.release(user, scene);
    if (this.users.size > 0) return;
    this.programs.dispose();
    this.resources.reset();
    this.targets.dispose();
    for (const module of this.#modules.values()) module.reset();
    this.#detached.abort();
    if (this.isShared) {
      this.#lose?.loseContext();
      sharedContext = null;
      return;
    }
    const lose = this.#lose;
    // Only so can a later user of the canvas have it back.
    this.canvas.addEventListener('webglcontextlost', (event) => event.preventDefault(), { once: true });
    const end = () => {
      clearTimeout(dueLosses.get(end));
      dueLosses.delete(end);
      lose?.loseContext();
    };
    dueLosses.set(end, setTimeout(end));
    pendingLoss.set(this.canvas, { lose, end });
  }
}
