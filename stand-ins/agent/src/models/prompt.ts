// A conversation as a provider's package takes it, also one that other models have led before.
import { createHash } from 'node:crypto';
import type {
  LanguageModelV3FilePart,
  LanguageModelV3Message,
  LanguageModelV3TextPart,
  LanguageModelV3ToolResultOutput,
  SharedV3ProviderOptions,
} from '@ai-sdk/provider';
import type { ModelReference } from '@vorn/agent-client';
import { toModel } from './argumentNames';
import type { ArgumentNames } from './argumentNames';
import type { ConversationEntry, MediaContent, SaidContent, TextContent } from './model';
import type { ModelPackage, PackageName } from './packages';
import { pictureFor } from './pictures';
import { inWords } from './refused';
import { isTagged, withTags } from './taggedThoughts';

export type Target = ModelReference & {
  npm: PackageName;
  habits: ModelPackage;
  /** By tool. */
  argumentNames: ReadonlyMap<string, ArgumentNames>;
};

type Message = Exclude<LanguageModelV3Message, { role: 'system' }>;
type AssistantContent = Extract<Message, { role: 'assistant' }>['content'];
type ToolEntry = Extract<ConversationEntry, { role: 'tool' }>;

export function promptFor(system: string, conversation: ConversationEntry[], target: Target): LanguageModelV3Message[] {
  const messages: Message[] = [];
  /** What the tools of the last answer returned beside their text, for those who want it as words of the person. */
  let media: MediaContent[] = [];
  let callIDs = new Map<string, string>();
  let isForeign = false;

  const addWords = (words: (TextContent | MediaContent)[]) => {
    const content = joinTexts(words.map((word) => wordsOf(word, target)));
    const last = messages.at(-1);
    if (content.length === 0) return;
    // Some models refuse a conversation in which people speak twice, as after a summary.
    if (last?.role === 'user') return void (last.content = joinTexts([...last.content, ...content]));
    // This one wants an answer between a tool and a person.
    if (last?.role === 'tool' && target.npm === '@ai-sdk/mistral') {
      messages.push({ role: 'assistant', content: [{ type: 'text', text: '…' }] });
    }
    messages.push({ role: 'user', content });
  };
  const addMedia = () => {
    addWords(media);
    media = [];
  };
  /** Providers want their own signature for each call since the person spoke. */
  const takeOver = () => {
    if (isForeign && messages.at(-1)?.role === 'tool') addWords([{ type: 'text', text: 'Go on.' }]);
  };

  for (const [index, entry] of conversation.entries()) {
    if (entry.role === 'tool') {
      const result = resultOf(entry, callIDs.get(entry.callID) ?? entry.callID, target);
      const last = messages.at(-1);
      if (last?.role === 'tool') last.content.push(result);
      else messages.push({ role: 'tool', content: [result] });
      if (!target.habits.takesMediaOfTools) media.push(...entry.media);
      continue;
    }
    addMedia();
    if (entry.role === 'user') {
      addWords(entry.content);
      continue;
    }
    const isOwn = entry.model.providerID === target.providerID && entry.model.modelID === target.modelID;
    if (isOwn) takeOver();
    isForeign = !isOwn;
    // Each provider takes only ids of its own form, and some count them anew in each answer.
    const calls = isOwn ? [] : entry.content.flatMap((part) => (part.type === 'call' ? part.callID : []));
    callIDs = new Map(calls.map((callID) => [callID, shortID(`${index} ${callID}`)]));
    const content = entry.content.flatMap((part) => partOf(part, isOwn, callIDs, target));
    if (content.some(({ type }) => type !== 'reasoning')) {
      messages.push({ role: 'assistant', content: withThoughts(content, target) });
    }
  }
  addMedia();
  takeOver();
  return markForCache([{ role: 'system', content: system }, ...messages], target);
}

/** Some providers keep in their cache only what ends at a mark. */
function markForCache(prompt: LanguageModelV3Message[], { npm, modelID, habits }: Target): LanguageModelV3Message[] {
  if (!habits.marksCache?.(modelID)) return prompt;
  const name = npm === '@ai-sdk/anthropic' ? 'anthropic' : 'openrouter';
  const providerOptions: SharedV3ProviderOptions = { [name]: { cacheControl: { type: 'ephemeral' } } };
  // The step before has marked the place where its answer begins: from there the cache is read, however much came since.
  const lastAnswer = prompt.findLastIndex(({ role }) => role === 'assistant');
  const marked = new Set([0, lastAnswer - 1, prompt.length - 1]);
  return prompt.map((message, index) => (marked.has(index) ? { ...message, providerOptions } : message));
}

