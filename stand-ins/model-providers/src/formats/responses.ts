// The responses format. What the model said are items, each with an id.
import { answeredCalls, knownItems, plainNames, realPictures, shortCallIDs, thoughtsOfCalls } from '../rules/responses';
import { checkNumber, checkSchemas } from '../rules/schemas';
import { sign } from '../signatures';
import type { Answer, Context, Format, RequestBody, Tool, Usage } from './Format';
import { argumentsOf, eventFrame, pieces, textOf, uniqueLetters } from './frames';

/**
 * Plain text or a list of parts, as people may send either. It serves the content of messages and
 * the output of calls alike, and textOf makes text of both.
 */
type Parts = string | readonly { text?: string; image_url?: string }[] | null;

/**
 * One loose shape for whatever a request may hold. All fields are optional, so read tells the
 * kinds apart by role first and by type after that.
 */
export interface Item {
  type?: string;
  id?: string;
  role?: string;
  content?: Parts;
  summary?: readonly { text: string }[];
  encrypted_content?: string | null;
  call_id?: string;
  name?: string;
  arguments?: string;
  output?: Parts;
}

export interface ResponsesBody extends RequestBody {
  input: readonly Item[];
  instructions?: string;
  tools?: readonly (Tool & { type: string })[];
  stream?: boolean;
  store?: boolean;
  reasoning?: { summary?: string };
  include?: readonly string[];
}

/** Items of answers that the server keeps. Later requests may name them instead of sending them. */
export type StoredItems = Map<string, Item>;

/**
 * Each call makes a map of its own, which check, read and write share through the closure. What
 * one provider has stored is therefore unknown to another, and is gone once the format is dropped.
 */
export function responses(): Format<ResponsesBody> {
  const stored: StoredItems = new Map();
  return {
    check(body) {
      knownItems(body, stored);
      thoughtsOfCalls(body, stored);
      answeredCalls(body, stored);
      shortCallIDs(body);
      plainNames(body);
      checkNumber(body);
      checkSchemas(body.tools ?? [], (index) => `tools[${index}].parameters`);
      realPictures(body);
    },
    read: (body) => read(body, stored),
    write(answer, context) {
      // The items are made once, before anything is stored or written, because their ids are
      // random: a second call of itemsOf would stream other ids than the map holds.
      const items = itemsOf(answer, context.body);
      // Only an explicit false prevents storing; a request that leaves store out has its answer
      // kept. All items are in the map before the first frame is handed back, so the next request
      // can name them.
      if (context.body.store !== false) for (const item of items) stored.set(item.id, item);
      return write(answer, items, context);
    },
    lateError: ({ message }) =>
      eventFrame({ type: 'error', sequence_number: 99, code: 'server_error', message, param: null }),
  };
}

const isSystem = ({ role }: Item) => role === 'system' || role === 'developer';

/**
 * Turns the flat list of items into turns, with the system text and the tools apart, so that the
 * player need not know this format.
 */
function read({ input, instructions = '', tools = [], stream }: ResponsesBody, stored: StoredItems) {
  // A reference gives way to the stored item of that id. If there is none, the reference itself
  // stays; having neither a role nor the type of a call, it falls through the loop below.
  const items = input.map((item) => (item.type === 'item_reference' && stored.get(item.id ?? '')) || item);
  // The instructions come first, then system and developer messages in the order they were sent.
  // They are filtered out of the conversation below, so their text does not count as a turn.
  const system = [instructions, ...items.filter(isSystem).map(({ content }) => textOf(content))].join('\n');
  const conversation: { role: string; text: string; calls: string[] }[] = [];
  for (const { type, role, content, name = '', output } of items.filter((item) => !isSystem(item))) {
    // Calls have no role of their own here, so they join the assistant turn just before them. An
    // assistant message, two calls and two outputs become one assistant turn with two names and
    // two tool turns; a call after an output opens a new assistant turn. The player counts such
    // turns as steps, so splitting side-by-side calls would move it too far. Reasoning items match
    // no branch and leave no turn.
    const last = conversation.at(-1);
    if (role) conversation.push({ role, text: textOf(content), calls: [] });
    else if (type === 'function_call_output') conversation.push({ role: 'tool', text: textOf(output), calls: [] });
    else if (type === 'function_call' && last?.role === 'assistant') last.calls.push(name);
    else if (type === 'function_call') conversation.push({ role: 'assistant', text: '', calls: [name] });
  }
  return { system, conversation, tools: tools.filter(({ type }) => type === 'function'), streams: stream === true };
}

type Words = { type: string; text: string; annotations?: never[]; logprobs?: never[] };
/**
 * What the server says itself. Unlike in Item, the id is required, since stored items are found by
 * it.
 */
type SentItem =
  | { type: 'reasoning'; id: string; summary: Words[]; encrypted_content?: string }
  | { type: 'message'; id: string; status: string; role: string; content: Words[] }
  | { type: 'function_call'; id: string; status: string; call_id: string; name: string; arguments: string };

