/*
 * Gives both variants of one theme token by token instead of deriving them from a palette. Small
 * shared tables are spread into the variants, where a later entry replaces an earlier one of the
 * same name. Token names and their order have to match those of `buildThemeVariant`. Tokens may be
 * any CSS expression, but `chrome` and the terminal's ground and text are hex, since a native
 * window takes the former and the latter are mixed channel by channel.
 */
import { primaryRoleDefaults } from './buildThemeVariant';
import { ansi, buildTerminalColors } from './terminalColors';
import type { ThemeMode, ThemeVariant } from './types';

/**
 * Lightness falls as the step number rises, from 98.7% at 50 to 14.8% at 950. Light mode sets page
 * text at 950 and muted fills at 100, dark mode text at 300 and muted fills at 800.
 */
const neutral = {
  50: 'oklch(98.7% 0.002 197.1)',
  100: 'oklch(96.3% 0.002 197.1)',
  200: 'oklch(92.5% 0.005 214.3)',
  300: 'oklch(87.2% 0.007 219.6)',
  400: 'oklch(72.3% 0.014 214.4)',
  500: 'oklch(56% 0.021 213.5)',
  800: 'oklch(27.5% 0.011 216.9)',
  900: 'oklch(21.8% 0.008 223.9)',
  950: 'oklch(14.8% 0.004 228.8)',
} as const;

/**
 * Both modes share this series, which runs from 84.5% down to 43.2% lightness.
 */
const charts = {
  'chart-1': 'oklch(84.5% 0.143 164.978)',
  'chart-2': 'oklch(69.6% 0.17 162.48)',
  'chart-3': 'oklch(59.6% 0.145 163.225)',
  'chart-4': 'oklch(50.8% 0.118 165.612)',
  'chart-5': 'oklch(43.2% 0.095 166.913)',
};

/**
 * Naming `--muted-foreground` instead of a colour lets one table serve both modes: it resolves to
 * step 500 in light and to 400 in dark.
 */
const scrollbars = {
  'app-scrollbar-thumb': 'color-mix(in oklch, var(--muted-foreground) 40%, transparent)',
  'app-scrollbar-thumb-hover': 'color-mix(in oklch, var(--muted-foreground) 60%, transparent)',
};

/**
 * Built on `--primary`, so an accent tints these surfaces too, although it does not set them
 * itself.
 */
const updateSurfaces = {
  'update-surface': 'color-mix(in oklch, var(--primary) 12%, transparent)',
  'update-surface-hover': 'color-mix(in oklch, var(--primary) 18%, transparent)',
};

/** One colour for a state and for the words on its fill. */
const status = (info: string, success: string, warning: string) => ({
  info,
  'info-foreground': info,
  success,
  'success-foreground': success,
  warning,
  'warning-foreground': warning,
});

/**
 * The primary colour of light mode, which `primary-soft` there uses at full strength. With an
 * accent that token returns to the 10% mix, since `accentOverrides` lays the role defaults over
 * the theme.
 */
const lightGreen = 'oklch(0.731 0.217 146.818)';
/** The same for words, which could not be read in it. */
const darkerGreen = 'oklch(0.5 0.15 146.818)';
/**
 * Serves as both destructive tokens in light mode, hence darker than its dark-mode counterpart:
 * 50.5% lightness against 70.4%.
 */
const lightRed = 'oklch(50.5% 0.213 27.518)';
/**
 * Halfway between two steps: lightness (14.8 + 21.8) / 2 = 18.3%. Neither a native window nor the
 * hex mixer can read this expression, so the dark variant gives both `#101314` as ground.
 */
const darkGround = `color-mix(in oklch, ${neutral[950]} 50%, ${neutral[900]})`;
const darkRed = 'oklch(70.4% 0.191 22.216)';

/** The theme of the package platform: green on cool greys, given token by token. */
export const fernholdVariants: Record<ThemeMode, ThemeVariant> = {
  light: {
    tokens: {
      background: '#ffffff',
      foreground: neutral[950],
      card: '#ffffff',
      'composer-draft': '#ffffff',
      'pane-raised-tint': neutral[100],
      'card-foreground': neutral[950],
      popover: '#ffffff',
      'popover-foreground': neutral[950],
      primary: lightGreen,
      'primary-foreground': neutral[900],
      secondary: neutral[100],
      'secondary-foreground': neutral[900],
      muted: neutral[100],
      'muted-foreground': neutral[500],
      accent: neutral[100],
      'accent-foreground': neutral[900],
      destructive: lightRed,
      'destructive-foreground': lightRed,
      border: neutral[200],
      input: neutral[200],
      ring: neutral[400],
      ...charts,
      sidebar: neutral[100],
      'sidebar-foreground': neutral[950],
      'sidebar-primary': neutral[900],
      'sidebar-primary-foreground': neutral[50],
      'sidebar-accent-foreground': neutral[900],
      'sidebar-border': neutral[200],
      'sidebar-ring': neutral[400],
      ...primaryRoleDefaults,
      'primary-soft': 'var(--primary)',
      'primary-soft-foreground': 'var(--primary-foreground)',
      ...status('oklch(54.6% 0.245 262.881)', darkerGreen, 'oklch(53.5% 0.157 48.998)'),
      ...scrollbars,
      update: darkerGreen,
      ...updateSurfaces,
    },
    chrome: { background: '#ffffff', foreground: '#090b0c' },
    terminal: buildTerminalColors(
      '#ffffff',
      '#090b0c',
      ansi(['#090b0c', '#e7000b', '#07ca4a', '#fe9a00', '#155dfc', '#9810fa', '#0092b8', '#f9fbfb']),
    ),
    codeTheme: 'pierre-light',
  },
  dark: {
    tokens: {
      background: darkGround,
      foreground: neutral[300],
      card: neutral[900],
      'composer-draft': neutral[900],
      'pane-raised-tint': neutral[800],
      'card-foreground': neutral[300],
      popover: neutral[900],
      'popover-foreground': neutral[300],
      primary: 'oklch(0.888 0.188 138.763)',
      'primary-foreground': neutral[900],
      secondary: neutral[800],
      'secondary-foreground': neutral[300],
      muted: neutral[800],
      'muted-foreground': neutral[400],
      accent: neutral[800],
      'accent-foreground': neutral[300],
      destructive: darkRed,
      'destructive-foreground': darkRed,
      border: `color-mix(in oklch, ${neutral[300]} 12%, transparent)`,
      input: 'color-mix(in oklch, #fff 15%, transparent)',
      ring: neutral[500],
      ...charts,
      sidebar: darkGround,
      'sidebar-foreground': neutral[300],
      'sidebar-primary': 'oklch(48.8% 0.243 264.376)',
      'sidebar-primary-foreground': neutral[50],
      'sidebar-accent-foreground': neutral[300],
      'sidebar-border': `color-mix(in oklch, ${neutral[300]} 6%, transparent)`,
      'sidebar-ring': neutral[500],
      ...primaryRoleDefaults,
      ...status('oklch(70.7% 0.165 254.624)', 'oklch(0.856 0.12 154.325)', 'oklch(82.8% 0.189 84.429)'),
      ...scrollbars,
      update: 'var(--primary)',
      ...updateSurfaces,
    },
    chrome: { background: '#101314', foreground: '#d0d6d8' },
    terminal: buildTerminalColors(
      '#101314',
      '#f9fbfb',
      ansi(['#22292b', '#ff6467', '#96f778', '#a5f28d', '#50a2ff', '#c27aff', '#00d3f3', '#f9fbfb']),
    ),
    codeTheme: 'pierre-dark',
  },
};
