import type { AgentMessage, UserMessageInfo } from '@vorn/agent-client';
import { createId } from '../ids';
import type { ResolvedModel } from '../models/Providers';
import { SUM_UP } from '../models/scripted/script';
import type { Sessions } from '../sessions/Sessions';
import { conversationOf, sinceLastSummary } from './conversation';
import { toAgentError } from './errors';
import { ReplyWriter } from './ReplyWriter';
import { streamReply } from './streamReply';
import { newReply } from './takeStep';
import type { Step } from './takeStep';

/** How much of its context a model keeps free for its next answer. */
const ROOM = 0.1;

export function needsSummary(messages: AgentMessage[], { info }: ResolvedModel): boolean {
  const newest = sinceLastSummary(messages).findLast(({ info: message }) => message.role === 'assistant')?.info;
  if (newest?.role !== 'assistant' || newest.summary) return false;
  const { input, output, reasoning, cache } = newest.tokens;
  return input + output + reasoning + cache.read + cache.write > info.limit.context * (1 - ROOM);
}

/** What asks for a summary, if a message does. */
export const compactionIn = (message: AgentMessage | undefined) =>
  message?.parts.find((part) => part.type === 'compaction');

type Request = { sessionID: string; agent: string; auto: boolean; model: ResolvedModel };

export function requestSummary(
  { sessionID, agent, auto, model: { providerID, modelID } }: Request,
  sessions: Sessions,
): UserMessageInfo {
  const request: UserMessageInfo = {
    ...sessions.nextMessage(sessionID),
    sessionID,
    role: 'user',
    agent,
    model: { providerID, modelID },
  };
  sessions.putInfo(request);
  sessions.putPart({ id: createId('prt'), messageID: request.id, sessionID, type: 'compaction', auto });
  return request;
}

type Summary = Pick<Step, 'model' | 'signal' | 'onStatus'> & { request: UserMessageInfo };

/** Writes a summary that stands for everything before it. */
export async function summarize({ request, model, signal, onStatus }: Summary, sessions: Sessions) {
  const conversation = conversationOf(sessions.messages(request.sessionID).all(), model);
  const writer = new ReplyWriter(sessions, { ...newReply(sessions, request, model), summary: true });
  const end = () => ({ time: { ...writer.info.time, completed: Date.now() } });
  try {
    const { tokens } = await streamReply({
      stream: model.stream,
      request: {
        system: 'You sum up a conversation between a user and a coding agent.',
        conversation: [...conversation, { role: 'user', content: [{ type: 'text', text: SUM_UP }] }],
        tools: [],
        mustCallTool: false,
        signal,
      },
      writer,
      onCall: () => {},
      onStatus,
    });
    writer.update({ finish: 'stop', tokens, ...end() });
  } catch (failure) {
    writer.endText();
    writer.update({ error: toAgentError(signal.aborted ? signal.reason : failure), ...end() });
    throw failure;
  }
}
