import { modelKey, RECENT_MODELS_LIMIT, type ModelPreferences, type ModelRef } from '../../../contracts';

/** Preferences, and whether `autoFreeModels` is the user's own choice. */
export type ChosenPreferences = { preferences: ModelPreferences; autoFreeChosen: boolean };

/** Each model once, where it stands first. */
export function withoutRepeats(models: readonly ModelRef[]): ModelRef[] {
  const first = new Map<string, ModelRef>();
  for (const { aiProviderId, modelId } of models) {
    const ref = { aiProviderId, modelId };
    if (!first.has(modelKey(ref))) first.set(modelKey(ref), ref);
  }
  return Array.from(first.values());
}

export function recentModels(models: readonly ModelRef[]): ModelRef[] {
  return withoutRepeats(models).slice(0, RECENT_MODELS_LIMIT);
}

/** Fills up what the upper preferences do not say with the lower ones. */
export function mergePreferences(upper: ChosenPreferences, lower: ChosenPreferences): ChosenPreferences {
  const [over, under] = [upper.preferences, lower.preferences];
  const preferred = over.preferred ?? under.preferred;
  return {
    preferences: {
      byAgent: { ...under.byAgent, ...over.byAgent },
      ...(preferred && { preferred }),
      variants: { ...under.variants, ...over.variants },
      recent: recentModels([...over.recent, ...under.recent]),
      favorites: withoutRepeats([...over.favorites, ...under.favorites]),
      autoFreeModels: upper.autoFreeChosen ? over.autoFreeModels : under.autoFreeModels,
    },
    autoFreeChosen: upper.autoFreeChosen || lower.autoFreeChosen,
  };
}
