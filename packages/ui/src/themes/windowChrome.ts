import { themeVariant } from './appThemes';
import type { ChromePair, ThemeMode, WindowChrome } from './types';

/** The colours that native windows take from a theme. */
export function windowChromeFromTheme(themeId: string): ChromePair {
  const chromeOf = (mode: ThemeMode): WindowChrome => {
    const { chrome, tokens } = themeVariant(themeId, mode);
    return chrome ?? { background: tokens['background'] ?? '', foreground: tokens['foreground'] ?? '' };
  };
  return { light: chromeOf('light'), dark: chromeOf('dark') };
}

export function chromeForScheme(dark: boolean, chrome: ChromePair): WindowChrome {
  return dark ? chrome.dark : chrome.light;
}

/** On macOS transparent, so that the system's translucent material shows through. */
export function windowBackgroundColor(dark: boolean, platform: string, chrome: ChromePair): string {
  return platform === 'mac' ? '#00000000' : chromeForScheme(dark, chrome).background;
}
