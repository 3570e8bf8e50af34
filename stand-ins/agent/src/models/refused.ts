// What a provider refuses once it refuses with every later request: it would lock the chat for good.
import type { ModelReference } from '@vorn/agent-client';
import { ContextFullError } from './model';
import type { ConversationEntry, MediaContent, ModelCallError, Refusable, SaidContent, TextContent } from './model';

/** What this request goes without, and why. */
export type Refused = Map<Refusable, ModelCallError>;

type Kind = {
  what: Refusable;
  /** How the person reads of it. */
  words: string;
  /** Each provider has other words for it. */
  sign: RegExp;
  isIn: (entry: ConversationEntry) => boolean;
};

const isPicture = ({ mime }: MediaContent) => mime.startsWith('image/');
const mediaOf = (entry: ConversationEntry) => {
  if (entry.role === 'assistant') return [];
  return entry.role === 'tool' ? entry.media : entry.content.filter((content) => content.type === 'media');
};

const FILES: Kind = {
  what: 'files',
  words: 'the files of this chat',
  // Some only say what they take instead: "image_url".
  sign: /non-image|(?<!image )\bfiles?\b|\bpdf\b|\baudio\b|\bdocuments?\b|(media|mime) type(?![^.]*\bimage)|image_url|input_image/i,
  isIn: (entry) => !mediaOf(entry).every(isPicture),
};
const PICTURES: Kind = {
  what: 'pictures',
  words: 'the pictures of this chat',
  sign: /\bimages?\b|image_url|input_image|picture|\bvision\b/i,
  isIn: (entry) => mediaOf(entry).some(isPicture),
};
const THOUGHTS: Kind = {
  what: 'thoughts',
  words: 'its earlier thoughts',
  sign: /thinking|thought|reasoning|signature|encrypted/i,
  isIn: (entry) =>
    entry.role === 'assistant' && entry.content.some(({ type, metadata }) => type === 'reasoning' || metadata),
};
/** More models see pictures than files, so where either may be meant, the files go first. */
const KINDS = [FILES, PICTURES, THOUGHTS];

/** So many pictures a provider takes as they are. Of more, none may be large. */
const MOST_PICTURES = 20;
/** What then stays of them leaves room for later ones. */
const FEW_PICTURES = 10;

/** What goes so that the newest pictures are seen: those of the prompt above all. */
function olderPicturesIn(conversation: ConversationEntry[]): MediaContent[] {
  const picturesOf = (entry: ConversationEntry) => mediaOf(entry).filter(isPicture);
  const prompted = conversation.findLast(({ role }) => role === 'user');
  const kept = Math.max(FEW_PICTURES, prompted ? picturesOf(prompted).length : 0);
  return conversation.flatMap(picturesOf).slice(0, -Math.min(kept, MOST_PICTURES));
}

/** The request itself was wrong, in the eyes of the provider or already of its package. */
const isRefusal = ({ data: { statusCode = 0, metadata, message } }: ModelCallError) =>
  // Local servers call it a failure of their own that a model sees no pictures.
  [400, 413, 415, 422, 501].includes(statusCode) || metadata === undefined || /(image|audio) input/.test(message);

/** What the request, as it was sent, can go without, and may have been refused for. Not always does the provider name it. */
export function refusedBy(
  failure: ModelCallError,
  { conversation, tools }: { conversation: ConversationEntry[]; tools: readonly { name: string }[] },
): { what: Refusable[]; isNamed: boolean } {
  if (failure instanceof ContextFullError || !isRefusal(failure)) return { what: [], isNamed: false };
  const oddTools = toolsNamedBy(failure, tools);
  if (oddTools.length > 0) return { what: oddTools, isNamed: true };
  const most = mostToolsNamedBy(failure);
  if (most < tools.length) return { what: [`tools beyond ${most}`], isNamed: true };
  if (/many-image/i.test(failure.message) && olderPicturesIn(conversation).length > 0)
    return { what: ['older pictures'], isNamed: true };
  const possible = KINDS.filter(({ isIn }) => conversation.some(isIn));
  const named = possible.find(({ sign }) => sign.test(failure.message));
  const kind = named ?? possible.find((unnamed) => unnamed !== THOUGHTS);
  return { what: kind ? [kind.what] : [], isNamed: named !== undefined };
}

const wordsOf = ({ data }: ModelCallError) => {
  const { message, responseBody = '' } = data as { message: string; responseBody?: string };
  return `${message}\n${responseBody}`;
};

/** How many tools the provider takes, if it says so. */
const mostToolsNamedBy = (failure: ModelCallError) =>
  Number(/\btools\b.*?\b(?:maximum|at most)\b\D{0,30}(\d+)/i.exec(wordsOf(failure))?.[1]);

