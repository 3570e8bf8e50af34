// What a provider refuses once it refuses with every later request: it would lock the chat for good.
import type { ModelReference } from '@vorn/agent-client';
import { ContextFullError } from './model';
import type { ConversationEntry, MediaContent, ModelCallError, Refusable, SaidContent, TextContent } from './model';

const NAMES_THOUGHTS = /thinking|thought|reasoning|signature|encrypted/i;

const WORDS: Readonly<Record<Refusable, string>> = {
  media: 'the pictures and files',
  thoughts: "the model's thoughts",
};

const isMedia = (content: TextContent | MediaContent) => content.type === 'media';

const has: Readonly<Record<Refusable, (entry: ConversationEntry) => boolean>> = {
  media: (entry) =>
    (entry.role === 'user' && entry.content.some(isMedia)) || (entry.role === 'tool' && entry.media.length > 0),
  thoughts: (entry) =>
    entry.role === 'assistant' && entry.content.some(({ type, metadata }) => type === 'reasoning' || metadata),
};

/** The request itself was wrong, in the eyes of the provider or already of its package. */
const isRefusal = ({ data: { statusCode = 0, metadata, message } }: ModelCallError) =>
  // Local servers call it a failure of their own that a model sees no pictures.
  [400, 413, 415, 422].includes(statusCode) || metadata === undefined || /(image|audio) input/.test(message);

/** What the conversation can go without, and may have been refused for. Each provider has other words for media. */
export function refusedBy(
  failure: ModelCallError,
  conversation: ConversationEntry[],
  refused: ReadonlyMap<Refusable, unknown>,
): Refusable | undefined {
  if (failure instanceof ContextFullError || !isRefusal(failure)) return undefined;
  const possible: Refusable[] = NAMES_THOUGHTS.test(failure.message) ? ['thoughts', 'media'] : ['media'];
  return possible.find((what) => !refused.has(what) && conversation.some(has[what]));
}

export const tellRefused = (what: Refusable, { data }: ModelCallError) =>
  `*The provider refused ${WORDS[what]} of this chat, so the model goes on without them: ${data.message}*`;

/** The conversation without what this model's provider has refused, up to where it did. */
export function withoutRefused(
  conversation: ConversationEntry[],
  refused: ReadonlyMap<Refusable, unknown>,
  { providerID, modelID }: ModelReference,
): ConversationEntry[] {
  const lastRefusalOf = (what: Refusable) =>
    refused.has(what)
      ? conversation.length
      : conversation.findLastIndex(
          (entry) =>
            entry.role === 'assistant' &&
            entry.model.providerID === providerID &&
            entry.model.modelID === modelID &&
            entry.content.some((part) => part.type === 'refused' && part.what === what),
        );
  const [mediaEnd, thoughtsEnd] = [lastRefusalOf('media'), lastRefusalOf('thoughts')];
  if (mediaEnd < 0 && thoughtsEnd < 0) return conversation;
  return conversation.map((entry, index) => {
    if (entry.role === 'assistant') {
      if (thoughtsEnd < 0) return entry;
      // Later signatures may be good, and some models want them. Thoughts without any are refused each time.
      const isGood = ({ metadata }: SaidContent) => metadata && index >= thoughtsEnd;
      return { ...entry, content: entry.content.flatMap((part) => (isGood(part) ? part : withoutThoughts(part))) };
    }
    if (index >= mediaEnd) return entry;
    if (entry.role === 'user') return { ...entry, content: entry.content.map(inWords) };
    const unseen = entry.media.map((media) => inWords(media).text);
    return { ...entry, output: [entry.output, ...unseen].join('\n'), media: [] };
  });
}

const withoutThoughts = ({ metadata: _signed, ...part }: SaidContent): SaidContent[] =>
  part.type === 'reasoning' ? [] : [part];

/** What stands in the place of something that the model cannot see. */
export const inWords = (content: TextContent | MediaContent): TextContent =>
  content.type === 'text' ? content : { type: 'text', text: `(You cannot see ${content.filename ?? 'this file'}.)` };
