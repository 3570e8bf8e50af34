/*
 * Tests ComposerService against plain objects in place of the kernel. `start` builds a service on
 * them, `mount` registers a composer that reports its text back, and `createDrafts` holds the
 * shared state in which tests look up what was kept. Services that are given the same `main` or
 * `store` act as two windows, or as the program before and after a restart. The doubles change
 * their state within the call, so a test that uses `vi.waitFor` is waiting for the service, not
 * for them.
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
  type SentPrompt,
  type SentWords,
} from '@vorn/plugin-chat/contracts';
import { panesObject, sessionsWindowObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MessageContent } from '../../runtime/queue/preparePrompt';
import { type ComposerHandle, ComposerService, joinInsertedText } from './ComposerService';
import { createFileStore } from './createFileStore';
import type { DraftFile, DraftFileStore } from './DraftFiles';
import type { Page } from './SentPrompts';

// A callback for the next frame runs inside the call, so no test has to wait for a paint.
beforeEach(() => vi.stubGlobal('requestAnimationFrame', (run: () => void) => run()));
// This also takes back the `document` and `indexedDB` that single tests put in place, so they need
// no cleanup of their own.
afterEach(() => vi.unstubAllGlobals());

/**
 * The address decides what is meant: no session is the draft of a new session, a session alone is
 * its own text, and a session with a pane is the text of that pane.
 */
interface DraftChange {
  workSessionId?: string;
  paneId?: string;
  text: string;
}

/** The drafts as the main process keeps them for all windows. */
function createDrafts() {
  // Replaced at each change and not altered in place, so a state that was read earlier stays as it
  // was.
  let drafts: DraftsState = { drafts: {} };
  const listeners = new Set<(state: DraftsState) => void>();
  const putBack = new Set<(returned: DraftChange & { id: string }) => void>();
  // Merges only the top level: who changes one entry of `drafts` or `sent` has to pass the others
  // along, or they are lost. Listeners run before the call returns.
  const change = (next: Partial<DraftsState>) => {
    drafts = { ...drafts, ...next };
    for (const listener of listeners) listener(drafts);
  };
  // Gives an empty string for a place that has no draft, so `returnSent` can join without a check.
  const read = ({ workSessionId, paneId }: Omit<DraftChange, 'text'>) => {
    const draft = drafts.drafts[workSessionId ?? ''];
    return (workSessionId ? (paneId ? draft?.panes?.[paneId] : draft?.text) : drafts.newSession) ?? '';
  };
  const methods = {
    // Nothing is awaited in here, so the new text is in the state as soon as the call returns,
    // even if nobody waits for the promise.
    async setText({ workSessionId, paneId, text }: DraftChange) {
      const before = drafts.drafts[workSessionId ?? ''] ?? { text: '' };
      // Text for a pane leaves the session's own text and the other panes alone: `{ text: 'a' }`
      // with 'b' for pane p becomes `{ text: 'a', panes: { p: 'b' } }`.
      const after = paneId ? { ...before, panes: { ...before.panes, [paneId]: text } } : { ...before, text };
      change(workSessionId ? { drafts: { ...drafts.drafts, [workSessionId]: after } } : { newSession: text });
    },
    // Without an agent the entry goes away, since spreading undefined adds nothing.
    async setAgent({ place, agent }: { place: string; agent?: string }) {
      const { [place]: _replaced, ...others } = drafts.agents ?? {};
      change({ agents: { ...others, ...(agent && { [place]: agent }) } });
    },
    // Empty text removes the entry, so the values of `unfinished` name only drafts that still have
    // files.
    async setUnfinished({ place, text }: { place: string; text: string }) {
      const { [place]: _replaced, ...others } = drafts.unfinished ?? {};
      change({ unfinished: text === '' ? others : { ...others, [place]: { text } } });
    },
    // One call both leaves `left` as the draft of the place and files the prompt under its id.
    // With 'look' sent and 'typed since' left, the first is in `sent` and the second in the pane.
    async keepSent({ id, left, ...words }: SentWords & { id: string; left: string }) {
      void methods.setText({ ...words, text: left } as DraftChange);
      change({ sent: { ...drafts.sent, [id]: words } });
    },
    async dropSent({ id }: { id: string }) {
      const { [id]: _dropped, ...others } = drafts.sent ?? {};
      change({ sent: others });
    },
    // Each prompt goes on top of the draft, so the last has to go first. For 'late' and 'later'
    // above 'precious', the draft becomes 'later\nprecious' and then 'late\nlater\nprecious'.
    async returnSent({ prompts }: { prompts: SentPrompt[] }) {
      for (const { id, text } of prompts.toReversed()) {
        const place = drafts.sent?.[id] as DraftChange | undefined;
        // An id that was dropped or already returned is passed over, so a prompt that two windows
        // give back is in the draft once.
        if (!place) continue;
        void methods.dropSent({ id });
        // Empty parts are left out, or a prompt that returns to an empty draft would end in a line
        // break.
        void methods.setText({ ...place, text: [text, read(place)].filter(Boolean).join('\n') });
        // Told after the state has changed, so a listener that reads the drafts finds the prompt
        // in them.
        for (const listener of putBack) listener({ ...place, text, id });
      }
    },
  };
  return {
    getState: () => drafts,
    subscribe: (listener: (state: DraftsState) => void) => listeners.add(listener),
    // The event name is not looked at: whoever listens here hears of returned prompts.
    on: (_event: string, listener: (returned: DraftChange & { id: string }) => void) => putBack.add(listener),
    methods,
  };
}

