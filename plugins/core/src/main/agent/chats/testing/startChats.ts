/*
 * Starts the chats on a core with an in-process agent and hands the tests what they need to act
 * and to look. Client calls pass through overrides from the test, and the named events are
 * collected in a list. It returns once the chats are ready.
 */
import { hostServicesOf } from '@vorn/kernel';
import { expect, vi } from 'vitest';
import { chatsObject, generationObject } from '../../../../contracts';
import { startCore, startLonelyAgent, temporaryFolder } from '../../../testing/startCore';
import { provideGeneration } from '../../generation/provideGeneration';
import { DeclinedSignIns } from '../../tool-gateway/DeclinedSignIns';
import { type ChatClient, createVornChatClient } from '../ChatClient';
import { provideChats } from '../provideChats';

/**
 * Other events, such as `user-message`, are not recorded, so comparisons of the list say nothing
 * about them.
 */
const EVENTS = ['created', 'deleted', 'turn-started', 'turn-ended', 'work-completed'] as const;

/** The chats alone, with an agent in this process. Single calls to it can be made to go wrong. */
export async function startChats(changeClient: (client: ChatClient) => Partial<ChatClient> = () => ({})) {
  const agent = await startLonelyAgent();
  const { core } = await startCore({
    agent,
    register(sdk) {
      const chats = provideChats(sdk, {
        createClient(connection) {
          const client = createVornChatClient(connection);
          // The overrides come last and win. They are given the unchanged client, so a wrapper can
          // call the real method without calling itself.
          return { ...client, ...changeClient(client) };
        },
        storage: hostServicesOf(sdk).storage,
        declinedSignIns: new DeclinedSignIns(),
        signedIn: { isSignedIn: () => false },
        reconnectDelayMs: 20,
      });
      provideGeneration(sdk, chats);
    },
  });
  const chats = core.domainObjects.get(chatsObject)!;
  const events: string[] = [];
  for (const name of EVENTS) chats.on(name, () => void events.push(name));
  await vi.waitFor(() => expect(chats.getState().ready).toBe(true));
  return {
    agent,
    chats,
    generation: core.domainObjects.get(generationObject)!,
    /** The names of what was announced so far. */
    events,
    directory: temporaryFolder(),
    // The published chats, which leave out forks that are still hidden; idsOfAgent has those too.
    ids: () => Object.keys(chats.getState().chats),
    say: (chatId: string, text: string) => chats.methods.prompt({ chatId, parts: [{ type: 'text', text }] }),
    /** The chats that the agent itself has. */
    async idsOfAgent() {
      const { data } = await agent.client().experimental.session.list({ roots: true, archived: true });
      return data.map(({ id }) => id);
    },
  };
}
