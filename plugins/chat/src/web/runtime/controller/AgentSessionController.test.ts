/*
 * Runs session controllers against an agent server held in memory and checks which messages, texts
 * and states they end up with. createServer keeps the messages and the listeners: its client
 * answers requests from the one, and say sends events to the other. Tests change the server's
 * fields between steps, hold answers back with delay or let requests fail with isAway, so that
 * pages and events meet in a chosen order. The request counter shows how much was read to get
 * there.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { SessionStateCache } from '../caches/SessionStateCache';
import { type AgentEvent, type AgentEventSource, STREAM_RECONNECTED } from '../events/agentEvents';
import { buildThreadRepository } from '../messages/buildThreadRepository';
import { isSessionBusy } from '../state/AgentSessionState';
import { AgentSessionController, type SessionClient } from './AgentSessionController';

/**
 * Odd numbers make user messages, even ones finished assistant messages. Tests rely on this:
 * message 2 is always a reply, and its text part is "msg_0002-text".
 */
const message = (number: number, text = `text ${number}`) => {
  // Padding to four digits keeps the order of the ids as strings the same as that of the numbers.
  const id = `msg_${String(number).padStart(4, '0')}`;
  const role = number % 2 === 1 ? 'user' : 'assistant';
  return {
    info: {
      id,
      sessionID: 's',
      role,
      time: { created: number * 1000 },
      ...(role === 'assistant' && { finish: 'stop' }),
    },
    parts: [{ id: `${id}-text`, messageID: id, sessionID: 's', type: 'text', text }],
  };
};

/** An agent server that knows one session. */
function createServer(count: number) {
  // A set, because a chat that is opened a second time listens beside the first controller.
  const listeners = new Set<(event: AgentEvent) => void>();
  const source: AgentEventSource = {
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    dispose: () => {},
  };
  const server = {
    messages: Array.from({ length: count }, (_, index) => message(index + 1)),
    session: { id: 's', title: 'Chat' } as Record<string, unknown>,
    /** How often messages were asked for, and what an answer waits for. */
    requests: 0,
    delay: undefined as Promise<void> | undefined,
    status: {} as Record<string, unknown>,
    isAway: false,
    // Listeners are called before say returns, so a test can look at the state right after it.
    say(type: string, properties: Record<string, unknown>) {
      for (const listener of listeners)
        listener({ type, sessionId: 's', properties: { sessionID: 's', ...properties } });
    },
  };
  const client = {
    session: {
      get: async () => ({ data: server.session }),
      async messages({ limit, before }: { limit: number; before?: string }) {
        // Counted before the check for isAway, so a request that fails counts too, and an isAway
        // getter already sees the new number.
        server.requests++;
        if (server.isAway) throw new Error('away');
        // The message named by before is not part of the page. With 620 messages, a limit of 50
        // and no before, the page runs from index 570 to the end, and its cursor is msg_0571.
        const end = before ? server.messages.findIndex(({ info }) => info.id === before) : server.messages.length;
        const start = Math.max(0, end - limit);
        // The cursor is the oldest id of the page, and it is left out when nothing older remains.
        const headers = new Headers(start > 0 ? { 'X-Next-Cursor': server.messages[start]?.info.id ?? '' } : {});
        // Copied before the wait: a held answer shows the messages as they were when it was asked
        // for, whatever the test changes meanwhile.
        const data = structuredClone(server.messages.slice(start, end));
        // The promise is read here once, so a delay set later holds back only requests that have
        // not come this far.
        await server.delay;
        return { data, response: { headers } };
      },
      status: async () => ({ data: server.status }),
      abort: async () => {},
    },
    permission: { list: async () => ({ data: [] }) },
    question: { list: async () => ({ data: [] }) },
  };
  const open = (states?: SessionStateCache) => {
    // With a cache, look reads the kept state and leaves the chat with its follower, while take
    // also makes that follower give way.
    const controller = new AgentSessionController(client as unknown as SessionClient, () => source, 's', {
      known: states && { look: () => states.get('s'), take: () => states.take('s') },
    });
    const shownIds = () => buildThreadRepository(controller.getState()).messages.map(({ message: shown }) => shown.id);
    return { controller, shownIds };
  };
  // One controller is opened right away without a cache; tests that show the chat again call open
  // themselves.
  return { server, open, ...open() };
}

it('shows the newest messages at once and the older ones piece by piece', async () => {
  const { server, controller, shownIds } = createServer(620);
  await controller.load();
  expect(shownIds()).toHaveLength(50);
  // The newest 50 of 620 begin at number 571.
  expect(shownIds()[0]).toBe('msg_0571');
  await vi.waitFor(() => expect(controller.getState().olderHistory).toEqual({ type: 'complete' }));
  expect(shownIds()).toEqual(server.messages.map(({ info }) => info.id));
});

