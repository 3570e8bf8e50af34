/*
 * Tests how `ComposerService` keeps words, files and sent prompts while composers come and go.
 * `start` builds a service on domain objects that live in memory, and `mount` registers a composer
 * that reports its text back. The tests act through these two and then read the composer or the
 * `drafts()` state, with `vi.waitFor` where the service writes later. Two services joined by
 * broadcast channels play two windows.
 */
import type { CompleteAttachment } from '@assistant-ui/react';
import type { PluginSdk } from '@vorn/kernel';
import {
  AGENT_PANE_KIND,
  chatRef,
  closedPaneAgentKey,
  closedPaneKey,
  draftsObject,
  type DraftsState,
} from '@vorn/plugin-chat/contracts';
import { panesObject, sessionsWindowObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MessageContent } from '../runtime/queue/preparePrompt';
import { type ComposerHandle, ComposerService, joinInsertedText } from './ComposerService';
import { createFileStore } from './createFileStore';
import type { DraftFile, DraftFileStore } from './DraftFiles';

// A frame runs its callback at once, inside the call that asks for it, so no test has to wait for
// one. It is set before each test because the hook below removes all stubbed globals, also the
// `document` of `hearKeys`.
beforeEach(() => vi.stubGlobal('requestAnimationFrame', (run: () => void) => run()));
afterEach(() => vi.unstubAllGlobals());

/**
 * Without `workSessionId` the text is that of the session still to be made; without `paneId` it
 * belongs to the session as a whole.
 */
interface DraftChange {
  workSessionId?: string;
  paneId?: string;
  text: string;
}

/** The service beside one session `s` with the given chat panes; the first is active, unless another pane is. */
function start({
  panes = [] as string[],
  activePaneId = undefined as string | undefined,
  createChat = async () => ({ id: 'chat' }),
  otherWindows = undefined as BroadcastChannel | undefined,
  otherComposers = undefined as BroadcastChannel | undefined,
  store = undefined as DraftFileStore | undefined,
} = {}) {
  // Does nothing until the service listens to the panes object, whose `on` puts the real listener
  // here. Tests then use it to report a closed pane.
  let close = (_pane: object) => {};
  let drafts: DraftsState = { drafts: {} };
  const listeners = new Set<(state: DraftsState) => void>();
  const log: string[] = [];
  const setText = async ({ workSessionId, paneId, text }: DraftChange) => {
    const before = drafts.drafts[workSessionId ?? ''] ?? { text: '' };
    // The text of a pane leaves the session's own text alone: 'c' for pane `p` on `{ text: 'a' }`
    // gives `{ text: 'a', panes: { p: 'c' } }`.
    const after = paneId ? { ...before, panes: { ...before.panes, [paneId]: text } } : { ...before, text };
    drafts = workSessionId
      ? { ...drafts, drafts: { ...drafts.drafts, [workSessionId]: after } }
      : { ...drafts, newSession: text };
    for (const listener of listeners) listener(drafts);
  };
  // Unlike `setText`, this and `setUnfinished` change the state without telling the subscribers. A
  // missing agent removes the entry of its place.
  const setAgent = async ({ place, agent }: { place: string; agent?: string }) => {
    const { [place]: _replaced, ...others } = drafts.agents ?? {};
    drafts = { ...drafts, agents: { ...others, ...(agent && { [place]: agent }) } };
  };
  const setUnfinished = async ({ place, text }: { place: string; text: string }) => {
    const { [place]: _replaced, ...others } = drafts.unfinished ?? {};
    // Empty text removes the place instead of leaving an empty entry, which is why a test can
    // expect the list of notes to be empty once files are sent.
    drafts = { ...drafts, unfinished: text === '' ? others : { ...others, [place]: { text } } };
  };
  const handles: Record<string, unknown> = {
    [draftsObject.id]: {
      getState: () => drafts,
      subscribe: (listener: (state: DraftsState) => void) => listeners.add(listener),
      methods: { setText, setAgent, setUnfinished },
    },
    [panesObject.id]: {
      getState: () => ({
        byWorkSession: {
          s: { activePaneId: activePaneId ?? panes[0], panes: panes.map((id) => ({ id, kind: AGENT_PANE_KIND })) },
        },
      }),
      methods: { open: async () => ({ id: 'opened' }), activate: async () => {} },
      on: (_event: string, listener: (closed: object) => void) =>
        void (close = (pane) => listener({ workSessionId: 's', pane })),
    },
    [workSessionsObject.id]: {
      getState: () => ({ workSessions: [{ id: 's' }] }),
      methods: {
        // The ids are fixed so that tests can name them: a chat that is started lands in session
        // `new` and pane `opened`.
        create: async () => ({ id: 'new' }),
        createChat,
        remove: async ({ id }: { id: string }) => void log.push(`removed ${id}`),
      },
    },
    [sessionsWindowObject.id]: {
      getState: () => ({ activeWorkSessionId: 's' }),
      methods: {
        openWorkSession: async () => {},
        openPane: async ({ paneId }: { paneId?: string }) => void log.push(`keyboard to ${paneId}`),
      },
    },
  };
  const domainObjects = {
    get: ({ id }: { id: string }) => handles[id] ?? null,
    // The handle is given at once, within the call to `track`, and is never reported as gone.
    track: ({ id }: { id: string }, { added }: { added: (handle: unknown) => void }) => added(handles[id]),
  };
  const service = new ComposerService(
    { domainObjects } as unknown as PluginSdk,
    { otherWindows, store },
    otherComposers,
  );
  // `drafts` and `close` are wrapped in functions because both variables are assigned again later;
  // handing out their values would leave tests with the first ones.
  return { service, log, drafts: () => drafts, setText, setAgent, close: (pane: object) => close(pane) };
}

