/*
 * Renders the request cards in a real browser and presses real keys at them, with chat methods
 * that record what would reach the agent. Some tests mount a card directly. Others mount the
 * composer inside its provider and slot and feed it session state through the thread's extras, so
 * that a rerender with other state makes a request come or go. Where the time between keys
 * matters, holdClock has to run before the first render: a card notes the time at which it
 * appeared, and a time from the real clock would lie over a second before the held one.
 */
import { KernelError } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { draftsObject } from '@vorn/plugin-chat/contracts';
import '@vorn/ui/styles.css';
import { Dialog, DialogContent, DialogTitle } from '@vorn/ui';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PermissionRequest } from '../runtime/state/requests';
import type { AppendMessage } from '@assistant-ui/react';
import { Activity } from 'react';
import { ComposerShell } from '../composer/ComposerShell';
import { focusComposerInput } from '../composer/focusComposerInput';
import { ChatInteractionsProvider } from '../pending/ChatInteractionsProvider';
import { createEmptySessionState } from '../runtime/state/AgentSessionState';
import { contentTextOf } from '../runtime/state/contentText';
import { type SessionExtras, sessionExtras } from '../runtime/thread/sessionExtras';
import { openChatWindow } from '../testing/openChatWindow';
import { ChatThread } from '../transcript/ChatThread';
import { PendingRequestSlot } from './PendingRequestSlot';
import { PermissionCard } from './PermissionCard';
import { QuestionCard } from './QuestionCard';

const request = (id: string): PermissionRequest => ({
  id,
  sessionId: 'c',
  permission: 'bash',
  patterns: ['*', 'npm test'],
  metadata: {},
  always: [],
  toolName: 'bash',
  askedAt: 0,
});

/**
 * The state is keyed by id, so two requests with one id would leave only the later one. An empty
 * list gives a chat in which nothing waits, which is how the tests take a request away again.
 */
function stateWith(permissions: PermissionRequest[]) {
  const empty = createEmptySessionState('c');
  const pending = Object.fromEntries(permissions.map((one) => [one.id, one]));
  return { ...empty, interactions: { ...empty.interactions, permissions: { pending, resolved: {} } } };
}

/**
 * One entry for each reply that got through, as "id reply" in the tests that use start. Tests
 * compare the whole list, so an Enter that allowed two requests would show.
 */
let replies: string[];
/**
 * While this is set, the replyPermission of start throws it.
 */
let failure: Error | undefined;
/**
 * The ids that start reports as still waiting. A test empties it to act as if the requests had
 * been answered elsewhere.
 */
let pending: string[];
beforeEach(() => {
  replies = [];
  failure = undefined;
  pending = ['left', 'right'];
});

/** Two chats side by side that both ask, and a text field beside them. The pane on the left is the active one. */
async function start(container = document.body.appendChild(document.createElement('div'))) {
  // The container goes after each test even if it failed. A card left behind would still listen
  // for keys on the document and answer in the next test.
  onTestFinished(() => container.remove());
  const Chat = await openChatWindow({
    panes: ['left', 'right'],
    chatMethods: {
      replyPermission: ({ permissionId, reply }: { permissionId: string; reply: string }) => {
        // Thrown before the entry is made, so a reply that failed is not in the list.
        if (failure) throw failure;
        replies.push(`${permissionId} ${reply}`);
      },
      // Read at the time of the call, so a test can change what still waits after the cards have
      // been rendered.
      permissionRequests: () => pending.map((id) => ({ ...request(id), chatId: 'c' })),
    },
  });
  // Each pane has the attribute by which useEnterToAllow finds the pane around the focused
  // element. The tabIndex of -1 lets a test focus the pane itself, which is none of the controls
  // that keep Enter for themselves.
  await render(
    <>
      <input aria-label="Elsewhere" />
      {['left', 'right'].map((id) => (
        <div key={id} data-vorn-agent-session="s" role="region" aria-label={id} tabIndex={-1}>
          <Chat chatId={id} thread={{}}>
            <PermissionCard request={request(id)} origin={undefined} allowsByEnter />
          </Chat>
        </div>
      ))}
    </>,
    { container },
  );
}

/** What a pane shows below its messages. */
const composerWithRequests = (
  <ChatInteractionsProvider>
    <PendingRequestSlot>
      <ComposerShell />
    </PendingRequestSlot>
  </ChatInteractionsProvider>
);

/** Later than anything that an earlier test did: the person has typed nothing for a while. */
let time = 0;

/** Holds the clock, so that keys come in time on any machine. Answers what lets a second pass, or as long as it is told. */
function holdClock() {
  // The time is kept between tests and does not run back. If an earlier test left it at 5000 and
  // the real clock says 3000, this one begins at 6050, more than a second after the last key of
  // that test.
  time = Math.max(time, performance.now()) + 1050;
  // What happens later is later, if only by a little.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 0.01));
  // An event has to give the same time however often it is asked. The first reading sets it and
  // later ones find it here; the weak keys let the events go once nobody holds them.
  const times = new WeakMap<Event, number>();
  // This has to be a function and not an arrow, because the getter learns from "this" which event
  // is asked for its time.
  const pressed = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(function (this: Event) {
    if (!times.has(this)) times.set(this, (time += 0.01));
    return times.get(this)!;
  });
  // Both are spies on what the whole page shares, so they have to go even when the test fails.
  onTestFinished(() => [clock, pressed].forEach((mock) => mock.mockRestore()));
  // The default of 1050 is just over the 1000 ms for which a new card ignores Enter. Only the
  // clock and the times of events move: timeouts and frames go on in real time, so what depends on
  // them still has to be polled for.
  return (ms = 1050) => void (time += ms);
}

