import type { ColorScheme, ColorSchemeSource } from '../DesktopShell';
import { Emitter } from '../Emitter';

/** Which of light and dark the windows show. What the system prefers is learnt from the pages that follow it. */
export class ColorSchemes extends Emitter<{ changed: [] }> implements ColorScheme {
  #source: ColorSchemeSource;
  #isSystemDark = false;

  constructor(
    source: ColorSchemeSource,
    private readonly apply: (forced: 'light' | 'dark' | undefined) => void,
  ) {
    super();
    this.#source = source;
  }

  get source() {
    return this.#source;
  }

  /** What pages are made to show; undefined leaves them to the system. */
  get forced() {
    return this.#source === 'system' ? undefined : this.#source;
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

  /** Pages that are left to the system show what it prefers. */
  learnFromPage(isDark: boolean) {
    if (this.#source === 'system') this.learnSystemScheme(isDark);
  }

  learnSystemScheme(isDark: boolean) {
    if (isDark === this.#isSystemDark) return;
    this.#isSystemDark = isDark;
    this.emit('changed');
  }
}