/** A composer that tells the service what it holds, as the real one does. */
function mount(service: ComposerService, workSessionId: string | null, paneId: string, chatId: string | null = 'chat') {
  const focus = vi.fn();
  const composer: ComposerHandle & { text: string; files: string[]; sent: string[] } = {
    files: [],
    sent: [],
    workSessionId,
    paneId,
    chatId,
    text: '',
    focus,
    // Only names are kept, and each call replaces the earlier list, so tests compare plain
    // strings.
    addFiles: (files) => void (composer.files = files.map(({ name }) => name)),
    getText: () => composer.text,
    send: (text) => void composer.sent.push(text),
    setText(next) {
      composer.text = next;
      service.reportDraft(workSessionId, paneId, next);
    },
  };
  // The handle must be complete before this call, since a waiting draft may be put into it while
  // it registers. Tests read the text right after mounting.
  const unmount = service.register(composer);
  return { composer, focus, unmount };
}

test('what was written comes back when its pane does, and is gone once it was sent', async () => {
  const { service } = start();
  const first = mount(service, 's', 'p');
  first.composer.setText('half a thou');
  first.composer.setText('half a thought');
  first.unmount();
  const second = mount(service, 's', 'p');
  expect(second.composer.text).toBe('half a thought');
  expect(mount(service, 's', 'other').composer.text).toBe('');
  // The draft is cleared while its composer is still mounted, so the last expectation also shows
  // that unmounting does not bring the words back.
  service.clearDraft('s', 'p');
  second.unmount();
  expect(mount(service, 's', 'p').composer.text).toBe('');
});

test.each([
  ['its chat', 'closed chat', null],
  ['the next new chat when it had none', null, 'closed chat'],
])('the words of a closed pane come back once, in %s', async (_place, chatId, elsewhere) => {
  const { service, setText } = start();
  await setText({ workSessionId: 's', paneId: closedPaneKey(chatId), text: 'half a thought' });
  // A composer of another chat comes first and must neither get the words nor use them up. The
  // last of the three finds nothing, because the second has taken them.
  expect(mount(service, 's', 'other', elsewhere).composer.text).toBe('');
  expect(mount(service, 's', 'again', chatId).composer.text).toBe('half a thought');
  expect(mount(service, 's', 'later', chatId).composer.text).toBe('');
});

