/*
 * Sends a request to a chat-completions endpoint and turns its streamed events into the parts of a
 * ModelStream. Reasoning, text and usage go out as they arrive, while pieces of tool calls gather
 * in a list that belongs to this one request. The calls follow when the stream is over, then a
 * single finish. The other way round, the conversation is flattened into messages, and
 * neighbouring ones of the user are merged.
 */
import { createId } from '../ids';
import { parseArguments, streamEvents } from './endpoint';
import type { ModelEndpoint } from './endpoint';
import { ModelCallError } from './model';
import type { ConversationEntry, FinishReason, MediaContent, ModelRequest, ModelStream, TextContent } from './model';

type CallPiece = { index?: number; id?: string; function?: { name?: string; arguments?: string } };
type OpenCall = { id: string; index: number | undefined; name: string; text: string };

type Completion = {
  error?: { message?: string };
  choices?: {
    delta?: {
      content?: string | null;
      reasoning_content?: string | null;
      reasoning?: string | null;
      tool_calls?: CallPiece[];
    };
    finish_reason?: string | null;
  }[];
  usage?: {
    prompt_tokens?: number;
    completion_tokens?: number;
    prompt_tokens_details?: { cached_tokens?: number };
    completion_tokens_details?: { reasoning_tokens?: number };
  } | null;
};

/**
 * A reason that is missing here counts as 'stop'.
 */
const FINISH_REASONS: Record<string, FinishReason> = {
  stop: 'stop',
  tool_calls: 'tool-calls',
  length: 'length',
  content_filter: 'refused',
};

/** Speaks the chat-completions format, which most endpoints understand. */
export const chatCompletionsModel = (endpoint: ModelEndpoint): ModelStream =>
  async function* (request) {
    const calls: OpenCall[] = [];
    let finish: FinishReason = 'stop';
    for await (const event of streamEvents<Completion>(
      endpoint,
      '/chat/completions',
      () => bodyOf(endpoint, request),
      request.signal,
      ({ choices, error }) => Boolean(choices?.[0]?.finish_reason ?? error),
    )) {
      if (event.error) throw new ModelCallError({ message: event.error.message ?? 'The model failed.' });
      // With include_usage, the event that carries the usage may have an empty list of choices, so
      // everything read from the choice has to stand its absence.
      const [choice] = event.choices ?? [];
      const delta = choice?.delta;
      const reasoning = delta?.reasoning_content ?? delta?.reasoning;
      if (reasoning) yield { type: 'reasoning', text: reasoning };
      if (delta?.content) yield { type: 'text', text: delta.content };
      for (const piece of delta?.tool_calls ?? []) {
        const call = callOf(piece, calls);
        // Some endpoints repeat the name with every piece.
        call.name ||= piece.function?.name ?? '';
        call.text += piece.function?.arguments ?? '';
      }
      if (choice?.finish_reason) finish = FINISH_REASONS[choice.finish_reason] ?? 'stop';
      if (event.usage) yield { type: 'usage', tokens: tokensOf(event.usage) };
    }
    // Arguments arrive in fragments that are no valid JSON by themselves, and whether the length
    // limit cut them off is known only from the finish reason. So parsing waits for the end of the
    // stream.
    for (const { id, name, text } of calls) {
      yield { type: 'call', callID: id, tool: name, ...parseArguments(text, finish === 'length') };
    }
    // Gathered calls outweigh the reported reason: after 'stop' or 'length' with one call, the
    // reason is still 'tool-calls'.
    yield { type: 'finish', reason: calls.length > 0 ? 'tool-calls' : finish };
  };

/** The call that a piece belongs to. Not every endpoint counts its calls, and not every one names them. */
function callOf({ id, index }: CallPiece, calls: OpenCall[]): OpenCall {
  // An id decides alone. Without one, the latest call with the same index gets the piece: after {
  // index: 0, id: 'a' }, a bare { index: 0 } adds to 'a'. Where both id and index are missing,
  // undefined equals undefined, so the piece joins the latest call without an index.
  const known = id ? calls.find((call) => call.id === id) : calls.findLast((call) => call.index === index);
  if (known) return known;
  const call = { id: id || createId('call'), index, name: '', text: '' };
  calls.push(call);
  return call;
}

/**
 * The format counts cached tokens within the prompt and reasoning within the completion, so both
 * are subtracted to count nothing twice. A prompt of 1000 with 800 cached gives input 200 and
 * cacheRead 800.
 */
function tokensOf(usage: NonNullable<Completion['usage']>) {
  const cacheRead = usage.prompt_tokens_details?.cached_tokens ?? 0;
  const reasoning = usage.completion_tokens_details?.reasoning_tokens ?? 0;
  return {
    input: (usage.prompt_tokens ?? 0) - cacheRead,
    output: (usage.completion_tokens ?? 0) - reasoning,
    reasoning,
    cacheRead,
    cacheWrite: 0,
  };
}

/**
 * Effort and tools are left out altogether when there are none. The tool choice goes only with
 * tools, so mustCallTool has no effect without them.
 */
function bodyOf({ modelID }: ModelEndpoint, { system, conversation, tools, mustCallTool, effort }: ModelRequest) {
  return {
    model: modelID,
    stream: true,
    stream_options: { include_usage: true },
    messages: [{ role: 'system', content: system }, ...joinUsers(conversation().flatMap(messagesOf))],
    ...(effort && { reasoning_effort: effort }),
    ...(tools.length > 0 && {
      tools: tools.map(({ name, description, parameters }) => ({
        type: 'function',
        function: { name, description, parameters },
      })),
      tool_choice: mustCallTool ? 'required' : 'auto',
    }),
  };
}

interface Message {
  role: string;
  content: string | object[];
}

/** Some models refuse a conversation in which people speak twice, as after a summary. */
function joinUsers(messages: Message[]): Message[] {
  const joined: Message[] = [];
  for (const message of messages) {
    // Undefined for the first message, which is therefore pushed as it is.
    const last = joined.at(-1);
    const isSame = last?.role === 'user' && message.role === 'user';
    if (isSame) joined.splice(-1, 1, { role: 'user', content: [last.content, message.content].flat() as object[] });
    else joined.push(message);
  }
  return joined;
}

function messagesOf(entry: ConversationEntry): Message[] {
  if (entry.role === 'user') return [{ role: 'user', content: entry.content.map(contentOf) }];
  if (entry.role === 'assistant') {
    const calls = entry.calls.map(({ callID, tool, input }) => ({
      id: callID,
      type: 'function',
      function: { name: tool, arguments: JSON.stringify(input) },
    }));
    // An empty list of calls is left out, as OpenAI's API refuses one.
    return [{ role: 'assistant', content: entry.text, ...(calls.length > 0 && { tool_calls: calls }) }];
  }
  const answer = { role: 'tool', tool_call_id: entry.callID, content: entry.output };
  // Tool messages hold text only, so what the tool returned beside it follows as a message of its own.
  return entry.media.length === 0 ? [answer] : [answer, { role: 'user', content: entry.media.map(contentOf) }];
}

function contentOf(content: TextContent | MediaContent): object {
  if (content.type === 'text') return { type: 'text', text: content.text };
  // The data has to be base64 already, as nothing encodes it here.
  const url = `data:${content.mime};base64,${content.data}`;
  if (content.mime.startsWith('image/')) return { type: 'image_url', image_url: { url } };
  return { type: 'file', file: { filename: content.filename ?? 'file', file_data: url } };
}
