/*
 * Keeps a text description on the canvas of a view and loads keyboard use on request. Until the
 * keyboard code has come, the description is written to the canvas as attributes; from then on it
 * is handed to the keyboard object. That object writes its focus into the hover state and gets
 * presses and tooltip texts from there, so keys and pointer share one path. Once disposed, an
 * instance ignores keyboard code that arrives late.
 */
import { describeValue, throwTovrelError } from '../core/checks';
import { lazyModule } from '../core/lazyModule';
import type { Hit } from '../core/scene';
import type { Keyboard, KeyboardOptions } from '../modules/keyboard/Keyboard';
import type { ViewHost } from './ViewHost';
import type { ViewHover } from './ViewHover';

/** How a view is used without seeing it or without a pointer: its description, and the keys that lead through its things. */
export class ViewAccess {
  readonly #host: ViewHost;
  readonly #hover: ViewHover;
  #keyboard: Keyboard | null = null;
  readonly #requestKeyboard = lazyModule('keyboard use', () => import('../modules/keyboard/Keyboard'));
  #description: string | null = null;
  /**
   * True while the role on the canvas was set here, so clearing the description leaves a role that
   * the page gave.
   */
  #setRole = false;
  #isDisposed = false;

  constructor(host: ViewHost, hover: ViewHover) {
    this.#host = host;
    this.#hover = hover;
  }

  get hasKeyboard(): boolean {
    return this.#keyboard !== null;
  }

  get description(): string | null {
    return this.#description;
  }
  set description(value: string | null) {
    const { canvas } = this.#host;
    if (value !== null && typeof value !== 'string') {
      throwTovrelError('View', `'description' is text for screen readers, or null, got ${describeValue(value)}`);
    }
    this.#description = value;
    if (this.#keyboard) {
      this.#keyboard.setDescription(value);
      return;
    }
    if (value === null) {
      canvas.removeAttribute('aria-label');
      if (this.#setRole) canvas.removeAttribute('role');
      this.#setRole = false;
      return;
    }
    canvas.setAttribute('aria-label', value);
    if (canvas.hasAttribute('role')) return;
    canvas.setAttribute('role', 'img');
    this.#setRole = true;
  }

  loadKeyboard(options: KeyboardOptions): void {
    const [host, hover] = [this.#host, this.#hover];
    this.#requestKeyboard(({ Keyboard: Keys }) => {
      if (this.#isDisposed) return;
      // The canvas gets back what the page gave it, not what the view did.
      const description = this.#description;
      // The keyboard field is still null here, so the setter takes its canvas branch and removes
      // the attributes; the later assignment reaches the new keyboard instead.
      if (description !== null) this.description = null;
      const callbacks = {
        focus: (hit: Hit | null) => {
          hover.focus = hit;
          hover.isStale = true;
          host.invalidate();
        },
        press: (hit: Hit) => hover.press(hit),
        tooltip: (hit: Hit) => hover.contentFor(hit),
        viewWide: () => hover.isViewWide,
      };
      this.#keyboard = new Keys(host.canvas, host.scene, callbacks, options);
      this.description = description;
    });
  }

  /** The pointer is used: no thing is chosen by key any more. */
  clearKeyboard(): void {
    this.#keyboard?.clear();
  }

  dispose(): void {
    this.#isDisposed = true;
    // Without a keyboard the attributes are still this object's own to remove.
    if (this.#description !== null && !this.#keyboard) this.description = null;
    this.#keyboard?.dispose();
  }
}