test('a long draft is kept a moment later, and not over what was written since', async () => {
  const { service, drafts } = start();
  const [first, second] = [mount(service, 's', 'p'), mount(service, 's', 'q')];
  // 'many words ' has 11 characters, so this draft has 110,000. Pane `p` gets its few words before
  // the long text is stored, and the delayed write must not put the long text over them. Pane `q`
  // shows that the long text does arrive.
  const long = 'many words '.repeat(10_000);
  for (const { composer } of [first, second]) composer.setText(long);
  first.composer.setText('few words');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes).toEqual({ p: 'few words', q: long }));
});

const prompt = (text: string, files: CompleteAttachment[] = []): MessageContent => ({
  content: [{ type: 'text', text }],
  attachments: files,
});

test('a sent prompt stays a draft until it has arrived, above what is typed meanwhile', async () => {
  const { service, drafts } = start();
  const kept = () => drafts().drafts.s?.panes?.p;
  const { composer, unmount } = mount(service, 's', 'p');
  composer.setText('first');
  const words = service.keepSent('s', 'p', prompt('first'));
  service.clearDraft('s', 'p');
  composer.setText('second');
  // The stored draft has the sent prompt above the new words, yet a composer that mounts meanwhile
  // shows only 'second'. Dropping the sent words then takes 'first' out of the stored draft as
  // well.
  await vi.waitFor(() => expect(kept()).toBe('first\nsecond'));
  unmount();
  expect(mount(service, 's', 'p').composer.text).toBe('second');
  words.drop();
  expect(kept()).toBe('second');
});

test('a prompt that follows another one on its way is in the draft once', () => {
  const { service, drafts } = start();
  const { composer } = mount(service, 's', 'p');
  for (const text of ['first', 'second']) {
    composer.setText(text);
    // At the second call the composer still holds 'second', which is now a sent prompt too.
    // Counting both would give 'first\nsecond\nsecond'.
    service.keepSent('s', 'p', prompt(text));
  }
  // The composer has not told yet that it is empty.
  expect(drafts().drafts.s?.panes?.p).toBe('first\nsecond');
});

test('a prompt that comes back when its composer has gone is the draft of the next one', async () => {
  const { service, drafts } = start();
  const { composer, unmount } = mount(service, null, 'new-session');
  composer.setText('precious');
  const words = service.keepSent(
    null,
    'new-session',
    prompt('precious', [{ name: 'notes.txt' } as CompleteAttachment]),
  );
  service.clearDraft(null, 'new-session');
  unmount();
  // The composer has already gone, so the prompt can only become the stored draft. Its file waits
  // too, and the next composer gets both.
  words.giveBack();
  await vi.waitFor(() => expect(drafts().newSession).toBe('precious'));
  const next = mount(service, null, 'new-session');
  expect([next.composer.text, next.composer.files]).toEqual(['precious', ['notes.txt']]);
  // With a composer mounted, prompts that come back go above its words in the order of sending:
  // 'precious' becomes 'late\nlater\nprecious', not 'later\nlate\nprecious'.
  service.keepSent(null, 'new-session', prompt('late')).giveBack();
  service.keepSent(null, 'new-session', prompt('later')).giveBack();
  await vi.waitFor(() => expect(next.composer.text).toBe('late\nlater\nprecious'));
  expect(drafts().newSession).toBe('late\nlater\nprecious');
});

test('what was sent from a view of the chat without a composer comes back into that of the chat', async () => {
  const { service } = start();
  const { composer } = mount(service, 's', 'p');
  composer.setText('typed since');
  // The place names the chat and no open pane. The words reach pane `p` because `mount` gives its
  // composer the id 'chat' by default.
  service.keepSent('s', closedPaneKey('chat'), prompt('approved')).giveBack();
  await vi.waitFor(() => expect(composer.text).toBe('approved\ntyped since'));
});

