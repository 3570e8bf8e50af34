interface FrameLoopHost {
  /** The most seconds that one frame counts for. */
  maxDelta(): number;
  /** Asked after each frame, and when somebody requests one. */
  wantsFrame(): boolean;
  run(dt: number): void;
}

/** Runs a view's frames as the browser paints them, while the canvas is in view and there is something to do. */
export class FrameLoop {
  #animationFrame = 0;
  #lastTick: number | null = null;
  #isVisible = true;
  #isEnded = false;
  /** The error of the last frame: each of the next ones would have the same. */
  #lastError: string | null = null;

  constructor(private readonly host: FrameLoopHost) {}

  request(): void {
    if (this.#animationFrame !== 0 || this.#isEnded || !this.#isVisible) return;
    if (this.host.wantsFrame()) this.#animationFrame = requestAnimationFrame(this.#tick);
  }

  /** The next frame does not count the time since the last one. */
  forgetTime(): void {
    this.#lastTick = null;
  }

  /** Calls back when the canvas comes into view. Returns what ends that. */
  watch(canvas: HTMLCanvasElement, onAppear: () => void): () => void {
    const visibility = new IntersectionObserver((entries) => {
      this.#isVisible = entries.at(-1)!.isIntersecting;
      if (this.#isVisible) onAppear();
    });
    visibility.observe(canvas);
    return () => visibility.disconnect();
  }

  end(): void {
    this.#isEnded = true;
    cancelAnimationFrame(this.#animationFrame);
  }

  readonly #tick = (timestamp: number): void => {
    this.#animationFrame = 0;
    const dt = this.#lastTick === null ? 0 : Math.min(this.host.maxDelta(), (timestamp - this.#lastTick) / 1000);
    this.#lastTick = timestamp;
    try {
      this.host.run(dt);
      this.#lastError = null;
    } catch (error) {
      const text = String(error);
      const isKnown = text === this.#lastError;
      this.#lastError = text;
      if (!isKnown) throw error;
    } finally {
      this.request();
    }
  };
}
