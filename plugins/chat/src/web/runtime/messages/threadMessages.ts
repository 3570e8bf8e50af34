/*
 * Turns prompts and replies of a session into the chat kit's thread messages. A prompt is built
 * from the agent server's parts, with what was sent from here filling in for parts that have not
 * arrived; a reply gets its content from toChatMessageParts and its status from its error, its
 * finish reason, open questions and its place in the session. Both end in toThreadMessage, replies
 * by way of withBlankTexts, which carries blank texts past the kit. Nothing is cached here: each
 * call builds a new message, and the caller decides when that is needed.
 */
import {
  type CompleteAttachment,
  fromThreadMessageLike,
  type MessageStatus,
  type MessageTiming,
  type ThreadMessage,
  type ThreadMessageLike,
  type ThreadUserMessagePart,
} from '@assistant-ui/react';
import type { AgentMessageInfo, FilePart } from '@vorn/agent-client';
import type { PartWithFile } from '../attachments/largeFiles';
import { OCTET_STREAM } from '../attachments/mediaTypes';
import { partsOfMessage } from '../attachments/messageParts';
import type { Prompt } from '../queue/Prompts';
import type { AgentSessionState, SessionMessage } from '../state/AgentSessionState';
import { type ChatPart, toChatMessageParts } from './toChatMessageParts';
import { permissionsByCall } from './toolCalls';
import type { MessageGroup } from './visibleMessages';

/**
 * Also what toThreadMessage falls back to, as prompts bring no status of their own.
 */
const COMPLETE: MessageStatus = { type: 'complete', reason: 'stop' };
const CANCELLED: MessageStatus = { type: 'incomplete', reason: 'cancelled' };

/** Where a reply stands in the session, as far as its status depends on it. */
export interface Place {
  isLast: boolean;
  /**
   * True only for the last reply while the session is busy.
   */
  isActive: boolean;
  /** The agent does not go on with this reply: it rests, or it has turned to a later prompt. */
  isOver: boolean;
}

/**
 * Takes the first text that is not empty: the error's own message, the error itself if it is a
 * string, then its name. With an empty message and the name "Timeout" the result is "Timeout".
 * Null and primitives are read as an empty object, so that taking them apart does not throw.
 */
function errorTextOf(error: unknown): string {
  const { data, name } = (typeof error === 'object' && error !== null ? error : {}) as {
    data?: { message?: unknown };
    name?: unknown;
  };
  const texts = [data?.message, error, name];
  return texts.find((text): text is string => typeof text === 'string' && text !== '') ?? 'VazuReza run failed';
}

/**
 * The order of the checks decides: a tool call that waits for the person comes before an error, an
 * error before the finish reason, and only then does the place of the reply count.
 */
function statusOf(
  state: AgentSessionState,
  { message }: MessageGroup,
  { isLast, isActive, isOver }: Place,
): MessageStatus {
  const { info, parts } = message;
  const { pending } = permissionsByCall(state.interactions.permissions);
  const asking = new Set(Object.values(state.interactions.questions.pending).map(({ tool }) => tool?.callID));
  const isAsked = parts.some((part) => part.type === 'tool' && (pending.has(part.callID) || asking.has(part.callID)));
  if (isAsked) return { type: 'requires-action', reason: 'tool-calls' };
  if (info.role !== 'assistant') return COMPLETE;
  if (info.error) {
    if (info.error.name === 'MessageAbortedError') return CANCELLED;
    const message = errorTextOf(info.error);
    const status = info.error.data?.statusCode;
    // The error is a plain string, or an object with message and status when a status code is
    // known, so whoever reads it has to handle both forms.
    return { type: 'incomplete', reason: 'error', error: status === undefined ? message : { message, status } };
  }
  // Without a finish reason a reply runs only while it is the last one of a busy session. Any
  // other was broken off.
  if (!info.finish) return isLast && isActive ? { type: 'running' } : CANCELLED;
  const madePlan = parts.some(
    (part) => part.type === 'tool' && part.tool === 'plan_exit' && part.state?.status === 'completed',
  );
  // A reply that finished with "tool-calls" expects the agent to go on with the results. Once it
  // is over, that did not happen, so it counts as cancelled. A completed plan_exit is the
  // exception: there the turn may end with the call. While isOver is false, the same reply is
  // complete.
  const wasCutOff = isOver && info.finish === 'tool-calls' && !madePlan;
  return wasCutOff ? CANCELLED : COMPLETE;
}

function attachmentOf(id: string, part: ThreadUserMessagePart, mediaType: string | undefined): CompleteAttachment {
  const name = 'filename' in part && part.filename ? part.filename : 'file';
  return {
    id,
    type: part.type === 'image' ? 'image' : 'file',
    name,
    ...(mediaType !== undefined && { contentType: mediaType }),
    status: { type: 'complete' },
    content: [part],
  };
}

