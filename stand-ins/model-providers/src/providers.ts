// The providers: where they stand, what they offer, what they refuse, and in which words.
import { chat } from './formats/chat';
import type { Format, RequestBody } from './formats/Format';
import { uniqueLetters } from './formats/frames';
import { generateContent } from './formats/generateContent';
import { messages } from './formats/messages';
import { responses } from './formats/responses';
import { Refusal } from './Refusal';
import * as chatRules from './rules/chat';
import { google } from './rules/generateContent';
import { anthropic } from './rules/messages';

/**
 * All that differs between providers is data or a small function here. Optional fields describe
 * departures from the usual behaviour, so an entry without them is the plain case.
 */
export interface Provider {
  path: string;
  keyHeader?: string;
  needsNoKey?: boolean;
  /** How it refuses a key. */
  badKey?: readonly [status: number, message: string];
  /** Each with the tokens that it can keep in mind. */
  models: Record<string, number>;
  /** By the path of their requests. */
  formats: Record<string, Format>;
  /** Where chat completions have the thoughts. */
  thoughts?: 'reasoning' | 'reasoning_content' | 'details' | 'parts' | 'text';
  /** Its events are not quite as they should be. */
  isCareless?: boolean;
  /** Calls come in one piece. */
  wholeCalls?: boolean;
  /** Otherwise only whoever asks learns how many tokens were used. */
  tellsUsage?: 'always' | 'x_groq';
  /** Stands before the first event. */
  comment?: string;
  /**
   * Asked with the model and the body, as some providers decide by the name, some by a switch in
   * the request, and some by both.
   */
  thinks(model: string, body: ThinkingBody): boolean;
  callID(name: string, index: number): string;
  /**
   * Puts a refusal into the provider's own JSON. The Refusal carries status, words and details;
   * each provider picks the details that its form has room for and drops the rest.
   */
  bodyOf(refusal: Refusal): object;
  /**
   * Makes the refusal without sending it. Limit and tokens come in as numbers because many
   * providers quote both in their message.
   */
  tooLong(limit: number, tokens: number): Refusal;
}

type ThinkingBody = RequestBody & { thinking?: { type: string }; reasoning_effort?: string };

const MEGABYTE = 1024 * 1024;
const { picturesUpTo, usual } = chatRules;

/** Each provider also has a model that keeps little in mind, to see a conversation become too long. */
const SMALL = { 'small-context': 16_000 };

/**
 * Below 500 the request is to blame, from 500 on the server. This is the fallback for refusals
 * that bring no type.
 */
const typeOf = (status: number) => (status < 500 ? 'invalid_request_error' : 'server_error');
/**
 * Codes for refusals that bring none. A status missing here, such as 400 or 500, gets null.
 */
const CODES: Record<number, string> = { 401: 'invalid_api_key', 429: 'rate_limit_exceeded' };

/**
 * Details of the refusal win over what the status suggests. A 429 without details becomes type
 * invalid_request_error, param null and code rate_limit_exceeded.
 */
const plainBody = ({ status, said, details }: Refusal) => ({
  error: {
    message: said,
    type: details.type ?? typeOf(status),
    param: details.param ?? null,
    code: details.code ?? CODES[status] ?? null,
  },
});

/**
 * A status that is missing here, such as 400 or 413, falls back to invalid_request_error where the
 * body is made.
 */
const ANTHROPIC_TYPES: Record<number, string> = {
  401: 'authentication_error',
  404: 'not_found_error',
  429: 'rate_limit_error',
  500: 'api_error',
  503: 'overloaded_error',
  529: 'overloaded_error',
};
/**
 * Anything else becomes INVALID_ARGUMENT. That covers the 400 which this provider has for a bad
 * key, so the 401 here is not what its badKey leads to.
 */
const GOOGLE_STATES: Record<number, string> = {
  401: 'UNAUTHENTICATED',
  404: 'NOT_FOUND',
  429: 'RESOURCE_EXHAUSTED',
  500: 'INTERNAL',
  503: 'UNAVAILABLE',
};
/**
 * Looked up after the refusal's own type and before typeOf, so a 500 still ends as server_error.
 */