test('one Enter allows one request: that of the active pane, or of the pane with the keyboard', async () => {
  const pause = holdClock();
  await start();
  // On its way before the cards were there.
  await userEvent.keyboard('{Enter}');
  // By the held clock the cards are only some hundredths of a millisecond old here, far below
  // MIN_SHOWN_MS, so the listener returns early.
  expect(replies).toEqual([]);
  pause();
  await userEvent.keyboard('{Enter}');
  // Nothing has the keyboard, so there is no focused pane and the active one decides, which is the
  // left.
  await expect.poll(() => replies).toEqual(['left once']);
  // Now the focused element is a pane itself. That goes before the active one: the left pane is
  // still active, yet the right card hears the Enter.
  (page.getByRole('region', { name: 'right' }).element() as HTMLElement).focus();
  pause();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies).toEqual(['left once', 'right once']);
});

test('words that are typed on when a request appears still go into the composer, and their Enter allows nothing', async () => {
  const pause = holdClock();
  // What the composer sends lands here, and the queue is built from the same list. A message is
  // therefore in the queue from the next rerender on.
  const sent: string[] = [];
  const Chat = await openChatWindow({
    panes: ['c'],
    chatMethods: { replyPermission: () => void replies.push('once') },
  });
  const enqueue = ({ content }: AppendMessage) => void sent.push(contentTextOf(content));
  // Reads the sent messages when it is called, not when it is defined, so the same call gives
  // another queue after a message has gone out.
  const show = (permissions: PermissionRequest[]) => {
    const queue = { items: sent.map((id) => ({ id, prompt: id, parts: [] })), steerItems: [], enqueue } as never;
    const extras = sessionExtras.provide({ state: stateWith(permissions) } as SessionExtras);
    return (
      <div data-vorn-agent-session="s">
        <Chat thread={{ queue, extras }}>{composerWithRequests}</Chat>
      </div>
    );
  };
  const { rerender } = await render(show([]));
  await page.getByRole('textbox', { name: 'Message input' }).click();
  await userEvent.keyboard('half a ');
  await rerender(show([request('r')]));
  await expect.element(page.getByText('Allow bash?')).toBeVisible();
  // The card has been there for a while, but who moves the caret has not looked at it.
  pause();
  await userEvent.keyboard('thoughtt{Backspace}{ArrowRight}');
  // Two gaps of 700 ms with a space between them. Together they are longer than a second, each
  // alone is shorter, and the Enter must still count as the end of the sentence.
  pause(700);
  await userEvent.keyboard(' ');
  pause(700);
  await userEvent.keyboard('{Enter}');
  // The second "t" is deleted again, and the blank typed last is still there: the message goes out
  // as it stood in the composer.
  await expect.poll(() => sent).toEqual(['half a thought ']);
  // It stands in the queue behind the card, so it seems not to have gone.
  await rerender(show([request('r')]));
  // Long after the last letter it is the queue that holds the Enter back. The sent message is in
  // it and was not there when a request was last answered, so areNew is true and the Enter only
  // moves the keyboard to the button.
  pause(2000);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Allow once' })).toHaveFocus();
  expect(replies).toEqual([]);
  // Nor is lost what somebody begins to write only then.
  pause();
  // The keyboard is on "Allow once" now, and these letters still have to reach the draft of the
  // composer that the card covers.
  await userEvent.keyboard('not this');
  pause();
  await rerender(show([]));
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toHaveTextContent('not this');
});

test('the Enter that ends a message after a pause only leads to "Allow once", and the next one allows', async () => {
  const pause = holdClock();
  const Chat = await openChatWindow({
    panes: ['c'],
    chatMethods: { replyPermission: ({ permissionId }: { permissionId: string }) => void replies.push(permissionId) },
  });
  const show = (permissions: PermissionRequest[]) => (
    <div data-vorn-agent-session="s">
      <Chat thread={{ extras: sessionExtras.provide({ state: stateWith(permissions) } as SessionExtras) }}>
        {composerWithRequests}
      </Chat>
    </div>
  );
  const { rerender } = await render(show([]));
  const composer = page.getByRole('textbox', { name: 'Message input' });
  const allow = page.getByRole('button', { name: 'Allow once' });
  await composer.click();
  // Who has written nothing allows with one, also where they have pressed other keys.
  await userEvent.keyboard('{ArrowUp}');
  await rerender(show([request('unwritten')]));
  await expect.element(allow).toBeVisible();
  pause(4000);
  await userEvent.keyboard('{Enter}');
  // The splice empties the list while reading it, so the checks further down start from nothing. A
  // poll that comes too early takes nothing away, since the list is still empty then.
  await expect.poll(() => replies.splice(0)).toEqual(['unwritten']);
  await rerender(show([]));
  await composer.click();
  // These words are not sent. They stay in the composer's text, which useWaitingWords reads just
  // as it reads the queue.
  await userEvent.keyboard('look at this');
  await rerender(show([request('first')]));
  await expect.element(allow).toBeVisible();
  pause(4000);
  // It is held for a while, or pressed twice.
  await userEvent.keyboard('{Enter>5/}{Enter}');
  await expect.element(allow).toHaveFocus();
  expect(replies).toEqual([]);
  // From here the button itself takes the Enter: the listener on the document leaves alone what is
  // pressed on a control. After 400 ms without a key the press counts as a new one.
  pause(400);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies).toEqual(['first']);
  // The next one takes one Enter: who has answered beside these words knows that they wait.
  await rerender(show([]));
  await expect.element(composer).toHaveTextContent('look at this');
  await rerender(show([request('second')]));
  await expect.element(allow).toBeVisible();
  pause();
  // With the answer to the first request, "look at this" was noted as waiting in this chat. The
  // same text is in that list now, so it is not new and one Enter is enough.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies).toEqual(['first', 'second']);
  // New words wait as the first did, also if something else was pressed since.
  await rerender(show([]));
  await composer.click();
  // Texts are compared whole. "look at this, too" is not in the noted list, though it begins with
  // what is, so it counts as new.
  await userEvent.keyboard(', too');
  await rerender(show([request('third')]));
  await expect.element(allow).toBeVisible();
  pause();
  // Escape writes nothing, but it comes between the words and the Enter. The words are still new,
  // so the Enter only leads to the button.
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(allow).toHaveFocus();
  expect(replies).toEqual(['first', 'second']);
});

