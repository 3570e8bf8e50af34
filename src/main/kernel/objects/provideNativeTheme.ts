/*
 * Lets plugins set the source of the colour scheme and the colours of the windows. Both are stored
 * and followed by a repaint. The published state holds the scheme alone; the colours stay in a
 * store of their own.
 */
import type { DesktopShell } from '@vorn/desktop-shell';
import { ChromeColors, kernelNativeThemeObject, type KvStore, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import type { ChromePair } from '@vorn/ui/themes';
import { z } from 'zod';
import type { OpenKvStore } from '../../platform/stores/featureKvStore';
import type { PreferencesStore } from '../../platform/stores/PreferencesStore';

export type ChromeStore = KvStore<{ chrome: ChromePair | null }>;

/** The colours that the chosen theme left for the windows. No window opens without a colour that can be read. */
export function openChromeStore(openStore: OpenKvStore): ChromeStore {
  // Null is the default and means that no theme has left colours yet.
  const fields = { chrome: z.object({ light: ChromeColors, dark: ChromeColors }).nullable() };
  return openRepairedStore({ kv: openStore }, { namespace: 'native-theme', fields, defaults: { chrome: null } });
}

interface NativeTheme {
  colorScheme: DesktopShell['colorScheme'];
  preferences: PreferencesStore;
  chromeStore: ChromeStore;
  /** Paints the windows with what is stored now. */
  repaintWindows: () => void;
}

export function provideNativeTheme({ domainObjects }: PluginSdk, theme: NativeTheme): void {
  const { colorScheme, preferences, chromeStore, repaintWindows } = theme;
  const readState = () => ({ source: colorScheme.source, shouldUseDarkColors: colorScheme.isDark });
  domainObjects.provide(kernelNativeThemeObject, ({ setState, onDispose }) => ({
    initialState: readState(),
    methods: {
      setSource: ({ source }) => {
        // Comes before `readState()`, which asks `colorScheme` for both values and would otherwise
        // publish the old source.
        colorScheme.setSource(source);
        preferences.setThemeSource(source);
        repaintWindows();
        setState(readState());
      },
      setChrome: (chrome) => {
        // Stored first, because the repaint uses what is stored and would otherwise show the
        // previous colours.
        chromeStore.set({ chrome });
        repaintWindows();
      },
    },
    start: () => void onDispose(colorScheme.on('changed', () => setState(readState()))),
  }));
}
