import { setTimeout as wait } from 'node:timers/promises';
import { AgentCallError, createAgentId } from '@vorn/agent-client';
import { createCallerGuard, KernelError, messageOf, type MethodImplementations, type PluginSdk } from '@vorn/kernel';
import { type ChatPrompt, type chatsObject, toolPermissionName, toolPoint } from '../../../contracts';
import type { ChatClient } from './ChatClient';

/** A chat's client, and the folder that the chat works in. */
export interface ChatAccess {
  client: ChatClient;
  directory: string;
}

/** Calls the server for one chat. The action completes the sentence "Could not …". */
export type CallForChat = <Answer>(
  chatId: string,
  action: string,
  send: (client: ChatClient, directory: string) => Promise<Answer>,
) => Promise<Answer>;

interface ChatRequestsOptions {
  sdk: Pick<PluginSdk, 'extensions' | 'logger'>;
  call: CallForChat;
  chatClient: (chatId: string) => Promise<ChatAccess>;
  now: () => number;
}

const REFUSAL_LIMIT_MS = 1000;

/** An agent that has gone is missed, and started anew, only after a moment. */
const RETRY_DELAYS_MS = [50, 500, 2000, 5000];

/** The connection broke, or there was none: nobody has refused anything. */
const isUnanswered = (error: unknown) =>
  error instanceof TypeError || (error instanceof Error && error.cause instanceof TypeError);

/** The agent for which the prompt was meant may have been removed since. Whoever sent it can choose another one. */
function tellMissingAgent(error: unknown): never {
  const answer = error instanceof KernelError ? error.cause : error;
  const { name } = ((answer instanceof AgentCallError && answer.body) || {}) as { name?: unknown };
  throw name === 'AgentNotFoundError' ? new KernelError('NOT_FOUND', messageOf(answer), { cause: answer }) : error;
}

/** Under one id a prompt arrives once, however often it is sent. */
async function untilAnswered(send: () => Promise<void>): Promise<void> {
  for (const delay of RETRY_DELAYS_MS) {
    try {
      return await send();
    } catch (error) {
      if (!isUnanswered(error)) throw error;
    }
    await wait(delay);
  }
  return send();
}

const requirePromptCaller = createCallerGuard(['vorn.core', 'vorn.chat'], 'Only vorn.chat can send a chat prompts.');
const requireAnswerCaller = createCallerGuard(
  ['vorn.core', 'vorn.chat'],
  "Only vorn.chat can answer the agent's prompts.",
);

/** What is asked of the agent server alone. What it changes there comes back through the server's events. */
export function chatRequests({ sdk, call, chatClient, now }: ChatRequestsOptions) {
  async function prompt(request: ChatPrompt): Promise<void> {
    const { chatId, parts, agent, model, system, command, messageId = createAgentId('msg') } = request;
    const send = () =>
      call(chatId, 'send the prompt', (client, directory) =>
        client.prompt(directory, chatId, { parts, agent, model, system, messageId }),
      );
    // The server answers a command at the end of its turn, which is followed through the events. It refuses one at once.
    const sendCommand = async ({ name, arguments: text }: NonNullable<typeof command>) => {
      const { client, directory } = await chatClient(chatId);
      const run = client.command(directory, chatId, { name, arguments: text, agent, model, messageId });
      run.catch((error: unknown) => sdk.logger.warn(`The command "${name}" failed: ${messageOf(error)}`));
      return Promise.race([run, wait(REFUSAL_LIMIT_MS)]);
    };
    return untilAnswered(command ? () => sendCommand(command) : send).catch(tellMissingAgent);
  }

  return {
    rename: ({ id, title }) =>
      call(id, 'rename the chat', (client, directory) => client.updateChat(directory, id, { title })),
    prompt(input, caller) {
      requirePromptCaller(caller);
      return prompt(input);
    },
    hasMessage: ({ id, messageId }) =>
      call(id, 'look for the prompt', (client, directory) => client.hasMessage(directory, id, messageId)),
    abort: ({ id }) => call(id, 'stop the chat', (client, directory) => client.abortChat(directory, id)),
    setArchived: ({ id, archived }) =>
      call(id, archived ? 'archive the chat' : 'restore the chat', (client, directory) =>
        client.updateChat(directory, id, { archivedAt: archived ? now() : null }),
      ),
    async permissionRequests({ id }) {
      const requests = await call(id, 'read the permission requests', (client, directory) =>
        client.permissionRequests(directory),
      );
      const toolKeys = new Map(sdk.extensions.list(toolPoint).map(({ key }) => [toolPermissionName(key), key]));
      return requests
        .filter(({ chatId }) => chatId === id)
        .map((request) => {
          const toolKey = toolKeys.get(request.permission);
          return { ...request, ...(toolKey && { toolKey }) };
        });
    },
    replyPermission({ chatId, permissionId, ...answer }, caller) {
      requireAnswerCaller(caller);
      return call(chatId, 'answer the permission request', (client, directory) =>
        client.replyPermission(directory, permissionId, answer),
      );
    },
    replyQuestion({ chatId, questionId, answers }, caller) {
      requireAnswerCaller(caller);
      return call(chatId, 'answer the question', (client, directory) =>
        client.replyQuestion(directory, questionId, answers),
      );
    },
    rejectQuestion({ chatId, questionId }, caller) {
      requireAnswerCaller(caller);
      return call(chatId, 'dismiss the question', (client, directory) => client.rejectQuestion(directory, questionId));
    },
  } satisfies Partial<MethodImplementations<typeof chatsObject>>;
}
