// What the providers of the chat-completions format refuse.
import type { ChatBody, ChatMessage } from '../formats/chat';
import type { Rule } from '../formats/Format';
import { bytesOf, dataIn, typeOfPicture } from '../pictures';
import { refuse, Refusal } from '../Refusal';
import { isSigned } from '../signatures';
import { checkNumber, checkSchemas } from './schemas';

type ChatRule = Rule<ChatBody>;

/**
 * Most messages have no calls; the empty list lets the rules loop without asking first.
 */
const callsOf = (message: ChatMessage) => message.tool_calls ?? [];
/**
 * Content that is a plain string, null or missing has no parts, so the rules on pictures and files
 * pass over it.
 */
const partsOf = ({ content }: ChatMessage) => (typeof content === 'string' ? [] : (content ?? []));

/** Every call has its result right behind it, and every result its call. */
const answeredCalls: ChatRule = ({ messages }) => {
  for (const [i, message] of messages.entries()) {
    // At index 0 there is no message before, and the empty string fails the test, so a
    // conversation cannot begin with a result. A result may follow another result, as calls made
    // side by side are answered in a row.
    if (message.role === 'tool' && !/^(assistant|tool)$/.test(messages[i - 1]?.role ?? '')) {
      refuse(
        "Invalid parameter: messages with role 'tool' must be a response to a preceding message with 'tool_calls'.",
        { param: `messages.[${i}].role` },
      );
    }
    // Finds where the results behind this message stop. Say message 1 calls a and b, message 2
    // answers a and message 3 is from the user: end is 3, only a is answered, and b is reported
    // missing.
    const end = messages.findIndex(({ role }, k) => k > i && role !== 'tool');
    // When results run to the end of the conversation, findIndex gives -1. Passing that to slice
    // would cut off the last result, hence undefined.
    const answered = messages.slice(i + 1, end < 0 ? undefined : end).map(({ tool_call_id: id }) => id);
    const missing = callsOf(message).filter(({ id }) => !answered.includes(id));
    if (missing.length > 0) {
      refuse(
        "An assistant message with 'tool_calls' must be followed by tool messages responding to each 'tool_call_id'. " +
          `The following tool_call_ids did not have response messages: ${missing.map(({ id }) => id).join(', ')}`,
        { param: 'messages' },
      );
    }
  }
};

/**
 * One to 64 letters, digits, underscores or hyphens. The empty name fails too, and so does a name
 * with a dot.
 */
const NAME = /^[a-zA-Z0-9_-]{1,64}$/;

/**
 * Checks the offered tools and also the calls in the history, since a conversation may bring names
 * from another provider.
 */
const plainNames: ChatRule = ({ messages, tools = [] }) => {
  // Each name travels with its path in the body, so that the refusal can point at it. Tools stand
  // first and are therefore reported before calls.
  const names = [
    ...tools.map((tool, i) => ({ param: `tools[${i}].function.name`, name: tool.function.name })),
    ...messages.flatMap((message, i) =>
      callsOf(message).map((call, j) => ({
        param: `messages[${i}].tool_calls[${j}].function.name`,
        name: call.function.name,
      })),
    ),
  ];
  const odd = names.find(({ name }) => !NAME.test(name));
  if (odd) {
    refuse(
      `Invalid '${odd.param}': string does not match pattern. Expected a string that matches the pattern '^[a-zA-Z0-9_-]+$'.`,
      { param: odd.param, code: 'invalid_value' },
    );
  }
};

/**
 * Arguments arrive as a string and must parse. The empty string does not, so a call without
 * arguments has to bring {}.
 */
const argumentsAsJson: ChatRule = ({ messages }) => {
  for (const call of messages.flatMap(callsOf)) {
    try {
      JSON.parse(call.function.arguments);
    } catch {
      refuse(`Invalid arguments of tool call ${call.id}: no valid JSON.`);
    }
  }
};

/**
 * The shared check wants the functions themselves, so the wrapper around each is taken off first;
 * the path still names it, as in tools[0].function.parameters.
 */