/** The service beside one session `s` with the given chat panes; the first is active, unless another pane is. */
function start({
  panes = [] as string[],
  activePaneId = undefined as string | undefined,
  createChat = async () => ({ id: 'chat' }),
  otherWindows = undefined as BroadcastChannel | undefined,
  otherComposers = undefined as BroadcastChannel | undefined,
  store = undefined as DraftFileStore | undefined,
  main = createDrafts(),
  page = { id: 'window', whenGone: () => new Promise(() => {}) } as Page,
} = {}) {
  // `close` and `show` do nothing until the service listens to the panes and to the sessions
  // window; the handles below then put the real listeners in their place.
  let close = (_pane: object) => {};
  let show = (_state: { activeWorkSessionId: string | null }) => {};
  // Holds just the two effects that no draft shows: a session that was removed, and a pane that
  // was given the keyboard.
  const log: string[] = [];
  const handles: Record<string, unknown> = {
    [draftsObject.id]: main,
    [panesObject.id]: {
      getState: () => ({
        byWorkSession: {
          s: { activePaneId: activePaneId ?? panes[0], panes: panes.map((id) => ({ id, kind: AGENT_PANE_KIND })) },
        },
      }),
      methods: { open: async () => ({ id: 'opened' }), activate: async () => {} },
      // Keeps the last listener only, and reports each closed pane as one of session `s`.
      on: (_event: string, listener: (closed: object) => void) =>
        void (close = (pane) => listener({ workSessionId: 's', pane })),
    },
    [workSessionsObject.id]: {
      // Session `s` is the only one that exists, so files kept for another session count as left
      // over.
      getState: () => ({ workSessions: [{ id: 's' }] }),
      methods: {
        create: async () => ({ id: 'new' }),
        createChat,
        remove: async ({ id }: { id: string }) => void log.push(`removed ${id}`),
      },
    },
    [sessionsWindowObject.id]: {
      getState: () => ({ activeWorkSessionId: 's' }),
      subscribe: (listener: typeof show) => {
        show = listener;
        return () => {};
      },
      methods: {
        openWorkSession: async () => {},
        openPane: async ({ paneId }: { paneId?: string }) => void log.push(`keyboard to ${paneId}`),
      },
    },
  };
  const domainObjects = {
    // Null stands for an object that nobody provides.
    get: ({ id }: { id: string }) => handles[id] ?? null,
    // The handle is passed on during the call, so whatever the service sets up in `added` is ready
    // when `track` returns.
    track: ({ id }: { id: string }, { added }: { added: (handle: unknown) => void }) => added(handles[id]),
  };
  // The cast hides that `domainObjects` is all there is of the SDK; any other part of it would be
  // undefined.
  const service = new ComposerService(
    { domainObjects } as unknown as PluginSdk,
    page,
    { otherWindows, store },
    otherComposers,
  );
  return {
    service,
    log,
    drafts: main.getState,
    ...main.methods,
    // Looks up `close` when it is called. Handing out the variable itself would pass on the empty
    // function if the service began to listen later.
    close: (pane: object) => close(pane),
    show: (activeWorkSessionId: string | null) => show({ activeWorkSessionId }),
  };
}

