import { setTimeout as delay } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { startChats } from './testing/startChats';

test('the work of a chat is complete when its subagents have their answers too', async () => {
  const { chats, directory, events, say } = await startChats();
  const { id } = await chats.methods.create({ directory });
  await say(id, '!task {"description":"Ask","prompt":"!ask Red or blue?"}');
  const asking = () =>
    Object.values(chats.getState().chats).find(({ activity }) => activity.pendingQuestionIds.length > 0);
  await vi.waitFor(() => expect(asking()?.parentId).toBe(id));
  expect(events).not.toContain('turn-ended');
  const { id: chatId, activity } = asking()!;
  await chats.methods.replyQuestion({ chatId, questionId: activity.pendingQuestionIds[0]!, answers: [['Red']] });
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  expect(Object.values(chats.getState().chats).map(({ activity }) => activity.status)).toEqual(['idle', 'idle']);
});

test('a turn that failed is no completed work', async () => {
  const { chats, directory, events, say } = await startChats();
  const { id } = await chats.methods.create({ directory });
  await say(id, '!fail {"message":"Broken","statusCode":400}');
  await vi.waitFor(() => expect(events).toContain('turn-ended'));
  expect(chats.getState().chats[id]?.activity.lastError).toMatchObject({ message: 'Broken', status: 400 });
  await say(id, 'Again');
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  expect(events).toEqual(['created', 'turn-started', 'turn-ended', 'turn-started', 'turn-ended', 'work-completed']);
});

test('work is also completed when the connection broke while its end was awaited', async () => {
  const tokens: string[] = [];
  const { agent, chats, directory, events, say } = await startChats((client) => ({
    async drainChat(...args) {
      tokens.push(args[2]);
      if (tokens.length > 1) await client.drainChat(...args);
    },
  }));
  const { id } = await chats.methods.create({ directory });
  await say(id, 'Hello');
  await vi.waitFor(() => expect(tokens).toHaveLength(1));
  agent.cutStreams();
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  expect(new Set(tokens).size).toBe(2);
});

test('a turn that ends while the connection is made anew has ended', async () => {
  let connections = 0;
  const { agent, chats, directory, events, say } = await startChats((client) => ({
    async *events(signal) {
      const isWorking = async () => Object.keys(await client.statuses(directory)).length > 0;
      if (++connections > 1) while (await isWorking()) await delay(10);
      yield* client.events(signal);
    },
  }));
  const { id } = await chats.methods.create({ directory });
  await say(id, '!sleep 150');
  await vi.waitFor(() => expect(events).toContain('turn-started'));
  agent.cutStreams();
  await vi.waitFor(() => expect(connections).toBe(2));
  await vi.waitFor(() => expect(chats.getState().chats[id]?.activity.status).toBe('idle'));
});

test('what happened while the connection was broken is known afterwards', async () => {
  const { agent, chats, directory, events, ids } = await startChats();
  const { id: deleted } = await chats.methods.create({ directory });
  const { id: kept } = await chats.methods.create({ directory });
  events.length = 0;
  agent.cutStreams();
  const client = agent.client(directory);
  await client.session.delete({ sessionID: deleted });
  const { data: made } = await client.session.create({ metadata: { 'vorn-zudovuz': {} } });
  await vi.waitFor(() => expect(ids()).toEqual([kept, made?.id]));
  expect(events).toEqual(['created']);
});

test('a chat that is deleted in the middle of its turn does not come back', async () => {
  const { agent, chats, directory, events, ids, say } = await startChats();
  const { id } = await chats.methods.create({ directory });
  await say(id, '!slow');
  await vi.waitFor(() => expect(events).toContain('turn-started'));
  await chats.methods.delete({ id });
  // Events come in order: when the next chat's are here, so are all of the deleted one.
  const { data: next } = await agent.client(directory).session.create({ metadata: { 'vorn-zudovuz': {} } });
  await vi.waitFor(() => expect(ids()).toEqual([next?.id]));
  expect(events).toEqual(['created', 'turn-started', 'deleted', 'created']);
});

test('the chat of a single answer that could not be deleted is deleted later', async () => {
  const { agent, generation, directory, ids, idsOfAgent } = await startChats();
  agent.planFaults([{ endpoint: 'session.delete', status: 500, times: 1 }]);
  await generation.methods.generate({
    directory,
    title: 'Commit',
    system: '',
    prompt: 'Hi',
    schema: { type: 'object' },
  });
  expect(await idsOfAgent()).toHaveLength(1);
  agent.cutStreams();
  await vi.waitFor(async () => expect(await idsOfAgent()).toEqual([]));
  expect(ids()).toEqual([]);
});
