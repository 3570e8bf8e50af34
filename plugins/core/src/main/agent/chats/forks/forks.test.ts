/*
 * Runs forks against an agent in the test's own process and looks at them from three sides: what
 * the published state shows, what the agent has stored, and which events went out. The setup
 * finishes one turn, so that there is a message to fork at. The tests then wrap single client
 * calls, to look at the state halfway or to let a call fail after it took effect.
 */
import { expect, test, vi } from 'vitest';
import type { ChatClient } from '../ChatClient';
import { startChats } from '../testing/startChats';

/** A chat that lets the agent into another folder, and a message at which it can be forked. */
async function startWithChat(changeClient?: (client: ChatClient) => Partial<ChatClient>) {
  const started = await startChats(changeClient);
  const { agent, chats, directory, events, say } = started;
  const workspaceFolders = [{ path: '/lib', isPrimary: false }];
  const { id } = await chats.methods.create({ directory, workspaceFolders, title: 'Plan' });
  await say(id, 'Hello');
  // Waits for the turn to end, so that its events are in the list before it is cleared and the
  // last message belongs to the finished turn.
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  const { data } = await agent.client(directory).session.messages({ sessionID: id });
  // Emptied in place, because the listeners keep pushing into this same array.
  events.length = 0;
  return { ...started, id, fork: () => chats.methods.fork({ id, messageId: data!.at(-1)!.info.id }) };
}

test('a fork is shown when it is ready, with the rules of its parent', async () => {
  let shownMeanwhile: string[] = [];
  const { agent, fork, id, ids, events } = await startWithChat((client) => ({
    async recordForkHandoff(...args) {
      await client.recordForkHandoff(...args);
      // At this point the agent already has the fork, but the caller's promise is still open.
      shownMeanwhile = ids();
    },
  }));
  const { id: forkId } = await fork();
  expect(shownMeanwhile).toEqual([id]);
  expect(ids()).toEqual([id, forkId]);
  expect(events).toEqual(['created']);
  const [one, other] = await Promise.all([id, forkId].map((sessionID) => agent.client().session.get({ sessionID })));
  expect(other?.data?.permission).toEqual(one?.data?.permission);
});

test('a chat that is made while a fork is under way is shown at once', async () => {
  let shownMeanwhile: string[] = [];
  const { chats, directory, fork, id, ids } = await startWithChat((client) => ({
    async forkChat(...args) {
      const info = await client.forkChat(...args);
      // The fork now exists while its id has not yet been returned, so its hold can't tell it from
      // other new chats by id.
      await chats.methods.create({ directory });
      shownMeanwhile = ids();
      return info;
    },
  }));
  const { id: forkId } = await fork();
  expect(shownMeanwhile).toEqual([id, expect.not.stringContaining(forkId)]);
  expect(ids()).toHaveLength(3);
});

test('a fork that cannot have the rules of its parent is never shown, and deleted as soon as possible', async () => {
  const { agent, fork, id, ids, events, idsOfAgent } = await startWithChat();
  agent.planFaults([
    { endpoint: 'session.update', status: 400 },
    { endpoint: 'session.delete', status: 400, times: 1 },
  ]);
  await expect(fork()).rejects.toThrow("Could not apply the chat's permissions: ");
  // The planned failure of the deletion leaves the parent and the fork with the agent.
  expect(await idsOfAgent()).toHaveLength(2);
  expect(ids()).toEqual([id]);
  agent.cutStreams();
  await vi.waitFor(async () => expect(await idsOfAgent()).toEqual([id]));
  expect(events).toEqual([]);
});

test('a fork that was made although its request failed is found and deleted', async () => {
  const { chats, directory, fork, id, ids, events, idsOfAgent } = await startWithChat((client) => ({
    async forkChat(...args) {
      // The real call goes through first: the agent has a fork whose id the caller never receives.
      await client.forkChat(...args);
      throw new Error('The connection broke.');
    },
  }));
  await expect(fork()).rejects.toThrow('Could not fork the chat: The connection broke.');
  await vi.waitFor(async () => expect(await idsOfAgent()).toEqual([id]));
  expect(events).toEqual([]);
  // A later chat must show up, which it would not if a hold without an id were still hiding new
  // chats.
  const { id: next } = await chats.methods.create({ directory });
  expect(ids()).toEqual([id, next]);
});