/**
 * The map can come from the test, which then fills it beforehand or looks into it afterwards. Its
 * keys are session and pane with a line break between them, as in 's\np'.
 */
const createStore = (kept = new Map<string, readonly DraftFile[]>()): DraftFileStore => ({
  load: async () => [...kept],
  async save(key, files) {
    // An empty list takes the key away, so the keys that remain are the drafts that have files.
    if (files.length > 0) kept.set(key, files);
    else kept.delete(key);
  },
});

/** A composer that tells the service what it holds, as the real one does. */
function mount(service: ComposerService, workSessionId: string | null, paneId: string, chatId: string | null = 'chat') {
  const focus = vi.fn();
  // `files` has the names alone, for short expectations; `given` has the whole objects, for the
  // test that asks which File came back. `sent` records what the service told the composer to
  // send.
  const composer: ComposerHandle & { text: string; files: string[]; given: readonly DraftFile[]; sent: string[] } = {
    files: [],
    given: [],
    sent: [],
    workSessionId,
    paneId,
    chatId,
    text: '',
    focus,
    // Replaces the earlier files and does not add to them, so an expectation sees the last call.
    addFiles: (files) => void Object.assign(composer, { given: files, files: files.map(({ name }) => name) }),
    getText: () => composer.text,
    send: (text) => void composer.sent.push(text),
    // Reports within the call, also when the service itself sets the text. The service thus hears
    // its own words again as a draft and must not take them for new ones.
    setText(next) {
      composer.text = next;
      service.reportDraft(workSessionId, paneId, next);
    },
  };
  // Registering may already fill the composer, so it has to be complete by now. Tests read its
  // text right after `mount` for that reason.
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
  // An empty rest is what a sent draft leaves. Without this call the last composer would show
  // 'half a thought' again.
  service.keepRest('s', 'p', '');
  second.unmount();
  expect(mount(service, 's', 'p').composer.text).toBe('');
});

// The third column is a pane that must not get the words: one without a chat in the first row, and
// one that has a chat in the second.
test.each([
  ['its chat', 'closed chat', null],
  ['the next new chat when it had none', null, 'closed chat'],
])('the words of a closed pane come back once, in %s', async (_place, chatId, elsewhere) => {
  const { service, setText } = start();
  await setText({ workSessionId: 's', paneId: closedPaneKey(chatId), text: 'half a thought' });
  expect(mount(service, 's', 'other', elsewhere).composer.text).toBe('');
  expect(mount(service, 's', 'again', chatId).composer.text).toBe('half a thought');
  // The pane before has taken the words, so a later one of the same chat starts empty.
  expect(mount(service, 's', 'later', chatId).composer.text).toBe('');
});

test('a prompt that came back to a chat while it was not shown stands above what was typed in its pane', async () => {
  const { service, setText, drafts } = start();
  await setText({ workSessionId: 's', paneId: closedPaneKey('chat'), text: 'look' });
  await setText({ workSessionId: 's', paneId: 'p', text: 'typed since' });
  expect(mount(service, 's', 'p').composer.text).toBe('look\ntyped since');
  // The place of the closed pane is emptied, not removed, which is why its key is still expected
  // here.
  await vi.waitFor(() =>
    expect(drafts().drafts.s?.panes).toEqual({ p: 'look\ntyped since', [closedPaneKey('chat')]: '' }),
  );
});

test('a long draft is kept a moment later, and not over what was written since', async () => {
  const { service, drafts } = start();
  const [first, second] = [mount(service, 's', 'p'), mount(service, 's', 'q')];
  // 11 characters 10,000 times make 110,000, enough for the service to put off keeping them.
  const long = 'many words '.repeat(10_000);
  for (const { composer } of [first, second]) composer.setText(long);
  // Replaces the long text while that still waits. If the late write went ahead for this pane, it
  // would bring the long text back over 'few words'; the second pane shows that such a write does
  // happen.
  first.composer.setText('few words');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes).toEqual({ p: 'few words', q: long }));
});

const prompt = (text: string, files: CompleteAttachment[] = []): MessageContent => ({
  content: [{ type: 'text', text }],
  attachments: files,
});

