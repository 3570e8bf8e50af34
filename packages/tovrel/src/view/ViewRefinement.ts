import { checkNumber, checkOptions, describeValue, throwTovrelError } from '../core/checks';
import type { CollectOptions } from '../core/frame/collectFrame';
import type { FrameRecord } from '../core/frame/FrameRecord';
import { lazyModule } from '../core/lazyModule';
import type { RenderOptions, WebGLRenderer } from '../core/renderer/WebGLRenderer';
import type { Camera } from './camera/cameras';

export interface RefineSettings {
  /** How many pictures are averaged. */
  samples: number;
}
export type RefineInput = boolean | Partial<RefineSettings> | null;

const OWNER = 'View';
export const MOST_SAMPLES = 4096;
/** An average of fewer would flicker: until then the ordinary picture stays. */
const SHOWN_FROM = 16;
const USE_SAMPLES = "use 'samples'";

/** A device that is held in a hand has less to spare. */
export const defaultRefineSamples = (): number => (window.matchMedia('(pointer: coarse)').matches ? 32 : 64);

export function readRefine(value: unknown): RefineSettings | null {
  if (value === false || value === null) return null;
  if (value === true) return { samples: defaultRefineSamples() };
  if (typeof value !== 'object' || Array.isArray(value)) {
    return throwTovrelError(OWNER, `'refine' must be true, false or { samples }, got ${describeValue(value)}`);
  }
  const hints = { count: USE_SAMPLES, passes: USE_SAMPLES, frames: USE_SAMPLES };
  checkOptions('View refine', value, ['samples'], hints);
  const { samples }: { samples?: unknown } = value;
  if (samples === undefined) return { samples: defaultRefineSamples() };
  const whole = typeof samples === 'number' ? Math.round(samples) : samples;
  return { samples: checkNumber(OWNER, 'refine.samples', whole, 1, MOST_SAMPLES) };
}

interface RefineHost {
  readonly renderer: WebGLRenderer;
  readonly camera: Camera;
  collect(options: CollectOptions): FrameRecord;
  draw(frame: FrameRecord, options: RenderOptions): void;
  requestFrame(): void;
}

/** Draws a still picture again and again, each time a little otherwise, and shows the average. */
export class ViewRefinement {
  settings: RefineSettings | null = null;
  /** How many pictures the average has; every ordinary picture sets it to 0. */
  drawn = 0;
  #code: typeof import('../modules/refine/jitterFrame') | null = null;
  readonly #request = lazyModule('refinement', () => import('../modules/refine/jitterFrame'));

  constructor(readonly host: RefineHost) {}

  /** Whether there is a next picture to draw. */
  get isDue(): boolean {
    return this.settings !== null && this.drawn < this.settings.samples && this.prepare();
  }
  /** Answers whether pictures can be averaged now. Fetches the code for it when it is missing. */
  prepare(): boolean {
    if (!this.host.renderer.canRefine) return false;
    if (this.#code) return true;
    this.#request((code) => {
      this.#code = code;
      this.host.requestFrame();
    });
    return false;
  }

  drawNext(): void {
    const index = this.drawn;
    const isLast = index + 1 === this.settings?.samples;
    const isWhole = this.#drawSample(index, { show: isLast || index + 1 >= SHOWN_FROM });
    // What was still being compiled is missing in the average.
    this.drawn = isWhole ? index + 1 : 0;
  }

  /** The whole average at once. */
  drawAll(samples: number): void {
    if (!this.prepare()) return;
    for (let index = 0; index < samples; index++) {
      this.#drawSample(index, { show: index + 1 === samples, wait: true });
    }
    this.drawn = samples;
  }

  #drawSample(index: number, { show, wait }: { show: boolean; wait?: boolean }): boolean {
    const { host } = this;
    const { renderer } = host;
    const { lightSampleOf, applyRefineJitter } = this.#code!;
    const frame = host.collect({ labels: false, lightSample: lightSampleOf(index) });
    applyRefineJitter(frame, index, host.camera, renderer.canvas.width, renderer.canvas.height);
    host.draw(frame, { wait, accumulate: { index, show } });
    return renderer.info.compiling === 0;
  }
}
