/*
 * Checks the thread that is built from a session state: how replies end, when prompts and answers
 * appear, how parts are grouped, and which objects survive a rebuild. States come from `sessionOf`
 * or from running events through the real reducer, and are handed to `buildThreadRepository` with
 * or without a cache. Where a cache is used, the results are compared by identity as well as by
 * content, since a message that is needlessly new would be drawn again.
 */
import type { ThreadMessage } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { groupMessageParts } from '../../parts/activity/groupMessageParts';
import { type AgentSessionState, createEmptySessionState } from '../state/AgentSessionState';
import { reduceSessionEvent } from '../state/reduceSessionEvent';
import { toSessionMessages } from '../state/SessionMessages';
import { buildThreadRepository, createThreadMessageCache } from './buildThreadRepository';
import { wholeMessage } from './DistantMessage';

/**
 * Names the messages by position, `msg_0` first, which the tests rely on when they speak of a
 * revert or a part. The session counts as fully loaded unless a test overrides it.
 */
function sessionOf(...infos: { role: string; time?: object; parts?: object[] }[]): AgentSessionState {
  const messages = infos.map(({ parts = [], ...info }, index) => ({
    id: `msg_${index}`,
    info: { id: `msg_${index}`, ...info },
    parts,
  }));
  return {
    ...createEmptySessionState('ses'),
    loadState: { type: 'ready' },
    olderHistory: { type: 'complete' },
    messageOrder: messages.map(({ id }) => id),
    messagesById: toSessionMessages(messages as never),
  };
}

const shown = (state: AgentSessionState) => buildThreadRepository(state).messages.map(({ message }) => message);

const prompt = (created: number) => ({ role: 'user', time: { created } });
const summary = (created: number, auto = true) => ({ ...prompt(created), parts: [{ type: 'compaction', auto }] });
const reply = (created: number, completed: number, finish: string) => ({
  role: 'assistant',
  finish,
  time: { created, completed },
});

// Each row gives the messages, the status of the session and the reason expected for the first
// reply. That reply completes at 5: a prompt made at 9 finds it already at rest and makes it
// cancelled, while one made at 3 came during its work and leaves it at `stop`. A summary at 9
// cancels it just when it was not automatic.
it.each([
  ['rests after a refused call', [reply(1, 5, 'tool-calls')], 'idle', 'cancelled'],
  ['was left for a later prompt', [reply(1, 5, 'tool-calls'), prompt(9)], 'busy', 'cancelled'],
  ['was left and followed', [reply(1, 5, 'tool-calls'), prompt(9), reply(9, 12, 'stop')], 'idle', 'cancelled'],
  [
    'was left for "/compact"',
    [reply(1, 5, 'tool-calls'), summary(9, false), reply(9, 12, 'stop')],
    'idle',
    'cancelled',
  ],
  ['goes on after its tools', [reply(1, 5, 'tool-calls')], 'busy', 'stop'],
  ['makes room for itself', [reply(1, 5, 'tool-calls'), summary(9), reply(9, 12, 'stop')], 'idle', 'stop'],
  ['got a prompt on its way', [reply(1, 5, 'tool-calls'), prompt(3), reply(6, 9, 'stop')], 'idle', 'stop'],
])('a reply that %s', (_name, messages, type, reason) => {
  const [first] = shown({ ...sessionOf(...messages), sessionStatus: { type } });
  expect(first?.status).toMatchObject({ reason });
});

it('a reply that was stopped stays so when the prompt after it is taken back', () => {
  const state = sessionOf(reply(1, 5, 'tool-calls'), prompt(9), reply(9, 12, 'stop'));
  // The revert begins at the prompt, so what cut the reply short is itself taken back, and the
  // reply must still count as cancelled.
  const [first] = shown({ ...state, session: { revert: { messageID: 'msg_1' } } } as AgentSessionState);
  expect(first?.status).toMatchObject({ reason: 'cancelled' });
});

it('shows no answer before its prompt is there', () => {
  // Takes the key out, so that the state does not say whether older messages exist.
  const { olderHistory: _none, ...state } = sessionOf(reply(1, 5, 'stop'));
  expect(shown({ ...state, loadState: { type: 'loading' } })).toEqual([]);
  // With the history known to be complete no prompt can still come, so the reply is shown alone.
  expect(shown({ ...state, loadState: { type: 'loading' }, olderHistory: { type: 'complete' } })).toHaveLength(1);
});

it.each([
  ['is on its way', undefined, {}],
  ['has arrived without its words', 'msg_0', {}],
  ['has arrived under another name', 'msg_9', {}],
  ['has arrived behind a revert that it ends', 'msg_0', { session: { revert: { messageID: 'msg_0' } } }],
  ['has arrived while the history loads', 'msg_0', { loadState: { type: 'loading' }, olderHistory: undefined }],
])('a prompt that %s is there once', (_name, messageId, change) => {
  // The held prompt has no parts. The word "Hello" can therefore come from nowhere but the handed
  // over message.
  const { olderHistory, ...state } = sessionOf(...(messageId ? [prompt(5)] : []));
  const message = { content: [{ type: 'text' as const, text: 'Hello' }] };
  const sent = { id: 'p', createdAt: 4, message, isWaiting: false };
  // In the row with `msg_9` the ids differ, while `sentAt` is 5 like the creation time of the held
  // prompt.
  const handedOver = { ...sent, ...(messageId && { messageId, sentAt: 5 }) };
  const { messages } = buildThreadRepository(
    { ...state, olderHistory, ...change } as AgentSessionState,
    {},
    undefined,
    [handedOver],
  );
  // Lists must match in length too, so a prompt shown twice fails here.
  expect(messages.map(({ message }) => message.content)).toMatchObject([[{ text: 'Hello' }]]);
});

