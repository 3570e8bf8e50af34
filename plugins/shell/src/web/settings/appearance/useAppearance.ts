import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { appearanceObject, themeObject } from '@vorn/plugin-shell/contracts';
import { type AppearancePreferences, defaultAppearance, type TextSizes, type ThemeIds } from '@vorn/ui/themes';
import { useRef, useState } from 'react';
import { useRefusedChange } from '../useRefusedChange';

/**
 * The appearance as it is saved. A change counts while it is on its way, so that a quick next one builds on it; what
 * could not be saved springs back.
 */
export function useAppearance() {
  const appearance = useDomainObject(appearanceObject);
  const tellRefused = useRefusedChange();
  const saved = useDomainState(appearanceObject, (state) => state) ?? defaultAppearance;
  const resolved = useDomainState(themeObject, ({ mode }) => mode) ?? 'dark';
  const [changing, setChanging] = useState<Partial<AppearancePreferences>>({});
  const lastChange = useRef<Partial<AppearancePreferences>>(changing);
  const shown = { ...saved, ...changing };
  const update = async (change: Partial<AppearancePreferences>) => {
    lastChange.current = change;
    setChanging((before) => ({ ...before, ...change }));
    await appearance?.methods.update(change).catch(tellRefused);
    if (lastChange.current === change) setChanging({});
  };
  return {
    ...shown,
    /** Whether this window is light or dark now. */
    resolved,
    setSource: (source: AppearancePreferences['source']) => void update({ source }),
    setSidebarVibrancy: (sidebarVibrancy: boolean) => void update({ sidebarVibrancy }),
    setAppTheme: ({ themeId, accentId }: ThemeIds) => void update({ themeId, accentId }),
    setTextSize: (target: keyof TextSizes, size: number) =>
      void update({ textSizes: { ...shown.textSizes, [target]: size } }),
  };
}

export type Appearance = ReturnType<typeof useAppearance>;
