/*
 * Translates stored session messages into the entries that a model is sent. Messages are collected
 * backwards to the last finished summary, put in chronological order, and each is turned into a
 * user entry, or an assistant entry followed by its tool results. What a part becomes depends on
 * its type, its flags and whether the model accepts attachments. Files are read again each time a
 * conversation is built, so the same message can read differently later.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { AgentMessage, AgentPart, FilePart, ToolPart } from '@vorn/agent-client';
import { LONGEST_OUTPUT, startOf } from '../cutText';
import type { ConversationEntry, MediaContent, Refusable, SaidContent, TextContent } from '../models/model';
import type { ResolvedModel } from '../models/Providers';
import type { ReadableMessages } from '../sessions/Sessions';
import type { Attachment } from '../tools/tool';

/**
 * The note comes on top of the cut text, so a shortened result can be longer than the limit
 * itself.
 */
const shorten = (text: string) =>
  text.length > LONGEST_OUTPUT ? `${startOf(text, LONGEST_OUTPUT)}\n(the rest is left out)` : text;

/**
 * What the model gets to see of a session's messages, of which `ids` are meant: everything since the last summary, and the
 * prompt that it answers.
 */
export function conversationOf(
  messages: ReadableMessages,
  model: ResolvedModel,
  { ids = messages.ids, promptID = '' } = {},
): ConversationEntry[] {
  const shown = [...sinceSummary(messages, ids)].toReversed();
  const prompt = messages.get(promptID);
  // A prompt older than the summary would be lost. It goes right behind the oldest entry: summary,
  // reply becomes summary, prompt, reply.
  if (prompt && !shown.includes(prompt)) shown.splice(1, 0, prompt);
  return shown.flatMap((message) => entriesOf(message, model));
}

/** Newest first, down to the last summary. */
export function* sinceSummary(messages: ReadableMessages, ids: readonly string[]): Generator<AgentMessage, void> {
  // The summary itself is yielded before the walk ends. Without one, the walk covers all the ids
  // given.
  for (const message of messages.newestFirst(ids)) {
    yield message;
    if (isSummary(message)) return;
  }
}

/**
 * A summary without a finish broke off, so it must not end the walk: what came before it would be
 * lost with nothing in its place.
 */
export const isSummary = ({ info }: AgentMessage) =>
  info.role === 'assistant' && info.summary === true && info.finish !== undefined;

function entriesOf({ info, parts }: AgentMessage, { info: model }: ResolvedModel): ConversationEntry[] {
  const seesMedia = model.capabilities.attachment;
  if (info.role === 'user') {
    const content = parts.flatMap((part): (TextContent | MediaContent)[] => {
      if (part.type === 'text') {
        const { text, ignored, synthetic } = part;
        return ignored || text === '' ? [] : [{ type: 'text', text, ...(synthetic && { isAttached: true }) }];
      }
      return part.type === 'file' ? contentOf(part, seesMedia) : [];
    });
    // A message whose parts were all ignored or empty gives no entry at all, rather than one
    // without content.
    return content.length > 0 ? [{ role: 'user', content }] : [];
  }

  const content = parts.flatMap(saidIn);
  // A summary stands for what people said before it, so it comes from their side. One that broke off stands for nothing.
  if (info.summary === true) {
    const text = content.flatMap((part) => (part.type === 'text' ? part.text : [])).join('\n\n');
    return info.finish === undefined || text === '' ? [] : [{ role: 'user', content: [{ type: 'text', text }] }];
  }
  // A reply that holds only reasoning or refusals is left out. One with a call stays even if it
  // says nothing, because the results below refer to that call.
  if (!content.some(({ type }) => type === 'text' || type === 'call')) return [];
  const { providerID, modelID } = info;
  const tools = parts.filter((part) => part.type === 'tool');
  return [
    { role: 'assistant', model: { providerID, modelID }, content },
    ...tools.map((part) => resultOf(part, seesMedia)),
  ];
}

function saidIn(part: AgentPart): SaidContent[] {
  if (part.type === 'tool') {
    const { callID, tool, state, metadata } = part;
    return [{ type: 'call', callID, tool, input: state.input, metadata }];
  }
  if (part.type !== 'text' && part.type !== 'reasoning') return [];
  const { type, text, synthetic, ignored, metadata } = part;
  // The metadata may hold one refusal or a list of them; flattening gives a list either way.
  if (ignored) return [{ type: 'refused', what: [metadata?.refused].flat() as Refusable[] }];
  // Only empty text is dropped. Reasoning stays even when it is empty, together with its metadata.
  return synthetic || (type === 'text' && text === '') ? [] : [{ type, text, metadata }];
}

function resultOf({ callID, tool, state }: ToolPart, seesMedia: boolean): ConversationEntry {
  // A call that neither completed nor failed still gets a result, marked as failed, so that no
  // call in the conversation goes unanswered.
  if (state.status !== 'completed') {
    const failure = state.status === 'error' ? shorten(state.error) : 'The call was broken off.';
    // A build is often stopped because of what it has just printed.
    const { output: printed } = state.metadata ?? {};
    const output = typeof printed === 'string' ? `${failure}\nIt had printed:\n${printed}` : failure;
    return { role: 'tool', callID, tool, output, failed: true, media: [] };
  }
  // An attachment that turns into text, such as a text file or a note that it cannot be seen, is
  // joined to the output. Only real media travels separately.
  const attached = (state.attachments ?? []).flatMap((attachment) => contentOf(attachment, seesMedia));
  return {
    role: 'tool',
    callID,
    tool,
    output: [
      shorten(typeof state.output === 'string' ? state.output : JSON.stringify(state.output)),
      ...attached.flatMap((content) => (content.type === 'text' ? content.text : [])),
    ].join('\n'),
    failed: false,
    media: attached.filter((content) => content.type === 'media'),
  };
}

function contentOf(
  { mime, url, filename = 'file' }: Attachment | FilePart,
  seesMedia: boolean,
): (TextContent | MediaContent)[] {
  const attached = (text: string): TextContent[] => [{ type: 'text', text, isAttached: true }];
  const data = readBase64(url);
  if (data === undefined) return attached(`(The file ${filename} is not there any more.)`);
  // Text and JSON are written into the conversation itself, so a model that takes no attachments
  // can read them too.
  if (mime.startsWith('text/') || mime === 'application/json') {
    const text = Buffer.from(data, 'base64').toString('utf8');
    return attached(`<file name="${filename}">\n${text}\n</file>`);
  }
  if (!seesMedia) return attached(`(You cannot see ${filename}.)`);
  return [{ type: 'media', mime, data, filename }];
}

function readBase64(url: string): string | undefined {
  if (url.startsWith('file:')) {
    try {
      return readFileSync(fileURLToPath(url)).toString('base64');
    } catch {
      // A file that cannot be read, for whatever reason, becomes a note to the model instead of
      // failing the whole conversation.
      return undefined;
    }
  }
  // Data that is not base64 is percent-encoded and gets converted: "data:text/plain,a%20b" is
  // decoded to "a b" and then encoded, so callers handle one form only.
  const [, isBase64, data = ''] = /^data:[^,]*?(;base64)?,(.*)$/s.exec(url) ?? [];
  return isBase64 ? data : Buffer.from(decodeURIComponent(data)).toString('base64');
}
