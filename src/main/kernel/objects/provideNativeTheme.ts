import type { DesktopShell } from '@vorn/desktop-shell';
import { kernelNativeThemeObject, type KvStore, type PluginSdk } from '@vorn/kernel';
import type { ChromePair } from '@vorn/ui/themes';
import type { PreferencesStore } from '../../platform/PreferencesStore';

interface NativeTheme {
  colorScheme: DesktopShell['colorScheme'];
  preferences: PreferencesStore;
  chromeStore: KvStore<{ chrome: ChromePair | null }>;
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
        colorScheme.setSource(source);
        preferences.setThemeSource(source);
        repaintWindows();
        setState(readState());
      },
      setChrome: (chrome) => {
        chromeStore.set({ chrome });
        repaintWindows();
      },
    },
    start: () => void onDispose(colorScheme.on('changed', () => setState(readState()))),
  }));
}