function write(answer: Answer, items: readonly SentItem[], { model, usage }: Context<ResponsesBody>): string[] {
  // Counts the events of one answer from 0. The number is taken when event is called, so the calls
  // must happen in the order of sending: created gets 0, in_progress 1, the first added item 2.
  let number = 0;
  const event = (type: string, fields: object) => eventFrame({ type, sequence_number: number++, ...fields });
  // The response as it stands at the start, with no output and no usage. The closing event spreads
  // it again with both filled in, so id and created_at stay the same throughout.
  const response = {
    id: `resp_${uniqueLetters(20)}`,
    object: 'response',
    created_at: Math.floor(Date.now() / 1000),
    model,
    status: 'in_progress',
    output: [],
    error: null,
    incomplete_details: null,
    usage: null,
  };
  return [
    event('response.created', { response }),
    event('response.in_progress', { response }),
    ...items.flatMap((item, index) => [
      event('response.output_item.added', { output_index: index, item: emptied(item) }),
      ...eventsWithin(item, index).map(([type, fields]) => event(type, fields)),
      event('response.output_item.done', { output_index: index, item }),
    ]),
    endOf(answer, { ...response, output: items, usage: countsOf(usage) }, event),
  ];
}

/**
 * Gives pairs of type and fields instead of finished frames, so that write alone hands out the
 * sequence numbers.
 */
function eventsWithin(item: SentItem, index: number): [type: string, fields: object][] {
  const place = { item_id: item.id, output_index: index };
  if (item.type === 'function_call') {
    const of = 'response.function_call_arguments';
    return [
      ...pieces(item.arguments).map((delta): [string, object] => [`${of}.delta`, { ...place, delta }]),
      [`${of}.done`, { ...place, arguments: item.arguments }],
    ];
  }
  const isThought = item.type === 'reasoning';
  // Thoughts and messages are built with at most one part, hence the fixed index 0 below. A
  // summary that nobody asked for is empty: then there are no inner events, and the item is just
  // added and done.
  const [whole] = isThought ? item.summary : item.content;
  if (!whole) return [];
  const [ofPart, ofText] = isThought
    ? ['response.reasoning_summary_part', 'response.reasoning_summary_text']
    : ['response.content_part', 'response.output_text'];
  const part = { ...place, ...(isThought ? { summary_index: 0 } : { content_index: 0 }) };
  // The text events of a message carry logprobs beside the text; the events of the part around
  // them do not.
  const words = { ...part, ...(!isThought && { logprobs: [] }) };
  return [
    [`${ofPart}.added`, { ...part, part: { ...whole, text: '' } }],
    ...pieces(whole.text).map((delta): [string, object] => [`${ofText}.delta`, { ...words, delta }]),
    [`${ofText}.done`, { ...words, text: whole.text }],
    [`${ofPart}.done`, { ...part, part: whole }],
  ];
}

/**
 * Without an ending the answer is complete, and 'failed' gives an error. Any other word becomes
 * the reason for an incomplete one: the prompt "ends max_output_tokens" closes with
 * response.incomplete and that reason.
 */
function endOf({ ending }: Answer, response: object, event: (type: string, fields: object) => string): string {
  if (ending === undefined) return event('response.completed', { response: { ...response, status: 'completed' } });
  if (ending === 'failed') {
    const error = { code: 'server_error', message: 'The model produced invalid content.' };
    return event('response.failed', { response: { ...response, status: 'failed', error } });
  }
  const reason = { incomplete_details: { reason: ending } };
  return event('response.incomplete', { response: { ...response, status: 'incomplete', ...reason } });
}

/**
 * Cached and reasoning tokens are shown as details and not added to the total: 100 input with 40
 * cached and 20 output with 5 for reasoning make 120.
 */
const countsOf = ({ input, cached, output, reasoning }: Usage) => ({
  input_tokens: input,
  input_tokens_details: { cached_tokens: cached },
  output_tokens: output,
  output_tokens_details: { reasoning_tokens: reasoning },
  total_tokens: input + output,
});

/** The items of one answer share the letters of their ids, so that the rules know which thoughts belong to a call. */
function itemsOf({ reasoning, text, calls }: Answer, { reasoning: wanted, include = [] }: ResponsesBody): SentItem[] {
  const letters = uniqueLetters(20);
  const isEncrypted = include.includes('reasoning.encrypted_content');
  // The item is sent even when no summary was asked for, then with an empty list. The encrypted
  // content is a signature over the item's own id, so it belongs to this one item.
  const thoughts: SentItem = {
    id: `rs_${letters}`,
    type: 'reasoning',
    summary: wanted?.summary ? [{ type: 'summary_text', text: reasoning }] : [],
    ...(isEncrypted && { encrypted_content: sign('openai', `rs_${letters}`) }),
  };
  const said = (content: string): SentItem => ({
    id: `msg_${letters}`,
    type: 'message',
    status: 'completed',
    role: 'assistant',
    content: [{ type: 'output_text', text: content, annotations: [], logprobs: [] }],
  });
  // Thoughts come before text and text before calls; an empty string yields no item. The index
  // keeps the ids of several calls apart, as they share their letters. The call_id has letters of
  // its own.
  return [
    ...(reasoning ? [thoughts] : []),
    ...(text ? [said(text)] : []),
    ...calls.map(({ name, input }, index): SentItem => ({
      id: `fc_${letters}${index}`,
      type: 'function_call',
      status: 'completed',
      call_id: `call_${uniqueLetters(24)}`,
      name,
      arguments: argumentsOf(input),
    })),
  ];
}

/** An item as it looks before its first word. */
function emptied(item: SentItem): object {
  // Reasoning items have no status, so only the summary is emptied.
  if (item.type === 'reasoning') return { ...item, summary: [] };
  if (item.type === 'message') return { ...item, status: 'in_progress', content: [] };
  return { ...item, status: 'in_progress', arguments: '' };
}