/** Not every package keeps two texts apart. */
function joinTexts<Part extends { type: string }>(parts: Part[]): Part[] {
  const joined: Part[] = [];
  for (const part of parts.filter((word) => !isBlank(word))) {
    const last = joined.at(-1);
    if (isText(last) && isText(part)) joined.splice(-1, 1, { ...last, text: `${last.text}\n\n${part.text}` });
    else joined.push(part);
  }
  return joined;
}

const isText = <Part extends { type: string }>(part: Part | undefined): part is Part & { text: string } =>
  part?.type === 'text';

const isBlank = (part: { type: string; text?: string }) => part.type === 'text' && part.text?.trim() === '';

const shortID = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 9);

/** Models invent tools, also with names that no provider takes back. */
const nameFor = (tool: string) => tool.replace(/[^\w-]/g, '_').slice(0, 64) || 'unknown';

function partOf(
  part: SaidContent,
  isOwn: boolean,
  callIDs: ReadonlyMap<string, string>,
  { argumentNames }: Target,
): AssistantContent {
  const own = isOwn && part.metadata ? { providerOptions: part.metadata as SharedV3ProviderOptions } : {};
  switch (part.type) {
    case 'call': {
      const { callID, tool } = part;
      const input = toModel(part.input, argumentNames.get(tool));
      return [{ type: 'tool-call', toolCallId: callIDs.get(callID) ?? callID, toolName: nameFor(tool), input, ...own }];
    }
    case 'text':
      return isBlank(part) ? [] : [{ type: 'text', text: part.text, ...own }];
    case 'reasoning':
      if (!isOwn) return [];
      return isTagged(part.metadata)
        ? [{ type: 'text', text: withTags(part.text) }]
        : [{ type: 'reasoning', text: part.text, ...own }];
    case 'refused':
      return [];
  }
}

/** This provider wants thoughts with each call, also with those of others. */
function withThoughts(content: AssistantContent, { npm }: Target): AssistantContent {
  const hasThoughts = content.some((part) => part.type === 'reasoning' && part.text !== '');
  if (npm !== '@ai-sdk/moonshotai' || hasThoughts) return content;
  return [{ type: 'reasoning', text: ' ' }, ...content.filter(({ type }) => type !== 'reasoning')];
}

function resultOf({ tool, output, failed, media }: ToolEntry, toolCallId: string, target: Target) {
  const shown = target.habits.takesMediaOfTools ? media.map((content) => wordsOf(content, target)) : [];
  // One text, as older models of Google take each for the result of a call.
  const text = [output || '(no output)', ...shown.flatMap((part) => (part.type === 'text' ? part.text : []))].join(
    '\n',
  );
  const files = shown.flatMap((part) => (part.type === 'file' ? mediaOf(part) : []));
  const value: LanguageModelV3ToolResultOutput =
    files.length === 0
      ? { type: failed ? 'error-text' : 'text', value: text }
      : { type: 'content', value: [{ type: 'text', text }, ...files] };
  return { type: 'tool-result' as const, toolCallId, toolName: nameFor(tool), output: value };
}

const mediaOf = ({ mediaType, data }: LanguageModelV3FilePart) => ({
  type: mediaType.startsWith('image/') ? ('image-data' as const) : ('file-data' as const),
  data: String(data),
  mediaType,
});

function wordsOf(
  content: TextContent | MediaContent,
  { habits, modelID }: Target,
): LanguageModelV3TextPart | LanguageModelV3FilePart {
  const largest = habits.largestPicture?.(modelID) ?? Infinity;
  if (content.type === 'text' || largest === 0) return { type: 'text', text: inWords(content).text };
  const media = pictureFor(content, largest);
  if (typeof media === 'string') return { type: 'text', text: media };
  return { type: 'file', mediaType: media.mime, data: media.data, filename: media.filename ?? 'file' };
}
