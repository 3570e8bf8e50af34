/*
 * Provides the appearance object: its state comes from a repaired store, and `update` is the way
 * to change it. Stored values and changes alike pass through `mergeAppearance`, so that the state
 * holds known themes and sizes in range. From there a change goes to the store, to the state and
 * last to the native theme of the system.
 */
import { hostServicesOf, kernelNativeThemeObject, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import {
  type AppearancePreferences,
  defaultAppearance,
  normalizeAppearanceIds,
  normalizeTextSizes,
  windowChromeFromTheme,
} from '@vorn/ui/themes';
import { appearanceObject } from '../../contracts';

/** The record with the given fields. Themes that are gone and sizes out of range are replaced. */
function mergeAppearance(
  current: AppearancePreferences,
  change: Partial<AppearancePreferences>,
): AppearancePreferences {
  // A field given as undefined would overwrite the current value in the spread, so it is left out
  // first.
  const given = Object.entries(change).filter(([, value]) => value !== undefined);
  const merged: AppearancePreferences = { ...current, ...Object.fromEntries(given) };
  return { ...merged, ...normalizeAppearanceIds(merged), textSizes: normalizeTextSizes(merged.textSizes) };
}

/** The saved appearance, which the window frames of the system follow too. */
export function provideAppearance(sdk: PluginSdk): void {
  const store = openRepairedStore<{ preferences: Partial<AppearancePreferences> }>(hostServicesOf(sdk).storage, {
    namespace: 'appearance',
    fields: { preferences: appearanceObject.state.partial() },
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
        // If saving throws, neither the state nor the system has changed yet.
        store.set({ preferences });
        appearance.setState(preferences);
        pushToSystem(preferences);
        return preferences;
      },
    },
  }));
  // A push made while the system's object is absent goes nowhere, so its arrival sends the current
  // state.
  sdk.domainObjects.track(kernelNativeThemeObject, { added: () => pushToSystem(appearance.state) });
}
