/*
 * Sends a model request to an endpoint's `/responses` path and turns the events that stream back
 * into the parts a caller reads. On the way out, bodyOf builds the request and itemsOf and
 * contentOf flatten the conversation into typed input items. On the way back, the generator yields
 * text, reasoning and calls as they arrive, and tokensOf splits the usage. A stream that did not
 * fail closes with one finish part.
 */
import { parseArguments, streamEvents } from './endpoint';
import type { ModelEndpoint } from './endpoint';
import { ModelCallError } from './model';
import type { ConversationEntry, MediaContent, ModelRequest, ModelStream, TextContent } from './model';

type Usage = {
  input_tokens?: number;
  output_tokens?: number;
  input_tokens_details?: { cached_tokens?: number };
  output_tokens_details?: { reasoning_tokens?: number };
};

type ResponseEvent = {
  type: string;
  delta?: string;
  message?: string;
  item?: { type: string; call_id?: string; name?: string; arguments?: string };
  response?: { usage?: Usage; error?: { message?: string } | null; incomplete_details?: { reason?: string } | null };
};

/** Speaks the responses format. */
export const responsesModel = (endpoint: ModelEndpoint): ModelStream =>
  async function* (request) {
    // Both flags are gathered along the stream, because the reason for finishing can only be told
    // after its last event.
    let hasCalls = false;
    let cutOff = false;
    for await (const event of streamEvents<ResponseEvent>(
      endpoint,
      '/responses',
      () => bodyOf(endpoint, request),
      request.signal,
      ({ type }) => /^(response\.(completed|incomplete|failed)|error)$/.test(type),
    )) {
      switch (event.type) {
        case 'response.output_text.delta':
        case 'response.refusal.delta':
          yield { type: 'text', text: event.delta ?? '' };
          break;
        case 'response.reasoning_summary_text.delta':
        case 'response.reasoning_text.delta':
          yield { type: 'reasoning', text: event.delta ?? '' };
          break;
        // The blank line keeps one part of the summary from running into the next.
        case 'response.reasoning_summary_part.done':
          yield { type: 'reasoning', text: '\n\n' };
          break;
        // A call is taken whole from its finished item, so its arguments are parsed once and
        // complete. Other items are skipped, as their text has already gone out with the deltas.
        case 'response.output_item.done':
          if (event.item?.type !== 'function_call') break;
          hasCalls = true;
          yield {
            type: 'call',
            callID: event.item.call_id ?? '',
            tool: event.item.name ?? '',
            ...parseArguments(event.item.arguments ?? ''),
          };
          break;
        case 'response.incomplete':
        case 'response.completed':
          cutOff = event.type === 'response.incomplete';
          if (event.response?.usage) yield { type: 'usage', tokens: tokensOf(event.response.usage) };
          break;
        case 'response.failed':
        case 'error':
          throw new ModelCallError({
            message: event.response?.error?.message ?? event.message ?? 'The model failed.',
          });
      }
    }
    // A call outweighs a cut-off: an incomplete response that finished a call still ends with
    // `tool-calls`.
    yield { type: 'finish', reason: hasCalls ? 'tool-calls' : cutOff ? 'length' : 'stop' };
  };

/**
 * Cached tokens are counted within the input and reasoning within the output, so both are
 * subtracted to count no token twice. An input of 1000 with 800 cached becomes 200 and 800.
 */
function tokensOf(usage: Usage) {
  const cacheRead = usage.input_tokens_details?.cached_tokens ?? 0;
  const reasoning = usage.output_tokens_details?.reasoning_tokens ?? 0;
  return {
    input: (usage.input_tokens ?? 0) - cacheRead,
    output: (usage.output_tokens ?? 0) - reasoning,
    reasoning,
    cacheRead,
    cacheWrite: 0,
  };
}

/**
 * With `store: false` the provider keeps nothing to refer back to, so the whole conversation goes
 * along. Without tools, `tool_choice` is left out too.
 */
function bodyOf({ modelID }: ModelEndpoint, { system, conversation, tools, mustCallTool, effort }: ModelRequest) {
  return {
    model: modelID,
    stream: true,
    store: false,
    instructions: system,
    input: conversation().flatMap(itemsOf),
    ...(effort && { reasoning: { effort, summary: 'auto' } }),
    ...(tools.length > 0 && {
      tools: tools.map((tool) => ({ type: 'function', ...tool, strict: false })),
      tool_choice: mustCallTool ? 'required' : 'auto',
    }),
  };
}

/**
 * One entry may become several items, or none if the assistant neither said nor called anything.
 */
function itemsOf(entry: ConversationEntry): object[] {
  if (entry.role === 'user') return [{ role: 'user', content: entry.content.map(contentOf) }];
  if (entry.role === 'assistant') {
    const said = entry.text === '' ? [] : [{ role: 'assistant', content: entry.text }];
    const calls = entry.calls.map(({ callID, tool, input }) => ({
      type: 'function_call',
      call_id: callID,
      name: tool,
      arguments: JSON.stringify(input),
    }));
    return [...said, ...calls];
  }
  // The output of a call goes as text here, so a tool's media follow in a user message of their
  // own.
  const answer = { type: 'function_call_output', call_id: entry.callID, output: entry.output };
  return entry.media.length === 0 ? [answer] : [answer, { role: 'user', content: entry.media.map(contentOf) }];
}

function contentOf(content: TextContent | MediaContent): object {
  if (content.type === 'text') return { type: 'input_text', text: content.text };
  const url = `data:${content.mime};base64,${content.data}`;
  if (content.mime.startsWith('image/')) return { type: 'input_image', image_url: url };
  return { type: 'input_file', filename: content.filename ?? 'file', file_data: url };
}
