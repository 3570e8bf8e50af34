import type { ThreadMessage } from '@assistant-ui/react';
import type { PluginSdk } from '@vorn/kernel';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { AgentSessionState } from '../state/AgentSessionState';
import { takeBack } from './revertTo';

/** The newest prompt, as long as nothing has been said to it. */
function unansweredPromptId({ messageOrder, messagesById }: AgentSessionState): string | undefined {
  const place = messageOrder.findLastIndex((id) => messagesById.get(id)?.info.role === 'user');
  const answer = messageOrder.slice(place + 1).flatMap((id) => messagesById.get(id)?.parts ?? []);
  return answer.every(({ type }) => type === 'step-start') ? messageOrder[place] : undefined;
}

/** Takes the newest prompt back if it has not been answered. */
export async function takeBackUnanswered(
  controller: Pick<AgentSessionController, 'revert' | 'getState'>,
  messages: readonly ThreadMessage[],
  keepSent: Parameters<typeof takeBack>[2],
  sdk: PluginSdk,
): Promise<void> {
  const id = unansweredPromptId(controller.getState());
  const prompt = messages.find((message) => message.id === id);
  if (prompt) await takeBack(controller, prompt, keepSent, sdk);
}