const plainSchemas: ChatRule = ({ tools = [] }) =>
  checkSchemas(
    tools.map((tool) => tool.function),
    (index) => `tools[${index}].function.parameters`,
  );

/** What nearly all of them refuse. */
export const usual: readonly ChatRule[] = [plainNames, plainSchemas, answeredCalls, argumentsAsJson];

/** Takes pictures of the usual kinds, up to this size. */
export const picturesUpTo =
  (maxBytes: number): ChatRule =>
  ({ messages }) => {
    for (const { image_url: image } of messages.flatMap(partsOf)) {
      // The picture may be a bare string or an object with a url. Parts without one become the
      // empty string, for which dataIn gives undefined, as it does for ordinary web addresses.
      // Only embedded data is examined.
      const base64 = dataIn((typeof image === 'string' ? image : image?.url) ?? '');
      if (base64 === undefined) continue;
      // Judged by how the data begins and not by the label in the URL, so a PNG labelled as JPEG
      // passes.
      if (!typeOfPicture(base64)) {
        refuse(
          "You uploaded an unsupported image. Please make sure your image has of one of the following formats: ['png', 'jpeg', 'gif', 'webp'].",
          { code: 'invalid_image_format' },
        );
      }
      // The size is that of the decoded picture, reckoned from the length of the base64: 8
      // characters without padding are 6 bytes. Exactly the limit still passes.
      if (bytesOf(base64) > maxBytes) refuse(`Image is too large: ${bytesOf(base64)} bytes, at most ${maxBytes}.`);
    }
  };

/**
 * Refuses any part that is not text, so files are covered as well as pictures. Plain string
 * content has no parts and passes.
 */
const noPictures: ChatRule = ({ messages }) => {
  for (const [i, message] of messages.entries()) {
    const odd = partsOf(message).find(({ type }) => type !== 'text');
    if (odd) {
      // The column is made up from the index of the message, for example 201 for message 2; it
      // does not point into the real body.
      refuse(
        `Failed to deserialize the JSON body into the target type: messages[${i}]: unknown variant \`${odd.type}\`, expected \`text\` at line 1 column ${i * 100 + 1}`,
      );
    }
  }
};

/** People's own servers read no files. Some say what they take instead, others nothing. */
const noFiles =
  (refusalOf: (type: string, model: string) => Refusal): ChatRule =>
  ({ messages }, model) => {
    // Text and pictures pass here. The first other part decides, and its type and the model go to
    // refusalOf, so each server can find its own words and status.
    const odd = messages.flatMap(partsOf).find(({ type }) => !/^(text|image_url)$/.test(type));
    if (odd) throw refusalOf(odd.type, model);
  };

export const llamaServer: readonly ChatRule[] = [noFiles(() => new Refusal(400, 'unsupported content[].type'))];

const TEXT_OR_PICTURE =
  "Invalid 'content': 'content' objects must have a 'type' field that is either 'text' or 'image_url'.";

export const lmStudio: readonly ChatRule[] = [noFiles(() => new Refusal(400, TEXT_OR_PICTURE))];

/**
 * Joins two complaints, one for each kind of part that would have been accepted, each with its
 * field on one line and the reason on the next.
 */
const MISSING_FIELDS = ['TextParam.text', 'ImageParam.image_url']
  .map((field) => `1.ChatCompletionContentPart${field}\n  Field required [type=missing]`)
  .join('\n');

/**
 * The model stands for the age of the server: the older one answers 501 and names the type, the
 * others 400 with the list of missing fields.
 */
export const vllm: readonly ChatRule[] = [
  noFiles((type, model) =>
    model === 'on-an-older-server'
      ? new Refusal(501, `Unknown part type: ${type}`, { type: 'NotImplementedError' })
      : new Refusal(400, MISSING_FIELDS, { type: 'BadRequestError' }),
  ),
  ({ messages }, model) => {
    // Pictures got past the rule above, as it lets image_url through. Only the model text-only
    // refuses them, which lets one server show both cases.
    const hasPicture = messages.flatMap(partsOf).some(({ type }) => type === 'image_url');
    if (hasPicture && model === 'text-only') {
      refuse(`${model} is not a multimodal model`, { type: 'BadRequestError' });
    }
  },
];

