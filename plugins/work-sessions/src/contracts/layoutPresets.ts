/*
 * Declares the domain object that keeps saved layout presets and the id of the default one, null
 * for none. Its schemas bound the state to 100 presets and describe what the methods take;
 * templates go through the checks of `LayoutTemplate`.
 */
import { defineDomainObject, defineMethod, flagContextKey, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { LayoutTemplate, PresetId } from './layout/template';

/** The feature flag that turns layout presets on. */
export const LAYOUT_PRESETS_FLAG = 'chat-layouts';
export const LAYOUT_PRESETS_CONTEXT_KEY = flagContextKey(LAYOUT_PRESETS_FLAG);

export const LAYOUT_PRESETS_LIMIT = 100;

/**
 * Trimming comes before the length check, so a name of blanks is refused.
 */
const PresetName = z.string().trim().min(1).max(100);

/**
 * Also the base for the input of `save`, where the id becomes optional.
 */
export const LayoutPreset = z.object({ id: PresetId, name: PresetName, template: LayoutTemplate });
export type LayoutPreset = z.infer<typeof LayoutPreset>;

export const layoutPresetsObject = defineDomainObject({
  id: 'vorn.work-sessions/layout-presets',
  home: 'main',
  description: 'Saved layout presets and the default one.',
  state: z.object({
    presets: z.array(LayoutPreset).max(LAYOUT_PRESETS_LIMIT),
    defaultPresetId: PresetId.nullable(),
  }),
  lookup: (state, id) => state.presets.find((preset) => preset.id === id),
  methods: {
    /** Replaces the preset with the id, or adds a new one without. */
    save: defineMethod(
      LayoutPreset.extend({ id: PresetId.optional(), makeDefault: z.boolean().optional() }),
      LayoutPreset,
    ),
    rename: defineMethod(z.object({ id: PresetId, name: PresetName }), noValue),
    remove: defineMethod(z.object({ id: PresetId }), noValue),
    setDefault: defineMethod(z.object({ id: PresetId.nullable() }), noValue),
  },
});
