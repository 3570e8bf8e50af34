import type { AssistantState } from '@assistant-ui/react';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import { directoryClient } from '../runtime/backend/AgentClientCache';
import { threadMessageText } from '../runtime/messages/messageContent';

interface PromptAgain {
  connection: ServerConnection;
  sessionID: string;
  directory: string;
  messageID: string;
  model?: { providerID: string; modelID: string };
}

/** Has the agent server answer a message again that it knows. */
export async function repromptUserMessage({ connection, sessionID, directory, messageID, model }: PromptAgain) {
  await directoryClient(connection, directory).session.promptAsync({
    sessionID,
    messageID,
    parts: [],
    ...(model && { model }),
    snapshotInitialization: 'wait',
  });
}

type Messages = AssistantState['thread']['messages'];

interface Retry {
  messages: Messages;
  retry?: (messageId: string) => Promise<void>;
  append: (text: string) => void;
}

/** Has the thread's last prompt answered anew. Answers whether there was something to try again. */
export async function retryLastPrompt({ messages, retry, append }: Retry): Promise<boolean> {
  // The last reply, if there is one, stands right after its prompt.
  const prompt = messages.slice(-2).findLast(({ role }) => role === 'user');
  if (!prompt) return false;
  if (retry) {
    await retry(prompt.id);
    return true;
  }
  const text = threadMessageText(prompt);
  if (text !== '') append(text);
  return text !== '';
}