test('a prompt on its way is kept apart from what is typed since, and shows in no composer', async () => {
  const { service, drafts } = start();
  const { composer, unmount } = mount(service, 's', 'p');
  for (const text of ['first', 'second']) {
    composer.setText(text);
    // The composer has not told yet that it is empty.
    service.keepSent('s', 'p', prompt(text));
  }
  // The composer still holds 'second', yet the draft is empty: the service takes the sent words
  // out of it without waiting for a report. Otherwise the prompt would be kept twice, as sent and
  // as draft.
  expect(drafts().drafts.s?.panes?.p).toBe('');
  expect(Object.values(drafts().sent ?? {}).map(({ text }) => text)).toEqual(['first', 'second']);
  composer.setText('third');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes?.p).toBe('third'));
  unmount();
  expect(mount(service, 's', 'p').composer.text).toBe('third');
});

test('what is typed while the files of a prompt are read is the draft once that is on its way', async () => {
  const { service, drafts } = start();
  const { composer } = mount(service, 's', 'p');
  // Set directly, so that the service is not told. The next line reports the draft with the prompt
  // still in it, and `keepRest` then says what remains.
  composer.text = 'typed since';
  service.reportDraft('s', 'p', 'look\ntyped since');
  service.keepSent('s', 'p', prompt('look'));
  service.keepRest('s', 'p', 'typed since');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes?.p).toBe('typed since'));
});

test('a prompt comes back with its files when the window that hands it over has gone, and only then', async () => {
  const main = createDrafts();
  const store = createStore();
  const first = start({ main, store });
  const { composer } = mount(first.service, 's', 'p');
  composer.setText('look');
  first.service.keepSent('s', 'p', prompt('look', [{ id: '1', name: 'photo.png' } as CompleteAttachment]));
  // A second prompt from the same window that did reach its goal. It must not come back with the
  // first when the window goes.
  const arrived = first.service.keepSent('s', 'p', prompt('arrived'));

  let goes = () => {};
  const gone = new Promise<void>((resolve) => (goes = resolve));
  // For the first window, whose id is 'window', the promise stays open until `goes` is called. For
  // other ids it resolves at once with false.
  const page: Page = { id: 'popped out', whenGone: async (id) => id === 'window' && gone };
  const other = mount(start({ main, store, page }).service, 's', 'p').composer;
  other.setText('typed there');
  // Handing over drops the prompt from the kept ones. The check after it shows that the other
  // window takes nothing while the first is still there.
  await arrived.handOver((id) => main.methods.dropSent({ id }));
  expect(other.text).toBe('typed there');
  goes();
  await vi.waitFor(() => expect(other).toMatchObject({ text: 'look\ntyped there', files: ['photo.png'] }));
  await vi.waitFor(() => expect(main.getState().drafts.s?.panes?.p).toBe('look\ntyped there'));
});

test('a prompt that comes back after the program was killed names only those of its files that are lost', async () => {
  const main = createDrafts();
  const files = ['photo.png', 'lost.txt'];
  // What a window called 'killed' left behind: the prompt names two files, but the store below has
  // only the photo. The text that comes back therefore asks for lost.txt alone.
  const sent = { id: '1', workSessionId: 's', paneId: 'p', text: 'look', left: '', page: 'killed', files };
  await main.methods.keepSent(sent);
  const photo: DraftFile = { id: 'f', type: 'image', name: 'photo.png', content: [] };
  const store = createStore(new Map([['s\np', [photo]]]));
  // Each window counts as gone at once, so the prompt comes back without anything else happening.
  const page: Page = { id: 'window', whenGone: async () => {} };
  const { composer } = mount(start({ main, store, page }).service, 's', 'p');
  const text = 'look\n\n(Re-attach these files: lost.txt)';
  await vi.waitFor(() => expect(composer).toMatchObject({ text, files: ['photo.png'] }));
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
  service.keepRest(null, 'new-session', '');
  unmount();
  // No composer is registered now, so the words can only go into the draft of the new session, and
  // the file waits with them for the next composer.
  words.giveBack();
  await vi.waitFor(() => expect(drafts().newSession).toBe('precious'));
  const next = mount(service, null, 'new-session');
  expect([next.composer.text, next.composer.files]).toEqual(['precious', ['notes.txt']]);
  // Both come back in the same turn, while the composer shows 'precious'. They must keep the order
  // in which they were sent and both stand above it.
  service.keepSent(null, 'new-session', prompt('late')).giveBack();
  service.keepSent(null, 'new-session', prompt('later')).giveBack();
  await vi.waitFor(() => expect(next.composer.text).toBe('late\nlater\nprecious'));
  expect(drafts().newSession).toBe('late\nlater\nprecious');
});

