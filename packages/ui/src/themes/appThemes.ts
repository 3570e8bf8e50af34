import { buildThemeVariant } from './buildThemeVariant';
import { fernholdVariants } from './fernhold';
import { palettes } from './palettes';
import type { AppTheme, ThemeMode, ThemeVariant } from './types';

/** A theme of `palettes` with its code-highlight themes for light and dark. */
function builtTheme(id: keyof typeof palettes, name: string, lightCode: string, darkCode: string): AppTheme {
  return {
    id,
    name,
    variants: {
      light: buildThemeVariant(palettes[id].light, lightCode, 'light'),
      dark: buildThemeVariant(palettes[id].dark, darkCode, 'dark'),
    },
  };
}

const defaultTheme = builtTheme('vorn', 'Vorn', 'github-light', 'github-dark');

/** In the order in which people see them. */
export const appThemes: readonly AppTheme[] = [
  defaultTheme,
  { id: 'fernhold', name: 'Fernhold', variants: fernholdVariants },
  builtTheme('dracula', 'Dracula', 'catppuccin-latte', 'dracula'),
  builtTheme('catppuccin', 'Catppuccin', 'catppuccin-latte', 'catppuccin-mocha'),
  builtTheme('gruvbox', 'Gruvbox', 'gruvbox-light-medium', 'gruvbox-dark-medium'),
  builtTheme('github', 'GitHub', 'github-light', 'github-dark'),
  builtTheme('everforest', 'Everforest', 'everforest-light', 'everforest-dark'),
  builtTheme('nord', 'Nord', 'github-light', 'nord'),
];

/** The variant of a theme; an unknown id gives the default theme's. */
export function themeVariant(themeId: string, mode: ThemeMode): ThemeVariant {
  return (appThemes.find(({ id }) => id === themeId) ?? defaultTheme).variants[mode];
}