/** Answers what presses keys in the window. */
function hearKeys() {
  // Holds one listener, whatever its event type: adding another replaces it, and removing any
  // makes presses do nothing. Call `hearKeys` before the service begins to listen, or it will not
  // meet this `document`.
  let press = (_event: object) => {};
  vi.stubGlobal('document', {
    addEventListener: (_type: string, listener: typeof press) => (press = listener),
    removeEventListener: () => (press = () => {}),
  });
  return (...keys: string[]) => {
    for (const key of keys) press({ key, preventDefault() {}, stopPropagation() {} });
  };
}

test('what is typed before its composer is there is a draft until then', async () => {
  const type = hearKeys();
  const { service, drafts } = start();
  const { composer: page, unmount } = mount(service, null, 'new-session');
  const words = service.keepSent(null, 'new-session', prompt('first'));
  service.expectComposer({ workSessionId: null }, { isMeant: () => true, isSubmit: () => true });
  // Backspace takes the 'b' away, so 'a' remains and is stored below the sent 'first'.
  type('a', 'b', 'Backspace');
  // The page empties its composer only after keys were typed, and this must not wipe out the 'a'.
  page.setText('');
  await vi.waitFor(() => expect(drafts().newSession).toBe('first\na'));
  words.drop();
  service.sessionStarted('s');
  unmount();
  type('Enter', 'c');
  // Once the session has started, the typed words move from the new-session draft to session `s`.
  // Enter closes 'a' as a prompt and 'c' begins the next text, so both are kept as 'a\nc' while no
  // composer is there.
  await vi.waitFor(() => expect(drafts()).toEqual({ newSession: '', drafts: { s: { text: 'a\nc' } } }));

  const { composer } = mount(service, 's', 'p');
  // The first composer of the session sends 'a' and shows 'c'. After that the session's own text
  // is empty and 'c' belongs to pane `p`.
  expect([composer.sent, composer.text]).toEqual([['a'], 'c']);
  await vi.waitFor(() => expect(drafts().drafts.s).toEqual({ text: '', panes: { p: 'c' } }));
});

test('prompts for a session that cannot be made come back into the composer, in the order in which they were sent', async () => {
  const type = hearKeys();
  const { service, drafts } = start();
  const { composer } = mount(service, null, 'new-session');
  const words = service.keepSent(null, 'new-session', prompt('first'));
  service.expectComposer({ workSessionId: null }, { isMeant: () => true, isSubmit: () => true });
  composer.setText('');
  // Each Enter makes a prompt of its own, so 'b' and 'c' wait behind 'first'. Giving 'first' back
  // must bring all three back in that order.
  type('b', 'Enter', 'c', 'Enter');
  words.giveBack();
  await vi.waitFor(() => expect(composer.text).toBe('first\nb\nc'));
  await vi.waitFor(() => expect(drafts().newSession).toBe('first\nb\nc'));
  // Keys are no longer caught once the prompts are back, so 'd' changes nothing here.
  type('d');
  expect(composer.text).toBe('first\nb\nc');
});

test('files go along with a draft until they are sent', () => {
  const { service } = start();
  const files = [{ name: 'notes.txt' }] as CompleteAttachment[];
  const { unmount } = mount(service, 's', 'p');
  service.reportFiles('s', 'p', files);
  unmount();
  expect(mount(service, 's', 'other').composer.files).toEqual([]);
  const again = mount(service, 's', 'p');
  expect(again.composer.files).toEqual(['notes.txt']);
  // An empty list reports that the composer has no files left, and the next composer of the pane
  // must find none.
  service.reportFiles('s', 'p', []);
  again.unmount();
  expect(mount(service, 's', 'p').composer.files).toEqual([]);
});

