/*
 * Turns the mention tokens in a prompt's text parts into what their sources say they stand for.
 * Each text is parsed into segments, the segments are resolved side by side and joined again in
 * their old order, while files gather in one list for the whole prompt. One context with one time
 * limit serves all mentions, and a failing source costs only its own mention.
 */
import type { PromptPart } from '@vorn/agent-client';
import type { ContributionOf } from '@vorn/kernel';
import type { composerMentionPoint, MentionContext, ResolvedMention } from '@vorn/plugin-chat/contracts';
import { createMentionFormatter, mentionSourceKey, type TextSegment } from './mentionTokens';

export type MentionSource = Pick<ContributionOf<typeof composerMentionPoint>, 'key' | 'metadata' | 'implementation'>;
type MentionPlace = Omit<MentionContext, 'signal'>;
type FilePart = Extract<PromptPart, { type: 'file' }>;

/** For all mentions of a prompt together. */
const RESOLVE_TIMEOUT_MS = 30_000;

/** What the mention stands for; nothing when its source fails: then its label goes out. */
async function resolveMention(
  { key, implementation }: MentionSource,
  { id, label }: { id: string; label: string },
  context: MentionContext,
): Promise<ResolvedMention> {
  // The `await` inside the `try` catches a rejected promise as well as a direct throw. A source
  // without an implementation also ends as an empty result.
  try {
    return (await implementation?.resolve({ id, label }, context)) ?? {};
  } catch (error) {
    console.warn(`[vorn.chat] ${key} could not resolve a mention`, error);
    return {};
  }
}

/** The parts of a prompt as they are sent: each mention as what it stands for, its files at the end. */
export async function resolveMentionsInParts(
  parts: readonly PromptPart[],
  sources: readonly MentionSource[],
  { workSessionId, directory, workspaceId, workspaceFolders }: MentionPlace,
): Promise<PromptPart[]> {
  const sourcesByType = new Map(sources.map((source) => [mentionSourceKey(source.key), source]));
  // Without sources nothing can be resolved: the caller gets a new list with the same parts, and
  // no timer starts.
  if (sourcesByType.size === 0) return [...parts];
  const signal = AbortSignal.timeout(RESOLVE_TIMEOUT_MS);
  const context = { workSessionId, directory, workspaceId, workspaceFolders, signal };
  const files: FilePart[] = [];
  const { parse } = createMentionFormatter(sources);

  // Besides returning text it adds to `files`, in the order in which mentions resolve, which may
  // differ from their order in the text.
  const textOf = async (segment: TextSegment): Promise<string> => {
    if (segment.kind === 'text') return segment.text;
    const source = sourcesByType.get(segment.type);
    const resolved = source ? await resolveMention(source, segment, context) : {};
    files.push(...(resolved.files ?? []).map((file): FilePart => ({ type: 'file', ...file })));
    // `??` lets a source answer with an empty text; only a missing one brings the label.
    return resolved.text ?? segment.label;
  };
  const resolvePart = async (part: PromptPart): Promise<PromptPart> => {
    if (part.type !== 'text') return part;
    const segments = parse(part.text);
    // A part without a known mention is passed on as the same object.
    if (!segments.some(({ kind }) => kind === 'mention')) return part;
    // `Promise.all` keeps the order of the segments, whichever source answers first.
    return { ...part, text: (await Promise.all(segments.map(textOf))).join('') };
  };
  const resolved = await Promise.all(parts.map(resolvePart));
  // `files` is complete only now, after every part has been awaited.
  return [...resolved, ...files];
}
