// The chat-completions format, with the habits of each provider that speaks it.
import type { Provider } from '../providers';
import { sign } from '../signatures';
import type { Call, Format, RequestBody, Rule, Tool, Usage } from './Format';
import { argumentsOf, dataFrame, pieces, textOf, uniqueLetters } from './frames';

interface ChatCall {
  id: string;
  function: { name: string; arguments: string };
}

interface ChatPart {
  type: string;
  text?: string;
  image_url?: string | { url: string };
}

export interface ChatMessage {
  role: string;
  content?: string | readonly ChatPart[] | null;
  tool_calls?: readonly ChatCall[] | null;
  tool_call_id?: string;
  reasoning_content?: string | null;
  reasoning_details?: readonly { type: string; data?: string }[];
  prefix?: boolean;
}

export interface ChatBody extends RequestBody {
  messages: readonly ChatMessage[];
  tools?: readonly { function: Tool }[];
  tool_choice?: string | { type: string };
  stream?: boolean;
  stream_options?: { include_usage?: boolean };
  max_tokens?: number;
  thinking?: { type: string };
}

/**
 * Both roles count as instructions; `read` takes such messages out of the conversation wherever
 * they stand.
 */
const isSystem = ({ role }: ChatMessage) => role === 'system' || role === 'developer';

export const chat = (rules: readonly Rule<ChatBody>[]): Format<ChatBody> => ({
  check(body, model) {
    // The rules run in the order of the list and the first that throws ends the check, so their
    // order decides which refusal a request with several mistakes gets.
    for (const rule of rules) rule(body, model);
  },
  // Several system messages become one text, joined by line breaks. Content that is null or
  // missing reads as an empty text, as in a message that holds nothing but calls.
  read: ({ messages, tools = [], stream }) => ({
    system: messages
      .filter(isSystem)
      .map(({ content }) => textOf(content))
      .join('\n'),
    conversation: messages
      .filter((message) => !isSystem(message))
      .map(({ role, content, tool_calls: calls }) => ({
        role,
        text: textOf(content),
        calls: (calls ?? []).map((call) => call.function.name),
      })),
    tools: tools.map((tool) => tool.function),
    streams: stream === true,
  }),
  write(answer, { provider, model, body, usage }) {
    const created = Math.floor(Date.now() / 1000);
    // Made once per answer, so that all its chunks carry the same id and time.
    const head = { id: `chatcmpl-${uniqueLetters(20)}`, object: 'chat.completion.chunk', created, model };
    // `more` lands beside the choices, not inside them; the last chunk uses it for usage that
    // comes with the end.
    const chunk = (delta: object, finish: string | null = null, more = {}) =>
      dataFrame({ ...head, choices: [{ index: 0, delta, finish_reason: finish }], ...more });
    // The ids are fixed here because two places need the same one: the signature names the first
    // call's id before that call is sent.
    const calls = answer.calls.map((call, index) => ({ ...call, index, id: provider.callID(call.name, index) }));
    // An ending that the answer names wins, even when there are calls.
    const ending = answer.ending ?? (calls.length > 0 ? 'tool_calls' : 'stop');
    // At most one of the two is set: `within` goes into the finishing chunk, `asked` becomes an
    // event of its own.
    const { asked, within } = usageOf(provider, body, usage);
    return [
      chunk({ role: 'assistant', content: '' }),
      ...(answer.reasoning ? thoughtsOf(answer.reasoning, provider).map((delta) => chunk(delta)) : []),
      ...(answer.reasoning && provider.thoughts === 'details' ? [chunk(signatureOf(calls[0]?.id))] : []),
      ...pieces(answer.text).map((content) => chunk({ content })),
      ...calls.flatMap((call) => callDeltas(call, provider)).map((call) => chunk({ tool_calls: [call] })),
      ...endOf(chunk({}, ending, within), asked && { ...head, choices: [], usage: asked }, provider),
    ];
  },
  lateError: (refusal, { bodyOf }) => dataFrame(bodyOf(refusal)),
});

/** Some people's own servers forget the choices of the event with the usage, and the blank line behind the last one. */
function endOf(finish: string, usage: object | undefined, { isCareless }: Provider): string[] {
  // The usage goes ahead of the finish here, and no [DONE] follows. JSON.stringify leaves out a
  // field that is undefined, which is how the choices disappear.
  if (isCareless) return [...(usage ? [dataFrame({ ...usage, choices: undefined })] : []), finish.trimEnd()];
  // The usage has to stand between the finish and [DONE], as a client stops reading at [DONE].
  return [finish, ...(usage ? [dataFrame(usage)] : []), 'data: [DONE]\n\n'];
}

function thoughtsOf(reasoning: string, { thoughts = 'reasoning_content' }: Provider): object[] {
  // Pieces of five characters split the tags themselves: "<think>" arrives as "<thin" and "k>"
  // with what follows, so a client has to join chunks before it looks for a tag.
  if (thoughts === 'text') return pieces(`<think>\n${reasoning}\n</think>\n\n`, 5).map((content) => ({ content }));
  return pieces(reasoning).map((text) => {
    if (thoughts === 'parts') return { content: [{ type: 'thinking', thinking: [{ type: 'text', text }] }] };
    if (thoughts === 'details') {
      const details = [{ type: 'reasoning.text', text, format: 'google-gemini-v1', index: 0 }];
      return { content: '', reasoning: text, reasoning_details: details };
    }
    // What remains of the settings is itself the name of the field, "reasoning_content" by
    // default.
    return { [thoughts]: text };
  });
}

/** A router hands on what the provider behind it has signed. */
function signatureOf(id: string | undefined): object {
  // Without a call the empty text is signed, and the undefined id drops out of the JSON. Index 1
  // sets this detail apart from the readable thoughts at index 0.
  const data = sign('openrouter', id ?? '');
  return {
    content: '',
    reasoning_details: [{ type: 'reasoning.encrypted', data, id, format: 'google-gemini-v1', index: 1 }],
  };
}

function callDeltas({ index, id, name, input }: Call & { index: number; id: string }, { wholeCalls }: Provider) {
  const text = argumentsOf(input);
  // The whole call in one delta. Otherwise the first delta brings id and name with empty
  // arguments, and the later ones are matched by index alone: {"city":"Rome"} has 15 characters,
  // so it takes two more deltas, of 14 and 1.
  if (wholeCalls) return [{ index, id, type: 'function', function: { name, arguments: text } }];
  return [
    { index, id, type: 'function', function: { name, arguments: '' } },
    ...pieces(text).map((piece) => ({ index, function: { arguments: piece } })),
  ];
}

/** Some tell the usage only when asked for it, others always, with the end of the answer. */
function usageOf({ tellsUsage }: Provider, body: ChatBody, { input, output, reasoning, cached }: Usage) {
  // Cached and reasoning tokens are details of the input and output counts and are not added
  // again: input 100 with 40 cached and output 20 make a total of 120.
  const usage = {
    prompt_tokens: input,
    completion_tokens: output,
    total_tokens: input + output,
    prompt_tokens_details: { cached_tokens: cached },
    // How DeepSeek calls it.
    prompt_cache_hit_tokens: cached,
    completion_tokens_details: { reasoning_tokens: reasoning },
  };
  if (tellsUsage === 'always') return { within: { usage } };
  if (tellsUsage === 'x_groq') return { within: { x_groq: { id: `req_${uniqueLetters(20)}`, usage } } };
  // Undefined when the request did not ask, and then endOf sends no usage event.
  return { asked: body.stream_options?.include_usage ? usage : undefined };
}