test('files of a closed pane, and those of before the program ended, are there again', async () => {
  // Outlives the first service. The second one begins with fresh drafts and has only this map in
  // common with it, as after a restart.
  const kept = new Map<string, readonly DraftFile[]>();
  const store: DraftFileStore = {
    load: async () => [...kept],
    async save(key, files) {
      if (files.length > 0) kept.set(key, files);
      else kept.delete(key);
    },
  };
  const { service, close } = start({ store });
  const files = [{ id: '1', name: 'notes.txt' }] as CompleteAttachment[];
  service.reportFiles('s', 'p', files);
  // The only session in `start` is `s`, so files under 'gone' belong to no session and must have
  // left the store by the end.
  service.reportFiles('gone', 'p', files);
  // The pane closes with a reference to its chat, which lets the files turn up in another pane,
  // `q`, that shows the same chat.
  close({ id: 'p', object: chatRef('chat') });

  const { composer } = mount(start({ store }).service, 's', 'q');
  await vi.waitFor(() => expect(composer.files).toEqual(['notes.txt']));
  expect([...kept.keys()].filter((key) => key.startsWith('gone'))).toEqual([]);
});

test('the main process knows which drafts have files, also of a closed pane, until they are sent', async () => {
  const { service, close, drafts } = start();
  const noted = () => Object.values(drafts().unfinished ?? {}).map(({ text }) => text);
  service.reportFiles('s', 'p', [{ id: '1', name: 'plan.png' }] as CompleteAttachment[]);
  expect(noted()).toEqual(['plan.png']);
  close({ id: 'p', object: chatRef('chat') });
  const { composer } = mount(service, 's', 'q');
  // Pane `q` has taken the files over from the closed pane, and there must still be one note, not
  // one for each pane.
  expect([noted(), composer.files]).toEqual([['plan.png'], ['plan.png']]);
  service.reportFiles('s', 'q', []);
  expect(noted()).toEqual([]);
});

test('the agent that was chosen for the files of a closed pane waits with them', async () => {
  const { service, close, setAgent, drafts } = start();
  await setAgent({ place: 'p', agent: 'plan' });
  await setAgent({ place: 'empty', agent: 'ask' });
  service.reportFiles('s', 'p', [{ id: '1', name: 'notes.txt' }] as CompleteAttachment[]);
  // Both panes close without a chat. Only `p` has files, so its agent moves to the key of the
  // session's closed panes, while the choice of `empty` stays where it was.
  for (const id of ['p', 'empty']) close({ id, kind: AGENT_PANE_KIND, metadata: {} });
  expect(drafts().agents).toEqual({ [closedPaneAgentKey('s')]: 'plan', empty: 'ask' });
});

test('files follow a chat into a window of its own, and back', async () => {
  // A broadcast channel does not hear its own messages, so each service needs one of its own under
  // the shared name.
  const channels = ['main', 'popped out'].map(() => new BroadcastChannel('draft files of a test'));
  const [channel, otherChannel] = channels;
  try {
    const { service } = start({ otherWindows: channel });
    const { unmount } = mount(service, 's', 'p');
    service.reportFiles('s', 'p', [{ id: '1', name: 'notes.txt' }] as CompleteAttachment[]);
    unmount();
    const other = start({ otherWindows: otherChannel }).service;
    const { composer } = mount(other, 's', 'p');
    await vi.waitFor(() => expect(composer.files).toEqual(['notes.txt']));
    other.reportFiles('s', 'p', [{ id: '2', name: 'plan.md' }] as CompleteAttachment[]);
    // Each try mounts a new composer, so the check passes as soon as the service has heard of the
    // other window's files.
    await vi.waitFor(() => expect(mount(service, 's', 'p').composer.files).toEqual(['plan.md']));
  } finally {
    for (const one of channels) one.close();
  }
});