/** By its place in the request, where Google counts within a first group, or by its name. */
const TOOL_IN_REFUSAL =
  /function_declarations\[(\d+)|\btools(?:[.[]|\\?['"], ?)(\d+)(?!\d|\]?\.function_declarations)|(?:schema for (?:function|tool)\W+|`(?=[\w-]+` functionDeclaration))([\w-]+)/gi;

function toolsNamedBy(failure: ModelCallError, tools: readonly { name: string }[]): Refusable[] {
  const found = [...wordsOf(failure).matchAll(TOOL_IN_REFUSAL)].flatMap(([, grouped, counted, name]) => {
    const tool = name ? tools.find((known) => known.name === name) : tools[Number(grouped ?? counted)];
    return tool ? (`tool ${tool.name}` as const) : [];
  });
  return [...new Set(found)];
}

/**
 * What the person has not read since the prompt: a model may look at one picture after the other. A provider may name many
 * tools at once, in a message that is as long, or one after the other in the same words.
 */
export function tellRefused(refused: Refused, conversation: ConversationEntry[], model: ModelReference): string {
  const sincePrompt = conversation.slice(conversation.findLastIndex(({ role }) => role === 'user'));
  const told = refusalsIn(sincePrompt, new Map(), model);
  const news = [...refused].filter(([what]) => !told.has(what));
  if (news.length === 0) return '';
  const left = news.map(([what]) => KINDS.find((kind) => kind.what === what)?.words ?? `the ${what}`);
  const reasons = new Set(
    news.map(([what, { data }]) => (mostTools(what) < Infinity ? 'It takes no more.' : data.message)),
  );
  return `The model goes on without ${left.join(', ')}, refused by its provider: ${[...reasons].join(' / ')}`;
}

/** Up to where in the conversation the model's provider has refused each. */
export type Refusals = ReadonlyMap<Refusable, number>;

export function refusalsIn(
  conversation: ConversationEntry[],
  refused: Refused,
  { providerID, modelID }: ModelReference,
): Refusals {
  const ends = new Map<Refusable, number>();
  for (const [index, entry] of conversation.entries()) {
    if (entry.role !== 'assistant' || entry.model.providerID !== providerID || entry.model.modelID !== modelID)
      continue;
    for (const part of entry.content) if (part.type === 'refused') for (const what of part.what) ends.set(what, index);
  }
  for (const what of refused.keys()) ends.set(what, conversation.length);
  return ends;
}

const mostTools = (what: Refusable) => Number(/^tools beyond (\d+)$/.exec(what)?.[1] ?? Infinity);

/** The first ones matter most. */
export function withoutRefusedTools<Tool extends { name: string }>(tools: Tool[], refusals: Refusals): Tool[] {
  const most = Math.min(...[...refusals.keys()].map(mostTools));
  return tools.filter(({ name }) => !refusals.has(`tool ${name}`)).slice(0, most);
}

/** The conversation without what was refused, up to where it was. */
export function withoutRefused(conversation: ConversationEntry[], refusals: Refusals): ConversationEntry[] {
  if (refusals.size === 0) return conversation;
  const endOf = (what: Refusable) => refusals.get(what) ?? -1;
  const thoughtsEnd = endOf('thoughts');
  const older = new Set(olderPicturesIn(conversation.slice(0, Math.max(0, endOf('older pictures')))));
  return conversation.map((entry, index) => {
    if (entry.role === 'assistant') {
      if (thoughtsEnd < 0) return entry;
      // Later signatures may be good, and some models want them. Thoughts without any are refused each time.
      const isGood = ({ metadata }: SaidContent) => metadata && index >= thoughtsEnd;
      return { ...entry, content: entry.content.flatMap((part) => (isGood(part) ? part : withoutThoughts(part))) };
    }
    const isUnseen = (content: TextContent | MediaContent) =>
      content.type === 'media' && (older.has(content) || index < endOf(isPicture(content) ? 'pictures' : 'files'));
    if (!mediaOf(entry).some(isUnseen)) return entry;
    if (entry.role === 'user') {
      return { ...entry, content: entry.content.map((content) => (isUnseen(content) ? inWords(content) : content)) };
    }
    const unseen = entry.media.filter(isUnseen).map((media) => inWords(media).text);
    return {
      ...entry,
      output: [entry.output, ...unseen].join('\n'),
      media: entry.media.filter((media) => !isUnseen(media)),
    };
  });
}

const withoutThoughts = ({ metadata: _signed, ...part }: SaidContent): SaidContent[] =>
  part.type === 'reasoning' ? [] : [part];

/** What stands in the place of something that the model cannot see. */
export const inWords = (content: TextContent | MediaContent): TextContent =>
  content.type === 'text' ? content : { type: 'text', text: `(You cannot see ${content.filename ?? 'this file'}.)` };
