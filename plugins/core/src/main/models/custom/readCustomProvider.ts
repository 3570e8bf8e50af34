/*
 * Turns an entry of the agent's configuration back into what the form edits. The adapter decides
 * whether the entry counts at all; after that, damaged parts are dropped or replaced one by one,
 * and the contract's schema has the last word on the whole.
 */
import { isRecord } from '@vorn/kernel';
import { CustomAiProvider, STORED_API_KEY_MASK } from '../../../contracts';
import { filledText, validFields } from '../../validFields';
import { existingModels } from './buildCustomProviderEntry';
import { ADAPTERS, isCustomProviderEntry, Modalities } from './customProviderEntry';

/**
 * The contract's own field schemas check the limits one at a time, so a bad limit need not fail
 * the whole record.
 */
const { contextWindow, maxOutputTokens } = CustomAiProvider.shape.models.element.shape;

/** What the form shows for an entry, or null when it is no custom provider. A stored key appears as its mask only. */
export function readCustomProvider(
  aiProviderId: string,
  entry: unknown,
  hasStoredKey: boolean,
): CustomAiProvider | null {
  if (!isCustomProviderEntry(entry)) return null;
  const options = isRecord(entry.options) ? entry.options : {};
  const headers = Object.entries(isRecord(options.headers) ? options.headers : {}).filter(
    ([, value]) => typeof value === 'string',
  );
  const models = Object.entries(existingModels(entry)).flatMap(([modelId, model]) =>
    isRecord(model) ? [readModel(modelId, model)] : [],
  );
  // A base URL that is no text becomes '', and the parse below decides whether such a record still
  // counts.
  const record = {
    aiProviderId,
    name: typeof entry.name === 'string' ? entry.name : aiProviderId,
    baseUrl: typeof options.baseURL === 'string' ? options.baseURL : '',
    apiFormat: Object.entries(ADAPTERS).find(([, adapter]) => adapter === entry.npm)?.[0],
    ...(hasStoredKey && { apiKey: STORED_API_KEY_MASK }),
    ...(headers.length > 0 && { headers: Object.fromEntries(headers) }),
    models,
  };
  return CustomAiProvider.safeParse(record).data ?? null;
}

function readModel(modelId: string, model: Record<string, unknown>) {
  // Malformed modalities give undefined here, so the model stays and merely lacks attachments.
  const { data: modalities } = Modalities.safeParse(model.modalities);
  const limit = isRecord(model.limit) ? model.limit : {};
  return {
    modelId,
    name: filledText(model.name) ?? modelId,
    ...(model.reasoning === true && { reasoning: true }),
    ...(modalities?.input?.includes('image') && { attachments: true }),
    ...validFields({ contextWindow, maxOutputTokens }, { contextWindow: limit.context, maxOutputTokens: limit.output }),
  };
}
