// What the messages format refuses.
import type { Rule } from '../formats/Format';
import { type Block, blocksOf, isNew, type MessagesBody, signPrefix } from '../formats/messages';
import { bytesOf, longestSideOf, typeOfPicture } from '../pictures';
import { refuse } from '../Refusal';
import { isSigned } from '../signatures';
import { unknownTypeIn } from './schemas';

type MessagesRule = Rule<MessagesBody>;

const FIELDS =
  'model messages max_tokens stream system tools tool_choice thinking temperature top_p top_k stop_sequences metadata service_tier container context_management mcp_servers output_config output_format cache_control speed inference_geo';

const knownFields: MessagesRule = (body) => {
  // The key must match exactly; a camel-case spelling such as `maxTokens` is an extra input here.
  const odd = Object.keys(body).find((key) => !FIELDS.split(' ').includes(key));
  if (odd) refuse(`${odd}: Extra inputs are not permitted`);
  // A limit of 0 is refused in the same way as a missing one.
  if (!body.max_tokens) refuse('max_tokens: Field required');
};

/**
 * What is refused depends on isNew: new models take neither a forced tool choice nor a thinking
 * type of `enabled`, the others take no `block_binding`. The budget is compared for the others
 * alone.
 */
const thinkingThatFits: MessagesRule = ({ thinking, max_tokens: limit = 0, tool_choice: choice }, model) => {
  const isForced = choice?.type === 'any' || choice?.type === 'tool';
  if (isForced && isNew(model)) refuse('tool_choice: type "tool" and "any" are not supported for this model.');
  if (thinking?.block_binding && !isNew(model)) refuse('thinking.block_binding: Extra inputs are not permitted');
  // Without thinking, or with another type such as `adaptive`, there is no budget to compare.
  if (thinking?.type !== 'enabled') return;
  if (isNew(model)) {
    refuse(
      '"thinking.type.enabled" is not supported for this model. Use "thinking.type.adaptive" and "output_config.effort" to control thinking behavior.',
    );
  }
  // The budget must stay below the limit: 1024 against a `max_tokens` of 1024 is refused, against
  // 1025 it passes. A missing budget counts as 0.
  if ((thinking.budget_tokens ?? 0) >= limit) refuse('`max_tokens` must be greater than `thinking.budget_tokens`.');
  // New models with a forced choice were refused further up, so this concerns the others, which
  // may force a tool as long as thinking is not enabled.
  if (isForced) refuse('Thinking may not be enabled when tool_choice forces tool use.');
};

const plainSchemas: MessagesRule = ({ tools = [] }) => {
  for (const [i, { input_schema: schema }] of tools.entries()) {
    const at = `tools.${i}.custom.input_schema`;
    if (Object.keys(schema?.properties ?? {}).some((name) => !/^[a-zA-Z0-9_.-]{1,64}$/.test(name)))
      refuse(`${at}.properties: Property keys should match pattern '^[a-zA-Z0-9_.-]{1,64}$'`);
    // Looks at the types of the schema's direct properties; a wrong type nested deeper is not
    // noticed.
    if (unknownTypeIn(schema)) {
      refuse(
        `${at}: JSON schema is invalid. It must match JSON Schema draft 2020-12 (https://json-schema.org/draft/2020-12). Learn more about tool use at https://docs.claude.com/en/docs/tool-use.`,
      );
    }
  }
};

const wholeBlocks: MessagesRule = ({ messages }) => {
  // An empty list of messages has no first role and is refused here too.
  if (messages[0]?.role !== 'user') refuse('messages: first message must use the "user" role');
  for (const [i, message] of messages.entries()) {
    if (blocksOf(message).length === 0)
      refuse(`messages.${i}: all messages must have non-empty content except for the optional final assistant message`);
    for (const [j, block] of blocksOf(message).entries()) checkBlock(block, `messages.${i}.content.${j}`);
  }
  if (messages.at(-1)?.role === 'assistant')
    refuse('This model does not support assistant message prefill. The conversation must end with a user message.');
};

/**
 * Missing fields default to empty strings, so a `tool_use` without an id or a name fails its
 * pattern instead of throwing. Blocks inside a tool result go through the same checks, with the
 * place lengthened by their position.
 */
function checkBlock({ type, text = '', id = '', name = '', source, content }: Block, at: string): void {
  // Has to come before the check for whitespace, which an empty text would also fail, but with the
  // other message.
  if (type === 'text' && text === '') refuse(`${at}.text: text content blocks must be non-empty`);
  if (type === 'text' && text.trim() === '') refuse(`${at}: text content blocks must contain non-whitespace text`);
  if (type === 'tool_use' && !/^[a-zA-Z0-9_-]+$/.test(id))
    refuse(`${at}.tool_use.id: String should match pattern '^[a-zA-Z0-9_-]+$'`);
  if (type === 'tool_use' && !/^[a-zA-Z0-9_-]{1,200}$/.test(name))
    refuse(`${at}.tool_use.name: String should match pattern '^[a-zA-Z0-9_-]{1,200}$'`);
  if (type === 'image' && source?.type === 'base64') checkPicture(source, `${at}.image.source.base64`);
  if (type === 'tool_result' && typeof content === 'object') {
    for (const [k, part] of content.entries()) checkBlock(part, `${at}.tool_result.content.${k}`);
  }
}

const MAX_BYTES = 5 * 1024 * 1024;

/**
 * The type is read from the data and then held against the label, so a JPEG labelled `image/png`
 * is refused. Data of no known type has to be refused first, or the second message would name an
 * undefined type.
 */
