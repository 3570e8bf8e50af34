/**
 * Moves a track's scrollLeft frame by frame with a damped spring. A glide clamps its target to
 * what can be scrolled, then each frame turns the distance left into speed and the speed into a
 * new offset, until it rests. A new glide replaces the running one but takes over its speed, while
 * stop drops the speed as well.
 */
const STIFFNESS = 180;
const DAMPING = 24;
const REST_DISTANCE = 0.4;
const REST_SPEED = 8;
/** Of the speed, when the target turns to the other side. */
const KEPT_SPEED = 0.2;

/** Glides a track to an offset, like a spring. */
export class CarouselMotion {
  readonly #track: Pick<HTMLElement, 'scrollLeft' | 'scrollWidth' | 'clientWidth'>;
  #frame = 0;
  #velocity = 0;
  #lastTime = 0;
  /** The browser keeps whole pixels only. */
  #offset = 0;

  constructor(track: Pick<HTMLElement, 'scrollLeft' | 'scrollWidth' | 'clientWidth'>) {
    this.#track = track;
  }

  glideTo(wanted: number): void {
    cancelAnimationFrame(this.#frame);
    const end = Math.max(0, this.#track.scrollWidth - this.#track.clientWidth);
    const target = Math.min(Math.max(0, wanted), end);
    const distance = target - this.#track.scrollLeft;
    if (Math.abs(distance) < REST_DISTANCE || matchMedia('(prefers-reduced-motion: reduce)').matches) {
      this.stop();
      this.#track.scrollLeft = target;
      return;
    }
    // A negative product means that the track still moves away from the new target.
    if (this.#velocity * distance < 0) this.#velocity *= KEPT_SPEED;
    this.#offset = this.#track.scrollLeft;
    this.#lastTime = performance.now();
    const step = (time: number) => {
      // A frame's time may lie before the start, and a stalled page leaves long gaps; both would
      // upset the spring.
      const seconds = Math.min(Math.max((time - this.#lastTime) / 1000, 0.001), 0.032);
      this.#lastTime = time;
      const left = target - this.#offset;
      // With 100 px left, no speed and 0.016 s, the speed becomes 288 px/s and the step about 4.6
      // px.
      this.#velocity += (STIFFNESS * left - DAMPING * this.#velocity) * seconds;
      const next = this.#offset + this.#velocity * seconds;
      // At either end of the track the glide stops on reaching the target, as there is no room to
      // swing past it. Elsewhere it may overshoot and come back.
      const isPast = (target === 0 || target === end) && (target - next) * left <= 0;
      const isResting = Math.abs(left) < REST_DISTANCE && Math.abs(this.#velocity) < REST_SPEED;
      this.#offset = isPast || isResting ? target : next;
      this.#track.scrollLeft = this.#offset;
      if (isPast || isResting) this.stop();
      else this.#frame = requestAnimationFrame(step);
    };
    this.#frame = requestAnimationFrame(step);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    this.#velocity = 0;
  }
}
