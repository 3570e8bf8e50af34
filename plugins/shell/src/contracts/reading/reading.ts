/*
 * Builds the schema and the domain object for reading preferences on constants and defaults taken
 * from the UI library's themes. Updates are checked strictly against the schema, while
 * `normalizeReadingSettings` turns any stored value into valid settings.
 */
import { defineDomainObject, defineMethod, noValue, recordOf } from '@vorn/kernel';
import {
  COLUMN_WIDTH_STEPS,
  DEFAULT_READING_SETTINGS,
  LINE_SPACING_STEPS,
  READING_BACKGROUNDS,
  READING_FONTS,
  type ReadingSettings as ReadingSettingsRecord,
  TEXT_SIZE_STEP_RANGE,
} from '@vorn/ui/themes';
import { z } from 'zod';

/**
 * `satisfies` makes the build fail when a field of the themes' record is absent here or has a type
 * that does not fit.
 */
export const ReadingSettings = z.object({
  background: z.enum(READING_BACKGROUNDS).nullable(),
  dimOtherParagraphs: z.boolean(),
  font: z.enum(READING_FONTS),
  textSizeStep: z.int().min(TEXT_SIZE_STEP_RANGE.min).max(TEXT_SIZE_STEP_RANGE.max),
  lineSpacing: z.literal(LINE_SPACING_STEPS),
  columnWidth: z.literal(COLUMN_WIDTH_STEPS),
}) satisfies z.ZodType<ReadingSettingsRecord>;
export type ReadingSettings = z.infer<typeof ReadingSettings>;

/**
 * An update may leave out fields but not exceed a range: a text size step of 11 is refused here,
 * though the same stored value is clamped to 10.
 */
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
  // Each field is repaired by itself, so one bad value does not cost the others.
  return {
    background: readingBackground(stored),
    dimOtherParagraphs: stored.dimOtherParagraphs === true,
    font: READING_FONTS.find((known) => known === stored.font) ?? font,
    textSizeStep: clampedInteger(stored.textSizeStep, TEXT_SIZE_STEP_RANGE) ?? textSizeStep,
    lineSpacing: nearestStep(stored.lineSpacing, LINE_SPACING_STEPS) ?? lineSpacing,
    columnWidth: nearestStep(stored.columnWidth, COLUMN_WIDTH_STEPS) ?? columnWidth,
  };
}

function readingBackground({ background, mode }: Record<string, unknown>): ReadingSettings['background'] {
  if (background === null) return null;
  const known = READING_BACKGROUNDS.find((name) => name === background);
  // `mode` counts only when `background` is absent or unknown: `blue` with mode `dark` gives
  // `dark`, and mode `sepia` gives null.
  return known ?? (mode === 'light' || mode === 'dark' ? mode : null);
}

function clampedInteger(value: unknown, range: { min: number; max: number }): number | undefined {
  // This check also makes the cast below hold, as only numbers pass it.
  if (!Number.isInteger(value)) return undefined;
  return Math.min(range.max, Math.max(range.min, value as number));
}

function nearestStep<Step extends number>(value: unknown, steps: readonly Step[]): Step | undefined {
  // The clamped value is used as an index, so the steps must stay equal to their positions,
  // counted from 0.
  const index = clampedInteger(value, { min: 0, max: steps.length - 1 });
  return index === undefined ? undefined : steps[index];
}