it('shows all that has come when the server goes away before the rest', async () => {
  const { server, controller, shownIds } = createServer(620);
  // The first three requests are answered and the fourth throws. Those three pages together bring
  // the newest 450 messages.
  Object.defineProperty(server, 'isAway', { get: () => server.requests > 3 });
  await controller.load();
  await vi.waitFor(() => expect(controller.getState().olderHistory).toMatchObject({ type: 'failed' }));
  expect(shownIds()).toEqual(server.messages.slice(-450).map(({ info }) => info.id));
});

it('shows what it has read when the stream begins meanwhile, and then what was missed', async () => {
  const { server, controller, shownIds } = createServer(2);
  const hold = () => {
    let release = () => {};
    // The executor runs at once, so release is already the real resolve when hold returns it.
    server.delay = new Promise((resolve) => void (release = resolve));
    return release;
  };
  const answerFirst = hold();
  const stop = controller.subscribe(() => {});
  const load = controller.load();
  server.say(STREAM_RECONNECTED, {});
  // Added after the first page was copied, so only a later request can bring it.
  server.messages.push(message(3));
  answerFirst();
  // Set before the load goes on, so that the next request waits here and the first page can be
  // seen alone.
  const answerNext = hold();
  await load;
  expect(shownIds()).toEqual(['msg_0001', 'msg_0002']);
  answerNext();
  await vi.waitFor(() => expect(shownIds()).toEqual(['msg_0001', 'msg_0002', 'msg_0003']));
  stop();
});

it('shows nothing rather than what was taken back', async () => {
  const { server, controller, shownIds } = createServer(120);
  // All of the newest 50, numbers 71 to 120, lie behind the revert. The load has to reach back to
  // the first nine before it is done, as the test looks right after it.
  server.session.revert = { messageID: 'msg_0010' };
  await controller.load();
  expect(shownIds()).toEqual(server.messages.slice(0, 9).map(({ info }) => info.id));
});

it('keeps what the stream says while an older page is on its way', async () => {
  const { server, controller, shownIds } = createServer(2);
  const stop = controller.subscribe(() => {});
  const [asked, answer] = server.messages;
  // The server's list keeps an unfinished copy of the reply, so the page is older than the events
  // sent while it is on its way.
  const unfinished = { ...answer!.info, finish: undefined };
  server.messages = [asked!, { info: unfinished, parts: [{ ...answer!.parts[0]!, text: 'te' }] }];
  await controller.load();

  // Not awaited yet: the events below must come before the page is taken in, or they would simply
  // overwrite it.
  const load = controller.refresh();
  server.say('message.part.updated', { part: answer!.parts[0] });
  server.say('message.updated', { info: answer!.info });
  // This message is never put on the server, so the page lacks it and must not take it away.
  const next = message(3);
  server.say('message.updated', { info: next.info });
  server.say('message.part.updated', { part: next.parts[0] });
  server.say('session.idle', {});
  await load;

  expect(shownIds()).toEqual(['msg_0001', 'msg_0002', 'msg_0003']);
  const [, reply, followUp] = buildThreadRepository(controller.getState()).messages.map(({ message: shown }) => shown);
  expect(reply).toMatchObject({ status: { type: 'complete' }, content: [{ text: 'text 2' }] });
  expect(followUp).toMatchObject({ content: [{ text: 'text 3' }] });
  stop();
});

it('what is taken back or changed while its piece of the history is on its way does not come back with that', async () => {
  const { server, controller, shownIds } = createServer(60);
  const stop = controller.subscribe(() => {});
  // This load brings numbers 11 to 60. Numbers 7 and 9, used below, are in the second piece.
  await controller.load();
  let answer = () => {};
  server.delay = new Promise((resolve) => (answer = resolve));
  // From the second request on, the piece is a copy that still has message 9 and the old info of
  // message 7, so both events are newer than it.
  await vi.waitFor(() => expect(server.requests).toBe(2));
  server.say('message.removed', { messageID: 'msg_0009' });
  const { info } = message(7);
  // The event carries no parts. The record checked at the end needs its info from the stream and
  // its text from the page.
  server.say('message.updated', { info: { ...info, summary: { diffs: [] } } });
  answer();
  await vi.waitFor(() => expect(controller.getState().olderHistory).toEqual({ type: 'complete' }));
  expect(shownIds()).not.toContain('msg_0009');
  expect(controller.getState().messagesById.get('msg_0007')).toMatchObject({
    info: { summary: { diffs: [] } },
    parts: [{ text: 'text 7' }],
  });
  stop();
});

