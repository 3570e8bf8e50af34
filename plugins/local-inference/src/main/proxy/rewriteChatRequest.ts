import { isRecord } from '@vorn/kernel';
import { flagAliasesOf, type FlagSetting, type ModelSettings } from '../../contracts';

const SYSTEM_PROMPT = "You are a helpful assistant running locally. Answer the user's request directly and concisely.";

/** The field of a request that says the same as a setting. */
const FIELDS = {
  temperature: 'temperature',
  topP: 'top_p',
  topK: 'top_k',
  minP: 'min_p',
  repeatPenalty: 'repeat_penalty',
  presencePenalty: 'presence_penalty',
  maxResponseTokens: 'max_tokens',
} as const satisfies Partial<Record<FlagSetting, string>>;

/** Other names that callers give to the longest answer. */
const LENGTH_FIELDS = ['max_tokens', 'max_completion_tokens', 'max_output_tokens'];
const TOOL_FIELDS = ['tools', 'tool_choice', 'parallel_tool_calls'];

function withLocalPrompt(messages: unknown): unknown[] {
  const others = Array.isArray(messages)
    ? messages.filter((message) => !isRecord(message) || message.role !== 'system')
    : [];
  return [{ role: 'system', content: SYSTEM_PROMPT }, ...others];
}

/**
 * A chat request as the model's settings want it. A flag of the model takes the request's own field away, so that the
 * flag counts; a setting replaces the field; with neither, what the caller says stays.
 */
export function rewriteChatRequest(body: Buffer, settings: ModelSettings = {}): Buffer {
  const given: unknown = JSON.parse(body.toString('utf8'));
  if (!isRecord(given)) return body;
  const request: Record<string, unknown> = { ...given };
  for (const [setting, field] of Object.entries(FIELDS) as [keyof typeof FIELDS, string][]) {
    const isFlag = flagAliasesOf(setting).some((flag) => settings.llamaFlags?.[flag] !== undefined);
    const value = settings[setting];
    if (!isFlag && value === undefined) continue;
    for (const name of setting === 'maxResponseTokens' ? LENGTH_FIELDS : [field]) delete request[name];
    if (!isFlag) request[field] = value;
  }
  if (!settings.includeVornContext) {
    request.messages = withLocalPrompt(request.messages);
    for (const field of TOOL_FIELDS) delete request[field];
  }
  return Buffer.from(JSON.stringify(request));
}
