import type { AgentMessage } from '@vorn/agent-client';
import type { ReadableMessages, Sessions } from '../sessions/Sessions';
import { hasWorked } from '../sessions/unfinishedCalls';
import { compactionIn, promptBefore } from './summarize';
import { NO_TOKENS } from './takeStep';

/** A model's calls run once it has said all, so they show that it had room for its answer. */
const isWorkingStep = ({ info, parts }: AgentMessage) =>
  info.role === 'assistant' && !info.summary && ((info.finish !== undefined && !info.error) || hasWorked(parts));

/** What asked for the newest summary, as long as no step has worked with it. */
export function requestOnTrial(messages: ReadableMessages): AgentMessage | undefined {
  const newest = messages.findLast((message) => compactionIn(message) !== undefined || isWorkingStep(message));
  return compactionIn(newest)?.onTrial ? newest : undefined;
}

/**
 * Takes a summary away with which no step has worked: a model that has no room for the tools would otherwise leave all others
 * the little that it could sum up.
 */
export function dropSummaryOnTrial(sessionID: string, sessions: Sessions): void {
  const messages = sessions.messages(sessionID);
  const request = requestOnTrial(messages)?.info;
  if (!request) return;
  for (const { info, parts } of messages.after(request.id)) {
    if (info.role !== 'assistant') continue;
    if (!info.summary) {
      // Counted with the summary, which was shorter than the chat is.
      sessions.putInfo({ ...info, tokens: NO_TOKENS });
    } else if (info.error) {
      // What went wrong is said where the person waits for an answer.
      for (const part of parts) sessions.removePart(part);
      const { id: parentID = info.parentID } = promptBefore(request.id, messages) ?? {};
      sessions.putInfo({ ...info, parentID, summary: undefined });
    } else {
      sessions.removeMessages(sessionID, [info.id]);
    }
  }
  // The last to go: after a sudden end in between, the rest is done at the next start.
  sessions.removeMessages(sessionID, [request.id]);
}