test('text for a chat that has a window of its own goes into its composer there', async () => {
  const channels = ['main', 'popped out'].map(() => new BroadcastChannel('inserted text of a test'));
  const [channel, otherChannel] = channels;
  try {
    // This service knows pane `p` but has no composer for it. The composer is registered with the
    // second service, which knows no panes, so the text has to cross the channel.
    const { service } = start({ panes: ['p'], otherComposers: channel });
    const { composer } = mount(start({ otherComposers: otherChannel }).service, 's', 'p');
    composer.setText('look at');
    await service.insert({ text: 'this' });
    await vi.waitFor(() => expect(composer.text).toBe('look at this'));
  } finally {
    for (const one of channels) one.close();
  }
});

test('a new chat begins with its text in the composer that comes first', async () => {
  const { service, drafts } = start();
  await service.startChat({ text: 'try this' });
  const { composer } = mount(service, 'new', 'opened');
  expect(composer.text).toBe('try this');
  // The text ends up with the pane that took it, and the session's own text is empty, so a second
  // composer would not get it again.
  await vi.waitFor(() => expect(drafts().drafts.new).toEqual({ text: '', panes: { opened: 'try this' } }));
});

test('a chat that cannot be made leaves no session behind', async () => {
  // The session is made before its chat. When the chat fails, the session must be removed and the
  // caller must still get the error.
  const { service, log } = start({ createChat: () => Promise.reject(new Error('no agent')) });
  await expect(service.startChat({ text: 'x' })).rejects.toThrow('no agent');
  expect(log).toEqual(['removed new']);
});

test('who goes to the message input from another pane has the keyboard there before the pane is shown', async () => {
  // The active pane is not among the chat panes, so the first of those is the one to get the
  // keyboard.
  const { service, log } = start({ panes: ['first', 'second'], activePaneId: 'a terminal' });
  await service.focusSession();
  expect(log).toEqual(['keyboard to first']);
});

test('text for a composer that is not there yet waits for it', async () => {
  const { service } = start({ panes: ['p'] });
  await service.insert({ text: 'one' });
  await service.insert({ text: 'two' });
  const { composer, focus } = mount(service, 's', 'p');
  expect(composer.text).toBe('one two');
  await service.insert({ workSessionId: 's', text: 'three' });
  // Three inserts give one call of `focus` in all, and each text follows the earlier one after a
  // space.
  expect([composer.text, focus.mock.calls.length]).toEqual(['one two three', 1]);
});

test('what is put into the composer of a hidden session is there when that shows again', async () => {
  const { service, drafts } = start({ panes: ['p'] });
  const { composer, unmount } = mount(service, 's', 'p');
  composer.setText('mine');
  const words = service.keepSent('s', 'p', prompt('not sent'));
  unmount();
  words.giveBack();
  // Lets work that was put off run first, so that the returned prompt is in the draft before more
  // text is added.
  await new Promise((resolve) => setTimeout(resolve));
  await service.insert({ workSessionId: 's', text: 'theirs' });
  // From here on the composer no longer reports what it is given. The service hears only the
  // outdated 'mine' below, which must not replace the merged text.
  composer.setText = (text) => void (composer.text = text);
  service.register(composer);
  // The view still has the text of before.
  service.reportDraft('s', 'p', 'mine');
  expect(composer.text).toBe('not sent\nmine theirs');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes?.p).toBe(composer.text));
});

test('a window whose storage refuses every access has a composer all the same', async () => {
  // Throws at once instead of failing through the request, so the store has to cope with an error
  // from the very call that opens it.
  const open = () => {
    throw new DOMException('Access is denied.', 'SecurityError');
  };
  vi.stubGlobal('indexedDB', { open });
  const { service } = start({ panes: ['p'], store: createFileStore() });
  await service.insert({ text: 'words' });
  expect(mount(service, 's', 'p').composer.text).toBe('words');
});

// A space is put between the texts only when there is something before and it does not end in a
// line break.
test.each([
  ['', 'a', 'a'],
  ['x', 'a', 'x a'],
  ['x\n', 'a', 'x\na'],
])('inserted after %j, %j gives %j', (existing, added, joined) => {
  expect(joinInsertedText(existing, added)).toBe(joined);
});
