/*
 * Provides two calls that ask a model for one answer: a record that follows a schema, and a branch
 * name. Both run through the same counter, which tells the caller whether work is under way and
 * calls back when a piece of it ends. A record gets a chat of its own that is deleted afterwards,
 * while a branch name uses a chat that already exists.
 */
import { KernelError, type PluginSdk, isRecord, withTimeout } from '@vorn/kernel';
import {
  type BranchNameRequest,
  type GenerateRequest,
  generationObject,
  type PermissionRule,
} from '../../../contracts';
import type { Chats } from '../chats/provideChats';
import { serverCall } from '../chats/serverCall';

/** The model may do nothing but answer. */
const ANSWER_ONLY: PermissionRule[] = [
  { permission: '*', pattern: '*', action: 'deny' },
  { permission: 'StructuredOutput', pattern: '*', action: 'allow' },
];

/** A large diff takes a model on this computer minutes. One that never answers must not hold up git for good. */
const ANSWER_LIMIT_MS = 300_000;

const tookTooLong = () => new Error('The model took too long.');

/** Single answers of a model, each in a chat that nobody sees and that is gone afterwards. */
export function provideGeneration(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  { connected, chatClient, deleteLater }: Pick<Chats, 'connected' | 'chatClient' | 'deleteLater'>,
  onWorkChanged = () => {},
  answerLimitMs = ANSWER_LIMIT_MS,
): { isBusy(): boolean } {
  let running = 0;
  const counted =
    <Input, Answer>(answer: (input: Input) => Promise<Answer>) =>
    async (input: Input): Promise<Answer> => {
      running++;
      try {
        // The await matters: without it the finally block would run as soon as the promise is
        // returned, and the count would drop while the model still works.
        return await answer(input);
      } finally {
        running--;
        // Called after the count went down, so a listener that asks isBusy after the last answer
        // gets false.
        onWorkChanged();
      }
    };

  const generate = counted(async ({ directory, title, system, prompt, schema, model }: GenerateRequest) => {
    const { client } = await connected();
    // Stands before the try block: when this fails there is no chat to delete.
    const chat = await serverCall(
      'start the request',
      client.createChat(directory, { title, permission: ANSWER_ONLY }),
    );
    try {
      const request = client.promptStructured(directory, chat.id, { system, text: prompt, schema, model });
      // The limit covers the wait for the answer, not the creation of the chat.
      const answer = await serverCall('get an answer', withTimeout(request, answerLimitMs, tookTooLong));
      if (isRecord(answer)) return answer;
      throw new KernelError('BUSINESS', 'The model did not return a structured answer.');
    } finally {
      // Runs after an answer, an error or a timeout, and before the caller hears of it. A failed
      // deletion is passed on to deleteLater instead of replacing the result.
      await client.deleteChat(directory, chat.id).catch(() => deleteLater({ id: chat.id, directory }));
    }
  });

  const generateBranchName = counted(async ({ chatId, prompt, model }: BranchNameRequest) => {
    // Gives the directory along with the client, since the request names just the chat.
    const { client, directory } = await chatClient(chatId);
    const request = client.generateBranchName(directory, chatId, { prompt, model });
    return { branch: await serverCall('name the branch', withTimeout(request, answerLimitMs, tookTooLong)) };
  });

  domainObjects.provide(generationObject, () => ({
    initialState: {},
    methods: { generate, generateBranchName },
  }));
  return { isBusy: () => running > 0 };
}
