import type { ThreadMessage } from '@assistant-ui/react';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { MessageContent } from '../queue/preparePrompt';
import type { AgentSessionState } from '../state/AgentSessionState';
import { revertTo } from './revertTo';

/** The newest prompt, as long as nothing has been said to it. */
function unansweredPromptId({ messageOrder, messagesById }: AgentSessionState): string | undefined {
  const place = messageOrder.findLastIndex((id) => messagesById.get(id)?.info.role === 'user');
  const answer = messageOrder.slice(place + 1).flatMap((id) => messagesById.get(id)?.parts ?? []);
  return answer.every(({ type }) => type === 'step-start') ? messageOrder[place] : undefined;
}

/** Takes the newest prompt back if it has not been answered, for whoever puts it where it can be changed. */
export async function takeBackUnanswered(
  controller: Pick<AgentSessionController, 'revert' | 'getState'>,
  messages: readonly ThreadMessage[],
  putBack: (prompt: MessageContent) => void,
): Promise<void> {
  const id = unansweredPromptId(controller.getState());
  const prompt = messages.find((message) => message.id === id);
  if (!prompt) return;
  await revertTo(controller, prompt.id);
  putBack(prompt);
}
