import { defaultAppearance, effectiveTheme, modeForSource } from '../themes';
import type { AppearancePreferences, EffectiveTheme } from '../themes';
import { applyTheme } from './applyTheme';
import { adoptLocalAppearance, hasLocalAppearance, readLocalAppearance, writeLocalAppearance } from './localAppearance';

export interface WindowThemeRuntime {
  /** The theme that this window shows. */
  theme: () => EffectiveTheme;
  /** Shows the theme now and whenever the system's colour scheme changes. Returns what ends that. */
  start: (publish: (theme: EffectiveTheme) => void) => () => void;
  /** Shows the saved appearance that has just become known, first or again. `update` saves one. */
  connect: (saved: AppearancePreferences, update: (appearance: AppearancePreferences) => Promise<unknown>) => void;
  /** Shows a changed appearance. */
  show: (appearance: AppearancePreferences) => void;
}

/**
 * The theme of this window. Until the saved appearance is known it shows the one of the last launch. Each change writes
 * the document first, then the copy for the next launch, and is published last, so that whoever hears of it finds the new
 * colours in place.
 */
export function createWindowTheme(saved?: AppearancePreferences): WindowThemeRuntime {
  const systemDark = matchMedia('(prefers-color-scheme: dark)');
  const cached = hasLocalAppearance() ? readLocalAppearance() : undefined;
  let appearance = saved ?? cached ?? defaultAppearance;
  let publishTheme: (theme: EffectiveTheme) => void = () => {};

  const theme = (): EffectiveTheme => ({
    ...effectiveTheme(appearance, modeForSource(appearance.source, systemDark.matches)),
    accentId: appearance.accentId,
  });
  const refresh = () => {
    const current = theme();
    applyTheme(appearance, current.mode);
    writeLocalAppearance(appearance);
    publishTheme(current);
  };
  const show = (changed: AppearancePreferences) => {
    appearance = changed;
    refresh();
  };

  return {
    theme,
    start(publish) {
      publishTheme = publish;
      refresh();
      systemDark.addEventListener('change', refresh);
      return () => systemDark.removeEventListener('change', refresh);
    },
    connect(provided, update) {
      // A refused update leaves the saved appearance as it was, which is what is shown anyway.
      adoptLocalAppearance(cached, provided, (adopted) => void update(adopted).catch(() => {}));
      show(provided);
    },
    show,
  };
}
