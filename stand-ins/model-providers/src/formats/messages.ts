// The messages format. What the model said are blocks; thoughts carry a signature.
import type { Provider } from '../providers';
import { sign } from '../signatures';
import type { Answer, Format, RequestBody, Rule, Tool } from './Format';
import { argumentsOf, type Content, eventFrame, pieces, textOf, uniqueLetters } from './frames';

/**
 * One shape for all kinds of block; `type` tells which of the optional fields to expect.
 */
export interface Block {
  type: string;
  text?: string;
  thinking?: string;
  signature?: string;
  id?: string;
  name?: string;
  tool_use_id?: string;
  content?: string | readonly Block[];
  source?: { type: string; media_type: string; data: string };
}

export interface BlockMessage {
  role: string;
  content: string | readonly Block[];
}

export interface MessagesBody extends RequestBody {
  system?: Content;
  messages: readonly BlockMessage[];
  tools?: readonly (Tool & { input_schema?: Tool['parameters'] })[];
  tool_choice?: { type: string };
  stream?: boolean;
  max_tokens?: number;
  thinking?: {
    type: string;
    budget_tokens?: number;
    display?: string;
    block_binding?: { prefix_mismatch_behavior?: string };
  };
}

/** Newer models decide themselves how much they think, and bind it to all that stood before: instructions, tools, messages. */
export const isNew = (model: string): boolean => /-5-5|fable-5-[12]/.test(model);

/**
 * Signs the instructions, the tools and the first `length` messages, by default all of them. A
 * smaller length gives the signature for an earlier point of the same conversation.
 */
export function signPrefix({ system, tools, messages }: MessagesBody, length = messages.length): string {
  // Cache marks are dropped at every depth, because a client may move them from one request to the
  // next and the signature would change with them.
  const withoutMarks = (key: string, value: unknown) => (key === 'cache_control' ? undefined : value);
  return sign('prefix', JSON.stringify([system, tools, messages.slice(0, length)], withoutMarks));
}

/**
 * Turns a plain text into a single block, so that callers handle nothing but lists. An empty text
 * still makes one block.
 */
export const blocksOf = ({ content }: BlockMessage): readonly Block[] =>
  typeof content === 'string' ? [{ type: 'text', text: content }] : content;

export const messages = (rules: readonly Rule<MessagesBody>[]): Format<MessagesBody> => ({
  check(body, model) {
    for (const rule of rules) rule(body, model);
  },
  read: (body) => ({
    system: textOf(body.system),
    conversation: body.messages.flatMap(readMessage),
    tools: (body.tools ?? []).map(({ name, input_schema: parameters }) => ({ name, parameters })),
    streams: body.stream === true,
  }),
  write(answer, { provider, model, usage, body }) {
    // The three input counts add up to usage.input, so what was cached or written is taken out of
    // the first: 3000 with 2000 cached and 600 written leaves 400. The output count is
    // provisional; message_delta brings the real one.
    const counts = {
      input_tokens: usage.input - usage.cached - usage.written,
      cache_creation_input_tokens: usage.written,
      cache_read_input_tokens: usage.cached,
      output_tokens: 1,
    };
    const message = { id: `msg_${uniqueLetters(24)}`, type: 'message', role: 'assistant', model, content: [] };
    const reason = answer.ending ?? (answer.calls.length > 0 ? 'tool_use' : 'end_turn');
    // A block is started, filled and stopped before the next begins, and its index is its place in
    // the answer. The stop reason is null at first and follows in message_delta, after the last
    // block.
    return [
      eventFrame({
        type: 'message_start',
        message: { ...message, stop_reason: null, stop_sequence: null, usage: counts },
      }),
      eventFrame({ type: 'ping' }),
      ...blocksOfAnswer(answer, { provider, model, body }).flatMap(([start, deltas], index) => [
        eventFrame({ type: 'content_block_start', index, content_block: start }),
        ...deltas.map((delta) => eventFrame({ type: 'content_block_delta', index, delta })),
        eventFrame({ type: 'content_block_stop', index }),
      ]),
      eventFrame({
        type: 'message_delta',
        delta: { stop_reason: reason, stop_sequence: null },
        usage: { output_tokens: usage.output },
      }),
      eventFrame({ type: 'message_stop' }),
    ];
  },
  // Has fixed words and ignores the refusal it is given.
  lateError: () => eventFrame({ type: 'error', error: { type: 'overloaded_error', message: 'Overloaded' } }),
});

/**
 * Tool results come first, each as a tool message. Text and calls share one message after them,
 * which is missing when the message held only results. Thinking blocks are not read.
 */
function readMessage(message: BlockMessage) {
  const blocks = blocksOf(message);
  const results = blocks.filter(({ type }) => type === 'tool_result');
  const said = blocks.filter(({ type }) => type === 'text');
  const calls = blocks.filter(({ type }) => type === 'tool_use').map(({ name = '' }) => name);
  return [
    ...results.map(({ content }) => ({ role: 'tool', text: textOf(content), calls: [] })),
    ...(said.length > 0 || calls.length > 0 ? [{ role: message.role, text: textOf(said), calls }] : []),
  ];
}

/** How a block begins, and what is added to it. */
type SentBlock = [start: object, deltas: object[]];

function blocksOfAnswer(
  { reasoning, text, calls }: Answer,
  { provider, model, body }: { provider: Provider; model: string; body: MessagesBody },
): SentBlock[] {
  const { type, display } = body.thinking ?? {};
  // With another type, or without the setting, the answer has no thinking block at all.
  const isThinking = type === 'enabled' || type === 'adaptive';
  // Newer models show their thoughts only when asked; the signature comes all the same.
  const shown = type === 'adaptive' && display !== 'summarized' ? '' : reasoning;
  const thoughts = (): SentBlock => {
    // Covers the text as shown, so hidden thoughts sign an empty text. Newer models add a second
    // signature after a dot, over the whole request that led to this answer.
    const signature = [sign('anthropic', shown), ...(isNew(model) ? [signPrefix(body)] : [])].join('.');
    // An empty text gives no pieces, so hidden thoughts leave a block whose one delta is the
    // signature.
    const deltas = pieces(shown).map((thinking) => ({ type: 'thinking_delta', thinking }));
    return [{ type: 'thinking', thinking: '', signature: '' }, [...deltas, { type: 'signature_delta', signature }]];
  };
  // Thoughts, text, calls, in this order. A call starts with an empty input and an empty delta,
  // and its arguments follow as pieces of JSON that can be parsed only once they are joined:
  // {"city":"Rome"} comes as "", 14 characters and 1.
  return [
    ...(isThinking && reasoning ? [thoughts()] : []),
    ...(text
      ? [[{ type: 'text', text: '' }, pieces(text).map((piece) => ({ type: 'text_delta', text: piece }))] as SentBlock]
      : []),
    ...calls.map(({ name, input }, index): SentBlock => [
      { type: 'tool_use', id: provider.callID(name, index), name, input: {} },
      ['', ...pieces(argumentsOf(input))].map((piece) => ({ type: 'input_json_delta', partial_json: piece })),
    ]),
  ];
}
