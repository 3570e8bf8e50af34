/*
 * Starts the chat plugin's main side with startChatMain, calls the methods of the drafts object
 * and compares the state that comes out. Words move between three places there: drafts by session
 * and pane, sent prompts by id, and unfinished edits or answers by place. Closing a pane, deleting
 * a session or starting again moves or removes them, so most tests raise such an event between two
 * calls. Tests over a restart hand the same `saved` object to both starts: what the first run
 * wrote is all that the second knows.
 */
import { expect, test, vi } from 'vitest';
import { findSessionsInUse, type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { AGENT_PANE_KIND, chatRef, closedPaneAgentKey, closedPaneKey, draftsObject } from '../../contracts';
import { startChatMain, workSession } from '../testing/startChatMain';

test('each pane, the session and the New Session page keep texts of their own', async () => {
  const { get, sessions } = await startChatMain({ sessions: [workSession('s'), workSession('t')] });
  const { methods, getState } = get(draftsObject);
  await methods.setText({ workSessionId: 's', text: 'for whoever' });
  await methods.setText({ workSessionId: 's', paneId: 'p', text: 'for the pane' });
  await methods.setText({ workSessionId: 't', paneId: 'p', text: 'other session' });
  await methods.setText({ text: 'new' });
  // This empties the session's own text, but the entry of 's' stays as long as one of its panes
  // has words.
  await methods.setText({ workSessionId: 's', text: '' });
  expect(getState()).toEqual({
    drafts: { s: { text: '', panes: { p: 'for the pane' } }, t: { text: '', panes: { p: 'other session' } } },
    newSession: 'new',
  });
  // Neither the same text again nor an empty one for a session without drafts may make a new state
  // object. The provider compares by identity, and with the same object it neither sets the state
  // nor saves.
  const before = getState();
  await methods.setText({ workSessionId: 's', paneId: 'p', text: 'for the pane' });
  await methods.setText({ workSessionId: 'u', text: '' });
  expect(getState()).toBe(before);

  // Others may only be unknown at the moment.
  sessions.setState({ workSessions: [] });
  // The empty session list above removes nothing. The event does, and so 't' goes while 's' stays.
  sessions.emit('deleted', { workSession: workSession('t') });
  await methods.setText({ text: '' });
  expect(getState()).toEqual({ drafts: { s: { text: '', panes: { p: 'for the pane' } } } });
  // With its last words gone the session loses its whole entry, not just the pane's.
  await methods.setText({ workSessionId: 's', paneId: 'p', text: '' });
  expect(getState().drafts).toEqual({});
});

test('an answer that somebody had begun goes with its session, also for the next start', async () => {
  const saved = {};
  const { get, sessions, kernel } = await startChatMain({ saved, sessions: [workSession('s'), workSession('t')] });
  for (const workSessionId of ['s', 't']) {
    const leftTo = { workSessionId, paneId: 'p', text: 'dark green' };
    // The place itself tells nothing of the session. On deletion it is found through `leftTo`,
    // since no `workSessionId` is given beside it.
    await get(draftsObject).methods.setUnfinished({ place: `answer:${workSessionId}`, text: '[]', leftTo });
  }
  sessions.emit('deleted', { workSession: workSession('t') });
  await kernel.stop();
  const again = await startChatMain({ saved, sessions: [workSession('s')] });
  // At the start a saved answer becomes a draft under its `leftTo`. Had the deletion left the
  // answer of 't' in the store, 't' would be a key here.
  expect(Object.keys(again.get(draftsObject).getState().drafts)).toEqual(['s']);
});

test('words that cannot be read any more cost no others', async () => {
  const state = { drafts: { s: { text: 'kept' }, t: { text: { rich: 'by a later version' } } }, newSession: 'new' };
  const saved: Record<string, object> = { drafts: { state } };
  const { get } = await startChatMain({ saved, sessions: [workSession('s'), workSession('t')] });
  // Only the entry of 't' is given up, because its text is no string. What stands before and after
  // it is read as usual.
  expect(get(draftsObject).getState()).toEqual({ drafts: { s: { text: 'kept' } }, newSession: 'new' });
  // The state as it was found, with the unreadable entry, is set aside whole under a key of its
  // own.
  expect(saved['drafts-damaged']).toEqual({ state });
});

test('no session is cleaned up while somebody writes in it', async () => {
  // One session for each way in which words can be held, named after it. 'done' has none, so it
  // must be missing from both answers below.
  const sessions = ['draft', 'edit', 'answer', 'sent', 'done'].map((id) => workSession(id));
  const { get, kernel } = await startChatMain({ sessions });
  const { methods } = get(draftsObject);
  await methods.setText({ workSessionId: 'draft', text: 'half a sent' });
  // An edit names its session directly, while the answer below names it through `leftTo`. Both
  // ways have to count.
  await methods.setUnfinished({ place: 'edit:m', text: 'better words', workSessionId: 'edit' });
  const leftTo = { workSessionId: 'answer', paneId: closedPaneKey('chat'), text: 'dark green' };
  await methods.setUnfinished({ place: 'answer:q', text: '[["dark green"]]', leftTo });
  const inUse = () => sessions.filter(findSessionsInUse(kernel.kernelSdk, 0)).map(({ id }) => id);
  // Nothing is `left` in the composer, so the sent prompt alone keeps this session.
  await methods.keepSent({ id: '1', workSessionId: 'sent', text: 'on its way', left: '', page: 'window' });
  expect(inUse()).toEqual(['draft', 'edit', 'answer', 'sent']);
  // An empty text removes the unfinished entry, and the answer's words don't go to the draft as
  // they would with leaveAnswer.
  for (const place of ['edit:m', 'answer:q']) await methods.setUnfinished({ place, text: '' });
  await methods.dropSent({ id: '1' });
  expect(inUse()).toEqual(['draft']);
});

test('what stood in closed panes waits for their chat, or for the next new one', async () => {
  const pane = { kind: AGENT_PANE_KIND, title: '', metadata: {}, ordinal: 1 };
  const panes: Pane[] = [
    { ...pane, id: 'p' },
    { ...pane, id: 'q' },
    { ...pane, id: 'r', object: chatRef('chat') },
  ];
  const { get } = await startChatMain({ sessions: [workSession('s')], panes: { s: panes } });
  await get(draftsObject).methods.setAgent({ place: 'q', agent: 'plan' });
  const { keepSent, returnSent, setText } = get(draftsObject).methods;
  // Sent while 'r' is open. Closing the pane has to move this prompt to the chat's key too, or it
  // would come back to a pane that is gone.
  await keepSent({ id: '1', workSessionId: 's', paneId: 'r', text: 'sent from r', left: '', page: 'window' });
  for (const paneId of ['p', 'q', 'r']) {
    await setText({ workSessionId: 's', paneId, text: `in ${paneId}` });
    // 'p' and 'q' have no chat and share one key, so their words are joined in the order of
    // closing.
    await get(panesObject).methods.close({ workSessionId: 's', paneId });
  }
  // A chat may be taken back to a prompt only after its pane has gone.
  await keepSent({ id: '2', workSessionId: 's', paneId: 'r', text: 'taken back', left: '', page: 'window' });
  // The list is in reading order, and the provider goes through it from the end, putting each
  // above what is there: 'in r' becomes 'sent from r\nin r', then 'taken back' goes on top.
  await returnSent({ prompts: ['taken back', 'sent from r'].map((text, index) => ({ id: `${2 - index}`, text })) });
  await vi.waitFor(() =>
    expect(get(draftsObject).getState().drafts.s?.panes).toEqual({
      [closedPaneKey(null)]: 'in p\nin q',
      [closedPaneKey('chat')]: 'taken back\nsent from r\nin r',
    }),
  );
  // The agent chosen in 'q' moved with its words to the session's key, and the entry of the pane
  // itself is gone.
  expect(get(draftsObject).getState().agents).toEqual({ [closedPaneAgentKey('s')]: 'plan' });
});

test('the last words of a long draft, which come after its pane was closed, are where the others are', async () => {
  const pane = { kind: AGENT_PANE_KIND, title: '', metadata: {}, ordinal: 1, object: chatRef('chat') };
  const { get } = await startChatMain({
    sessions: [workSession('s')],
    panes: { s: ['p', 'q'].map((id) => ({ ...pane, id })) },
  });
  const { setText } = get(draftsObject).methods;
  await setText({ workSessionId: 's', paneId: closedPaneKey('chat'), text: 'before' });
  await setText({ workSessionId: 's', paneId: 'p', text: 'long' });
  // Closing 'p' makes the chat's draft 'before\nlong'. 'q' is empty and adds nothing, but it is
  // remembered as closed, so later words for it find their way.
  for (const paneId of ['p', 'q']) await get(panesObject).methods.close({ workSessionId: 's', paneId });
  // Each late text replaces what the pane had left before: 'long' is taken out and 'long dra'
  // added, then that gives way to 'long draft'. Without the taking out all three would stand
  // there.
  for (const text of ['long dra', 'long draft']) await setText({ workSessionId: 's', paneId: 'p', text });
  await setText({ workSessionId: 's', paneId: 'q', text: 'pasted' });
  expect(get(draftsObject).getState().drafts.s?.panes).toEqual({
    [closedPaneKey('chat')]: 'before\nlong draft\npasted',
  });
});

test('the first prompt of a new session comes back in the composer of that', async () => {
  const { get } = await startChatMain({ sessions: [workSession('s', ['chat'])] });
  const { keepSent, showSent, returnSent } = get(draftsObject).methods;
  // Without a session the words that are `left` belong to the New Session page.
  await keepSent({ id: '1', text: 'first', left: 'typed since', page: 'window' });
  // The session is looked up by the chat, and the prompt gets that session and the chat's key as
  // its place. From here on it no longer returns to the New Session page.
  await showSent({ id: '1', sentTo: { chatId: 'chat', sentAt: 1 } });
  await returnSent({ prompts: [{ id: '1', text: 'first' }] });
  expect(get(draftsObject).getState()).toMatchObject({
    drafts: { s: { panes: { [closedPaneKey('chat')]: 'first' } } },
    newSession: 'typed since',
  });
});

test('after the end of the program an edit goes on, and half an answer is in the composer: its question is gone', async () => {
  const saved = {};
  const first = await startChatMain({ saved, sessions: [workSession('s')] });
  const { methods } = first.get(draftsObject);
  const leftTo = { workSessionId: 's', paneId: closedPaneKey('chat'), text: 'dark green' };
  await methods.setText({ ...leftTo, text: 'written before' });
  // The draft gets the text of `leftTo`, not the answer as it is stored here, so 'Large' doesn't
  // turn up below.
  await methods.setUnfinished({ place: 'answer:q', text: '[["Large"],["dark green"]]', leftTo });
  // An edit has no `leftTo`, which is why it stays unfinished over the restart.
  await methods.setUnfinished({ place: 'edit:m', text: 'new words' });
  await first.kernel.stop();
  expect((await startChatMain({ saved })).get(draftsObject).getState()).toMatchObject({
    drafts: { s: { panes: { [closedPaneKey('chat')]: 'written before\ndark green' } } },
    unfinished: { 'edit:m': { text: 'new words' } },
  });
});

test('half an answer whose question nobody asks any more stands in the draft once, however many windows say so', async () => {
  const { get } = await startChatMain({ sessions: [workSession('s')] });
  const { methods, getState, on } = get(draftsObject);
  const returned = vi.fn();
  on('returned', returned);
  const leftTo = { workSessionId: 's', paneId: closedPaneKey('chat'), text: 'dark green' };
  await methods.setText({ ...leftTo, text: 'typed since' });
  await methods.setUnfinished({ place: 'answer:q', text: '[["dark green"]]', leftTo });
  // The first call removes the entry, so the second finds no `leftTo` and changes nothing.
  for (const _window of ['main', 'popped out']) await methods.leaveAnswer({ place: 'answer:q' });
  // Here the words go above what was typed since, whereas at a start they go below it.
  expect(getState()).toEqual({
    drafts: { s: { text: '', panes: { [closedPaneKey('chat')]: 'dark green\ntyped since' } } },
    unfinished: {},
  });
  // Told once, with the id of the place, although two windows left the answer.
  expect(returned.mock.calls).toEqual([[{ ...leftTo, id: 'answer:q' }]]);
});

test('what was typed a moment ago is there after the program was killed, and after it was quit at once', async () => {
  const saved = {};
  const typed = await startChatMain({ saved, sessions: [workSession('s')] });
  await typed.get(draftsObject).methods.setText({ workSessionId: 's', paneId: 'p', text: 'half a thought' });
  // The first kernel is not stopped, as after a kill, so the words have to reach the store by
  // themselves.
  await vi.waitFor(() => expect(JSON.stringify(saved)).toContain('half a thought'));
  const again = await startChatMain({ saved });
  expect(again.get(draftsObject).getState().drafts).toEqual({ s: { text: '', panes: { p: 'half a thought' } } });
  await again.get(draftsObject).methods.setText({ text: 'new' });
  // No waiting here: stopping must write what was typed just before.
  await again.kernel.stop();
  expect((await startChatMain({ saved })).get(draftsObject).getState().newSession).toBe('new');
});
