import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { appearanceObject, themeObject } from '@vorn/plugin-shell/contracts';
import { type AppearancePreferences, defaultAppearance, type TextSizes, type ThemeIds } from '@vorn/ui/themes';

/** The saved appearance. What could not be saved springs back, because the page shows nothing else. */
export function useAppearance() {
  const appearance = useDomainObject(appearanceObject);
  const saved = useDomainState(appearanceObject, (state) => state) ?? defaultAppearance;
  const resolved = useDomainState(themeObject, ({ mode }) => mode) ?? 'dark';
  const update = (change: Partial<AppearancePreferences>) => void appearance?.methods.update(change).catch(() => {});
  return {
    ...saved,
    /** Whether this window is light or dark now. */
    resolved,
    setSource: (source: AppearancePreferences['source']) => update({ source }),
    setSidebarVibrancy: (sidebarVibrancy: boolean) => update({ sidebarVibrancy }),
    setAppTheme: ({ themeId, accentId }: ThemeIds) => update({ themeId, accentId }),
    setTextSize: (target: keyof TextSizes, size: number) =>
      update({ textSizes: { ...saved.textSizes, [target]: size } }),
  };
}

export type Appearance = ReturnType<typeof useAppearance>;