/**
 * Depends on the model: gpt-5.5 and names such as o3 match, while gpt-4.1 and small-context may
 * still use max_tokens.
 */
const renamedLimit: ChatRule = ({ max_tokens: limit }, model) => {
  if (limit !== undefined && /^(gpt-[5-9]|o\d)/.test(model)) {
    refuse(
      "Unsupported parameter: 'max_tokens' is not supported with this model. Use 'max_completion_tokens' instead.",
      { param: 'max_tokens', code: 'unsupported_parameter' },
    );
  }
};

/**
 * Forty characters pass, 41 do not. This concerns ids made elsewhere: functions. with a tool name
 * of 30 characters and :0 comes to 42.
 */
const shortCallIDs: ChatRule = ({ messages }) => {
  for (const [i, message] of messages.entries()) {
    for (const [j, { id }] of callsOf(message).entries()) {
      if (id.length > 40) {
        refuse(
          `Invalid 'messages[${i}].tool_calls[${j}].id': string too long. Expected a string with maximum length 40, but got a string with length ${id.length} instead.`,
          { code: 'string_above_max_length' },
        );
      }
    }
  }
};

export const openai: readonly ChatRule[] = [renamedLimit, shortCallIDs, checkNumber];

/**
 * Thinking is on by default: only an explicit disabled turns it off, and a missing field counts as
 * thinking.
 */
const isThinking = ({ thinking }: ChatBody) => thinking?.type !== 'disabled';

/** Whoever thinks decides alone whether to call a tool. */
const forcedCall = (body: ChatBody) => {
  // Gives the word for the kind of force, or undefined when nothing is forced or nobody thinks.
  // Values such as auto and none force nothing. One caller puts the word into its message, the
  // other only asks whether there is one.
  const { tool_choice: choice } = body;
  if (!isThinking(body)) return undefined;
  if (choice === 'required') return 'required';
  return typeof choice === 'object' && choice.type === 'function' ? 'specified' : undefined;
};

export const deepseek: readonly ChatRule[] = [
  noPictures,
  (body) => {
    if (forcedCall(body)) refuse('Thinking mode does not support this tool_choice');
  },
  (body) => {
    // Looks through the whole history, not just the newest turn. An empty string counts as present
    // here, unlike in the moonshot rule below.
    const isMissing = body.messages.some(
      (message) => callsOf(message).length > 0 && typeof message.reasoning_content !== 'string',
    );
    if (isThinking(body) && isMissing) {
      refuse('The `reasoning_content` in the thinking mode must be passed back to the API.', {
        code: 'invalid_request_error',
      });
    }
  },
];

export const moonshot: readonly ChatRule[] = [
  (body, model) => {
    const choice = forcedCall(body);
    if (choice && model.startsWith('kimi')) refuse(`tool_choice '${choice}' is incompatible with thinking enabled`);
  },
  (body, model) => {
    // Empty thoughts count as missing here. The index is that of the first such message and can be
    // 0, so the test below must be at >= 0 and not a plain truth test.
    const at = body.messages.findIndex((message) => callsOf(message).length > 0 && !message.reasoning_content);
    if (model.startsWith('kimi') && isThinking(body) && at >= 0) {
      refuse(`thinking is enabled but reasoning_content is missing in assistant tool call message at index ${at}`);
    }
  },
];

/**
 * The permitted keys, separated by spaces: first for the body, then for a message of each role. A
 * new field has to be added under its kind or the request is refused.
 */
const MISTRAL_FIELDS: Record<string, string> = {
  body: 'model messages stream temperature top_p max_tokens stop random_seed response_format tools tool_choice presence_penalty frequency_penalty n prediction parallel_tool_calls prompt_mode reasoning_effort safe_prompt metadata guardrails prompt_cache_key',
  system: 'role content',
  user: 'role content',
  assistant: 'role content tool_calls prefix',
  tool: 'role content name tool_call_id',
};

/**
 * Lists each key that the kind does not permit, with its path and value. A role without an entry,
 * such as developer, permits nothing, so even its role and content are listed.
 */
