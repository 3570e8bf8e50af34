import type { FrameRecord } from '../core/frame/FrameRecord';
import { lazyModule } from '../core/lazyModule';
import type { LabelCounts, LabelLayer } from '../modules/labels/LabelLayer';
import type { LabelOcclusion } from '../modules/occlusion/LabelOcclusion';
import type { ViewHost } from './ViewHost';
import type { ViewHover } from './ViewHover';

/** The labels over the picture. Their code comes when there is one to show. */
export class ViewLabels {
  /** What became of the labels of the last frame. */
  counts: LabelCounts | null = null;
  readonly #host: ViewHost;
  readonly #hover: ViewHover;
  #layer: LabelLayer | null = null;
  readonly #requestLayer = lazyModule('labels', () => import('../modules/labels/LabelLayer'));
  #occlusion: LabelOcclusion | null = null;
  readonly #requestOcclusion = lazyModule('labels behind things', () => import('../modules/occlusion/LabelOcclusion'));
  #isDisposed = false;

  constructor(host: ViewHost, hover: ViewHover) {
    this.#host = host;
    this.#hover = hover;
  }

  /** What shows them; null until its code has come. */
  get layer(): LabelLayer | null {
    return this.#layer;
  }

  /** The same, for whoever needs it: from then on it is on its way. */
  request(): LabelLayer | null {
    if (this.#layer || this.#isDisposed) return this.#layer;
    this.#requestLayer(({ LabelLayer: Layer }) => {
      if (this.#isDisposed) return;
      this.#layer = new Layer(this.#host.canvas, {
        isInteractive: (label) => this.#hover.isLabelInteractive(label),
        onEvent: (kind, label, event) => this.#hover.onLabelEvent(kind, label, event),
        changed: () => this.#host.invalidate(),
      });
      this.#host.invalidate();
    });
    return this.#layer;
  }

  /** Finds out which labels are behind things, before the frame is drawn. */
  testOcclusion(frame: FrameRecord): void {
    if (!frame.labels.some(({ style }) => style.occlude)) return;
    this.#requestOcclusion((code) => {
      this.#occlusion = new code.LabelOcclusion();
      this.#host.invalidate();
    });
    this.#occlusion?.test(frame, this.#host.camera.current, this.#host.size.height);
  }

  update({ labels, overlays }: FrameRecord): void {
    if (labels.length === 0 && overlays.length === 0 && !this.#layer) return;
    this.counts = this.request()?.update(labels, overlays) ?? null;
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#layer?.dispose();
    this.#layer = null;
  }
}