function checkPicture({ media_type: label, data }: NonNullable<Block['source']>, at: string): void {
  const type = typeOfPicture(data);
  if (!type) refuse(`${at}: Could not process image`);
  if (type !== label)
    refuse(`${at}: The image was specified using the ${label} media type, but the image appears to be a ${type} image`);
  if (bytesOf(data) > MAX_BYTES)
    refuse(`${at}: image exceeds 5 MB maximum: ${bytesOf(data)} bytes > ${MAX_BYTES} bytes`);
}

const manyPictures: MessagesRule = ({ messages }) => {
  // Opens a block with a list of content, so that pictures inside tool results count along with
  // those that stand directly in a message.
  const partsOf = (block: Block) => (typeof block.content === 'object' ? block.content : [block]);
  const pictures = messages
    .flatMap(blocksOf)
    .flatMap(partsOf)
    .filter(({ type }) => type === 'image');
  // Both conditions must hold: 20 pictures may have any size, while 21 are refused as soon as one
  // of them has a side of 2001 pixels.
  if (pictures.length > 20 && pictures.some(({ source }) => longestSideOf(source?.data ?? '') > 2000))
    refuse(
      'messages: At least one of the image dimensions exceed max allowed size for many-image requests: 2000 pixels',
    );
};

/** Thoughts come back as they were. What another model of the house thought is passed over in silence. */
const genuineThoughts: MessagesRule = (body, model) => {
  // This setting excuses a changed conversation, not a false signature: the check of the thought
  // itself does not look at it.
  const isForgiving = body.thinking?.block_binding?.prefix_mismatch_behavior === 'drop_block';
  for (const [i, message] of body.messages.entries()) {
    for (const [j, { type, thinking = '', signature = '' }] of blocksOf(message).entries()) {
      if (type !== 'thinking') continue;
      const said = `messages.${i}.content.${j}: Invalid \`signature\` in \`thinking\` block`;
      // The part before the dot signs the thought, the part after it the conversation that led
      // there. Base64 contains no dot, so the split cannot cut a signature in two. Without a dot,
      // `prefix` is undefined and the conversation is not compared.
      const [own, prefix] = signature.split('.');
      if (!isSigned('anthropic', thinking, own)) refuse(said);
      if (isNew(model) && prefix && prefix !== signPrefix(body, i) && !isForgiving) {
        refuse(
          `${said}. The block is bound to a different conversation. Remove the block, or set \`thinking.block_binding.prefix_mismatch_behavior\` to "drop_block". That setting requires the \`thinking-binding-controls-2026-08-01\` value in the \`anthropic-beta\` header.`,
        );
      }
    }
  }
};

/**
 * Goes through the messages once, keeping the ids of the calls met so far. Calls have to be
 * answered in the very next message.
 */
const answeredCalls: MessagesRule = ({ messages }) => {
  const seen = new Set<string | undefined>();
  for (const [i, message] of messages.entries()) {
    const calls = blocksOf(message).filter(({ type }) => type === 'tool_use');
    // After the last message an empty one is assumed, so calls at the end of the conversation
    // count as unanswered.
    const results = blocksOf(messages[i + 1] ?? { role: 'user', content: [] })
      .filter(({ type }) => type === 'tool_result')
      .map(({ tool_use_id: id }) => id);
    const open = calls.filter(({ id }) => !results.includes(id));
    if (open.length > 0) {
      refuse(
        `messages.${i}: \`tool_use\` ids were found without \`tool_result\` blocks immediately after: ${open.map(({ id }) => id).join(', ')}. Each \`tool_use\` block must have a corresponding \`tool_result\` block in the next message.`,
      );
    }
    for (const { id } of calls) {
      // `seen` spans the whole conversation, so an id that comes back many messages later is still
      // a duplicate.
      if (seen.has(id)) refuse(`messages.${i}: \`tool_use\` ids must be unique`);
      seen.add(id);
    }
    // A result that stands in an earlier message than its call is foreign, because the id has not
    // been added yet.
    const foreign = blocksOf(message).find(({ type, tool_use_id: id }) => type === 'tool_result' && !seen.has(id));
    if (foreign) {
      refuse(
        `messages.${i}.content.0: unexpected \`tool_use_id\` found in \`tool_result\` blocks: ${foreign.tool_use_id}. Each \`tool_result\` block must have a corresponding \`tool_use\` block in the previous message.`,
      );
    }
  }
};

/** With a thinking budget, the turn that goes on has to begin with thoughts. */
const thoughtsAtTheBeginning: MessagesRule = ({ messages, thinking }) => {
  if (thinking?.type !== 'enabled') return;
  // Finds where the current turn began. A user message made up of tool results alone continues the
  // turn and is passed over.
  const asked = messages.findLastIndex(
    (message) => message.role === 'user' && blocksOf(message).some(({ type }) => type !== 'tool_result'),
  );
  // When no assistant message follows the question, this is -1, `first` stays undefined and
  // nothing is refused.
  const at = messages.findIndex(({ role }, i) => i > asked && role === 'assistant');
  const [first] = messages[at] ? blocksOf(messages[at]) : [];
  // The pattern matches `thinking` and `redacted_thinking` alike.
  if (first && !/thinking/.test(first.type)) {
    refuse(
      `messages.${at}.content.0.type: Expected \`thinking\` or \`redacted_thinking\`, but found \`${first.type}\`. When \`thinking\` is enabled, a final \`assistant\` message must start with a thinking block (preceeding the lastmost set of \`tool_use\` and \`tool_result\` blocks).`,
    );
  }
};

export const anthropic: readonly MessagesRule[] = [
  knownFields,
  thinkingThatFits,
  plainSchemas,
  wholeBlocks,
  manyPictures,
  genuineThoughts,
  answeredCalls,
  thoughtsAtTheBeginning,
];
