import type { AssistantState } from '@assistant-ui/react';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import { directoryClient } from '../runtime/backend/AgentClientCache';
import { wrapClientWithMcpWarmup } from '../runtime/backend/promptPreparation';
import { threadMessageText } from './messageContent';

interface PromptAgain {
  connection: ServerConnection;
  sessionID: string;
  directory: string;
  messageID: string;
  model?: { providerID: string; modelID: string };
}

/** Has the agent server answer a message again that it knows. */
export async function repromptUserMessage({ connection, sessionID, directory, messageID, model }: PromptAgain) {
  const client = wrapClientWithMcpWarmup(directoryClient(connection, directory));
  await client.session.promptAsync(
    { sessionID, messageID, parts: [], ...(model && { model }), snapshotInitialization: 'wait' },
    { throwOnError: true },
  );
}

type Messages = AssistantState['thread']['messages'];

function userMessageBefore(messages: Messages, assistantId: string): Messages[number] | undefined {
  const message = messages[messages.findIndex(({ id }) => id === assistantId) - 1];
  return message?.role === 'user' ? message : undefined;
}

interface Retry {
  messages: Messages;
  /** The reply that failed. */
  assistantId: string;
  retry?: (messageId: string) => Promise<void>;
  append: (text: string) => void;
}

/** Answers whether there was something to try again: only the thread's last reply can be had anew. */
export async function retryLastPrompt({ messages, assistantId, retry, append }: Retry): Promise<boolean> {
  const prompt = userMessageBefore(messages, assistantId);
  if (!prompt || messages.at(-1)?.id !== assistantId) return false;
  if (retry) {
    await retry(prompt.id);
    return true;
  }
  const text = threadMessageText(prompt);
  if (text !== '') append(text);
  return text !== '';
}
