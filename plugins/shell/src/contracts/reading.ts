/*
 * Defines the reading preferences for long text: their allowed values, their defaults and the
 * object through which they are read and changed. Input takes one of two paths: an update must
 * match the schema or is refused, while a stored value goes through `normalizeReadingSettings`,
 * which repairs it field by field and falls back to the defaults.
 */
import { defineDomainObject, defineMethod, noValue, recordOf } from '@vorn/kernel';
import { z } from 'zod';

export const READING_BACKGROUNDS = ['light', 'sepia', 'dark'] as const;
export const READING_FONTS = ['sans', 'serif'] as const;
export const TEXT_SIZE_STEP_RANGE = { min: -2, max: 10 } as const;
export const LINE_SPACING_STEPS = [0, 1, 2] as const;
/**
 * Matched to the steps by position, so both lists must keep the same length and order: the default
 * spacing 1 is `Normal`.
 */
export const LINE_SPACING_LABELS = ['Tight', 'Normal', 'Loose'] as const;
export const COLUMN_WIDTH_STEPS = [0, 1, 2] as const;
export const COLUMN_WIDTH_LABELS = ['Narrow', 'Medium', 'Wide'] as const;

export const ReadingSettings = z.object({
  /** Null follows the app's own light or dark mode. */
  background: z.enum(READING_BACKGROUNDS).nullable(),
  dimOtherParagraphs: z.boolean(),
  font: z.enum(READING_FONTS),
  textSizeStep: z.int().min(TEXT_SIZE_STEP_RANGE.min).max(TEXT_SIZE_STEP_RANGE.max),
  lineSpacing: z.literal(LINE_SPACING_STEPS),
  columnWidth: z.literal(COLUMN_WIDTH_STEPS),
});
export type ReadingSettings = z.infer<typeof ReadingSettings>;

/**
 * Also the fallback for unusable stored fields, and the list of keys that `readingSettingsEqual`
 * compares.
 */
export const DEFAULT_READING_SETTINGS: ReadingSettings = {
  background: null,
  dimOtherParagraphs: false,
  font: 'sans',
  textSizeStep: 0,
  lineSpacing: 1,
  columnWidth: 0,
};

export const readingObject = defineDomainObject({
  id: 'vorn.shell/reading',
  home: 'main',
  description: 'Reading preferences for long text: reading theme, text size, line spacing and Focus.',
  state: ReadingSettings,
  methods: {
    update: defineMethod(ReadingSettings.partial(), ReadingSettings),
    reset: defineMethod(noValue, ReadingSettings),
  },
});

/** Valid settings from whatever is stored; an earlier program kept the background as `mode`. */
export function normalizeReadingSettings(value: unknown): ReadingSettings {
  const stored = recordOf(value);
  const { font, lineSpacing, columnWidth, textSizeStep } = DEFAULT_READING_SETTINGS;
  // `??` keeps a stored 0, which `||` would replace: a line spacing of 0 must stay 0 and not turn
  // into the default 1.
  return {
    background: readingBackground(stored),
    dimOtherParagraphs: stored.dimOtherParagraphs === true,
    font: READING_FONTS.find((known) => known === stored.font) ?? font,
    textSizeStep: clampedInteger(stored.textSizeStep, TEXT_SIZE_STEP_RANGE) ?? textSizeStep,
    lineSpacing: nearestStep(stored.lineSpacing, LINE_SPACING_STEPS) ?? lineSpacing,
    columnWidth: nearestStep(stored.columnWidth, COLUMN_WIDTH_STEPS) ?? columnWidth,
  };
}

export function readingSettingsEqual(one: ReadingSettings, other: ReadingSettings): boolean {
  // Strict comparison is enough because the fields hold only strings, numbers, booleans or null.
  return (Object.keys(DEFAULT_READING_SETTINGS) as (keyof ReadingSettings)[]).every((key) => one[key] === other[key]);
}

export function isDefaultReading(settings: ReadingSettings): boolean {
  return readingSettingsEqual(settings, DEFAULT_READING_SETTINGS);
}

function readingBackground({ background, mode }: Record<string, unknown>): ReadingSettings['background'] {
  // A stored null is a choice to follow the app, so it must win before the older `mode` is looked
  // at.
  if (background === null) return null;
  const known = READING_BACKGROUNDS.find((name) => name === background);
  return known ?? (mode === 'light' || mode === 'dark' ? mode : null);
}

function clampedInteger(value: unknown, range: { min: number; max: number }): number | undefined {
  // Undefined lets the caller pick its default; a fraction such as 2.5 or the string `3` is not
  // rounded or parsed.
  if (!Number.isInteger(value)) return undefined;
  return Math.min(range.max, Math.max(range.min, value as number));
}

function nearestStep<Step extends number>(value: unknown, steps: readonly Step[]): Step | undefined {
  // Treats the value as a position in `steps`, which works because each step equals its index: 5
  // is clamped to index 2 and gives step 2.
  const index = clampedInteger(value, { min: 0, max: steps.length - 1 });
  return index === undefined ? undefined : steps[index];
}