test('what was sent from a view of the chat without a composer comes back into that of the chat', async () => {
  const { service } = start();
  const { composer } = mount(service, 's', 'p');
  composer.setText('typed since');
  // The place is that of the chat and not of a pane. The composer gets the prompt because it was
  // mounted with the chat id 'chat'.
  service.keepSent('s', closedPaneKey('chat'), prompt('approved')).giveBack();
  await vi.waitFor(() => expect(composer.text).toBe('approved\ntyped since'));
});

/** Answers what types and pastes in the window. */
function hearKeys() {
  // A bare event target is enough, as listeners and dispatched events are all that is needed of
  // the page. It has to be in place before the service starts to listen for keys.
  const page = new EventTarget();
  vi.stubGlobal('document', page);
  // The fields are put onto a plain Event, so no keyboard or clipboard classes are needed. It is
  // cancelable so that a listener can keep the key from the page.
  const tell = (type: string, fields: object) =>
    page.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), fields));
  return {
    type: (...keys: string[]) => keys.forEach((key) => tell('keydown', { key })),
    paste: (text: string) => tell('paste', { clipboardData: { getData: () => text } }),
  };
}

test('what is typed or pasted before its composer is there is a draft until then', async () => {
  const { type, paste } = hearKeys();
  const { service, drafts } = start();
  const { composer: page, unmount } = mount(service, null, 'new-session');
  const words = service.keepSent(null, 'new-session', prompt('first'));
  // Both answers are yes, so each key counts as meant for the composer and each Enter as one that
  // sends.
  service.expectComposer({ workSessionId: null }, { isMeant: () => true, isSubmit: () => true });
  type('a', 'b', 'Backspace');
  // The old composer reports that it is empty after 'a' was typed. That report must not wipe out
  // the typed letter.
  page.setText('');
  await vi.waitFor(() => expect(drafts().newSession).toBe('a'));
  words.drop();
  // From here the typed words belong to session `s`: 'a' leaves the draft of the new session and
  // is in that of `s`.
  service.sessionStarted('s');
  unmount();
  type('Enter', 'c');
  paste('d e');
  await vi.waitFor(() => expect(drafts()).toMatchObject({ newSession: '', drafts: { s: { text: 'a\ncd e' } } }));

  const { composer } = mount(service, 's', 'p');
  // The Enter divided the words: 'a' before it is sent, and 'cd e' after it stays as text. Until
  // the composer came, the draft held both with a line break between them.
  expect([composer.sent, composer.text]).toEqual([['a'], 'cd e']);
  await vi.waitFor(() => expect(drafts().drafts.s).toEqual({ text: '', panes: { p: 'cd e' } }));
});

test('what is typed behind a prompt before the composer is there stays a draft when that prompt leaves a moment later', () => {
  const { type } = hearKeys();
  const { service, drafts } = start();
  const address = { workSessionId: 's', paneId: 'p' };
  service.expectComposer(address, { isMeant: () => true, isSubmit: () => true });
  type('a', 'Enter', 'b');
  // It shows new words a moment later.
  const composer = {
    ...address,
    chatId: 'chat',
    // This composer ignores `setText` and still answers with empty text, so the service cannot
    // learn from it that 'b' is waiting.
    focus() {},
    addFiles() {},
    getText: () => '',
    setText() {},
    send() {},
  };
  service.register(composer);
  // The sent prompt is 'a' alone. The 'b' typed behind it has to outlast both this call and the
  // report that follows.
  service.keepSent('s', 'p', prompt('a'));
  service.reportDraft('s', 'p', 'b');
  expect(drafts().drafts.s?.panes?.p).toBe('b');
});

test('what is typed once a new session is left again is not for it', async () => {
  const { type } = hearKeys();
  const { service, drafts, show } = start();
  const { unmount } = mount(service, null, 'new-session');
  service.expectComposer({ workSessionId: null }, { isMeant: () => true, isSubmit: () => true });
  service.sessionStarted('s');
  unmount();
  show('s');
  type('a');
  // Leaving the session ends the wait for its composer, so the 'a' stays in its draft and the 'b'
  // goes nowhere.
  show(null);
  type('b');
  await vi.waitFor(() => expect(drafts().drafts.s?.text).toBe('a'));
});

