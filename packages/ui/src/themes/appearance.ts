import { appAccents } from './accents';
import { appThemes } from './appThemes';
import type { ThemeMode } from './types';

export const appearanceSources = ['system', 'light', 'dark'] as const;

export type AppearanceSource = (typeof appearanceSources)[number];

/** Whole CSS pixels: `ui` for the interface, `chat` for messages, composer and tool output. */
export interface TextSizes {
  ui: number;
  chat: number;
}

export interface ThemeIds {
  themeId: string;
  accentId: string;
}

export interface AppearancePreferences extends ThemeIds {
  source: AppearanceSource;
  /** The sidebar lets shine through what is behind the window. */
  sidebarVibrancy: boolean;
  textSizes: TextSizes;
}

export const defaultTextSizes: TextSizes = { ui: 13, chat: 14 };

/** Both ends included. */
export const textSizeRange = { min: 12, max: 18 } as const;

export const defaultThemeIds: ThemeIds = { themeId: 'vorn', accentId: 'theme' };

export const defaultAppearance: AppearancePreferences = {
  source: 'dark',
  ...defaultThemeIds,
  sidebarVibrancy: true,
  textSizes: defaultTextSizes,
};

/** The fields of a stored value; anything but a plain record has none. */
function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
}

/** Ids that exist, whatever was stored. */
export function normalizeAppearanceIds(value: unknown): ThemeIds {
  const { themeId, accentId } = fieldsOf(value);
  return {
    themeId: appThemes.find(({ id }) => id === themeId)?.id ?? defaultThemeIds.themeId,
    accentId: appAccents.find(({ id }) => id === accentId)?.id ?? defaultThemeIds.accentId,
  };
}

export function clampTextSize(value: unknown, which: keyof TextSizes): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return defaultTextSizes[which];
  return Math.min(textSizeRange.max, Math.max(textSizeRange.min, Math.round(value)));
}

export function normalizeTextSizes(value: unknown): TextSizes {
  const { ui, chat } = fieldsOf(value);
  return { ui: clampTextSize(ui, 'ui'), chat: clampTextSize(chat, 'chat') };
}

export function modeForSource(source: string, systemPrefersDark: boolean): ThemeMode {
  return source === 'dark' || (source === 'system' && systemPrefersDark) ? 'dark' : 'light';
}
