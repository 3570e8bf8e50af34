/*
 * Turns a request into the body of a streamed messages call, and the events that come back into
 * chunks. Text, reasoning and signatures are passed on as they arrive, while tool calls are
 * gathered and given out only after the stream has ended, before the token counts and the finish
 * reason. On the way out each conversation entry becomes one message, and neighbours of the same
 * role are then joined.
 */
import { parseArguments, streamEvents } from './endpoint';
import type { ModelEndpoint } from './endpoint';
import { ModelCallError } from './model';
import type {
  ConversationEntry,
  FinishReason,
  MediaContent,
  ModelRequest,
  ModelStream,
  TextContent,
  TokenCounts,
} from './model';

type Usage = {
  input_tokens?: number;
  output_tokens?: number;
  cache_read_input_tokens?: number | null;
  cache_creation_input_tokens?: number | null;
};

type MessageEvent = {
  type: string;
  index?: number;
  message?: { usage?: Usage };
  content_block?: { type: string; id?: string; name?: string };
  delta?: {
    type?: string;
    text?: string;
    thinking?: string;
    signature?: string;
    partial_json?: string;
    stop_reason?: string | null;
  };
  usage?: Usage;
  error?: { message?: string };
};

const FINISH_REASONS: Record<string, FinishReason> = {
  end_turn: 'stop',
  stop_sequence: 'stop',
  tool_use: 'tool-calls',
  max_tokens: 'length',
  refusal: 'refused',
};

/** How many tokens a model may think for, at each effort. */
const THINKING_TOKENS: Record<string, number> = { low: 4000, medium: 10_000, high: 16_000, max: 31_999 };

/** Speaks the messages format. */
export const messagesModel = (endpoint: ModelEndpoint): ModelStream =>
  async function* (request) {
    // Keyed by the index of the content block, because the later fragments of a call's arguments
    // carry that index and not its id. The calls come out in the order in which their blocks
    // began.
    const calls = new Map<number, { id: string; name: string; text: string }>();
    const usage: Usage = {};
    let finish: FinishReason = 'stop';
    for await (const { type, index = 0, ...event } of streamEvents<MessageEvent>(
      endpoint,
      '/messages',
      () => bodyOf(endpoint, request),
      request.signal,
      ({ type, delta }) => type === 'message_stop' || type === 'error' || Boolean(delta?.stop_reason),
    )) {
      const { delta, content_block: block } = event;
      if (type === 'error') throw new ModelCallError({ message: event.error?.message ?? 'The model failed.' });
      // Counts overwrite each other field by field, and a field that an event lacks keeps its
      // value: 900 input and 1 output, followed by 250 output, end as 900 and 250.
      Object.assign(usage, event.message?.usage, event.usage);
      if (block?.type === 'tool_use') calls.set(index, { id: block.id ?? '', name: block.name ?? '', text: '' });
      if (delta?.text) yield { type: 'text', text: delta.text };
      if (delta?.thinking) yield { type: 'reasoning', text: delta.thinking };
      if (delta?.signature) yield { type: 'signature', signature: delta.signature };
      if (delta?.partial_json) calls.get(index)!.text += delta.partial_json;
      if (delta?.stop_reason) finish = FINISH_REASONS[delta.stop_reason] ?? 'stop';
    }
    // Fragments are no valid JSON by themselves, so parsing waits until here. After a stop at the
    // token limit, parseArguments learns that the text may be cut off.
    for (const { id, name, text } of calls.values()) {
      yield { type: 'call', callID: id, tool: name, ...parseArguments(text, finish === 'length') };
    }
    yield { type: 'usage', tokens: tokensOf(usage) };
    yield { type: 'finish', reason: finish };
  };

const tokensOf = (usage: Usage): TokenCounts => ({
  input: usage.input_tokens ?? 0,
  output: usage.output_tokens ?? 0,
  reasoning: 0,
  cacheRead: usage.cache_read_input_tokens ?? 0,
  cacheWrite: usage.cache_creation_input_tokens ?? 0,
});

function bodyOf(endpoint: ModelEndpoint, { system, conversation, tools, mustCallTool, effort }: ModelRequest) {
  // Forcing a tool call and thinking exclude each other in this format, so the forced call wins.
  const thinking = effort && !mustCallTool ? THINKING_TOKENS[effort] : undefined;
  const cached = { cache_control: { type: 'ephemeral' } };
  // Thinking counts towards max_tokens, so its budget comes on top: a limit of 8192 at medium
  // effort gives 18,192, which still leaves 8192 for the answer.
  return {
    model: endpoint.modelID,
    stream: true,
    max_tokens: endpoint.outputLimit + (thinking ?? 0),
    system: [{ type: 'text', text: system, ...cached }],
    messages: joinByRole(conversation().map(messageOf)),
    ...(thinking && { thinking: { type: 'enabled', budget_tokens: thinking } }),
    ...(tools.length > 0 && {
      tools: tools.map(({ name, description, parameters }) => ({ name, description, input_schema: parameters })),
      tool_choice: { type: mustCallTool ? 'any' : 'auto' },
    }),
  };
}

type Message = { role: 'user' | 'assistant'; content: object[] };

/** The two sides have to take turns, and all results of one message's calls belong into the next message. */
function joinByRole(messages: Message[]): Message[] {
  const joined: Message[] = [];
  // Empty messages go before the joining, not after: otherwise an assistant entry with nothing to
  // send would keep the user messages around it apart, and two of them would follow each other.
  for (const message of messages.filter(({ content }) => content.length > 0)) {
    const last = joined.at(-1);
    if (last?.role === message.role) last.content.push(...message.content);
    else joined.push({ role: message.role, content: [...message.content] });
  }
  return joined;
}

function messageOf(entry: ConversationEntry): Message {
  if (entry.role === 'user') return { role: 'user', content: entry.content.map(contentOf) };
  if (entry.role === 'tool') {
    // The format turns down empty text blocks, hence the placeholder.
    const content = [{ type: 'text', text: entry.output || '(no output)' }, ...entry.media.map(contentOf)];
    return {
      role: 'user',
      content: [{ type: 'tool_result', tool_use_id: entry.callID, is_error: entry.failed, content }],
    };
  }
  // Thoughts go back only with their signature, without which the provider does not accept them,
  // and they have to stand before the text and the calls. Blank text is left out because it would
  // be refused.
  const { reasoning, text, calls } = entry;
  return {
    role: 'assistant',
    content: [
      ...(reasoning?.signature ? [{ type: 'thinking', thinking: reasoning.text, signature: reasoning.signature }] : []),
      ...(text.trim() === '' ? [] : [{ type: 'text', text }]),
      ...calls.map(({ callID, tool, input }) => ({ type: 'tool_use', id: callID, name: tool, input })),
    ],
  };
}

function contentOf(content: TextContent | MediaContent): object {
  if (content.type === 'text') return { type: 'text', text: content.text };
  const source = { type: 'base64', media_type: content.mime, data: content.data };
  return { type: content.mime.startsWith('image/') ? 'image' : 'document', source };
}
