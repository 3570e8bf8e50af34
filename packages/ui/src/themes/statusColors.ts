import { firstReadableColor } from './colors';
import type { ThemeMode, ThemePalette } from './types';

export type Status = 'error' | 'info' | 'success' | 'warning' | 'update';

export type StatusColors = Record<Status, string>;

const lightStatusColors: StatusColors = {
  error: '#9f1239',
  info: '#1e40af',
  success: '#166534',
  warning: '#92400e',
  update: '#166534',
};

/** From the strongest colour to the tint that can be read on any dark surface. */
const darkStatusColors = {
  error: ['#f87171', '#fca5a5', '#ffe4e6'],
  info: ['#60a5fa', '#93c5fd', '#dbeafe'],
  success: ['#4ade80', '#86efac', '#bbf7d0'],
  warning: ['#fbbf24', '#fcd34d', '#fde68a'],
} as const;

const darkStatusTints: StatusColors = {
  error: '#ffe4e6',
  info: '#dbeafe',
  success: '#bbf7d0',
  warning: '#fde68a',
  update: '#bbf7d0',
};

/** `base` marks a state, `text` is for words on a fill of that state. */
export function pickStatusColors(palette: ThemePalette, mode: ThemeMode): { base: StatusColors; text: StatusColors } {
  if (mode === 'light') return { base: lightStatusColors, text: lightStatusColors };
  const surfaces = [palette.background, palette.surface, palette.popover ?? palette.surface];
  return {
    base: {
      error: firstReadableColor(darkStatusColors.error, surfaces),
      info: firstReadableColor(darkStatusColors.info, surfaces),
      success: firstReadableColor(darkStatusColors.success, surfaces),
      warning: firstReadableColor(darkStatusColors.warning, surfaces),
      update: darkStatusTints.update,
    },
    text: darkStatusTints,
  };
}
