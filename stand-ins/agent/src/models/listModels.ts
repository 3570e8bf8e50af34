import type { ProviderModel } from '@vorn/agent-client';
import { ask } from './endpoint';
import type { KeyHeaders } from './endpoint';

export const DEFAULT_LIMIT = { context: 128_000, output: 8192 };

/** OpenAI's list names no lengths. Some of these models take more, at twice the price. */
const NEWER_GPT = /(?:^|[/:])gpt-[5-9]\b(?![^:]*-chat)/;

/** How much a model is taken to keep in mind where nobody tells. */
export const usualContextOf = (modelID: string): number => (NEWER_GPT.test(modelID) ? 272_000 : DEFAULT_LIMIT.context);

/** Models that speak, draw or sort, but hold no conversation. */
const NO_CHAT_MODEL = /embed|whisper|tts|audio|image|dall-e|moderation|transcri|realtime|sora|imagen|veo/i;

type ListedModel = {
  id: string;
  name?: string;
  display_name?: string;
  context_length?: number;
  context_window?: number;
  max_model_len?: number;
  /** Anthropic's word for it. */
  max_input_tokens?: number | null;
  /** Mistral's. */
  max_context_length?: number;
  /** How llama.cpp tells it, once the model is loaded. */
  meta?: { n_ctx?: number } | null;
  status?: { value?: string };
  max_tokens?: number;
  top_provider?: { max_completion_tokens?: number | null };
  architecture?: { input_modalities?: string[] };
  supported_parameters?: string[];
  pricing?: { prompt?: string; completion?: string; input_cache_read?: string; input_cache_write?: string };
};
/** How Google lists them. */
type GoogleModel = {
  name: string;
  displayName?: string;
  inputTokenLimit?: number;
  outputTokenLimit?: number;
  supportedGenerationMethods?: string[];
};

export const contextOf = (listed: ListedModel): number | undefined =>
  listed.meta?.n_ctx ??
  listed.context_length ??
  listed.context_window ??
  listed.max_model_len ??
  listed.max_input_tokens ??
  listed.max_context_length;

export async function askForModels(baseUrl: string, headers: KeyHeaders): Promise<ListedModel[]> {
  // Google shows fifty at a time.
  const query = 'x-goog-api-key' in headers ? '?pageSize=1000' : '';
  const answer: unknown = await (await ask(`${baseUrl.replace(/\/+$/, '')}/models${query}`, headers)).json();
  if (Array.isArray(answer)) return answer as ListedModel[];
  const { data, models } = answer as { data?: ListedModel[] | null; models?: GoogleModel[] };
  return data ?? (models ?? []).filter(isGoogleModel).map(fromGoogle);
}

const isGoogleModel = ({ supportedGenerationMethods }: GoogleModel) =>
  supportedGenerationMethods?.includes('generateContent') ?? false;

const fromGoogle = ({ name, displayName, inputTokenLimit, outputTokenLimit }: GoogleModel): ListedModel => ({
  id: name,
  ...(displayName && { display_name: displayName }),
  ...(inputTokenLimit && { context_length: inputTokenLimit }),
  ...(outputTokenLimit && { max_tokens: outputTokenLimit }),
});

/** Asks an endpoint which models it has. */
export async function listModels(baseUrl: string, headers: KeyHeaders): Promise<Record<string, ProviderModel>> {
  const listed = await askForModels(baseUrl, headers);
  const models = listed.filter(({ id }) => !NO_CHAT_MODEL.test(id)).map(modelOf);
  return Object.fromEntries(models.map((model) => [model.id, model]));
}

function modelOf(listed: ListedModel): ProviderModel {
  const { id, architecture, supported_parameters: parameters, pricing } = listed;
  // A router that chooses the model itself has the price -1.
  const perMillion = (price = '') => (price === '' || Number(price) < 0 ? undefined : Number(price) * 1_000_000);
  return {
    id,
    name: listed.name ?? listed.display_name ?? id.replace(/^models\//, ''),
    limit: {
      context: contextOf(listed) ?? usualContextOf(id),
      output: listed.top_provider?.max_completion_tokens ?? listed.max_tokens ?? DEFAULT_LIMIT.output,
    },
    capabilities: {
      attachment: architecture?.input_modalities?.includes('image') ?? true,
      reasoning: parameters?.includes('reasoning') ?? false,
    },
    ...(pricing && {
      cost: {
        input: perMillion(pricing.prompt),
        output: perMillion(pricing.completion),
        cache_read: perMillion(pricing.input_cache_read),
        cache_write: perMillion(pricing.input_cache_write),
      },
    }),
  };
}