test('prompts for a session that cannot be made come back into the composer, in the order in which they were sent', async () => {
  const { type } = hearKeys();
  const { service, drafts } = start();
  const { composer } = mount(service, null, 'new-session');
  const words = service.keepSent(null, 'new-session', prompt('first'));
  service.expectComposer({ workSessionId: null }, { isMeant: () => true, isSubmit: () => true });
  composer.setText('');
  // Two more prompts wait behind 'first', none of them sent. When that one is given back they have
  // to come along, after it.
  type('b', 'Enter', 'c', 'Enter');
  words.giveBack();
  await vi.waitFor(() => expect(composer.text).toBe('first\nb\nc'));
  await vi.waitFor(() => expect(drafts().newSession).toBe('first\nb\nc'));
  // With the prompts back nothing is awaited any more, so a key on the page no longer changes the
  // composer.
  type('d');
  expect(composer.text).toBe('first\nb\nc');
});

test('a prompt that comes back while its chat loads is in the composer, above what was typed meanwhile', async () => {
  const { type } = hearKeys();
  const { service, drafts } = start();
  const words = service.keepSent('s', 'p', prompt('look'));
  service.expectComposer({ workSessionId: 's', paneId: 'p' }, { isMeant: () => true, isSubmit: () => true });
  type('x');
  // No composer is there yet, so the prompt joins the waiting 'x' in the draft. The composer that
  // mounts afterwards must show both once, not the 'x' a second time.
  words.giveBack();
  await vi.waitFor(() => expect(drafts().drafts.s?.panes?.p).toBe('look\nx'));
  expect(mount(service, 's', 'p').composer.text).toBe('look\nx');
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
  // An empty list is how a composer says that its files were sent or removed; the next one in this
  // pane then gets none.
  service.reportFiles('s', 'p', []);
  again.unmount();
  expect(mount(service, 's', 'p').composer.files).toEqual([]);
});

test('a photo that comes back is the one that was attached, whatever its file holds by now', () => {
  const { service } = start();
  const [onDisk, copy] = [new File(['later'], 'a.png'), new File(['then'], 'a.png')];
  const photo = { id: '1', type: 'image', name: 'a.png', file: onDisk, status: { type: 'running' } } as const;
  const content = [{ type: 'image' as const, image: 'blob:a', file: copy }];
  service.reportFiles('s', 'p', [photo]);
  // The second report has the copy in its content, while `file` is still the one on disk. The
  // service has to prefer the copy, and `toBe` checks that it is this very object.
  service.reportFiles('s', 'p', [{ ...photo, content }]);
  const { composer } = mount(service, 's', 'p');
  expect(composer.given[0]?.file).toBe(copy);
});

test('files of a closed pane, and those of before the program ended, are there again', async () => {
  const kept = new Map<string, readonly DraftFile[]>();
  const store = createStore(kept);
  const { service, close } = start({ store });
  const files = [{ id: '1', name: 'notes.txt' }] as CompleteAttachment[];
  service.reportFiles('s', 'p', files);
  // This session is not among the existing ones, so the next service that loads the store has to
  // clear its files away.
  service.reportFiles('gone', 'p', files);
  // Closing puts the files aside for the chat, so pane `q` gets them although they were attached
  // in `p`.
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
  // The note moves with the files into the new pane: still one entry, not one for each pane.
  expect([noted(), composer.files]).toEqual([['plan.png'], ['plan.png']]);
  service.reportFiles('s', 'q', []);
  expect(noted()).toEqual([]);
});

test('the agent that was chosen for the files of a closed pane waits with them', async () => {
  const { service, close, setAgent, drafts } = start();
  await setAgent({ place: 'p', agent: 'plan' });
  await setAgent({ place: 'empty', agent: 'ask' });
  service.reportFiles('s', 'p', [{ id: '1', name: 'notes.txt' }] as CompleteAttachment[]);
  // Only `p` has files, so only its agent moves to the place for closed panes of the session.
  // These panes have no chat, and the agent of the empty one stays where it was.
  for (const id of ['p', 'empty']) close({ id, kind: AGENT_PANE_KIND, metadata: {} });
  expect(drafts().agents).toEqual({ [closedPaneAgentKey('s')]: 'plan', empty: 'ask' });
});

