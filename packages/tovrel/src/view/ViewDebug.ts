import type { FrameRecord } from '../core/frame/FrameRecord';
import { lazyModule } from '../core/lazyModule';
import type { DebugDraw, RendererInfo } from '../modules/debug/DebugDraw';
import { readDebug, type DebugInput, type DebugSettings } from './debugOptions';
import type { ViewHost } from './ViewHost';
import type { ViewHover } from './ViewHover';

/** Frames that are farther apart than this do not follow each other. */
const LONGEST_INTERVAL_MS = 250;

/** The debug drawings of a view. Their code comes when they are first switched on. */
export class ViewDebug {
  #settings: DebugSettings | false = false;
  #drawing: DebugDraw | null = null;
  #lastDraw: number | null = null;
  /** The usual time from one frame to the next; 0 when they do not follow each other. */
  #interval = 0;
  #disposed = false;
  readonly #request = lazyModule('debug drawing', () => import('../modules/debug/DebugDraw'));

  constructor(
    readonly host: ViewHost,
    readonly hover: ViewHover,
    readonly overlay: () => HTMLElement | null,
  ) {}

  get settings(): DebugSettings | false {
    return this.#settings;
  }
  set settings(value: DebugInput) {
    const settings = readDebug(value);
    this.#settings = settings;
    this.hover.isShown = settings !== false && [settings.bounds, settings.normals].includes('hovered');
    if (this.hover.isShown) this.hover.isStale = true;
    if (settings) this.#load();
    else this.#drawing?.stats(false);
    this.host.invalidate();
  }
  get showsTexels(): boolean {
    return this.#settings !== false && this.#settings.shadows === 'texels';
  }

  #load(): void {
    if (this.#drawing) return;
    this.#request(({ DebugDraw: Drawing }) => {
      if (this.#disposed) return;
      this.#drawing = new Drawing(this.overlay);
      this.host.invalidate();
    });
  }

  /** Has the drawings in the frame while it is drawn, and only then. */
  draw(frame: FrameRecord, render: () => void): void {
    if (!this.#settings || !this.#drawing) {
      // The code may have failed to come: it is asked for again.
      if (this.#settings) this.#load();
      render();
      return;
    }
    const { scene, camera } = this.host;
    const { opaque, transparent } = this.#drawing.add(frame, this.#settings, {
      camera: camera.current,
      hovered: this.hover.current,
      bounds: () => scene.boundsFrom(camera.current),
    });
    render();
    frame.opaque.length -= opaque;
    frame.transparent.length -= transparent;
  }

  /** `start` is when the view began with this frame. */
  showStats(info: RendererInfo, start: number): void {
    if (!this.#drawing) return;
    const now = performance.now();
    const interval = this.#lastDraw === null ? 0 : now - this.#lastDraw;
    this.#lastDraw = now;
    const follows = interval > 0 && interval < LONGEST_INTERVAL_MS;
    this.#interval = follows ? this.#interval * 0.9 + interval * 0.1 : 0;
    this.#drawing.stats(this.#settings && this.#settings.stats, info, this.#interval, now - start);
  }

  dispose(): void {
    this.#disposed = true;
    this.#drawing?.dispose();
    this.#drawing = null;
  }
}
