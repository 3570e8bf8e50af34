/*
 * Works out the terminal's colours in layers, where a later one wins: the built-in palette for the
 * mode, the theme's own terminal colours, then values read from the live document. The styles are
 * read once per call, so the result does not follow later changes to the theme or the pane.
 */
import type { StateOf } from '@vorn/kernel';
import type { themeObject } from '@vorn/plugin-shell/contracts';
import type { TerminalTheme } from '../contracts';

type Theme = Pick<StateOf<typeof themeObject>, 'mode'> & { terminal?: StateOf<typeof themeObject>['terminal'] };

/** For a window without a theme of its own. */
const PALETTES: Readonly<Record<'dark' | 'light', TerminalTheme>> = {
  dark: {
    background: '#141820',
    foreground: '#e1e8f0',
    cursor: '#ffffff',
    cursorAccent: '#141820',
    selectionBackground: '#52565e',
    selectionForeground: '#e1e8f0',
    black: '#141820',
    brightBlack: '#62748e',
    white: '#e1e8f0',
    brightWhite: '#fafafa',
    scrollbarThumb: 'color-mix(in oklch, #37414f 70%, transparent)',
    scrollbarThumbHover: '#37414f',
  },
  light: {
    background: '#f3f5f8',
    foreground: '#222934',
    cursor: '#222934',
    cursorAccent: '#f3f5f8',
    selectionBackground: '#b4b8bd',
    selectionForeground: '#222934',
    black: '#f3f5f8',
    brightBlack: '#7a8ba5',
    white: '#222934',
    brightWhite: '#070707',
    scrollbarThumb: 'color-mix(in oklch, #e1e8f0 85%, transparent)',
    scrollbarThumbHover: '#e1e8f0',
  },
};

/** The colours for the terminal page: those of the theme, on the ground of the pane that shows it. */
export function terminalThemeTokens(theme: Theme, pane: Element | null): TerminalTheme {
  const rootStyle = getComputedStyle(document.documentElement);
  // An unset custom property reads as an empty string, which becomes undefined here so that the
  // lower layers show through.
  const fromRoot = (name: string) => rootStyle.getPropertyValue(name).trim() || undefined;
  const ground = (pane && getComputedStyle(pane).backgroundColor) || undefined;
  return {
    ...PALETTES[theme.mode],
    ...theme.terminal,
    ...withoutAbsent({
      scrollbarThumb: fromRoot('--app-scrollbar-thumb'),
      scrollbarThumbHover: fromRoot('--app-scrollbar-thumb-hover'),
      background: ground,
      cursorAccent: ground,
    }),
  };
}

/**
 * Spreading a key that holds undefined would still overwrite the colour below it. With a null pane
 * in dark mode and no theme colours, dropping `background` here leaves '#141820' standing.
 */
const withoutAbsent = (colors: Record<string, string | undefined>) =>
  Object.fromEntries(Object.entries(colors).filter(([, color]) => color !== undefined));
