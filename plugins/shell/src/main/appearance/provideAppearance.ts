import { hostServicesOf, kernelNativeThemeObject, type PluginSdk } from '@vorn/kernel';
import {
  type AppearancePreferences,
  appearanceSources,
  defaultAppearance,
  normalizeAppearanceIds,
  normalizeTextSizes,
  windowChromeFromTheme,
} from '@vorn/ui/themes';
import { appearanceObject } from '../../contracts';

/** The record with the given fields, each only as far as it is usable. */
export function mergeAppearance(current: AppearancePreferences, change: unknown): AppearancePreferences {
  const given = typeof change === 'object' && change !== null ? Object.entries(change) : [];
  const merged: Record<string, unknown> = {
    ...current,
    ...Object.fromEntries(given.filter(([, value]) => value !== undefined)),
  };
  return {
    source: appearanceSources.find((source) => source === merged.source) ?? current.source,
    ...normalizeAppearanceIds(merged),
    sidebarVibrancy: merged.sidebarVibrancy !== false,
    textSizes: normalizeTextSizes(merged.textSizes),
  };
}

/** The saved appearance, which the window frames of the system follow too. */
export function provideAppearance(sdk: PluginSdk): void {
  const store = hostServicesOf(sdk).storage.kv({
    namespace: 'appearance',
    defaults: { preferences: defaultAppearance },
  });

  const pushToSystem = ({ source, themeId }: AppearancePreferences) => {
    const nativeTheme = sdk.domainObjects.get(kernelNativeThemeObject);
    // The pages show their colours all the same.
    nativeTheme?.methods.setSource({ source }).catch(() => {});
    nativeTheme?.methods.setChrome(windowChromeFromTheme(themeId)).catch(() => {});
  };

  const appearance = sdk.domainObjects.provide(appearanceObject, () => ({
    initialState: mergeAppearance(defaultAppearance, store.get('preferences')),
    methods: {
      update(change) {
        const preferences = mergeAppearance(appearance.state, change);
        store.set({ preferences });
        appearance.setState(preferences);
        pushToSystem(preferences);
        return preferences;
      },
    },
  }));
  sdk.domainObjects.track(kernelNativeThemeObject, { added: () => pushToSystem(appearance.state) });
}
