import { KernelError, type PluginSdk } from '@vorn/kernel';
import { type GenerateRequest, generationObject, type PermissionRule } from '../../../contracts';
import { isRecord } from '../config-file/agentConfigFile';
import type { Conversations } from '../conversations/provideChats';
import { serverCall } from '../conversations/serverCall';

/** The model may do nothing but answer. */
const ANSWER_ONLY: PermissionRule[] = [
  { permission: '*', pattern: '*', action: 'deny' },
  { permission: 'StructuredOutput', pattern: '*', action: 'allow' },
];

/** Single answers of a model, each in a chat that nobody sees and that is gone afterwards. */
export function provideGeneration(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  { connected, chatClient }: Pick<Conversations, 'connected' | 'chatClient'>,
): void {
  async function generate({ directory, title, system, prompt, schema, model }: GenerateRequest) {
    const { client } = await connected();
    const chat = await serverCall(
      'start the request',
      client.createChat(directory, { title, permission: ANSWER_ONLY }),
    );
    try {
      const request = client.promptStructured(directory, chat.id, { system, text: prompt, schema, model });
      const answer = await serverCall('get an answer', request);
      if (isRecord(answer)) return answer;
      throw new KernelError('BUSINESS', 'The model did not return a structured answer.');
    } finally {
      await client.deleteChat(directory, chat.id).catch(() => {});
    }
  }

  domainObjects.provide(generationObject, () => ({
    initialState: {},
    methods: {
      generate,
      async generateBranchName({ chatId, prompt, model }) {
        const { client, directory } = await chatClient(chatId);
        const request = client.generateBranchName(directory, chatId, { prompt, model });
        return { branch: await serverCall('name the branch', request) };
      },
    },
  }));
}