it('knows what was said while its pane was away, and reads no more than that', async () => {
  const { server, controller, shownIds } = createServer(120);
  controller.subscribe(() => {});
  await controller.load();
  await vi.waitFor(() => expect(controller.getState().olderHistory).toEqual({ type: 'complete' }));
  controller.dispose();
  // Index 119 is message 120, which keeps its id and gets a new text.
  server.messages[119] = message(120, 'said anew');
  server.messages.push(message(121), message(122));
  const { requests } = server;
  const before = controller.getState().messagesById;
  // Listening again sets off the one request counted below. A page of 50 would cover numbers 73 to
  // 122, which has all that changed.
  const stop = controller.subscribe(() => {});
  await vi.waitFor(() => expect(shownIds()).toEqual(server.messages.map(({ info }) => info.id)));
  expect(server.requests).toBe(requests + 1);
  // What did not change is the same record, so none of it is drawn again.
  const changed = [...controller.getState().messagesById.values()].filter((record) => record !== before.get(record.id));
  expect(changed.map(({ id }) => id)).toEqual(['msg_0120', 'msg_0121', 'msg_0122']);
  stop();
});

/** Somebody looks at a chat whose agent writes its second message. */
async function openWorkingChat() {
  const opened = createServer(2);
  const stop = opened.controller.subscribe(() => {});
  await opened.controller.load();
  opened.server.say('session.status', { status: { type: 'busy' } });
  // These deltas have no offset, so a word that is delivered or applied twice would show up twice
  // in the text.
  const write = (delta: string) =>
    opened.server.say('message.part.delta', { messageID: 'msg_0002', partID: 'msg_0002-text', field: 'text', delta });
  return { ...opened, stop, write };
}

it('has the words that an agent wrote while nobody looked, in their order and once', async () => {
  const { server, controller, stop, write } = await openWorkingChat();
  write(' a');
  // Nobody watches the controller from here on, yet it has to go on hearing events while the agent
  // works.
  stop();
  for (const word of [' b', ' c']) write(word);
  // An event of another kind in the midst of the words must neither swap nor drop any of them.
  server.say('session.updated', { info: { id: 's', title: 'Renamed' } });
  for (const word of [' d', ' e']) write(word);
  const { session, messagesById } = controller.getState();
  expect(session?.title).toBe('Renamed');
  expect(messagesById.get('msg_0002')?.parts).toMatchObject([{ text: 'text 2 a b c d e' }]);
});

it('shows a word once that a page has brought before the stream does', async () => {
  const { server, controller, stop } = await openWorkingChat();
  // The page is now two words ahead of the stream.
  server.messages[1]!.parts[0]!.text = 'text 2 a b';
  await controller.refresh();
  for (const [offset, delta] of [' a', ' b', ' b'].entries()) {
    // "text 2" has 6 characters, so the offsets are 6, 8 and 10. The page's text has 10 and covers
    // the first two words; the third is new, although it equals the second.
    const place = { messageID: 'msg_0002', partID: 'msg_0002-text', field: 'text', offset: 6 + 2 * offset };
    server.say('message.part.delta', { ...place, delta });
  }
  expect(controller.getState().messagesById.get('msg_0002')?.parts).toMatchObject([{ text: 'text 2 a b b' }]);
  stop();
});

it('has its newest messages at once when it is shown again, and then all that there are', async () => {
  const { server, open, controller, shownIds } = createServer(120);
  await controller.load();
  await vi.waitFor(() => expect(shownIds()).toHaveLength(120));
  const states = new SessionStateCache();
  // keep stores the newest 50 at once, which needs a chat that is ready.
  states.keep(controller);
  // The kept state still has message 120, which the server has no more. It is shown at first and
  // must be gone after the reading.
  server.messages.pop();
  server.messages.push(message(121), message(122));

  const again = open(states);
  expect(again.shownIds()).toEqual(shownIds().slice(-50));
  const stop = again.controller.subscribe(() => {});
  await vi.waitFor(() => expect(again.shownIds()).toEqual(server.messages.map(({ info }) => info.id)));
  stop();
});

it('has the words that an agent wrote since its chat was left, before the server is asked', async () => {
  const { server, open, controller, stop, write } = await openWorkingChat();
  write(' a');
  const states = new SessionStateCache();
  stop();
  controller.dispose();
  // The agent is still at work, so the cache goes on following this controller, and its next look
  // picks up the word written below.
  states.keep(controller);
  write(' b');

  // This promise never settles, so no page can bring the words: they come from the kept state and
  // the stream.
  server.delay = new Promise(() => {});
  const again = open(states);
  const textOf = () => again.controller.getState().messagesById.get('msg_0002')?.parts[0];
  expect(textOf()).toMatchObject({ text: 'text 2 a b' });
  // Written after the second controller was opened and before it listens: only the first one hears
  // it, and the state must be handed over again.
  write(' c');
  const stopAgain = again.controller.subscribe(() => {});
  // Were both still attached, the first would go on following a chat that has a new owner.
  expect(controller.isAttachedToEvents).toBe(false);
  write(' d');
  expect(textOf()).toMatchObject({ text: 'text 2 a b c d' });
  stopAgain();
});

