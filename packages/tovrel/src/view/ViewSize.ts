import type { ViewHost } from './ViewHost';

const SHARPEST_PIXELS = 2;

/** How many pixels the picture of a view has: those of its canvas on the screen, or more for a file. */
export class ViewSize {
  /** Pixels for each CSS pixel; null for the screen's. */
  pixelRatio: number | null = null;
  #shownRatio = 1;
  /** Above 1 while a larger picture is drawn for a file. */
  #imageScale = 1;

  constructor(private readonly host: ViewHost) {}

  /** Fits the picture to its canvas. Answers whether it has to be drawn anew. */
  fit(): boolean {
    const { canvas, size: last } = this.host;
    const { clientWidth, clientHeight } = canvas;
    if (last.width > 0) {
      // It is hidden.
      if (clientWidth === 0 || clientHeight === 0) return false;
      const scaled = (size: number) => Math.round(size * this.#shownRatio);
      if (this.#shownRatio !== 1 && clientWidth === scaled(last.width) && clientHeight === scaled(last.height)) {
        // Without a size in the page it would grow with its own picture, again and again.
        Object.assign(canvas.style, { width: `${last.width}px`, height: `${last.height}px` });
        return false;
      }
    }
    const width = clientWidth || canvas.width || 1;
    const height = clientHeight || canvas.height || 1;
    this.host.size = { width, height };
    this.#shownRatio = this.pixelRatio ?? Math.min(SHARPEST_PIXELS, window.devicePixelRatio || 1);
    this.#apply();
    this.host.camera.reshape(width / height);
    return true;
  }

  scaleForImage(factor: number): void {
    this.#imageScale = factor;
    this.#apply();
  }

  #apply(): void {
    const { renderer, size } = this.host;
    renderer.setSize(size.width, size.height, this.#shownRatio * this.#imageScale);
  }
}
