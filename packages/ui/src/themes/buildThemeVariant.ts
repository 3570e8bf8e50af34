/*
 * Derives one light or dark variant of a theme from a small palette. Status colours are picked by
 * contrast with the palette's surfaces, terminal colours come from its ANSI list, and the other
 * tokens are taken from the palette, with a related colour where an optional one is absent. The
 * table of primary roles is also spread by `accents.ts` and `fernhold.ts`, so a change to it
 * reaches more than the built themes.
 */
import { pickStatusColors } from './statusColors';
import { buildTerminalColors } from './terminalColors';
import type { ThemeMode, ThemePalette, ThemeVariant } from './types';

/** The uses of the primary colour. They refer to it, so that an accent recolours all of them. */
export const primaryRoleDefaults = {
  'primary-ink': 'var(--primary)',
  'primary-ink-foreground': 'var(--primary-foreground)',
  'primary-soft': 'color-mix(in oklab, var(--primary) 10%, transparent)',
  'primary-soft-foreground': 'var(--primary)',
  'primary-brand': 'var(--primary)',
  'primary-brand-foreground': 'var(--primary-foreground)',
  'primary-brand-edge': 'transparent',
  'primary-brand-badge': 'var(--primary-soft)',
  'primary-brand-badge-foreground': 'var(--primary-soft-foreground)',
} as const;

export function buildThemeVariant(palette: ThemePalette, codeTheme: string, mode: ThemeMode): ThemeVariant {
  // In dark mode each status but `update` is the first candidate with a contrast of 4.5 on
  // background, surface and popover. Those three must be `#rrggbb`: another notation measures as
  // NaN and ends in the last candidate.
  const status = pickStatusColors(palette, mode);
  const terminal = buildTerminalColors(palette.background, palette.foreground, palette.ansi);
  const popover = palette.popover ?? palette.surface;
  const mutedFill = palette.mutedFill ?? palette.hover;
  const ring = palette.ring ?? palette.primary;
  // Key order becomes the order of the declarations in the stylesheet, and the tests hold each
  // variant to it. `palette.roles` has to follow the defaults to override them; a replaced name
  // keeps its place.
  const tokens = {
    background: palette.background,
    foreground: palette.foreground,
    card: palette.surface,
    'composer-draft': palette.draftComposer ?? palette.surface,
    'pane-raised-tint': mutedFill,
    'card-foreground': palette.foreground,
    popover,
    'popover-foreground': palette.foreground,
    primary: palette.primary,
    'primary-foreground': palette.primaryForeground,
    secondary: palette.hover,
    'secondary-foreground': palette.foreground,
    muted: mutedFill,
    'muted-foreground': palette.muted,
    accent: palette.hover,
    'accent-foreground': palette.foreground,
    destructive: status.base.error,
    'destructive-foreground': status.text.error,
    border: palette.border,
    input: palette.border,
    ring,
    'chart-1': terminal.blue,
    'chart-2': terminal.green,
    'chart-3': terminal.yellow,
    'chart-4': terminal.magenta,
    'chart-5': terminal.cyan,
    sidebar: palette.sidebar ?? palette.background,
    'sidebar-foreground': palette.foreground,
    'sidebar-primary': palette.primary,
    'sidebar-primary-foreground': palette.primaryForeground,
    'sidebar-accent-foreground': palette.foreground,
    ...(palette.stateTint && { 'state-tint': palette.stateTint }),
    'sidebar-border': palette.border,
    'sidebar-ring': ring,
    ...primaryRoleDefaults,
    ...palette.roles,
    info: status.base.info,
    'info-foreground': status.text.info,
    success: status.base.success,
    'success-foreground': status.text.success,
    warning: status.base.warning,
    'warning-foreground': status.text.warning,
    'app-scrollbar-thumb': `color-mix(in srgb, ${palette.muted} 40%, transparent)`,
    'app-scrollbar-thumb-hover': `color-mix(in srgb, ${palette.muted} 60%, transparent)`,
    update: status.base.update,
    'update-surface': palette.surface,
    'update-surface-hover': palette.hover,
  };
  // `chrome` stays out because the background is plain hex here, which a native window can take.
  return { tokens, terminal, codeTheme };
}
