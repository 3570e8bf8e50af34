/*
 * Stores the wish for a summary as a user message with a compaction part, and answers it with a
 * model call without tools whose reply is marked as a summary. The whole conversation is sent if
 * it fits. Otherwise its beginning and end go out as one text, which is halved as long as the
 * model finds it too long. The request has to be stored first, since the reply names it as its
 * parent.
 */
import type { AgentMessage, UserMessageInfo } from '@vorn/agent-client';
import { createId } from '../ids';
import type { ResolvedModel } from '../models/Providers';
import { endOf, startOf } from '../cutText';
import { ContextFullError } from '../models/model';
import type { ConversationEntry } from '../models/model';
import { SUM_UP } from '../models/scripted/script';
import type { ReadableMessages, Sessions } from '../sessions/Sessions';
import { conversationOf } from './conversation';
import { toAgentError } from './errors';
import { ReplyWriter } from './ReplyWriter';
import { isTooLong, SUMMARY_TOKENS, tokensIn } from './room';
import { streamReply } from './streamReply';
import type { Reply } from './streamReply';
import { costOf, newReply } from './takeStep';
import type { Step } from './takeStep';

/** Below this a conversation that is still too long is none of ours. */
const SMALLEST_SHARE = 0.01;

/** What asks for a summary, if a message does. */
export const compactionIn = (message: AgentMessage | undefined) =>
  message?.parts.find((part) => part.type === 'compaction');

/** The newest that the person wanted to know before a message. */
export const promptBefore = (messageID: string, messages: ReadableMessages): UserMessageInfo | undefined =>
  messages.findLast((message) => {
    // Ids are compared as text, so this counts on later messages having greater ids. Requests for
    // a summary have the role of a user too, and are passed over.
    const { id, role } = message.info;
    return id < messageID && role === 'user' && !compactionIn(message);
  })?.info as UserMessageInfo | undefined;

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
  // With `auto` the part is also on trial: until a step has worked with the summary,
  // dropSummaryOnTrial may take both away again.
  sessions.putPart({
    id: createId('prt'),
    messageID: request.id,
    sessionID,
    type: 'compaction',
    auto,
    ...(auto && { onTrial: true }),
  });
  return request;
}

/** The conversation as one text, of which the beginning says what it is about and the end how far it has come. */
function shorten(conversation: ConversationEntry[], share: number): ConversationEntry[] {
  const whole = conversation.map(textOf).join('\n\n');
  // The end gets twice the room of the beginning. Half of 9000 characters makes 4500: the first
  // 1500 and the last 3000.
  const length = Math.floor(whole.length * share);
  const text = `${startOf(whole, Math.ceil(length / 3))}\n(…)\n${endOf(whole, Math.ceil((length * 2) / 3))}`;
  return [{ role: 'user', content: [{ type: 'text', text }] }];
}

/**
 * Keeps only what reads as text: a user's attachment shrinks to its file name, and of the agent's
 * parts just words and calls remain.
 */
function textOf(entry: ConversationEntry): string {
  if (entry.role === 'tool') return `Result: ${entry.output}`;
  if (entry.role === 'user') {
    return `User: ${entry.content.map((part) => (part.type === 'text' ? part.text : `(${part.filename})`)).join('\n')}`;
  }
  const said = entry.content.map((part) => {
    if (part.type === 'call') return `\n${part.tool} ${JSON.stringify(part.input)}`;
    return part.type === 'text' ? part.text : '';
  });
  return `Agent: ${said.join('')}`;
}

type Summary = Pick<Step, 'model' | 'signal' | 'onStatus' | 'isUnderWay'> & { request: UserMessageInfo };

/** Writes a summary that stands for everything before it. */
export async function summarize({ request, model, signal, onStatus, isUnderWay }: Summary, sessions: Sessions) {
  const messages = sessions.messages(request.sessionID);
  const conversation = conversationOf(messages, model);
  const { context } = model.info.limit;
  // Keeps space for the summary itself, but no more than a third of a small context: 196,000 of
  // 200,000 tokens are left, and 4000 of 6000.
  const room = context - Math.min(SUMMARY_TOKENS, context / 3);
  // With room for 196,000 tokens, a conversation of 300,000 starts at a share of about 0.65. Where
  // nothing has been counted the division gives Infinity, and the whole is tried.
  const fitting = Math.min(1, room / tokensIn(messages));
  const writer = new ReplyWriter(sessions, { ...newReply(sessions, request, model), summary: true });
  const end = () => ({ time: { ...writer.info.time, completed: Date.now() } });
  try {
    const writeFrom = (shown: ConversationEntry[]) =>
      streamReply({
        stream: model.stream,
        request: {
          system: 'You sum up a conversation between a user and a coding agent.',
          conversation: () => [...shown, { role: 'user', content: [{ type: 'text', text: SUM_UP }] }],
          tools: [],
          mustCallTool: false,
          signal,
        },
        writer,
        onCall: () => {},
        onStatus,
        isUnderWay,
      });
    const writeWhatFits = async (share: number): Promise<Reply> => {
      try {
        const reply = await writeFrom(share < 1 ? shorten(conversation, share) : conversation);
        // A model may think until its context is full. Without a word in its place, all that was said would be lost.
        if (reply.text.trim() === '')
          throw new ContextFullError({ message: 'The model wrote no summary of this chat. Try another model.' });
        return reply;
      } catch (error) {
        // From a share of 1 the eighth attempt, at 1/128, is the last. An empty summary counts as
        // too long as well, and is tried again with less.
        if (!isTooLong(error, messages, model) || share < SMALLEST_SHARE) throw error;
        return writeWhatFits(share / 2);
      }
    };
    const { tokens } = await writeWhatFits(fitting);
    writer.update({ finish: 'stop', cost: costOf(tokens, model), tokens, ...end() });
  } catch (failure) {
    writer.endText();
    // After a stop the signal's own reason is written down, whatever error the stop caused on its
    // way. The caller still gets the failure itself.
    writer.update({ error: toAgentError(signal.aborted ? signal.reason : failure), ...end() });
    throw failure;
  }
}
