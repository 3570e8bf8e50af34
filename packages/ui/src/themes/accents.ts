import { primaryRoleDefaults } from './buildThemeVariant';
import type { ThemeMode, ThemeTokens } from './types';

export interface AccentColors {
  color: string;
  /** Text on that colour. */
  foreground: string;
}

export interface AppAccent {
  id: string;
  name: string;
  /** Absent where the theme's own primary colour stays. */
  light?: AccentColors;
  dark?: AccentColors;
}

/** In the order in which people see them. */
export const appAccents: readonly AppAccent[] = [
  { id: 'theme', name: 'Theme' },
  accent('blue', 'Blue', ['#1d4ed8', '#ffffff'], ['#93c5fd', '#172554']),
  accent('purple', 'Purple', ['#7e22ce', '#ffffff'], ['#d8b4fe', '#3b0764']),
  accent('pink', 'Pink', ['#be185d', '#ffffff'], ['#f9a8d4', '#500724']),
  accent('red', 'Red', ['#b91c1c', '#ffffff'], ['#fca5a5', '#450a0a']),
  accent('orange', 'Orange', ['#9a3412', '#ffffff'], ['#fdba74', '#431407']),
  accent('green', 'Green', ['#166534', '#ffffff'], ['#86efac', '#052e16']),
];

function accent(id: string, name: string, light: [string, string], dark: [string, string]): AppAccent {
  return {
    id,
    name,
    light: { color: light[0], foreground: light[1] },
    dark: { color: dark[0], foreground: dark[1] },
  };
}

/** The accent with its colours; none for an unknown id, or where the theme's own colours stay. */
export const accentFor = (id: string): AppAccent | undefined =>
  appAccents.find((accent) => accent.id === id && accent.light);

/** The tokens that an accent sets. The role defaults come back, so that no colour of the theme's own stays behind. */
export function accentOverrides(accent: AppAccent, mode: ThemeMode): ThemeTokens {
  const colors = accent[mode];
  if (!colors) return {};
  return {
    ...primaryRoleDefaults,
    primary: colors.color,
    'primary-foreground': colors.foreground,
    ring: colors.color,
    'sidebar-primary': colors.color,
    'sidebar-primary-foreground': colors.foreground,
    'sidebar-ring': colors.color,
  };
}