const foreignFields = (record: object, kind: string, place: readonly (string | number)[]) =>
  Object.entries(record)
    .filter(([key]) => !MISTRAL_FIELDS[kind]?.split(' ').includes(key))
    .map(([key, input]: [string, unknown]) => ({
      type: 'extra_forbidden',
      loc: [...place, key],
      msg: 'Extra inputs are not permitted',
      input,
    }));

export const mistral: readonly ChatRule[] = [
  (body) => {
    // Collects everything before refusing, so one answer names all foreign fields. Thoughts left
    // in message 2 appear at body, messages, 2, assistant, reasoning_content. This refusal carries
    // an object in place of a sentence.
    const detail = [
      ...foreignFields(body, 'body', ['body']),
      ...body.messages.flatMap((message, i) =>
        foreignFields(message, message.role, ['body', 'messages', i, message.role]),
      ),
    ];
    if (detail.length > 0) throw new Refusal(422, { detail });
  },
  ({ messages }) => {
    // Exactly nine letters or digits, as this provider's own callID makes them. An id like call_
    // with 24 letters fails by its length and its underscore.
    const odd = messages.flatMap(callsOf).find(({ id }) => !/^[a-zA-Z0-9]{9}$/.test(id));
    if (odd) {
      refuse(`Tool call id was ${odd.id} but must be a-z, A-Z, 0-9, with a length of 9.`, {
        type: 'invalid_function_call',
        code: '3280',
      });
    }
  },
  ({ messages }) => {
    const order = { type: 'invalid_request_message_order', code: '3230' };
    // Only direct neighbours count: results must be followed by an assistant message before the
    // user speaks again.
    const isOdd = messages.some(({ role }, i) => role === 'user' && messages[i - 1]?.role === 'tool');
    if (isOdd) refuse("Unexpected role 'user' after role 'tool'", order);
    // The last message must leave something to answer. An assistant message may stand there only
    // with prefix set, to be continued; an empty conversation has no last message and passes.
    const last = messages.at(-1);
    if (last?.role === 'assistant' && !last.prefix) {
      refuse('Expected last role User or Tool (or Assistant with prefix True) for serving but got assistant', order);
    }
  },
];

export const groq: readonly ChatRule[] = [
  ({ messages }, model) => {
    // Models matching gpt-oss or qwen3 may get their thoughts back under reasoning, others under
    // neither name. Nobody takes reasoning_content.
    const foreign = /gpt-oss|qwen3/.test(model) ? ['reasoning_content'] : ['reasoning_content', 'reasoning'];
    for (const [i, message] of messages.entries()) {
      // Asks whether the key is there and not what it holds, so a field sent as null is refused
      // too.
      const odd = foreign.find((key) => key in message);
      if (odd) {
        refuse(
          `'messages.${i}' : for 'role:${message.role}' the following must be satisfied[('messages.${i}' : property '${odd}' is unsupported)]`,
        );
      }
    }
  },
];

export const openrouter: readonly ChatRule[] = [
  /** The provider behind the router wants the signature of its own model. */
  ({ messages }, model) => {
    // Only the current turn is checked, so older calls may lack a signature. Without a user
    // message the index is -1, and the slice then begins at 0 and covers everything.
    const since = messages.findLastIndex(({ role }) => role === 'user');
    for (const message of messages.slice(since + 1)) {
      // Of calls made side by side only the first is looked at, so one signature is enough for the
      // message.
      const [call] = callsOf(message);
      const signature = message.reasoning_details?.find(({ type }) => type === 'reasoning.encrypted');
      // The id of the call is checked together with the signature, so the client must send back
      // both as they came. Models other than gemini-3 need none.
      if (call && /gemini-3/.test(model) && !isSigned('openrouter', call.id, signature?.data)) {
        const raw = `Gemini models require OpenRouter reasoning details to be preserved in each request. Upstream error: Function call is missing a thought_signature in functionCall parts. Additional data, function call \`default_api:${call.function.name}\`.`;
        refuse('Provider returned error', { metadata: { raw, provider_name: 'Google AI Studio' } });
      }
    }
  },
];
