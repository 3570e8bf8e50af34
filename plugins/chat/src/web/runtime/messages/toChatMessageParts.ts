/*
 * Converts the parts of one agent message, in order, into the parts that the chat kit shows.
 * Texts, reasoning, files and tool calls become the kit's own kinds; steps, patches and the rest
 * become named data parts. A stack of open steps gives parts their parentId, so the result depends
 * on the order of the parts. The data objects are remembered for each part across calls, which
 * lets unchanged ones keep their identity.
 */
import type { AgentPart } from '@vorn/agent-client';
import type { ThreadMessage, ThreadMessageLike } from '@assistant-ui/react';
import type { PartWithFile } from '../attachments/largeFiles';
import { OCTET_STREAM } from '../attachments/mediaTypes';
import type { AgentSessionState, SessionMessage } from '../state/AgentSessionState';
import { toToolCallPart } from './toolCalls';

export type ChatPart = Exclude<ThreadMessageLike['content'], string>[number];

/**
 * Lets fields be read that the part's type does not declare. Their values are unknown and need a
 * check before use.
 */
type Loose = AgentPart & Record<string, unknown>;

const textOr = (value: unknown, fallback: string) => (typeof value === 'string' && value !== '' ? value : fallback);

/** Reasoning as some models send it: with marks in place of what is hidden, and with escapes written out. */
const readReasoning = (text: string) =>
  text
    .replaceAll('[REDACTED]', '')
    .replace(/\\r\\n|\\n/g, '\n')
    .replaceAll('\\t', '\t')
    .trim();

/**
 * An image carries a filename only if it has one, while any other file falls back to "file".
 */
function toFilePart(part: Extract<AgentPart, { type: 'file' }> & PartWithFile): ChatPart {
  const { mime, url, filename, file } = part;
  const bytes = file && { file };
  if (mime?.startsWith('image/')) return { type: 'image', image: url, ...(filename && { filename }), ...bytes };
  return { type: 'file', filename: filename || 'file', data: url, mimeType: mime || OCTET_STREAM, ...bytes };
}

function toTextPart(part: Loose & { type: 'text' }, isDone: boolean, data: DataPart): ChatPart | undefined {
  const text = part.text ?? '';
  // It stands under the reply.
  if (part.ignored) return undefined;
  // Blank texts are kept here as well, since withBlankTexts brings them through the kit.
  if (!part.synthetic) return { type: 'text', text };
  // Synthetic texts show only while the reply is being made.
  if (isDone) return undefined;
  const isTransient = part.metadata?.['vorncode.lifecycle'] === 'transient';
  return isTransient && text.includes('Initializing snapshot')
    ? data('vazureza-snapshot-progress', { text })
    : { type: 'text', text };
}

type DataPart = (name: string, data: Record<string, unknown>) => ChatPart;

const shownData = new WeakMap<AgentPart, Record<string, unknown>>();

/** The same object as before: else all marks of a long turn would be drawn anew with each of its steps. */
function sameDataFor(part: AgentPart, data: Record<string, unknown>): Record<string, unknown> {
  // Id and depth may depend on the parts before this one, so they are compared. Where a kind of
  // data has neither, both sides are undefined and the known object is used again. A part that
  // arrives as a new object has no entry and gets new data.
  const known = shownData.get(part);
  // All else comes from the part itself.
  if (known && known.id === data.id && known.depth === data.depth) return known;
  shownData.set(part, data);
  return data;
}

/** The content of one of the agent's replies. */
export function toChatMessageParts(
  state: AgentSessionState,
  { info, parts }: SessionMessage,
  threadOf: (child: AgentSessionState) => readonly ThreadMessage[],
): ChatPart[] {
  const isDone = info.role === 'assistant' && Boolean(info.finish || info.error);
  // Ids of the steps that have started and not finished, innermost last.
  const openSteps: string[] = [];

  const convert = (given: AgentPart, position: number): ChatPart | undefined => {
    const part = given as Loose;
    // Read before the switch changes the stack, so a step-start lies within the step around it and
    // not within itself. For two nested starts "a" and "b", "a" has depth 0 and no parent, "b" has
    // depth 1 and the parent "a".
    const parentId = openSteps.at(-1);
    const idOr = (prefix: string) => textOr(part.id, `${prefix}-${position}`);
    const within = parentId === undefined ? {} : { parentId };
    const data: DataPart = (name, values) =>
      ({ type: 'data', name, data: sameDataFor(given, values), ...within }) as ChatPart;
    const snapshot = typeof part.snapshot === 'string' ? part.snapshot : undefined;

    switch (part.type) {
      case 'text':
        return toTextPart(part, isDone, data);
      case 'reasoning': {
        const text = readReasoning(part.text ?? '');
        // Reasoning that consisted only of marks and white space is left out.
        return text ? ({ type: 'reasoning', text, ...within } as ChatPart) : undefined;
      }
      case 'file':
        return toFilePart(part);
      case 'tool':
        return toToolCallPart(part, { state, parentId, position, threadOf }) as ChatPart;
      case 'step-start': {
        const id = idOr('step');
        openSteps.push(id);
        return data('vazureza-step-start', { id, depth: openSteps.length - 1, snapshot });
      }
      case 'step-finish': {
        // Takes the id of the step that it closes, so that both ends can be matched. With no step
        // open it gets an id of its own.
        const id = openSteps.pop() ?? idOr('step-finish');
        const { reason, cost } = part;
        const values = sameDataFor(given, { id, reason, cost, snapshot });
        // Built without the data helper, which would add the step being closed as its parent.
        return { type: 'data', name: 'vazureza-step-finish', data: values } as ChatPart;
      }
      case 'patch': {
        const files = Array.isArray(part.files) ? part.files.filter((file) => typeof file === 'string') : [];
        return data('vazureza-patch', { id: idOr('patch'), hash: part.hash, files, part });
      }
      case 'retry':
      case 'compaction':
      case 'agent':
      case 'subtask':
        return data(`vazureza-${part.type}`, { id: idOr(part.type), part });
      default: {
        // The server may be newer than this window.
        const type = textOr((part as { type?: unknown }).type, 'unknown');
        if (type === 'snapshot') return data('vazureza-snapshot', { id: idOr('snapshot'), part });
        return data('vazureza-unsupported-part', { type, part });
      }
    }
  };
  // Hidden parts are dropped only after the conversion. Positions thus count all parts, and a
  // fallback id such as "patch-3" does not shift when an earlier part disappears.
  return parts.map(convert).filter((part) => part !== undefined);
}
