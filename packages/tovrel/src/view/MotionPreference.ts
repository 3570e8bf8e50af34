import { readReducedMotion, type ReducedMotion } from './viewOptions';

/** Whether a view moves less: as the system's setting says, unless the page decides. */
export class MotionPreference {
  #chosen: ReducedMotion = 'auto';
  readonly #system = window.matchMedia('(prefers-reduced-motion: reduce)');

  get isReduced(): boolean {
    return this.#chosen === 'auto' ? this.#system.matches : this.#chosen;
  }

  choose(value: ReducedMotion): void {
    this.#chosen = readReducedMotion(value);
  }

  /** Returns what ends the listening. */
  follow(onChange: () => void): () => void {
    this.#system.addEventListener('change', onChange);
    return () => this.#system.removeEventListener('change', onChange);
  }
}