it('says that messages are missing when only the stream has brought some, and brings them with the next try', async () => {
  const { server, controller, shownIds } = createServer(3);
  const stop = controller.subscribe(() => {});
  server.isAway = true;
  const load = controller.load();
  // Brings message 3 alone while the request fails, so the chat has something to show but not its
  // whole history.
  server.say('message.updated', { info: server.messages[2]!.info });
  await expect(load).rejects.toThrow('away');
  expect(shownIds()).toEqual(['msg_0003']);
  expect(controller.getState().olderHistory).toMatchObject({ type: 'failed' });

  server.isAway = false;
  const next = controller.refresh();
  // Checked before the request is awaited: the failure must give way to loading as soon as the new
  // try starts.
  expect(controller.getState().olderHistory).toEqual({ type: 'loading' });
  await next;
  expect(shownIds()).toEqual(['msg_0001', 'msg_0002', 'msg_0003']);
  expect(controller.getState().olderHistory).toEqual({ type: 'complete' });
  stop();
});

it('brings the messages of a subagent with the next try when only those could not be read', async () => {
  const { server, controller } = createServer(2);
  // The session id in the metadata is what makes the controller read a child session too.
  const task = { id: 'task', type: 'tool', tool: 'task', state: { metadata: { sessionId: 'child' } } };
  server.messages[1]!.parts.push(task as never);
  // The chat itself is request 1, the child's first reading is request 2 and fails, and the next
  // try is request 3.
  Object.defineProperty(server, 'isAway', { get: () => server.requests === 2 });
  const stop = controller.subscribe(() => {});
  await controller.load();
  const child = () => controller.getState().childSessionsById.child;
  await vi.waitFor(() => expect(child()).toMatchObject({ loadState: { type: 'error' } }));
  await controller.refresh('child');
  // The server does not look at the session id, so the child gets the same two messages as the
  // chat.
  expect(child()).toMatchObject({ loadState: { type: 'ready' }, messageOrder: ['msg_0001', 'msg_0002'] });
  expect(server.requests).toBe(3);
  stop();
});

it('an agent that writes on while its chat is read does not begin the reading anew, and loses no word', async () => {
  const { server, controller } = createServer(2);
  const stop = controller.subscribe(() => {});
  // An assistant message that begins empty and is never put on the server, so its words come only
  // from the stream.
  const next = message(4, '');
  const [part] = next.parts;
  const write = (delta: string) =>
    server.say('message.part.delta', { messageID: next.info.id, partID: part!.id, field: 'text', delta });
  let answer = () => {};
  server.delay = new Promise((resolve) => (answer = resolve));
  // The page is as old as its request; what begins after that is only in the stream.
  const load = controller.load();
  server.say('message.part.updated', { part });
  server.say('message.updated', { info: { ...next.info, finish: undefined } });
  for (let word = 0; word < 100; word++) write(`${word} `);
  answer();
  await load;
  write('end');

  // A hundred deltas for a message that the page lacks have caused no second request.
  expect(server.requests).toBe(1);
  const reply = buildThreadRepository(controller.getState()).messages.at(-1)?.message;
  const words = Array.from({ length: 100 }, (_, word) => `${word} `).join('');
  expect(reply?.content.at(-1)).toMatchObject({ text: `${words}end` });
  stop();
});

it('a part that the server never shows is asked for once', async () => {
  const { server, controller } = createServer(2);
  const stop = controller.subscribe(() => {});
  await controller.load();
  for (let word = 0; word < 5; word++) {
    server.say('message.part.delta', { messageID: 'gone', partID: 'gone', field: 'text', delta: 'word' });
    // Lets a request that the delta set off run before the next one comes, so that five deltas in
    // a row are not merely taken together.
    await new Promise((resolve) => setTimeout(resolve));
  }
  // One request is the load, the other is for the first of the five deltas.
  expect(server.requests).toBe(2);
  stop();
});

it('a chat whose agent had nothing to stop rests', async () => {
  const { server, controller } = createServer(0);
  onTestFinished(controller.subscribe(() => {}));
  // Busy is known only from this event: the server's status stays empty and abort sends no idle
  // event, so the controller has to come to rest without one.
  server.say('session.status', { status: { type: 'busy' } });
  await controller.cancel();
  await vi.waitFor(() => expect(isSessionBusy(controller.getState())).toBe(false));
});
