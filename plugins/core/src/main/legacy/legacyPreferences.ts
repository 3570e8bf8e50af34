/*
 * Turns the parsed content of an older preferences file into the present shape, renaming the ids
 * of providers and models on the way. Entries are checked one by one, so one that does not fit is
 * dropped while its neighbours stay. Content that is no record is read like an empty one, which
 * leaves free models on.
 */
import { isRecord } from '@vorn/kernel';
import { z } from 'zod';
import { recentModels, withoutRepeats, type ChosenPreferences } from '../models/preferences/mergePreferences';

export type LegacyPreferences = ChosenPreferences & {
  /** The file already holds the preferences of the version before it. */
  holdsOlderOnes: boolean;
};

const Reference = z
  .object({ providerID: z.string().min(1), modelID: z.string().min(1) })
  .transform(({ providerID, modelID }) => ({ aiProviderId: providerID, modelId: modelID }));

/** Reads the preferences file of an earlier version. What does not fit is left out. */
export function parseLegacyPreferences(file: unknown): LegacyPreferences {
  const fields = isRecord(file) ? file : {};
  const { preferred: chosen, importedFromOrigin, autoFreeChosenHere } = fields;
  const preferred = Reference.safeParse(chosen).data;
  // A preferred model is kept only together with a text variant.
  const variant = isRecord(chosen) ? chosen.variant : undefined;
  // Only a literal true counts. It also marks the free-models setting as chosen by the user.
  const holdsOlderOnes = importedFromOrigin === true;
  return {
    preferences: {
      byAgent: validEntries(fields.modelSelections, Reference),
      ...(preferred && typeof variant === 'string' && { preferred: { ...preferred, variant } }),
      variants: validEntries(fields.variantSelections, z.string()),
      recent: recentModels(validItems(fields.recentModels, Reference)),
      favorites: withoutRepeats(validItems(fields.favorites, Reference)),
      autoFreeModels: fields.autoFreeModelsEnabled !== false,
    },
    autoFreeChosen: autoFreeChosenHere === true || holdsOlderOnes,
    holdsOlderOnes,
  };
}

function validItems<Output>(list: unknown, schema: z.ZodType<Output>): Output[] {
  return (Array.isArray(list) ? list : []).flatMap((item) => {
    const result = schema.safeParse(item);
    return result.success ? [result.data] : [];
  });
}

function validEntries<Output>(record: unknown, schema: z.ZodType<Output>): Record<string, Output> {
  const entries = Object.entries(isRecord(record) ? record : {}).flatMap(([key, value]) => {
    const result = schema.safeParse(value);
    // Drops empty keys as well as values that do not fit: { k: 'high', n: 1 } read as strings
    // gives { k: 'high' }. The pair sits in a second array because flatMap removes one level.
    return key && result.success ? [[key, result.data] as const] : [];
  });
  return Object.fromEntries(entries);
}
