/*
 * Describes saved reading presets as schemas and as a domain object, and rebuilds a valid list
 * from stored data of unknown shape. `normalizeReadingPresets` walks the stored entries in order
 * and hands each one to `normalizePreset` with those accepted so far, so that ids and names stay
 * unique. One bad entry costs itself and not the whole list, which a plain parse with the schema
 * would reject.
 */
import { defineDomainObject, defineMethod, noValue, recordOf } from '@vorn/kernel';
import {
  normalizePresetName,
  presetNameTaken,
  READING_PRESET_NAME_LENGTH,
  READING_PRESETS_LIMIT,
  type ReadingPreset as ReadingPresetRecord,
  type ReadingPresets as ReadingPresetsRecord,
} from '@vorn/ui/themes';
import { z } from 'zod';
import { normalizeReadingSettings, ReadingSettings } from './reading';

const PresetId = z.string().min(1).max(128);
/**
 * Trimming comes before the length checks, so a name of spaces fails as empty and outer spaces
 * don't count towards the limit.
 */
const PresetName = z.string().trim().min(1).max(READING_PRESET_NAME_LENGTH);

export const ReadingPreset = z.object({
  id: PresetId,
  name: PresetName,
  settings: ReadingSettings,
  updatedAt: z.int().min(0),
}) satisfies z.ZodType<ReadingPresetRecord>;
export type ReadingPreset = z.infer<typeof ReadingPreset>;

export const ReadingPresets = z.object({
  presets: z.array(ReadingPreset).max(READING_PRESETS_LIMIT),
  activeId: PresetId.nullable(),
}) satisfies z.ZodType<ReadingPresetsRecord>;
export type ReadingPresets = z.infer<typeof ReadingPresets>;

export const EMPTY_READING_PRESETS: ReadingPresets = { presets: [], activeId: null };

const PresetInput = z.object({ id: PresetId });

export const readingPresetsObject = defineDomainObject({
  id: 'vorn.shell/reading-presets',
  home: 'main',
  description: 'Saved reading presets, the one in use and the one applied when Vorn opens.',
  state: ReadingPresets,
  methods: {
    /** Saves the current settings; `fallbackBackground` replaces a background that follows the app. */
    save: defineMethod(
      z.object({ name: PresetName, fallbackBackground: z.enum(['light', 'dark']).optional() }),
      ReadingPreset,
    ),
    /** Null goes back to the defaults. */
    apply: defineMethod(z.object({ id: PresetId.nullable() }), ReadingSettings),
    update: defineMethod(PresetInput, ReadingPreset),
    rename: defineMethod(PresetInput.extend({ name: PresetName }), noValue),
    remove: defineMethod(PresetInput, noValue),
  },
});

export function normalizePresetId(value: unknown): string | undefined {
  return PresetId.safeParse(value).data;
}

/** Valid presets from whatever is stored; what cannot be kept is dropped. */
export function normalizeReadingPresets(value: unknown): ReadingPresets {
  const stored = recordOf(value);
  const presets: ReadingPreset[] = [];
  for (const entry of Array.isArray(stored.presets) ? stored.presets : []) {
    // Dropped entries take no place: the limit counts accepted ones.
    if (presets.length === READING_PRESETS_LIMIT) break;
    const preset = normalizePreset(entry, presets);
    if (preset) presets.push(preset);
  }
  // Searching the accepted presets, not the stored ones, keeps `activeId` from pointing at a
  // dropped entry.
  const active = presets.find((preset) => preset.id === stored.activeId);
  return { presets, activeId: active?.id ?? null };
}

function normalizePreset(value: unknown, accepted: readonly ReadingPreset[]): ReadingPreset | undefined {
  const stored = recordOf(value);
  const id = normalizePresetId(stored.id);
  const name = normalizePresetName(stored.name);
  if (!id || !name || accepted.some((preset) => preset.id === id) || presetNameTaken(accepted, name)) return undefined;
  const { updatedAt } = stored;
  // A preset without a usable time gets its position in the accepted list, such as 2 for the
  // third. Such small numbers keep undated presets in their order and rank them below presets with
  // real clock times.
  const isTime = typeof updatedAt === 'number' && Number.isFinite(updatedAt) && updatedAt >= 0;
  return {
    id,
    name,
    settings: normalizeReadingSettings(stored.settings),
    updatedAt: isTime ? Math.floor(updatedAt) : accepted.length,
  };
}