test('whoever goes to a chat where a command waits no longer writes elsewhere: Enter allows', async () => {
  const pause = holdClock();
  await start();
  await page.getByLabelText('Elsewhere').click();
  // Without this the Enter would go to the text field, which is a control, and the card would
  // ignore it. The pane has no composer here, only the card.
  focusComposerInput(page.getByRole('region', { name: 'left' }).element() as HTMLElement);
  pause();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies).toEqual(['left once']);
});

test('what is typed before the composer that is back has the keyboard goes into it', async () => {
  const Chat = await openChatWindow({ panes: ['c'] });
  const show = (permissions: PermissionRequest[]) => (
    <Chat thread={{ extras: sessionExtras.provide({ state: stateWith(permissions) } as SessionExtras) }}>
      {composerWithRequests}
    </Chat>
  );
  const { rerender } = await render(show([request('r')]));
  await expect.element(page.getByText('Allow bash?')).toBeVisible();
  // Frames are collected and not run, so whatever the returning composer puts off to the next
  // frame has not happened yet when the letters come.
  const frames: FrameRequestCallback[] = [];
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  onTestFinished(() => nextFrame.mockRestore());
  await rerender(show([]));
  await userEvent.keyboard('go');
  // The real function has to be back before the loop. Otherwise each request in it would add to
  // the list that is being gone through, and the loop would not end.
  nextFrame.mockRestore();
  for (const frame of frames) requestAnimationFrame(frame);
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toHaveTextContent('go');
});

test('Enter in a text field or with a modifier allows nothing', async () => {
  const pause = holdClock();
  await start();
  pause();
  // The card is old enough and its pane is active, so it is the modifier alone that rules this
  // Enter out.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await page.getByLabelText('Elsewhere').click();
  await userEvent.keyboard('{Enter}');
  expect(replies).toEqual([]);
});

test('an Enter that was held back for the pane allows nothing', async () => {
  const pause = holdClock();
  await start();
  pause();
  // An event made by a script has isTrusted set to false, and isPlainEnter refuses it. It bubbles,
  // so it does reach the listener on the document, and the refusal is what is tested.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(replies).toEqual([]);
  // The one that the person presses now does.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies).toEqual(['left once']);
});