/**
 * Without a media type the part is a file with OCTET_STREAM, while the attachment itself gets no
 * contentType. The file field is added only where there is one.
 */
function attachmentOfFile({ id, mime, url, filename, file }: FilePart & PartWithFile): CompleteAttachment {
  const name = filename || 'file';
  const bytes = file && { file };
  const part: ThreadUserMessagePart & PartWithFile = mime?.startsWith('image/')
    ? { type: 'image', image: url, filename: name, ...bytes }
    : { type: 'file', data: url, mimeType: mime || OCTET_STREAM, filename: name, ...bytes };
  return attachmentOf(id, part, mime);
}

/**
 * A message without a creation time gets the moment of its conversion.
 */
export const createdAt = ({ time }: AgentMessageInfo): Date => new Date(time?.created ?? Date.now());

const isFileLike = ({ type }: ThreadUserMessagePart) => type === 'image' || type === 'file';

/**
 * The ids are positions among the files alone, since the filter runs first: a text followed by two
 * images gives "0" and "1".
 */
function splitSentParts(prompt: Prompt | undefined) {
  const parts = prompt ? partsOfMessage(prompt.message) : [];
  return {
    content: parts.filter((part) => !isFileLike(part)),
    attachments: parts
      .filter(isFileLike)
      .map((part, index) => attachmentOf(String(index), part, 'mimeType' in part ? part.mimeType : undefined)),
  };
}

/**
 * A prompt of the person, whether it shows in the thread or was taken back. What was written here stands in it until the
 * agent server's copy has parts of its own.
 */
export function toThreadPrompt({ id, info, parts }: SessionMessage, written?: Prompt): ThreadMessage {
  // Texts and files are replaced separately. If two files were sent and the server's copy has one
  // so far, both sent ones show; with two there, the server's take over. Synthetic texts do not
  // count as arrived.
  const sent = splitSentParts(written);
  const texts = parts.flatMap((part): ChatPart[] =>
    part.type === 'text' && !part.synthetic ? [{ type: 'text', text: part.text }] : [],
  );
  const files = parts.filter((part) => part.type === 'file').map(attachmentOfFile);
  return toThreadMessage({
    id,
    role: 'user',
    createdAt: createdAt(info),
    content: texts.length > 0 ? texts : sent.content,
    attachments: sent.attachments.length > files.length ? sent.attachments : files,
    metadata: { custom: { vazureza: { originalMessage: info, parts } } },
  });
}

interface ReplySurroundings {
  place: Place;
  timing: MessageTiming | undefined;
  threadOfChild: (child: AgentSessionState) => readonly ThreadMessage[];
}

/** One of the agent's replies, of all the messages that it consists of. */
export function toThreadReply(
  state: AgentSessionState,
  group: MessageGroup,
  { place, timing, threadOfChild }: ReplySurroundings,
): ThreadMessage {
  const { info, parts } = group.message;
  // Only assistant messages have these fields. For another role they are all undefined.
  const { modelID, providerID, cost, tokens, mode } = info.role === 'assistant' ? info : ({} as Partial<never>);
  // The id is the group's, while content, status and metadata come from the group's message.
  // threadOfChild is handed in because it lives in buildThreadRepository, which imports this
  // module.
  return withBlankTexts({
    id: group.id,
    role: 'assistant',
    createdAt: createdAt(info),
    content: toChatMessageParts(state, group.message, threadOfChild),
    status: statusOf(state, group, place),
    metadata: {
      custom: { vazureza: { originalMessage: info, parts }, modelID, providerID, cost, tokens, mode },
      ...(timing && { timing }),
    },
  });
}

/** A prompt that the agent server does not have yet. */
export const unsentPrompt = (prompt: Prompt): ThreadMessage =>
  toThreadMessage({
    id: `local:${prompt.id}`,
    role: 'user',
    createdAt: new Date(prompt.createdAt),
    ...splitSentParts(prompt),
  });

const toThreadMessage = (message: ThreadMessageLike): ThreadMessage =>
  fromThreadMessageLike(message, message.id ?? '', message.status ?? COMPLETE);

/** The kit would leave out blank texts. They part the work before them from the work after them. */
function withBlankTexts(reply: ThreadMessageLike & { content: ChatPart[] }): ThreadMessage {
  // Each blank text goes through the kit as a copy with a word in it, and is swapped back
  // afterwards. The map finds the copies by identity, so this relies on the kit handing on the
  // same part objects.
  const blanks = new Map<unknown, ChatPart>();
  const content = reply.content.map((part): ChatPart => {
    if (part.type !== 'text' || part.text.trim() !== '') return part;
    const standIn: ChatPart = { ...part, text: 'blank' };
    blanks.set(standIn, part);
    return standIn;
  });
  const message = toThreadMessage({ ...reply, content });
  if (blanks.size === 0) return message;
  // A new object is made, with the original blank parts back at their old positions.
  return { ...message, content: message.content.map((part) => blanks.get(part) ?? part) } as ThreadMessage;
}
