import type { AgentPart } from '@vorn/agent-client';
import type { AgentSessionState, SessionMessage } from '../state/AgentSessionState';

/** The messages up to the session's revert point. Ids sort by time, so comparing them as text tells before from after. */
function untilRevertPoint({ messageOrder, messagesById, session }: AgentSessionState): SessionMessage[] {
  const messages = messageOrder.flatMap((id) => messagesById.get(id) ?? []);
  const { messageID, partID } = session?.revert ?? {};
  if (!messageID) return messages;
  return messages.flatMap((message) => {
    if (message.id < messageID) return [message];
    if (message.id !== messageID || !partID) return [];
    const end = message.parts.findIndex(({ id }) => id === partID);
    return [{ ...message, parts: message.parts.slice(0, Math.max(end, 0)) }];
  });
}

const isSynthetic = (part: AgentPart) => part.type === 'text' && part.synthetic === true;

/** Messages that the program sent in the person's name: they are for the agent. */
export const isHidden = ({ info, parts }: SessionMessage) =>
  info.role === 'user' &&
  parts.length > 0 &&
  (parts.every(isSynthetic) ||
    parts.some((part) => isSynthetic(part) && 'metadata' in part && part.metadata?.background === true));

/** What one entry of the thread is made of. */
export interface MessageGroup {
  id: string;
  /** As one message: the last one's head with everyone's parts. */
  message: SessionMessage;
  sources: readonly SessionMessage[];
}

const joined = new WeakMap<SessionMessage, { sources: readonly SessionMessage[]; message: SessionMessage }>();

/** The same message as long as it is made of the same ones: with every streamed word all groups are asked for anew. */
function joinMessages(first: SessionMessage, sources: readonly SessionMessage[]): SessionMessage {
  if (sources.length === 1) return first;
  const known = joined.get(first);
  const isSame =
    known?.sources.length === sources.length && known.sources.every((one, index) => one === sources[index]);
  if (known && isSame) return known.message;
  const message = joinAnew(first, sources);
  joined.set(first, { sources, message });
  return message;
}

function joinAnew(first: SessionMessage, sources: readonly SessionMessage[]): SessionMessage {
  const last = sources.at(-1) ?? first;
  const created = first.info.time?.created ?? last.info.time?.created;
  return {
    id: last.id,
    info: { ...last.info, time: { ...last.info.time, created } } as SessionMessage['info'],
    parts: sources.flatMap(({ parts }) => parts),
  };
}

/** The entries of the thread: each message of the person, and each unbroken run of the agent's. */
export function groupMessages(state: AgentSessionState): MessageGroup[] {
  const runs: SessionMessage[][] = [];
  for (const message of untilRevertPoint(state)) {
    if (isHidden(message)) continue;
    const run = runs.at(-1);
    const continuesRun = message.info.role === 'assistant' && run?.[0]?.info.role === 'assistant';
    if (continuesRun) run?.push(message);
    else runs.push([message]);
  }
  return runs.flatMap((sources) => {
    const [first] = sources;
    return first ? [{ id: first.id, message: joinMessages(first, sources), sources }] : [];
  });
}

/** The group with a newer version of one of its messages. */
export function renewGroup({ id, sources }: MessageGroup, message: SessionMessage): MessageGroup {
  const renewed = sources.map((source) => (source.id === message.id ? message : source));
  return { id, message: joinMessages(renewed[0] ?? message, renewed), sources: renewed };
}