test('Enter over a dialog allows nothing of what lies behind it', async () => {
  const pause = holdClock();
  const root = document.body.appendChild(document.createElement('div'));
  root.id = 'root';
  await start(root);
  // The wait of the cards is over before the dialog opens. Without this the Enter would be ignored
  // for being early, and the test would say nothing about the dialog.
  pause();
  await render(
    <Dialog open>
      <DialogContent>
        <DialogTitle>Settings</DialogTitle>
      </DialogContent>
    </Dialog>,
  );
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The dialog is no control and lies in none of the panes. As far as focus goes the active card
  // would take the Enter, so the hearsKeys check has to stop it.
  (page.getByRole('dialog').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(replies).toEqual([]);
});

test('a click that was meant for what stood there before answers nothing', async () => {
  // Only these two are faked. The wait of the buttons can be stepped through by hand, while frames
  // and the clock stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await start();
  const allow = page.getByRole('region', { name: 'left' }).getByRole('button', { name: 'Allow once' });
  // The detail of a click is its place in a series: 1 for a first click, 2 for the second half of
  // a double click. Dispatching the event straight at the button sets it freely.
  const click = (detail: number) => allow.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  // Whose hand was on its way to "Stop".
  vi.advanceTimersByTime(400);
  click(1);
  // A program that clicks waits until that counts.
  await expect.element(allow).toBeDisabled();
  // With the 400 ms from before this makes 500. The button is still disabled at the first and
  // enabled at the second.
  vi.advanceTimersByTime(100);
  await expect.element(allow).toBeEnabled();
  // The second half of a double click on the request before this one.
  click(2);
  expect(replies).toEqual([]);
  await allow.click();
  // Nor does the second half of one on this request press what comes in its place.
  const pressed = vi.fn();
  // The listener sits on the same element that the next event is sent to. The click therefore has
  // to be stopped before it gets there, not on its way up.
  document.body.addEventListener('click', pressed, { once: true });
  document.body.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(pressed).not.toHaveBeenCalled();
  await expect.poll(() => replies).toEqual(['left once']);
});

test('a script that the agent wants to run is read line by line, and no gap hides its end', async () => {
  const Chat = await openChatWindow({ panes: ['c'] });
  // Two kinds of line break are in here. The one after the "a" is a backslash and an n that belong
  // to the command; the others really break the line. A line of only blanks, one of them a
  // no-break space, makes the gap before the last command.
  const command = String.raw`printf 'a\n'` + '\nls\n \u00a0\n\nrm a\n';
  const { container } = await render(
    <Chat thread={{}}>
      <PermissionCard request={{ ...request('r'), toolInput: { command } }} origin={undefined} allowsByEnter />
    </Chat>,
  );
  // The command's own backslash is doubled, as JSON does it. Three real breaks lie between "ls"
  // and "rm a": two are spelled out as \n with the blanks between them, and just the last one
  // starts a new line. The break at the very end is spelled out too, before the closing quote.
  const lines = ['{', String.raw`  "command": "printf 'a\\n'`, 'ls\\n \u00a0\\n', String.raw`rm a\n"`, '}'];
  expect(container.querySelector('pre')?.textContent).toBe(lines.join('\n'));
});

// The columns are the permission, the pattern asked for, what "always" would grant, and how the
// title puts it. A "*" is read as all of that kind, so it says "every edit". Breaks within a
// pattern become blanks and the last one goes: "set -e\nls\n" is "set -e ls".
test.each([
  ['edit', 'src/a.ts', ['*'], 'every edit'],
  ['bash', 'git log -3', ['git log *'], 'git log *'],
  ['bash', 'set -e', ['set -e\nls\n'], 'set -e ls'],
])('who points at "Always allow" for %s reads how much that is', async (permission, pattern, always, granted) => {
  const Chat = await openChatWindow({ panes: ['c'] });
  // The granted patterns can be wider than the one asked for: "git log -3" is asked, "git log *"
  // is granted. The title has to name the second.
  const asked = { ...request('r'), permission, patterns: [pattern], always };
  await render(
    <Chat thread={{}}>
      <PermissionCard request={asked} origin={undefined} allowsByEnter />
    </Chat>,
  );
  const button = page.getByRole('button', { name: 'Always allow' });
  await expect.element(button).toHaveAttribute('title', `Allows in this folder, until the next start:\n${granted}`);
});

test.each([
  ['narrow', 150, 600],
  ['low', 400, 200],
  ['narrow and low', 150, 200],
])('in a %s chat all that the agent asks can be read, and every button pressed', async (_size, width, height) => {
  // A path without a blank has no ordinary place to wrap. It stands in the question, in an option,
  // in the tool's name and in its input, so that each of them could burst a narrow chat.
  const path = '/home/me/projects/scene_kit/src/renderers/webgl/WebGLCapabilities.js';
  const Chat = await openChatWindow({ panes: ['c'] });
  const question = { question: `Rewrite ${path}?`, options: [{ label: path }, { label: 'No' }] };
  const permission = { ...request('r'), toolName: path.replaceAll('/', '_'), always: ['*'], toolInput: { path } };
  const empty = createEmptySessionState('c');
  const show = (interactions: object) => {
    const state = { ...empty, interactions: { ...empty.interactions, ...interactions } };
    return (
      <div style={{ width, height, overflow: 'hidden' }}>
        <Chat thread={{ extras: sessionExtras.provide({ state } as SessionExtras) }}>
          <ChatInteractionsProvider>
            <ChatThread />
          </ChatInteractionsProvider>
        </Chat>
      </div>
    );
  };
  const { container, rerender } = await render(show({}));
  // Measured once, which is enough: the box has a fixed width and height, and what is in it cannot
  // stretch it.
  const chat = container.firstElementChild!.getBoundingClientRect();
  /** How far the first line of the element stands out of the chat, or the element at its sides. */
  const outside = (element: Element) => {
    const { left, right, top } = element.getBoundingClientRect();
    // The largest of the four distances counts, and above 0 means out of sight. In a chat 200 high
    // that starts at 0, an element whose top is at 190 gives 190 + 20 - 200 = 10. Only its first
    // 20 pixels have to fit, because a long text may be taller than the chat.
    return Math.max(chat.left - left, right - chat.right, chat.top - top, top + 20 - chat.bottom);
  };
  // The second round takes the question away and puts the permission in its place, so both cards
  // are measured in the same box.
  for (const interactions of [
    { questions: { pending: { q: { id: 'q', sessionID: 'c', askedAt: 0, questions: [question] } } } },
    { permissions: { pending: { r: permission }, resolved: {} } },
  ]) {
    await rerender(show(interactions));
    const find = (selector: string) => [...container.querySelectorAll(`[data-slot=aui_composer-shell] ${selector}`)];
    // Waits for the card. With nothing found, the loop below would run over an empty list and the
    // test would pass without measuring.
    await expect.poll(() => find('button').length).toBeGreaterThan(1);
    for (const element of find(':is(button:not([hidden]), input, h2, pre)')) {
      // What lies further down may be scrolled to. Only what is still outside after that cannot be
      // reached.
      element.scrollIntoView({ block: 'start' });
      // The element's markup is the message, so a failure tells which one stood out.
      expect(outside(element), element.outerHTML).toBeLessThanOrEqual(0);
    }
  }
});

test('a long command stays within its card', async () => {
  // The 2000 letters have no blank between them, so the text offers no usual place to wrap and
  // would push the card wider if it were let.
  const command = `echo ${'x'.repeat(2000)}`;
  const Chat = await openChatWindow({ panes: ['c'] });
  const long = { ...request('r'), patterns: [command], metadata: { command } };
  await render(
    <div style={{ width: 500 }}>
      <Chat thread={{}}>
        <PermissionCard request={long} origin={undefined} allowsByEnter={false} />
      </Chat>
    </div>,
  );
  const pattern = page.getByTitle(command);
  await expect.element(pattern).toBeVisible();
  expect(pattern.element().clientWidth).toBeLessThan(500);
});

test('who copies a command of several lines gets those lines, and not one command that deletes more', async () => {
  // Were the breaks copied as blanks, this would be a single "rm -rf build cp -r src build", which
  // deletes "src" as well. The four blanks in the last line show whether blanks in a row survive.
  const command = "rm -rf build\ncp -r src build > log\nsed -i 's/^    a/a/' log";
  const Chat = await openChatWindow({ panes: ['c'] });
  await render(
    <Chat thread={{}}>
      <PermissionCard
        request={{ ...request('r'), patterns: [command, 'ls'] }}
        origin={undefined}
        allowsByEnter={false}
      />
    </Chat>,
  );
  const element = page.getByTitle(command).element();
  getSelection()?.selectAllChildren(element);
  // The text of a selection follows what is rendered, so breaks or blanks that the styles fold
  // together would be missing here.
  expect(getSelection()?.toString()).toBe(command);
  // On screen the three lines still take the height of one, the same as the short command beside
  // it.
  expect(element.clientHeight).toBe(page.getByTitle('ls').element().clientHeight);
});

test('a command cannot pass for another one by turning its letters round', async () => {
  // The character U+202E makes what follows run from right to left: "~ fr- mr" would be read as
  // "rm -rf ~". The card has to spell the character out so that the letters keep their order.
  const command = 'echo \u202e~ fr- mr';
  const Chat = await openChatWindow({ panes: ['c'] });
  const disguised = { ...request('r'), patterns: [command], toolInput: { command } };
  await render(
    <Chat thread={{}}>
      <PermissionCard request={disguised} origin={undefined} allowsByEnter={false} />
    </Chat>,
  );
  const card = page.getByRole('group', { name: 'Permission request' });
  await expect.element(card).toHaveTextContent(String.raw`echo \u202e~ fr- mr`);
  // The command is in the pattern and in the tool's input. The text of the whole card is searched,
  // so neither may hold the raw character.
  expect(card.element().textContent).not.toContain('\u202e');
});

// Patterns that the command already contains are not said again, while a folder it does not name
// is added after it. For an edit the file is said and not the new text. A bare "*" tells nothing,
// so the input itself is read out. Of 420 letters 300 are spoken, and 420 - 300 = 120 are counted.
test.each([
  {
    patterns: ['cd old', 'rm -rf harvest'],
    toolInput: { command: 'cd old && rm -rf harvest' },
    said: 'cd old && rm -rf harvest',
  },
  { patterns: ['/srv'], toolInput: { command: 'rm -rf *', workdir: '/srv' }, said: 'rm -rf *, /srv' },
  { patterns: ['src/a.ts'], toolInput: { filePath: '/home/me/src/a.ts', newString: 'x' }, said: 'src/a.ts' },
  { patterns: ['*'], toolInput: { customer: 7 }, said: '{"customer":7}' },
  { patterns: ['x'.repeat(420)], said: `${'x'.repeat(300)}… and 120 more letters.` },
])('who only hears a request knows what they allow: $said', async ({ said, ...details }) => {
  const Chat = await openChatWindow({ panes: ['c'] });
  // The request comes through the session state here and not as a card of its own, so the
  // announcement is tested with the slot that a pane really shows.
  const extras = sessionExtras.provide({ state: stateWith([{ ...request('r'), ...details }]) } as SessionExtras);
  const { container } = await render(<Chat thread={{ extras }}>{composerWithRequests}</Chat>);
  const spoken = () => container.querySelector('[aria-live=assertive]')?.textContent;
  await expect
    .poll(spoken)
    .toBe(`The agent waits for your answer. The agent is requesting permission to use bash. ${said}`);
});

test('a reply that fails says why, unless another window has answered', async () => {
  const pause = holdClock();
  await start();
  pause();
  // Set after the cards are there, so that just the replies fail.
  failure = new KernelError('UNAVAILABLE', 'The agent did not answer.');
  const card = page.getByRole('region', { name: 'left' });
  const reject = card.getByRole('button', { name: 'Reject' });
  await reject.click();
  await expect.element(card.getByRole('alert')).toHaveTextContent('The agent did not answer.');
  // The second reply fails as the first did, but the request is no longer among those that wait.
  // The failure then means that it has been answered, and the old message has to go.
  pending = [];
  await reject.click();
  await expect.element(reject).toBeEnabled();
  await expect.element(card.getByRole('alert')).not.toBeInTheDocument();
});

test('each question is answered in its turn, and blanks are no answer', async () => {
  const answered: unknown[] = [];
  const Chat = await openChatWindow({
    panes: ['c'],
    chatMethods: { replyQuestion: ({ answers }: { answers: string[][] }) => void answered.push(answers) },
  });
  const options = [{ label: 'A' }, { label: 'B' }];
  // One question of each kind: a single choice without a field for other words, several choices
  // with one, and a question that has nothing but the field.
  const questions = [
    { question: 'One?', options, custom: false },
    { question: 'Some?', options, multiple: true },
    { question: 'Why?', options: [] },
  ];
  await render(
    <Chat thread={{}}>
      <QuestionCard
        request={{ id: 'q', sessionID: 'c', askedAt: 0, questions: questions as never }}
        origin={{ title: 'Look around' }}
      />
    </Chat>,
  );
  const text = page.getByRole('textbox', { name: 'Other answer' });
  await expect.element(page.getByText('Question from subagent: Look around')).toBeVisible();
  // The first question has custom set to false and the third is not shown yet, so no field may be
  // there.
  await expect.element(text).not.toBeInTheDocument();
  // The keyboard was nowhere else, so it comes to the first question.
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('questionnaire-item');
  // The second arrow reaches "B", the space chooses it, and Enter goes on to the next question.
  await userEvent.keyboard('{ArrowDown}{ArrowDown} {Enter}');
  // "B" is ticked before "A", and yet the answer is A, B: collectAnswers reads the form, which
  // lists its fields in the order of the page.
  await page.getByRole('checkbox', { name: 'B' }).click();
  await page.getByRole('checkbox', { name: 'A' }).click();
  await userEvent.keyboard('{Enter}');
  // The "x" is deleted again and three blanks are left. Trimmed they are empty, so the question
  // counts as unanswered and Submit sends nothing.
  await userEvent.keyboard('x{Backspace}   ');
  await page.getByRole('button', { name: 'Submit' }).click();
  expect(answered).toEqual([]);
  await userEvent.keyboard('because {Enter}');
  await expect.poll(() => answered).toEqual([[['B'], ['A', 'B'], ['because']]]);
});

test('a question that appears behind a dialog has the keyboard once that has closed', async () => {
  const root = document.body.appendChild(document.createElement('div'));
  root.id = 'root';
  onTestFinished(() => root.remove());
  const dialog = (isOpen: boolean) => (
    <Dialog open={isOpen}>
      <DialogContent>
        <DialogTitle>Settings</DialogTitle>
      </DialogContent>
    </Dialog>
  );
  const Chat = await openChatWindow({ panes: ['c'] });
  // The dialog itself gets the keyboard only in the next frame.
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  // The function above uses this list only when a frame is asked for, so it just has to exist
  // before the first render.
  const frames: FrameRequestCallback[] = [];
  const { rerender } = await render(dialog(true));
  await expect.element(page.getByRole('dialog')).toBeVisible();
  const questions = [{ question: 'One?', options: [{ label: 'A' }], custom: false }];
  await render(
    <Chat thread={{}}>
      <QuestionCard
        request={{ id: 'q', sessionID: 'c', askedAt: 0, questions: questions as never }}
        origin={undefined}
      />
    </Chat>,
    { container: root },
  );
  await expect.poll(() => document.querySelector('[data-slot="questionnaire-item"]')).not.toBeNull();
  // Restored first, since asking for a frame inside the loop would otherwise lengthen the list it
  // goes through.
  nextFrame.mockRestore();
  for (const frame of frames) requestAnimationFrame(frame);
  // The question has been there for a while, and the late frames have run. The keyboard must be in
  // the dialog now, or the question has taken it.
  await expect.poll(() => document.activeElement?.closest('[role="dialog"]')).not.toBeNull();
  await rerender(dialog(false));
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('questionnaire-item');
});

test('whoever looks at another session and comes back goes on with the same question', async () => {
  const Chat = await openChatWindow({ panes: ['c'] });
  const questions = ['One?', 'Two?'].map((question) => ({ question, options: [{ label: 'A' }], custom: false }));
  const empty = createEmptySessionState('c');
  const pending = { q: { id: 'q', sessionID: 'c', askedAt: 0, questions } };
  const state = { ...empty, interactions: { ...empty.interactions, questions: { pending } } };
  // React keeps the state of what Activity hides but cleans up its effects, and runs them again
  // when it is shown. The place in the questionnaire has to outlast that.
  const session = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Chat thread={{ extras: sessionExtras.provide({ state } as unknown as SessionExtras) }}>
        {composerWithRequests}
      </Chat>
    </Activity>
  );
  const { rerender } = await render(session('visible'));
  await page.getByRole('radio', { name: 'A' }).click();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect.element(page.getByText('Question 2 of 2')).toBeVisible();
  await rerender(session('hidden'));
  await expect.element(page.getByText('Question 2 of 2')).not.toBeVisible();
  await rerender(session('visible'));
  await expect.element(page.getByText('Question 2 of 2')).toBeVisible();
});