test('files follow a chat into a window of its own, and back', async () => {
  // Two channels of one name, as a channel does not hear its own messages.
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
    // Each attempt mounts a new composer, since the files arrive in the first window at a time the
    // test cannot see.
    await vi.waitFor(() => expect(mount(service, 's', 'p').composer.files).toEqual(['plan.md']));
  } finally {
    // Runs also when an expectation fails; an open channel would keep the Node process alive.
    for (const one of channels) one.close();
  }
});

test('text for a chat that has a window of its own goes into its composer there', async () => {
  const channels = ['main', 'popped out'].map(() => new BroadcastChannel('inserted text of a test'));
  const [channel, otherChannel] = channels;
  try {
    // This window knows pane `p` but has no composer for it; the other has the composer. The text
    // can therefore only arrive through the channel.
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
  // The text waited as that of the session, because no pane was known to hold it. The first
  // composer takes it over into its pane, and the session's own text is emptied.
  await vi.waitFor(() => expect(drafts().drafts.new).toEqual({ text: '', panes: { opened: 'try this' } }));
});

test('a chat that cannot be made leaves no session behind', async () => {
  const { service, log } = start({ createChat: () => Promise.reject(new Error('no agent')) });
  await expect(service.startChat({ text: 'x' })).rejects.toThrow('no agent');
  // The session is made before the chat, so it has to be removed again when the chat fails. The
  // caller still gets the error.
  expect(log).toEqual(['removed new']);
});

test('who goes to the message input from another pane has the keyboard there before the pane is shown', async () => {
  // The active pane is none of the chat panes, so the first of those is chosen.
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
  // The third text goes straight into the mounted composer, and by then it was given the focus
  // once in all.
  expect([composer.text, focus.mock.calls.length]).toEqual(['one two three', 1]);
});

test('words for a composer that was left before it was there follow its draft, and are kept at once', async () => {
  const { service, drafts, setText } = start();
  await setText({ workSessionId: 's', paneId: 'p', text: 'older' });
  service.keepWords({ workSessionId: 's', paneId: 'p' }, 'go on\n');
  service.keepWords({ workSessionId: null, paneId: 'new-session' }, 'begin');
  expect(drafts()).toMatchObject({ drafts: { s: { panes: { p: 'older\ngo on' } } }, newSession: 'begin' });
  const { composer } = mount(service, 's', 'p');
  expect(composer.text).toBe('older\ngo on');
  // With true the words go on where the last ones stopped: 'go on' and 'ward' become 'go onward'.
  // Without it they start a new line, as 'go on' did after 'older'.
  service.keepWords({ workSessionId: 's', paneId: 'p' }, 'ward\n', true);
  expect(composer.text).toBe('older\ngo onward');
});

test('what is put into the composer of a hidden session is there when that shows again', async () => {
  const { service, drafts } = start({ panes: ['p'] });
  const { composer, unmount } = mount(service, 's', 'p');
  composer.setText('mine');
  const words = service.keepSent('s', 'p', prompt('not sent'));
  unmount();
  words.giveBack();
  // Lets the returned prompt settle in the draft before more text is added behind it.
  await new Promise((resolve) => setTimeout(resolve));
  await service.insert({ workSessionId: 's', text: 'theirs' });
  // From here the composer no longer reports what it is given. The service then hears only the
  // outdated 'mine', which must not replace the fuller text.
  composer.setText = (text) => void (composer.text = text);
  service.register(composer);
  // The view still has the text of before.
  service.reportDraft('s', 'p', 'mine');
  expect(composer.text).toBe('not sent\nmine theirs');
  await vi.waitFor(() => expect(drafts().drafts.s?.panes?.p).toBe(composer.text));
});

test('a window whose storage refuses every access has a composer all the same', async () => {
  // Throws in the call itself instead of through an error event, so the store has to cope with
  // both ways of failing to open.
  const open = () => {
    throw new DOMException('Access is denied.', 'SecurityError');
  };
  vi.stubGlobal('indexedDB', { open });
  const { service } = start({ panes: ['p'], store: createFileStore() });
  await service.insert({ text: 'words' });
  expect(mount(service, 's', 'p').composer.text).toBe('words');
});

// A space goes between the two only where the existing text is not empty and does not already end
// in a line break.
test.each([
  ['', 'a', 'a'],
  ['x', 'a', 'x a'],
  ['x\n', 'a', 'x\na'],
])('inserted after %j, %j gives %j', (existing, added, joined) => {
  expect(joinInsertedText(existing, added)).toBe(joined);
});
