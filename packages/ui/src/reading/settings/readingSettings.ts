import type { ThemeMode } from '../../themes/types';

// How long texts are read. The settings are the same in every window and for every kind of text.

export const READING_BACKGROUNDS = ['light', 'sepia', 'dark'] as const;
export const READING_FONTS = ['sans', 'serif'] as const;
/** Pixels more or less than 16. */
export const TEXT_SIZE_STEP_RANGE = { min: -2, max: 10 } as const;
export const LINE_SPACING_STEPS = [0, 1, 2] as const;
export const LINE_SPACING_LABELS = ['Tight', 'Normal', 'Loose'] as const;
export const COLUMN_WIDTH_STEPS = [0, 1, 2] as const;
export const COLUMN_WIDTH_LABELS = ['Narrow', 'Medium', 'Wide'] as const;

export type ReadingBackground = (typeof READING_BACKGROUNDS)[number];

export interface ReadingSettings {
  /** Null follows the app's own light or dark mode. */
  background: ReadingBackground | null;
  dimOtherParagraphs: boolean;
  font: (typeof READING_FONTS)[number];
  textSizeStep: number;
  lineSpacing: (typeof LINE_SPACING_STEPS)[number];
  columnWidth: (typeof COLUMN_WIDTH_STEPS)[number];
}

export const DEFAULT_READING_SETTINGS: ReadingSettings = {
  background: null,
  dimOtherParagraphs: false,
  font: 'sans',
  textSizeStep: 0,
  lineSpacing: 1,
  columnWidth: 0,
};

export function readingSettingsEqual(one: ReadingSettings, other: ReadingSettings): boolean {
  return (Object.keys(DEFAULT_READING_SETTINGS) as (keyof ReadingSettings)[]).every((key) => one[key] === other[key]);
}

export function isDefaultReading(settings: ReadingSettings): boolean {
  return readingSettingsEqual(settings, DEFAULT_READING_SETTINGS);
}

export const effectiveReadingBackground = (
  { background }: Pick<ReadingSettings, 'background'>,
  appMode: ThemeMode,
): ReadingBackground => background ?? appMode;

export const READING_PRESETS_LIMIT = 100;
export const READING_PRESET_NAME_LENGTH = 100;

export interface ReadingPreset {
  id: string;
  name: string;
  settings: ReadingSettings;
  /** When it was last saved, updated or renamed. */
  updatedAt: number;
}

export interface ReadingPresets {
  presets: ReadingPreset[];
  activeId: string | null;
}

/** The name as it is kept, unless nothing can be called so. */
export function normalizePresetName(value: unknown): string | undefined {
  const name = typeof value === 'string' ? value.trim() : '';
  return name !== '' && name.length <= READING_PRESET_NAME_LENGTH ? name : undefined;
}

/** Whether another preset than the one with `ownId` has this name, whatever its case. */
export function presetNameTaken(presets: readonly ReadingPreset[], name: string, ownId?: string): boolean {
  const wanted = name.trim().toLocaleLowerCase();
  return presets.some((preset) => preset.id !== ownId && preset.name.toLocaleLowerCase() === wanted);
}

/** The preset that was changed last, the later in the list when two were changed together. */
export function latestReadingPreset(presets: readonly ReadingPreset[]): ReadingPreset | undefined {
  return presets.reduce<ReadingPreset | undefined>(
    (latest, preset) => (latest && latest.updatedAt > preset.updatedAt ? latest : preset),
    undefined,
  );
}

export function activeReadingPreset({ presets, activeId }: ReadingPresets): ReadingPreset | undefined {
  return presets.find((preset) => preset.id === activeId);
}

/** Whether the settings hold changes that no preset has saved. */
export function readingDiffersFromPreset(
  settings: ReadingSettings,
  presets: ReadingPresets,
  appMode: ThemeMode,
): boolean {
  const active = activeReadingPreset(presets);
  if (!active) return !isDefaultReading(settings);
  const shown = (one: ReadingSettings) => ({ ...one, background: effectiveReadingBackground(one, appMode) });
  return !readingSettingsEqual(shown(settings), shown(active.settings));
}