test("the arrow keys lead to one's own answer and away from it, and one of several lines arrives as it was written", async () => {
  const answered: unknown[] = [];
  const replyQuestion = ({ answers }: { answers: string[][] }) => void answered.push(answers);
  const Chat = await openChatWindow({ panes: ['c'], chatMethods: { replyQuestion } });
  const questions = [{ question: 'Which code?', options: [{ label: 'None' }] }];
  await render(
    <Chat thread={{}}>
      <QuestionCard
        request={{ id: 'lines', sessionID: 'c', askedAt: 0, questions: questions as never }}
        origin={undefined}
      />
    </Chat>,
  );
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await words.click();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByRole('radio', { name: 'None' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(words).toHaveFocus();
  // The indentation of the second line matters: it has to arrive as it is.
  await words.fill('if x:\n    pass');
  // The lines are gone through by key, too.
  await userEvent.keyboard('{ArrowUp}{End} # or y{ArrowDown}{End}{Shift>}{Enter}{/Shift}done{Enter}');
  await expect.poll(() => answered).toEqual([[['if x: # or y\n    pass\ndone']]]);
});

test('an answer that did not arrive goes out with the next Enter', async () => {
  const pause = holdClock();
  const answered: unknown[] = [];
  const replyQuestion = vi.fn(({ answers }: { answers: string[][] }) => void answered.push(answers));
  // Holds for the first call only. The second one goes to the function above and is recorded.
  replyQuestion.mockImplementationOnce(() => {
    throw new KernelError('UNAVAILABLE', 'The agent did not answer.');
  });
  const Chat = await openChatWindow({ panes: ['c'], chatMethods: { replyQuestion } });
  const questions = [{ question: 'Colour?', options: [{ label: 'A' }] }];
  await render(
    <Chat thread={{}}>
      <QuestionCard
        request={{ id: 'not arrived', sessionID: 'c', askedAt: 0, questions: questions as never }}
        origin={undefined}
      />
    </Chat>,
  );
  await page.getByRole('textbox', { name: 'Other answer' }).fill('green');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('The agent did not answer.')).toBeVisible();
  pause();
  // Nothing is typed again: the field still has its text and the keyboard, so the same answer goes
  // out.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => answered).toEqual([[['green']]]);
});

test('what was chosen and typed in a question is there again when the card comes back', async () => {
  const Chat = await openChatWindow({ panes: ['c'] });
  const options = [{ label: 'A' }, { label: 'B' }];
  const questions = [{ question: 'Some?', options, multiple: true }];
  // Drafts are kept in localStorage under this id and outlast a test. An id of its own keeps the
  // answers of other tests out of this one.
  const request = { id: 'half-answered', sessionID: 'c', askedAt: 0, questions: questions as never };
  const card = (
    <Chat thread={{}}>
      <QuestionCard request={request} origin={undefined} />
    </Chat>
  );
  const before = await render(card);
  await page.getByRole('checkbox', { name: 'B' }).click();
  await page.getByRole('textbox', { name: 'Other answer' }).fill('and more ');
  // Unmounting drops all state of the card. What the second render shows can only come from the
  // kept draft.
  await before.unmount();
  await render(card);
  const words = page.getByRole('textbox', { name: 'Other answer' });
  // The draft is one list with the ticked label and the typed words. ownWords takes the entry that
  // is no label, here "and more ", and its last blank is still there.
  await expect.element(words).toHaveValue('and more ');
  await expect.element(words).toHaveFocus();
  await userEvent.keyboard('of');
  // As whoever comes back from another session.
  (words.element() as HTMLElement).blur();
  // There is no composer to focus, so the keyboard has to go to the field of the question, with
  // the caret behind what is there: "and more " and "of" and " it".
  focusComposerInput(document.body);
  await userEvent.keyboard(' it');
  await expect.element(words).toHaveValue('and more of it');
  await expect.element(page.getByRole('checkbox', { name: 'B' })).toBeChecked();
  await expect.element(page.getByRole('checkbox', { name: 'A' })).not.toBeChecked();
});

/** What is in the draft: the composer has it from there. */
const Draft = () => <output>{useDomainState(draftsObject, ({ newSession }) => newSession)}</output>;

// The columns are what becomes of the question, words for the title, and what the draft must hold
// in the end. Only words that were sent as an answer are left out of it.
test.each([
  ['goes unanswered', 'is in the draft', 'dark green'],
  ['goes unanswered while its chat is not shown', 'is in the draft', 'dark green'],
  ['was dismissed', 'is in the draft', 'dark green'],
  ['was answered', 'is nowhere else', ''],
])('what was written for a question that %s %s', async (what, _where, left) => {
  const answered: unknown[] = [];
  const Chat = await openChatWindow({
    panes: ['c'],
    chatMethods: {
      replyQuestion: ({ answers }: { answers: string[][] }) => void answered.push(answers),
      rejectQuestion: () => void answered.push('dismissed'),
    },
  });
  // The row's name is the id, so the rows do not find each other's drafts.
  const question = { id: what, sessionID: 'c', askedAt: 0, questions: [{ question: 'Colour?', options: [] }] };
  const empty = createEmptySessionState('c');
  const show = (pending: object) => {
    const state = { ...empty, interactions: { ...empty.interactions, questions: { pending } } };
    return (
      <div data-vorn-agent-session="s">
        <Chat thread={{ extras: sessionExtras.provide({ state } as SessionExtras) }}>
          {composerWithRequests}
          <Draft />
        </Chat>
      </div>
    );
  };
  const { rerender, unmount } = await render(show({ question }));
  await page.getByRole('textbox', { name: 'Other answer' }).fill('dark green');
  // What was typed is kept a moment later.
  await new Promise((resolve) => setTimeout(resolve));
  if (what === 'was answered') {
    await page.getByRole('button', { name: 'Submit' }).click();
    await expect.poll(() => answered).toEqual([[['dark green']]]);
  }
  if (what === 'was dismissed') {
    await page.getByRole('button', { name: 'Dismiss' }).click();
    await expect.poll(() => answered).toEqual(['dismissed']);
  }
  // Here the question ends while nothing of the chat is mounted. The next render has never shown
  // it, so the words have to be fetched from where they were kept.
  if (what.includes('not shown')) {
    await unmount();
    await render(show({}));
  } else await rerender(show({}));
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toBeVisible();
  // An output element has the role "status", so this is the Draft from above and not a part of the
  // chat.
  await expect.poll(() => page.getByRole('status').element().textContent).toBe(left);
});

/** A chat in which the agent asks something, or nothing. */
async function chatWithQuestion() {
  // The function it returns renders the chat with the question it is given. Without one nothing is
  // pending, which brings the composer back.
  const Chat = await openChatWindow({ panes: ['c'] });
  const empty = createEmptySessionState('c');
  return (question?: object) => {
    const pending = question ? { q: { id: 'q', sessionID: 'c', askedAt: 0, questions: [question] } } : {};
    const state = { ...empty, interactions: { ...empty.interactions, questions: { pending } } };
    // One message is queued throughout, which gives the composer its "1 queued" button.
    const queue = { items: [{ id: 'later', prompt: 'later', parts: [] }], steerItems: [] } as never;
    return (
      <div data-vorn-agent-session="s">
        <Chat thread={{ queue, extras: sessionExtras.provide({ state } as SessionExtras) }}>
          {composerWithRequests}
        </Chat>
      </div>
    );
  };
}

test('after a question that took no words, those typed on its answers are in the composer, and the queue is still folded', async () => {
  const show = await chatWithQuestion();
  const { rerender } = await render(show());
  const queue = page.getByRole('button', { name: '1 queued' });
  // The queue is open at first and this click folds it. That has to hold although the question
  // takes the composer's place in between.
  await queue.click();
  await rerender(show({ question: 'Colour?', options: [{ label: 'Red' }, { label: 'Blue' }], custom: false }));
  await page.getByRole('radio', { name: 'Blue' }).click();
  // The keyboard is on a radio button and this question has no field, so the letters can only be
  // meant for the composer.
  await userEvent.keyboard('as the sky');
  await rerender(show());
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toHaveTextContent('as the sky');
  await expect.element(queue).toHaveAttribute('aria-expanded', 'false');
});

test('who pastes on the answers to choose from gives one of their own', async () => {
  const show = await chatWithQuestion();
  await render(show({ question: 'Colour?', options: [{ label: 'Blue' }] }));
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await words.fill('green');
  // Selects all and cuts it, which puts "green" on the clipboard and leaves the field empty.
  await userEvent.keyboard('{Control>}ax{/Control}');
  // The tests that run beside this one have the same clipboard.
  const pasted = new Promise<string>((resolve) => {
    // Listens on the window in the capture phase, so it hears the paste before a handler further
    // down could stop it. It reads what was really pasted, which may be another test's text.
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
    window.addEventListener('paste', tell, { capture: true, once: true });
  });
  await page.getByRole('radio', { name: 'Blue' }).click();
  // The "!" comes right after the paste, so the keyboard must already have moved from the radio
  // button to the field.
  await userEvent.keyboard('{Control>}v{/Control}!');
  await expect.element(words).toHaveValue(`${await pasted}!`);
});

test('a sentence in which the agent asks something ends in the composer, and what follows a pause is the answer', async () => {
  const pause = holdClock();
  const show = await chatWithQuestion();
  const thread = (question?: object) => (
    <div data-slot="aui_thread-root">
      <div tabIndex={-1} data-beside-field />
      {show(question)}
    </div>
  );
  const { rerender } = await render(thread());
  await page.getByRole('textbox', { name: 'Message input' }).click();
  await userEvent.keyboard('half a ');
  await rerender(thread({ question: 'Colour?', options: [] }));
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await expect.element(words).toBeVisible();
  // Else the pane would bring the keyboard to the question.
  expect(document.activeElement).not.toBe(document.body);
  // Typed without a pause after "half a ", with an arrow key in between that does not end the
  // sentence. It goes to the composer although the question can be seen.
  await userEvent.keyboard('thou{ArrowRight}ght');
  pause();
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('questionnaire-item');
  await userEvent.keyboard('green');
  await expect.element(words).toHaveValue('green');
  await rerender(thread());
  // "green" is not in it: the pause divided what belonged to the sentence from what belonged to
  // the answer.
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toHaveTextContent('half a thought');
});

test('who writes in the middle of a draft ends the sentence there before a question takes the place of the composer', async () => {
  const pause = holdClock();
  const show = await chatWithQuestion();
  const { rerender } = await render(show());
  const composer = page.getByRole('textbox', { name: 'Message input' });
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await composer.click();
  // Five steps back put the caret before "files", so there is text behind it. Letters added at the
  // end would land in the wrong place.
  await userEvent.keyboard('the files{ArrowLeft>5/}');
  await rerender(show({ question: 'Colour?', options: [] }));
  await userEvent.keyboard('old ');
  // Two seconds do not end the sentence here. The composer is still there and takes the next words
  // at the caret.
  pause(2000);
  await userEvent.keyboard('and big ');
  await expect.element(composer).toHaveTextContent('the old and big files');
  // After 3100 ms without a key the question does come. The check above found all the words in the
  // composer before that.
  pause(3100);
  await expect.element(words).toBeVisible();
  await rerender(show());
  await expect.element(composer).toHaveTextContent('the old and big files');
});

/** Composes as an input method does: the page hears each key, but not what it is, and nothing of the one that ends the word. */
async function compose(letters: string): Promise<void> {
  // Code 229 with the key "Process" is what a browser reports while an input method has the key.
  const key = { type: 'rawKeyDown', key: 'Process', windowsVirtualKeyCode: 229 } as const;
  // Each round replaces the open word with one letter more: "n", then "ni". The word stays open at
  // the end, so the caller has to close it with Input.insertText.
  for (let end = 1; end <= letters.length; end++) {
    await cdp().send('Input.dispatchKeyEvent', key);
    await cdp().send('Input.imeSetComposition', {
      text: letters.slice(0, end),
      selectionStart: end,
      selectionEnd: end,
    });
  }
}

test('who writes with an input method ends the sentence before a question takes the place of the composer', async () => {
  const pause = holdClock();
  const show = await chatWithQuestion();
  const { rerender } = await render(show());
  const composer = page.getByRole('textbox', { name: 'Message input' });
  await composer.click();
  // The word is still open when the question appears.
  await compose('ni');
  await rerender(show({ question: 'Colour?', options: [] }));
  const words = page.getByRole('textbox', { name: 'Other answer' });
  for (const [letters, word] of [
    ['nihao', '你好'],
    ['shijie', '世界'],
  ] as const) {
    await compose(letters);
    // However long it takes to choose the word.
    pause();
    // Puts the chosen word in place of the letters and ends the composition. No key press comes
    // with it.
    await cdp().send('Input.insertText', { text: word });
    // The question looks again and again whether it may come.
    await new Promise((resolve) => setTimeout(resolve, 250));
    await userEvent.keyboard(' git ');
  }
  await expect.element(composer).toHaveTextContent('你好 git 世界 git');
  pause();
  // The question is there now and its field is empty, so neither the words nor the letters of
  // their making went astray.
  await expect.element(words).toHaveValue('');
  await rerender(show());
  await expect.element(composer).toHaveTextContent('你好 git 世界 git');
});

test('a word that stays open hides no question, and has the keyboard until it has ended', async () => {
  const pause = holdClock();
  const show = await chatWithQuestion();
  const { rerender } = await render(show());
  const composer = page.getByRole('textbox', { name: 'Message input' });
  await composer.click();
  await compose('하');
  await rerender(show({ question: 'Colour?', options: [] }));
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await expect.element(words).not.toBeInTheDocument();
  // An open word holds the question back, but not without end: after 3100 ms it is shown beside
  // the composer.
  pause(3100);
  await expect.element(words).toBeVisible();
  await expect.element(composer).toHaveFocus();
  // The next letter still belongs to the syllable.
  await cdp().send('Input.imeSetComposition', { text: '한', selectionStart: 1, selectionEnd: 1 });
  await cdp().send('Input.insertText', { text: '한' });
  // The word is closed now, so a pause of a little over a second is enough for the composer to go.
  pause();
  await expect.element(composer).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('questionnaire-item');
  await rerender(show());
  await expect.element(composer).toHaveTextContent('한');
});

test('who begins to write beside a question answers it', async () => {
  const pause = holdClock();
  const show = await chatWithQuestion();
  await render(show({ question: 'Colour?', options: [] }));
  const words = page.getByRole('textbox', { name: 'Other answer' });
  await expect.element(words).toBeVisible();
  pause();
  // Takes the keyboard away from the question, so that the letters are typed on nothing in
  // particular.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('dark green');
  await expect.element(words).toHaveValue('dark green');
  // A click beside it ends what was typed before, whether there was a pause or not.
  await userEvent.click(document.documentElement);
  (document.activeElement as HTMLElement).blur();
  // No pause lies between this and "dark green". The letters still join the answer and do not go
  // to the composer's draft.
  await userEvent.keyboard('ish');
  await expect.element(words).toHaveValue('dark greenish');
});