const MOONSHOT_TYPES: Record<number, string> = { 429: 'rate_limit_reached_error', 503: 'engine_overloaded_error' };

/**
 * Takes whole lists of rules and joins them in the order given. A provider whose own words should
 * come before the usual ones puts its list first, as mistral does. The result is an object by
 * path, so it can be spread beside other formats, as for openai.
 */
const chatOnly = (...rules: Parameters<typeof chat>[0][]) => ({ '/chat/completions': chat(rules.flat()) });
/**
 * Ignores name and index. With its prefix of 5 the id has 29 characters, which stays within the 40
 * that the openai rules allow.
 */
const callID = () => `call_${uniqueLetters(24)}`;
/**
 * The number of tokens appears twice, since the whole request is put down to the messages and
 * nothing to the completion.
 */
const maximum = (limit: number, tokens: number) =>
  `This model's maximum context length is ${limit} tokens. However, you requested ${tokens} tokens (${tokens} in the messages, 0 in the completion). Please reduce the length of the messages or completion.`;

/** They keep what they say, each for itself. */
export const createProviders = (): Record<string, Provider> => ({
  openai: {
    path: '/openai/v1',
    models: { 'gpt-5.5': 400_000, 'gpt-4.1': 1_000_000, ...SMALL },
    formats: { '/responses': responses(), ...chatOnly(usual, chatRules.openai, [picturesUpTo(50 * MEGABYTE)]) },
    // Chat completions keep the thoughts to themselves.
    thinks: (model, { input }) => input !== undefined && model !== 'gpt-4.1',
    callID,
    bodyOf: plainBody,
    // Neither number is told, so a client can recognise this case by the code alone.
    tooLong: () =>
      new Refusal(400, 'Your input exceeds the context window of this model. Please adjust your input and try again.', {
        code: 'context_length_exceeded',
        param: 'input',
      }),
  },
  anthropic: {
    path: '/anthropic/v1',
    keyHeader: 'x-api-key',
    badKey: [401, 'invalid x-api-key'],
    models: { 'claude-sonnet-4-5': 200_000, 'claude-opus-4-8': 1_000_000, 'claude-opus-5-5': 1_000_000, ...SMALL },
    formats: { '/messages': messages(anthropic) },
    thinks: () => true,
    // The prefix differs from that of the chat providers, so an id shows which kind of provider it
    // came from.
    callID: () => `toolu_${uniqueLetters(24)}`,
    bodyOf: ({ status, said }) => ({
      type: 'error',
      error: { type: ANTHROPIC_TYPES[status] ?? 'invalid_request_error', message: said },
      request_id: `req_${uniqueLetters(20)}`,
    }),
    // Both numbers stand in the sentence: 17000 tokens for the small model read "17000 tokens >
    // 16000 maximum".
    tooLong: (limit, tokens) => new Refusal(400, `prompt is too long: ${tokens} tokens > ${limit} maximum`),
  },
  google: {
    path: '/google/v1beta',
    keyHeader: 'x-goog-api-key',
    badKey: [400, 'API key not valid. Please pass a valid API key.'],
    models: { 'gemini-3.1-pro-preview': 1_048_576, 'gemini-2.5-flash': 1_048_576, ...SMALL },
    formats: { '/models/*': generateContent(google) },
    thinks: () => true,
    callID: () => uniqueLetters(8),
    // The status is repeated as a number in code, while the field named status holds the word from
    // the table.
    bodyOf: ({ status, said }) => ({
      error: { code: status, message: said, status: GOOGLE_STATES[status] ?? 'INVALID_ARGUMENT' },
    }),
    tooLong: (limit, tokens) =>
      new Refusal(400, `The input token count (${tokens}) exceeds the maximum number of tokens allowed (${limit}).`),
  },
  mistral: {
    path: '/mistral/v1',
    models: { 'mistral-large-latest': 262_144, 'magistral-medium-latest': 131_072, ...SMALL },
    formats: chatOnly(chatRules.mistral, usual, [picturesUpTo(10 * MEGABYTE)]),
    thoughts: 'parts',
    // Models whose name begins with magistral think on every request. The others do so only when
    // the request asks for high effort.
    thinks: (model, { reasoning_effort: effort }) => model.startsWith('magistral') || effort === 'high',
    wholeCalls: true,
    tellsUsage: 'always',
    // Must stay nine characters without a prefix: the mistral rules refuse any other id when the
    // call comes back in the next request.
    callID: () => uniqueLetters(9),
    // Here the error is the body itself and is not wrapped in an error field. The code comes from
    // the details alone; the table of codes by status is not asked.
    bodyOf: ({ status, said, details }) => ({
      object: 'error',
      message: said,
      type: details.type ?? typeOf(status),
      param: null,
      code: details.code ?? null,
    }),
    tooLong: (limit, tokens) =>
      new Refusal(
        400,
        `Prompt contains ${tokens} tokens and 0 draft tokens, too large for model with ${limit} maximum context length`,
        { code: '3051' },
      ),
  },
  deepseek: {
    path: '/deepseek',
    models: { 'deepseek-v4-pro': 1_000_000, 'deepseek-v4-flash': 1_000_000, ...SMALL },
    formats: chatOnly(usual, chatRules.deepseek),
    thoughts: 'reasoning_content',
    // Thinks unless told not to, so a missing field means yes. The isThinking of the chat rules
    // reads the same field the same way; if the two drift apart, a client could be refused for
    // lacking thoughts that it was never given.
    thinks: (_model, { thinking }) => thinking?.type !== 'disabled',
    // The index is padded to two digits: index 3 gives call_03_ and then 22 letters.
    callID: (_name, index) => `call_${String(index).padStart(2, '0')}_${uniqueLetters(22)}`,
    bodyOf: plainBody,
    tooLong: (limit, tokens) => new Refusal(400, maximum(limit, tokens), { code: 'invalid_request_error' }),
  },
  moonshot: {
    path: '/moonshot/v1',
    models: { 'kimi-k2.6': 262_144, 'moonshot-v1-128k': 131_072, ...SMALL },
    formats: chatOnly(usual, chatRules.moonshot, [picturesUpTo(100 * MEGABYTE)]),
    thoughts: 'reasoning_content',
    // Needs both a kimi model and thinking that is not disabled. The moonshot rules test the same
    // two things before they insist on thoughts, so change them together.
    thinks: (model, { thinking }) => model.startsWith('kimi') && thinking?.type !== 'disabled',
    // Nothing here is random: the second call, for a tool named read, is functions.read:1. Equal
    // name and index give an equal id, and a long tool name makes a long id.
    callID: (name, index) => `functions.${name}:${index}`,
    // Has no field for a code or a param, so those details are dropped.
    bodyOf: ({ status, said, details }) => ({
      error: { message: said, type: details.type ?? MOONSHOT_TYPES[status] ?? typeOf(status) },
    }),
    tooLong: (limit, tokens) =>
      new Refusal(400, `Invalid request: Your request exceeded model token limit: ${limit} (requested: ${tokens})`),
  },
  openrouter: {
    path: '/openrouter/api/v1',
    models: { 'google/gemini-3.1-pro-preview': 1_048_576, 'deepseek/deepseek-v4-pro': 1_000_000, ...SMALL },
    formats: chatOnly(usual, chatRules.openrouter),
    thoughts: 'details',
    thinks: () => true,
    tellsUsage: 'always',
    comment: ': OPENROUTER PROCESSING\n\n',
    // The tool's name is part of the id, so its length varies with the tool.
    callID: (name) => `tool_${name}_${uniqueLetters(20)}`,
    // Metadata is added only when the refusal has some. The rule about signatures relies on this:
    // its message just says that the provider returned an error, and the cause is in the metadata.
    bodyOf: ({ status, said, details: { metadata } }) => ({
      error: { message: said, code: status, ...(metadata && { metadata }) },
    }),
    tooLong: (limit, tokens) =>
      new Refusal(
        400,
        `This endpoint's maximum context length is ${limit} tokens. However, you requested about ${tokens} tokens (${tokens} of text input). Please reduce the length of either one, or use the "middle-out" transform to compress your prompt automatically.`,
      ),
  },
  xai: {
    path: '/xai/v1',
    badKey: [400, 'Incorrect API key provided. You can obtain an API key from the console.'],
    models: { 'grok-4.5': 256_000, ...SMALL },
    formats: chatOnly(usual, [picturesUpTo(20 * MEGABYTE)]),
    thoughts: 'reasoning_content',
    thinks: () => true,
    wholeCalls: true,
    callID,
    // The error is a bare string and the code a sentence chosen by the status, so clients cannot
    // read error.message here.
    bodyOf: ({ status, said }) => ({
      code: status < 500 ? 'Client specified an invalid argument' : 'The service is currently unavailable',
      error: said,
    }),
    tooLong: (limit, tokens) =>
      new Refusal(400, `This model's maximum prompt length is ${limit} but the request contains ${tokens} tokens.`),
  },
  groq: {
    path: '/groq/openai/v1',
    models: { 'openai/gpt-oss-120b': 131_072, 'llama-3.3-70b-versatile': 131_072, ...SMALL },
    formats: chatOnly(usual, chatRules.groq, [picturesUpTo(4 * MEGABYTE)]),
    thoughts: 'reasoning',
    // Decided by name alone: gpt-oss thinks, the llama model and small-context do not.
    thinks: (model) => model.includes('gpt-oss'),
    wholeCalls: true,
    tellsUsage: 'x_groq',
    callID: () => uniqueLetters(9),
    bodyOf: plainBody,
    // Who pays nothing may send less in a minute than the models keep in mind.
    tooLong: (limit, tokens) =>
      limit === SMALL['small-context']
        ? new Refusal(
            413,
            `Request too large for model \`small-context\` in organization \`org_01\` service tier \`on_demand\` on tokens per minute (TPM): Limit ${limit}, Requested ${tokens}, please reduce your message size and try again.`,
            { type: 'tokens', code: 'rate_limit_exceeded' },
          )
        : new Refusal(400, 'Please reduce the length of the messages or completion.', {
            code: 'context_length_exceeded',
            param: 'messages',
          }),
  },
  gateway: {
    path: '/gateway/v1',
    needsNoKey: true,
    models: { 'thinking-model': 32_768, ...SMALL },
    formats: chatOnly(chatRules.lmStudio),
    thoughts: 'text',
    isCareless: true,
    thinks: () => true,
    callID,
    // The error is only a string; status and details do not appear in the body.
    bodyOf: ({ said }) => ({ error: said }),
    // How LM Studio says it.
    tooLong: () =>
      new Refusal(
        400,
        'The number of tokens to keep from the initial prompt is greater than the context length. Try to load the model with a larger context length, or provide a shorter input',
      ),
  },
  plain: {
    path: '/plain/v1',
    needsNoKey: true,
    models: { 'local-model': 32_768, ...SMALL },
    formats: chatOnly(chatRules.llamaServer),
    thoughts: 'reasoning_content',
    thinks: () => true,
    callID,
    // Counts are spread into the error itself. A prompt of 17000 tokens for the small model thus
    // shows n_prompt_tokens 17000 and n_ctx 16000 beside the message, as tooLong below provides
    // them.
    bodyOf: ({ status, said, details }) => ({
      error: { code: status, message: said, type: details.type ?? typeOf(status), ...details.counts },
    }),
    tooLong: (limit, tokens) =>
      new Refusal(
        400,
        `request (${tokens} tokens) exceeds the available context size (${limit} tokens), try increasing it`,
        { type: 'exceed_context_size_error', counts: { n_prompt_tokens: tokens, n_ctx: limit } },
      ),
  },
  vllm: {
    path: '/vllm/v1',
    needsNoKey: true,
    models: { 'sees-pictures': 32_768, 'text-only': 32_768, 'on-an-older-server': 32_768, ...SMALL },
    formats: chatOnly(chatRules.vllm),
    thinks: () => true,
    // At 46 characters this id is longer than the 40 that the openai rules accept, so a
    // conversation begun here needs shorter ids to go on there.
    callID: () => `chatcmpl-tool-${uniqueLetters(32)}`,
    // The code is the status as a number, not a word.
    bodyOf: ({ status, said, details }) => ({
      error: { message: said, type: details.type ?? typeOf(status), param: null, code: status },
    }),
    tooLong: (limit, tokens) => new Refusal(400, maximum(limit, tokens), { type: 'BadRequestError' }),
  },
});
