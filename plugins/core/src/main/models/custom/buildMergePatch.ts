import { isRecord } from '@vorn/kernel';
import { existingModels } from './buildCustomProviderEntry';
import type { CustomProviderEntry } from './customProviderEntry';

const OPTIONAL_MODEL_FIELDS = ['reasoning', 'modalities', 'limit'] as const;

/**
 * The server merges a change into what it has, so whatever the user removed is named in it with null. Fields of which
 * the form knows nothing stay.
 */
export function buildMergePatch(entry: CustomProviderEntry, existing: unknown): Record<string, unknown> {
  if (!isRecord(existing)) return entry;
  const { headers, ...options } = entry.options;
  const storedHeaders = isRecord(existing.options) ? existing.options.headers : undefined;
  const removableHeaders = isRecord(storedHeaders) ? storedHeaders : {};
  const headersPatch = headers
    ? { ...nullsFor(removableHeaders, headers), ...headers }
    : Object.keys(removableHeaders).length > 0
      ? null
      : undefined;
  const storedModels = existingModels(existing);
  const models = Object.entries(entry.models).map(([modelId, model]) => {
    const stored = storedModels[modelId];
    const gone = OPTIONAL_MODEL_FIELDS.filter((field) => isRecord(stored) && field in stored && !(field in model));
    return [modelId, { ...model, ...Object.fromEntries(gone.map((field) => [field, null])) }];
  });
  return {
    ...entry,
    options: { ...options, ...(headersPatch !== undefined && { headers: headersPatch }) },
    models: { ...nullsFor(storedModels, entry.models), ...Object.fromEntries(models) },
  };
}

/** Null for each name that is stored and no longer wanted. */
function nullsFor(stored: object, wanted: object): Record<string, null> {
  const gone = Object.keys(stored).filter((name) => !Object.hasOwn(wanted, name));
  return Object.fromEntries(gone.map((name) => [name, null]));
}
