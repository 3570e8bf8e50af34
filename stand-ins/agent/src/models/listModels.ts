import type { ProviderModel } from '@vorn/agent-client';
import { refusalOf, unreachable } from './endpoint';

const TIMEOUT_MS = 5000;
export const DEFAULT_LIMIT = { context: 128_000, output: 8192 };

/** Models that speak, draw or sort, but hold no conversation. */
const NO_CHAT_MODEL = /embed|whisper|tts|audio|image|dall-e|moderation|transcri|realtime|sora|imagen|veo/i;

type ListedModel = {
  id: string;
  name?: string;
  display_name?: string;
  context_length?: number;
  context_window?: number;
  max_model_len?: number;
  /** How llama.cpp tells it, once the model is loaded. */
  meta?: { n_ctx?: number } | null;
  status?: { value?: string };
  max_tokens?: number;
  top_provider?: { max_completion_tokens?: number | null };
  architecture?: { input_modalities?: string[] };
  supported_parameters?: string[];
  pricing?: { prompt?: string; completion?: string };
};

export const contextOf = ({ context_length, context_window, max_model_len, meta }: ListedModel) =>
  meta?.n_ctx ?? context_length ?? context_window ?? max_model_len;

export async function askForModels(baseUrl: string, headers: Record<string, string>): Promise<ListedModel[]> {
  const response = await ask(`${baseUrl.replace(/\/+$/, '')}/models`, headers);
  const answer = (await response.json()) as { data?: ListedModel[] | null } | ListedModel[];
  return Array.isArray(answer) ? answer : (answer.data ?? []);
}

/** Asks an endpoint which models it has. */
export async function listModels(
  baseUrl: string,
  headers: Record<string, string>,
): Promise<Record<string, ProviderModel>> {
  const listed = await askForModels(baseUrl, headers);
  const models = listed.filter(({ id }) => !NO_CHAT_MODEL.test(id)).map(modelOf);
  return Object.fromEntries(models.map((model) => [model.id, model]));
}

/** Fails with what the endpoint says, or with why it says nothing. */
export async function ask(url: string, headers: Record<string, string>): Promise<Response> {
  const response = await fetch(url, { headers, signal: AbortSignal.timeout(TIMEOUT_MS) }).catch((error: unknown) => {
    throw unreachable(url, error);
  });
  if (!response.ok) throw await refusalOf(response, url);
  return response;
}

function modelOf(listed: ListedModel): ProviderModel {
  const { id, architecture, supported_parameters: parameters, pricing } = listed;
  const perMillion = (price = '') => (price === '' ? undefined : Number(price) * 1_000_000);
  return {
    id,
    name: listed.name ?? listed.display_name ?? id.replace(/^models\//, ''),
    limit: {
      context: contextOf(listed) ?? DEFAULT_LIMIT.context,
      output: listed.top_provider?.max_completion_tokens ?? listed.max_tokens ?? DEFAULT_LIMIT.output,
    },
    capabilities: {
      attachment: architecture?.input_modalities?.includes('image') ?? true,
      reasoning: parameters?.includes('reasoning') ?? false,
    },
    ...(pricing && { cost: { input: perMillion(pricing.prompt), output: perMillion(pricing.completion) } }),
  };
}