it('a blank text of the agent parts its work', () => {
  const text = (value: string) => ({ type: 'text', text: value });
  const call = (tool: string) => ({ type: 'tool', callID: tool, tool, state: { status: 'completed', input: {} } });
  const state = sessionOf(reply(1, 5, 'stop'));
  const parts = [call('read'), text(' \n'), call('grep'), text('Done')];
  const [message] = shown({
    ...state,
    messagesById: new Map([['msg_0', { ...state.messagesById.get('msg_0')!, parts } as never]]),
  });
  const content = (message?.content ?? []) as never[];
  expect(content).toMatchObject([{ toolName: 'read' }, { text: ' \n' }, { toolName: 'grep' }, { text: 'Done' }]);
  // Were the blank text dropped or grouped, the two calls would stand in one activity. It has no
  // group, just like the closing text, and so splits them.
  expect(content.map(groupMessageParts(content)).map(([group]) => group)).toEqual([
    'group-activity',
    undefined,
    'group-activity',
    undefined,
  ]);
});

it('words that stream in show as if the whole session were read anew, and leave its other messages alone', () => {
  const text = (messageId: string) => ({
    type: 'part.updated' as const,
    messageId,
    part: { id: `text of ${messageId}`, type: 'text', text: '' } as never,
  });
  const words = (messageId: string, delta: string) => ({
    type: 'part.delta' as const,
    messageId,
    partId: `text of ${messageId}`,
    field: 'text',
    delta,
  });
  const [answer, next] = ['msg_1', 'msg_2'];
  const answering = [text(answer), words(answer, 'one'), words(answer, ' two'), words(answer, ' three')];
  // The word " five" goes to `msg_1` after `msg_2` has begun, so a cache that renews the last
  // message alone would be found out.
  const goingOn = [text(next), words(next, 'four'), words(answer, ' five'), words(next, ' six'), words(next, ' seven')];
  const busy = { runState: { type: 'streaming' }, sessionStatus: { type: 'busy' } } as const;
  let state: AgentSessionState = {
    ...sessionOf(prompt(1), reply(2, 3, 'tool-calls'), { role: 'assistant', time: { created: 4 } }),
    ...busy,
  };
  const cache = createThreadMessageCache();
  // Made once, so that from one build to the next nothing but the state changes.
  const [timings, sent] = [{}, [] as never[]];
  const [first] = buildThreadRepository(state, timings, cache, sent).messages;
  for (const event of [...answering, ...goingOn]) {
    state = reduceSessionEvent(state, event);
    const repository = buildThreadRepository(state, timings, cache, sent);
    // The build without a cache reads the whole state anew and serves as the measure.
    expect(repository).toEqual(buildThreadRepository(state));
    // The prompt is touched by none of the events and must stay the very same object.
    expect(repository.messages[0]?.message).toBe(first?.message);
  }
});

it('the marks of a step are the same objects while its turn goes on, so that nothing of it is drawn anew', () => {
  const parts = ['step-start', 'patch', 'step-finish'].map((type) => ({ id: type, type, files: ['a.txt'] }));
  // Both sessions below share this step and its parts. No cache is passed to `shown`, so the marks
  // cannot owe their identity to one.
  const step = { ...reply(2, 3, 'tool-calls'), parts };
  const marksOf = (...later: Parameters<typeof sessionOf>) =>
    shown(sessionOf(prompt(1), step, ...later))[1]?.content.map((part) => part.type === 'data' && part.data) ?? [];
  const marks = marksOf();
  expect(marks).toHaveLength(3);
  for (const [index, mark] of marksOf(reply(4, 5, 'stop')).entries()) expect(mark).toBe(marks[index]);
});

it('a message far from the end of a long chat is the same as in a short one, for whoever looks at it', () => {
  const call = { type: 'tool', tool: 'task', callID: 'call', state: { metadata: { sessionId: 'child' } } };
  const first = { ...reply(1, 2, 'stop'), parts: [call] };
  // With the first reply this makes a hundred messages, the reply being the farthest from the end.
  const others = Array.from({ length: 99 }, (_, index) => prompt(index + 3));
  const [child, cache] = [sessionOf(prompt(1)), createThreadMessageCache()];
  const firstOf = (state: AgentSessionState, childSessionsById: AgentSessionState['childSessionsById']) =>
    buildThreadRepository({ ...state, childSessionsById }, {}, cache).messages[0]?.message as ThreadMessage;
  const long = sessionOf(first, ...others);
  // Puts the reply into the cache while its child session is unknown. The next build must not
  // answer with that one.
  expect(firstOf(long, {}).content).not.toHaveProperty('0.messages');
  const distant = firstOf(long, { child });
  // A copied state with the same contents still gives the same object.
  expect(firstOf({ ...long }, { child })).toBe(distant);
  // The getters of a distant message sit on its class, where `toEqual` does not look, so the whole
  // message is compared with the one from a session of two.
  expect(wholeMessage(distant)).toEqual(firstOf(sessionOf(first, prompt(3)), { child }));
  // Read through the distant message itself: the single prompt of the child stands within the
  // call.
  expect(distant.content).toHaveProperty('0.messages.length', 1);
});
