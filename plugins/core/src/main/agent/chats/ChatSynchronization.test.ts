/*
 * Checks, with an agent started by startChats, that state and events come out right when subagents
 * ask, turns fail, the event stream breaks or a deletion crosses with other news. Some tests
 * replace single client methods to delay, count or skip calls, and cutStreams breaks the
 * connection on demand. Prompts that begin with '!' tell the agent how to behave. News arrives
 * asynchronously, so the tests wait for a condition before they compare whole lists of events.
 */
import { expect, test, vi } from 'vitest';
import { startChats } from './testing/startChats';

test('the work of a chat is complete when its subagents have their answers too', async () => {
  const { chats, directory, events, say } = await startChats();
  const { id } = await chats.methods.create({ directory });
  // The task's own prompt is a question, so the subagent is the one that waits for an answer, not
  // the chat that was spoken to.
  await say(id, '!task {"description":"Ask","prompt":"!ask Red or blue?"}');
  const asking = () =>
    Object.values(chats.getState().chats).find(({ activity }) => activity.pendingQuestionIds.length > 0);
  await vi.waitFor(() => expect(asking()?.parentId).toBe(id));
  // The parent's turn must still be open while its subagent waits.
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
  // The second turn shows that a failure does not keep later work from being completed. The full
  // list of events then proves that the first turn brought 'turn-ended' without 'work-completed'.
  await say(id, 'Again');
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  expect(events).toEqual(['created', 'turn-started', 'turn-ended', 'turn-started', 'turn-ended', 'work-completed']);
});

test('work is also completed when the connection broke while its end was awaited', async () => {
  const tokens: string[] = [];
  const { agent, chats, directory, events, say } = await startChats((client) => ({
    async drainChat(...args) {
      tokens.push(args[2]);
      // The first call returns without asking the agent, so nothing ever answers its token. Work
      // can complete only through a later call, which the broken connection brings about.
      if (tokens.length > 1) await client.drainChat(...args);
    },
  }));
  const { id } = await chats.methods.create({ directory });
  await say(id, 'Hello');
  await vi.waitFor(() => expect(tokens).toHaveLength(1));
  agent.cutStreams();
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  // The second attempt must use a token of its own rather than repeat the first.
  expect(new Set(tokens).size).toBe(2);
});

/** Chats whose connection can break. It is not made anew before `meanwhile` has happened. */
async function startBreakable() {
  let meanwhile = async () => {};
  let readings = 0;
  const started = await startChats((client) => ({
    async listChats() {
      const infos = await client.listChats();
      // Counted after the answer has arrived, so waiting for a number means that this many
      // readings are finished.
      readings++;
      return infos;
    },
    async *events(signal) {
      // Runs before the new stream is opened, so what happens in it falls into the gap between two
      // connections. At first it does nothing and lets the initial connection through.
      await meanwhile();
      yield* client.events(signal);
    },
  }));
  return {
    ...started,
    /** How often the chats were read. */
    readings: () => readings,
    breakOff(happens: () => Promise<void>) {
      // Set before the streams are cut, or the new connection could be made without waiting for
      // it. It stays set for later connections too.
      meanwhile = happens;
      started.agent.cutStreams();
    },
  };
}

// With 1, the first reading is enough for the abort to go ahead. With 2, the abort waits for a
// second reading, which still found the turn running, so that reading alone cannot tell of the
// end.
test.each([
  ['', 1],
  [', also when the chats were read before', 2],
])('a turn that ends while the connection is made anew has ended%s', async (_when, readingsBefore) => {
  const { agent, breakOff, chats, directory, events, readings, say } = await startBreakable();
  const { id } = await chats.methods.create({ directory });
  // Sleeps for a minute so that the turn ends through the abort and not by itself.
  await say(id, '!sleep 60000');
  await vi.waitFor(() => expect(events).toContain('turn-started'));
  breakOff(async () => {
    await vi.waitFor(() => expect(readings()).toBeGreaterThanOrEqual(readingsBefore));
    await agent.client(directory).session.abort({ sessionID: id });
  });
  await vi.waitFor(() => expect(chats.getState().chats[id]?.activity.status).toBe('idle'));
});

test('what happened while the connection was broken is known afterwards', async () => {
  const { agent, breakOff, chats, directory, events, ids } = await startBreakable();
  const { id: deleted } = await chats.methods.create({ directory });
  const { id: kept } = await chats.methods.create({ directory });
  // Emptied in place, since new events are added to this same array.
  events.length = 0;
  let made: string | undefined;
  breakOff(async () => {
    const { session } = agent.client(directory);
    await session.delete({ sessionID: deleted });
    made = (await session.create({ metadata: { 'vorn-zudovuz': {} } })).data?.id;
  });
  await vi.waitFor(() => expect(ids()).toEqual([kept, made]));
  // The chat made in the gap is announced, while the deleted one leaves the list without an event.
  expect(events).toEqual(['created']);
});

test('a chat that is deleted in the middle of its turn does not come back', async () => {
  const { agent, chats, directory, events, ids, say } = await startChats((client) => ({
    async deleteChat(...args) {
      await client.deleteChat(...args);
      // The answer comes on another way than the events, and may be the last of all.
      await vi.waitFor(() => expect(ids()).toEqual([]));
    },
  }));
  const { id } = await chats.methods.create({ directory });
  await say(id, '!slow');
  await vi.waitFor(() => expect(events).toContain('turn-started'));
  await chats.methods.delete({ id });
  // Events come in order: when the next chat's are here, so are all of the deleted one.
  const { data: next } = await agent.client(directory).session.create({ metadata: { 'vorn-zudovuz': {} } });
  await vi.waitFor(() => expect(ids()).toEqual([next?.id]));
  // Nothing stands between 'deleted' and the next 'created': the end of the deleted chat's turn is
  // not told.
  expect(events).toEqual(['created', 'turn-started', 'deleted', 'created']);
});

test('the chat of a single answer that could not be deleted is deleted later', async () => {
  const { agent, generation, directory, ids, idsOfAgent } = await startChats();
  // Fails a single deletion, so the next attempt can succeed.
  agent.planFaults([{ endpoint: 'session.delete', status: 500, times: 1 }]);
  await generation.methods.generate({
    directory,
    title: 'Commit',
    system: '',
    prompt: 'Hi',
    schema: { type: 'object' },
  });
  // The answer was still given although its chat could not be removed, and the agent keeps that
  // chat for now.
  expect(await idsOfAgent()).toHaveLength(1);
  // Connecting anew is what gives the leftover chat its second deletion.
  agent.cutStreams();
  await vi.waitFor(async () => expect(await idsOfAgent()).toEqual([]));
  expect(ids()).toEqual([]);
});
