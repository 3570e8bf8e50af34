/*
 * Builds a complete provider entry from the form and validates it before handing it back. The
 * existing entry supplies just what the form leaves open: the adapter when no format is chosen,
 * and the modalities of models with the same id. Input that fails the schema becomes a VALIDATION
 * error carrying the first issue's message.
 */
import { KernelError, isRecord } from '@vorn/kernel';
import type { CustomAiProvider } from '../../../contracts';
import {
  ADAPTERS,
  CustomProviderEntry,
  isCustomProviderEntry,
  Modalities,
  type CustomModelEntry,
} from './customProviderEntry';

/** The configuration entry for what the user entered; what the form does not ask comes from the existing entry. */
export function buildCustomProviderEntry(provider: CustomAiProvider, existing: unknown): CustomProviderEntry {
  const { apiFormat, name, baseUrl, headers = {} } = provider;
  const storedAdapter = isCustomProviderEntry(existing) ? existing.npm : ADAPTERS['openai-compatible'];
  // Model ids are trimmed both as keys and for the lookup, so blanks around an id do not lose its
  // stored modalities.
  const result = CustomProviderEntry.safeParse({
    npm: apiFormat ? ADAPTERS[apiFormat] : storedAdapter,
    name,
    options: { baseURL: baseUrl, ...(Object.keys(headers).length > 0 && { headers }) },
    models: Object.fromEntries(
      provider.models.map((model) => [
        model.modelId.trim(),
        buildModelEntry(model, existingModels(existing)[model.modelId.trim()]),
      ]),
    ),
  });
  if (result.success) return result.data;
  throw new KernelError('VALIDATION', result.error.issues[0]?.message || 'Invalid custom AI provider');
}

export function existingModels(entry: unknown): Record<string, unknown> {
  // Anything malformed counts as having no models, so callers can index the result without checks.
  return isRecord(entry) && isRecord(entry.models) ? entry.models : {};
}

function buildModelEntry(model: CustomAiProvider['models'][number], existing: unknown): CustomModelEntry {
  const { name, reasoning, attachments, contextWindow, maxOutputTokens } = model;
  const stored = Modalities.safeParse(isRecord(existing) ? existing.modalities : undefined).data;
  const modalities = withAttachments(stored, attachments);
  // A limit needs both numbers, so the one not given becomes 0: a context window of 8000 alone
  // yields { context: 8000, output: 0 }.
  return {
    name,
    ...(reasoning && { reasoning }),
    ...(modalities && { modalities }),
    ...((contextWindow !== undefined || maxOutputTokens !== undefined) && {
      limit: { context: contextWindow ?? 0, output: maxOutputTokens ?? 0 },
    }),
  };
}

/** The agent sends images to a model that takes them in. */
function withAttachments(stored: Modalities | undefined, attachments: boolean | undefined): Modalities | undefined {
  // Undefined means the form did not say, so the stored modalities stay; false is an answer and
  // removes images below.
  if (attachments === undefined) return stored;
  if (attachments) {
    // The Set avoids duplicates: a stored ['text'] becomes ['text', 'image'], and a stored
    // ['text', 'image'] stays the same.
    const input = Array.from(new Set([...(stored?.input ?? []), 'text' as const, 'image' as const]));
    return { input, output: stored?.output ?? ['text'] };
  }
  return stored?.input ? { ...stored, input: stored.input.filter((medium) => medium !== 'image') } : stored;
}
