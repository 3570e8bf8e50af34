import type { ColorScheme, ColorSchemeSource } from '../DesktopShell';
import { Emitter } from '../Emitter';

/** Which of light and dark the windows show. */
export class ColorSchemes extends Emitter<{ changed: [] }> implements ColorScheme {
  #source: ColorSchemeSource;
  #isSystemDark: boolean;
  /** Pages that are left alone show what the system prefers. A browser that was started in colours of its own does not. */
  readonly followsSystem: boolean;

  constructor(
    source: ColorSchemeSource,
    private readonly apply: (forced: 'light' | 'dark' | undefined) => void,
    /** What the browser was started in. */
    first: ColorSchemeSource,
  ) {
    super();
    this.#source = source;
    this.followsSystem = first === 'system';
    this.#isSystemDark = first === 'dark';
  }

  get source() {
    return this.#source;
  }

  /** What pages are made to show; undefined leaves them to the system. */
  get forced() {
    if (this.#source !== 'system') return this.#source;
    return this.followsSystem ? undefined : this.#isSystemDark ? 'dark' : 'light';
  }

  get isSystemDark() {
    return this.#isSystemDark;
  }

  get isDark() {
    return this.#source === 'system' ? this.#isSystemDark : this.#source === 'dark';
  }

  setSource(source: ColorSchemeSource) {
    if (source === this.#source) return;
    this.#source = source;
    this.apply(this.forced);
    this.emit('changed');
  }

  learnFromPage(isDark: boolean) {
    if (this.#source === 'system' && this.followsSystem) this.learnSystemScheme(isDark);
  }

  learnSystemScheme(isDark: boolean) {
    if (isDark === this.#isSystemDark) return;
    this.#isSystemDark = isDark;
    this.apply(this.forced);
    this.emit('changed');
  }
}
