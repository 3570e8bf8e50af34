/*
 * Checks the chat's thread in a real browser with its styles loaded, because scroll positions,
 * boxes and computed colors need a real layout. A test opens a window, renders its Chat with
 * made-up messages and lets the conversation go on by rendering again with other props; no agent
 * runs. The tests of scrolling first wait in openedAtEnd until the view rests at its end, then
 * measure, change something, let some frames pass and measure again. The later ones open the
 * folded work step by step through its buttons and read what appears.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike, useAui } from '@assistant-ui/react';
import { Activity, type ReactNode, useLayoutEffect, useRef } from 'react';
import { expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdScrollAnchor } from '../common/holdScrollAnchor';
import { messageElement } from '../common/replyBlocks';
import { toolRenderers } from '../parts/tools/toolRenderers';
import { ChatInteractionsProvider } from '../pending/ChatInteractionsProvider';
import { toChatMessageParts } from '../runtime/messages/toChatMessageParts';
import { PLACEHOLDER_SESSION_STATE } from '../runtime/state/AgentSessionState';
import { sessionExtras } from '../runtime/thread/sessionExtras';
import { openChatWindow } from '../testing/openChatWindow';
import { ChatThread } from './ChatThread';
import { ReadonlyThread } from './ReadonlyThread';

/**
 * Even indices are prompts and odd ones replies, so 40 messages end with the reply 'Message 39.'.
 * The ids depend on the index alone: a list of 42 after one of 40 is the same chat grown by m40
 * and m41, and not another chat.
 */
const messagesUpTo = (count: number) =>
  Array.from({ length: count }, (_, index) =>
    fromThreadMessageLike({ role: index % 2 ? 'assistant' : 'user', content: `Message ${index}.` }, `m${index}`, {
      type: 'complete',
      reason: 'stop',
    }),
  );

it('a long chat scrolls by itself, and never the window around it', async () => {
  const Chat = await openChatWindow();
  const messages = messagesUpTo(40);
  await render(
    <div data-testid="window" style={{ height: 300, overflow: 'auto' }}>
      <Chat thread={{ messages }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  await expect.element(page.getByText('Message 39.')).toBeInTheDocument();
  // The outer box may scroll, but its content must be no higher than itself. If the thread did not
  // keep its overflow inside, scrollHeight would grow past the 300 pixels.
  const { scrollHeight, clientHeight } = page.getByTestId('window').element();
  expect(scrollHeight).toBe(clientHeight);
});

it.each([
  { chat: 'a chat', thread: <ChatThread /> },
  { chat: "a subagent's chat", thread: <ReadonlyThread viewportRef={null} /> },
])('after a click into $chat the keyboard turns its pages', async ({ thread }) => {
  const Chat = await openChatWindow();
  // The box around the chat can take focus itself. If the click did not bring focus into the
  // thread, it would go to this box, and Home would not turn the thread's pages.
  await render(
    <div tabIndex={-1} style={{ height: 300 }}>
      <Chat thread={{ messages: messagesUpTo(40) }}>{thread}</Chat>
    </div>,
  );
  await page.getByText('Message 39.').click();
  await userEvent.keyboard('{Home}');
  await expect.element(page.getByText('Message 0.', { exact: true })).toBeInViewport();
});

it('what a provider refused stands under the reply, and not in its folded work', async () => {
  const Chat = await openChatWindow();
  // The first text is marked as ignored. The parts are handed over twice: converted as the content
  // of the message, and raw in its metadata.
  const parts = [
    { type: 'text', text: 'The model goes on without the tool crm_get.', ignored: true },
    { type: 'text', text: 'Done.' },
  ];
  const message = { info: { role: 'assistant', finish: 'stop' }, parts } as never;
  const reply = fromThreadMessageLike(
    {
      role: 'assistant',
      content: toChatMessageParts(PLACEHOLDER_SESSION_STATE, message, () => []),
      metadata: { custom: { vazureza: { parts } } },
    },
    'm1',
    { type: 'complete', reason: 'stop' },
  );
  await render(
    <Chat thread={{ messages: [...messagesUpTo(1), reply] }}>
      <ChatThread />
    </Chat>,
  );
  await expect.element(page.getByRole('note')).toHaveTextContent('The model goes on without the tool crm_get.');
  await expect.element(page.getByText('Done.')).toBeVisible();
  // This looks once and does not wait, so it has to come after the two checks that wait for the
  // reply to be drawn.
  expect(page.getByText(/Worked for/).query()).toBeNull();
});

it('what a chat has used opens above its composer', async () => {
  const Chat = await openChatWindow();
  await render(
    <div style={{ height: 600, paddingTop: 200 }}>
      <Chat thread={{ messages: messagesUpTo(2) }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  await page.getByRole('button', { name: 'Context usage' }).click();
  const popover = page.getByRole('dialog', { name: 'Context usage' });
  await expect.element(popover).toBeVisible();
  const composer = page.getByRole('textbox').element().closest('form')!.getBoundingClientRect();
  // The distance from the popover's lower edge to the composer's upper one; a negative value would
  // mean that they overlap. It is polled, since the popover may still be moving when it becomes
  // visible.
  const gap = () => composer.top - popover.element().getBoundingClientRect().bottom;
  await expect.poll(gap).toBeGreaterThanOrEqual(0);
  await expect.poll(gap).toBeLessThan(20);
});

/**
 * Waits for animation frames one after the other, so that layout, observers and scroll events get
 * their turn between two steps of a test.
 */
async function frames(count: number) {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
}

async function openedAtEnd(container: Element) {
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  // What is left to scroll: with a content of 2000, a view of 300 and a scrollTop of 1700 it is 0.
  // Rounding is needed because scrollTop may be a fraction.
  const toEnd = () => Math.round(viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop);
  // Before the messages are laid out, there is nothing to scroll and the distance is 0 as well.
  // The first condition yields false then, which is not 0, so the poll goes on. A chat with less
  // than 1000 pixels to scroll would never pass.
  await expect.poll(() => viewport.scrollTop > 1000 && toEnd()).toBe(0);
  await frames(3);
  return { viewport, toEnd };
}

/** A session that sleeps while it is hidden, and stays laid out. */
function Session({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  // React hides the content of an Activity with an inline display: none. Taking that away gives
  // the content its size back, while its effects stay stopped. It has to happen after each switch,
  // hence the dependency.
  useLayoutEffect(() => {
    for (const element of box.current?.children ?? []) (element as HTMLElement).style.removeProperty('display');
  }, [isShown]);
  return (
    <div ref={box}>
      <Activity mode={isShown ? 'visible' : 'hidden'}>{children}</Activity>
    </div>
  );
}

// The distance scrolled up before hiding also chooses the check at the end: 0 stands for a reader
// who stayed at the end.
it.each([
  { reader: 'who had scrolled up reads on there', up: 400 },
  { reader: 'who follows the answer sees its end', up: 0 },
])('when a hidden chat shows again with more in it, $reader', async ({ up }) => {
  const Chat = await openChatWindow();
  const chat = (count: number, isShown: boolean) => (
    <Session isShown={isShown}>
      <div style={{ height: 300 }}>
        <Chat thread={{ messages: messagesUpTo(count) }}>
          <ChatThread />
        </Chat>
      </div>
    </Session>
  );
  const { rerender, container } = await render(chat(40, true));
  const { viewport, toEnd } = await openedAtEnd(container);
  viewport.scrollTop -= up;
  await frames(3);
  // Read after some frames, when the view has dealt with the scroll, and not directly after
  // setting it.
  const place = viewport.scrollTop;
  await rerender(chat(40, false));
  await frames(3);
  await rerender(chat(42, true));
  await expect.element(page.getByText('Message 41.')).toBeInTheDocument();
  await frames(6);
  // New messages come below, so for someone further up the same scrollTop still shows the same
  // words. At the end it is the distance that has to stay 0, as scrollTop itself must grow.
  if (up > 0) expect(viewport.scrollTop).toBe(place);
  else expect(toEnd()).toBe(0);
});

it('who follows the answer still sees its end after a zoom', async () => {
  const Chat = await openChatWindow();
  const { container } = await render(
    <div style={{ height: 300 }}>
      <Chat thread={{ messages: messagesUpTo(40) }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const { viewport, toEnd } = await openedAtEnd(container);
  // Larger words need more lines, and the view stands a little higher.
  window.dispatchEvent(new Event('resize'));
  // The content grows by 100 pixels and the view moves up by one, just after the resize event.
  // Taken alone, that scroll looks like a reader leaving the end, and the view would stay about
  // 100 pixels short of it.
  page.getByText('Message 39.').element().setAttribute('style', 'padding-bottom: 100px');
  viewport.scrollTop -= 1;
  viewport.dispatchEvent(new Event('scroll'));
  await frames(6);
  expect(toEnd()).toBe(0);
});

it('a chat whose view was let go of comes back where its reader had scrolled to, also when it has grown', async () => {
  const Chat = await openChatWindow();
  const chat = (count: number, isMounted: boolean) => (
    <div style={{ height: 300 }}>
      {isMounted && (
        <Chat thread={{ messages: messagesUpTo(count) }}>
          <ChatThread />
        </Chat>
      )}
    </div>
  );
  const { rerender, container } = await render(chat(200, true));
  const { viewport } = await openedAtEnd(container);
  viewport.scrollTop /= 2;
  // The place counts only once scrolling has come to rest.
  await new Promise((resolve) => viewport.addEventListener('scrollend', resolve, { once: true }));
  const view = () => container.querySelector('[data-slot=aui_thread-viewport]')!.getBoundingClientRect();
  // The first message whose upper edge lies below that of the view, which is the one a reader
  // would take as the next.
  const inView = () =>
    [...container.querySelectorAll('[data-message-id]')].find((one) => one.getBoundingClientRect().top > view().top)!;
  // After a jump over half of a long chat the words may not be there at once. The id and the
  // position are taken only when they are, and after twenty more frames.
  await expect.poll(() => inView().textContent).toMatch(/^Message \d+/);
  await frames(20);
  const id = inView().getAttribute('data-message-id')!;
  // Gives NaN while the message is not in the document. No comparison with NaN holds, so the poll
  // at the end waits instead of passing.
  const top = () => container.querySelector(`[data-message-id=${id}]`)?.getBoundingClientRect().top ?? NaN;
  const before = top();
  // One more pixel brings a last scroll and its end before the view goes. The position was
  // measured before it, and the tolerance of 3 below has room for this pixel.
  viewport.scrollTop += 1;
  await new Promise((resolve) => viewport.addEventListener('scrollend', resolve, { once: true }));
  // Here the chat is unmounted, not hidden, so its place has to outlive the component. It comes
  // back with ten more messages.
  await rerender(chat(200, false));
  await rerender(chat(210, true));
  await expect.poll(() => Math.abs(top() - before)).toBeLessThan(3);
});

it('who reads further up in a chat reads on there after each look at another tab', async () => {
  const Chat = await openChatWindow();
  const { container } = await render(
    <div style={{ height: 300 }}>
      <Chat thread={{ messages: messagesUpTo(200) }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const { viewport } = await openedAtEnd(container);
  const box = container.firstElementChild as HTMLElement;
  viewport.scrollTop /= 2;
  await new Promise((resolve) => viewport.addEventListener('scrollend', resolve, { once: true }));
  await frames(20);
  const { top, height } = viewport.getBoundingClientRect();
  // Takes the message that lies a third of the way down the view, 100 pixels at a height of 300,
  // as the one being read.
  const read = document.elementFromPoint(viewport.clientWidth / 2, top + height / 3)!.closest('[data-message-id]')!;
  // Looks the message up by its id at each call, so it also holds when the element has been
  // replaced meanwhile.
  const topOfRead = () => messageElement(viewport, read.getAttribute('data-message-id')!)!.getBoundingClientRect().top;
  const before = topOfRead();
  // Both looks are compared with the position before the first, so a small shift at each look
  // would add up and be noticed.
  for (let look = 0; look < 2; look++) {
    box.style.display = 'none';
    await frames(6);
    box.style.display = '';
    await frames(20);
    expect(Math.abs(topOfRead() - before)).toBeLessThan(3);
    // The person goes on.
    await userEvent.keyboard('{Shift}');
  }
});

/** A long chat whose last answer has so many paragraphs yet. */
async function openAnswer() {
  const Chat = await openChatWindow();
  // The answer keeps its id however many paragraphs it has, so a new render makes the same message
  // longer. The 39 messages before it end with the prompt 'Message 38.', to which it replies.
  const chat = (paragraphs: number, isRunning: boolean) => {
    const content = Array.from({ length: paragraphs }, (_, index) => `Paragraph ${index}.`).join('\n\n');
    const status = isRunning ? ({ type: 'running' } as const) : ({ type: 'complete', reason: 'stop' } as const);
    const answer = fromThreadMessageLike({ role: 'assistant', content }, 'answer', status);
    return (
      <div style={{ height: 300 }}>
        <Chat thread={{ messages: [...messagesUpTo(39), answer], isRunning }}>
          <ChatThread />
        </Chat>
      </div>
    );
  };
  const { rerender, container } = await render(chat(20, true));
  const { viewport } = await openedAtEnd(container);
  // Measured from the view's upper edge and not from the window's, so only movement within the
  // chat counts.
  const topOf = (words: Element) => words.getBoundingClientRect().top - viewport.getBoundingClientRect().top;
  return { viewport, topOf, write: (paragraphs: number, isRunning: boolean) => rerender(chat(paragraphs, isRunning)) };
}

it('words that are selected while the agent writes stay where they are', async () => {
  const { topOf, write } = await openAnswer();
  // Of the paragraphs 0 to 19 this is the last but one, so it is in view at the end. Without a
  // selection the view would follow the four new paragraphs and push it up.
  const words = page.getByText('Paragraph 18.').element();
  const before = topOf(words);
  getSelection()?.selectAllChildren(words);
  await frames(3);
  await write(24, true);
  await expect.element(page.getByText('Paragraph 23.')).toBeInTheDocument();
  await frames(6);
  expect(Math.abs(topOf(words) - before)).toBeLessThan(5);
});

it('who has scrolled up and reads an answer reads on where they were when it ends', async () => {
  const { viewport, topOf, write } = await openAnswer();
  const words = page.getByText('Paragraph 10.').element();
  // Puts the paragraph 50 pixels below the view's upper edge. If it stands at -200, scrollTop
  // changes by -250, and the paragraph comes to lie at 50.
  viewport.scrollTop += topOf(words) - 50;
  await frames(3);
  const before = topOf(words);
  // The text stays the same and only the status changes. What moves the words is the frame of the
  // reply, such as the working header above them, which goes away.
  await write(20, false);
  await expect.element(page.getByText('Working for')).not.toBeInTheDocument();
  await frames(20);
  expect(Math.abs(topOf(words) - before)).toBeLessThan(2);
});

/**
 * Sends in one of two ways: through the composer, as when someone types, or straight to the
 * thread, as a button does. It has to be rendered inside Chat, where useAui finds the runtime.
 */
function Send({ isWritten }: { isWritten: boolean }) {
  const aui = useAui();
  const send = () => {
    aui.composer().setText('Next?');
    aui.composer().send();
  };
  return (
    <button type="button" onClick={() => (isWritten ? send() : aui.thread().append('Approved'))}>
      Send it
    </button>
  );
}

it.each([
  { when: 'the agent begins', isRunning: false, isWritten: true },
  { when: 'it writes already', isRunning: true, isWritten: true },
  { when: 'a button sends it', isRunning: false, isWritten: false },
])('who had scrolled up a little and sends sees the end of a quick answer: $when', async ({ isRunning, isWritten }) => {
  const Chat = await openChatWindow();
  const chat = (count: number, runs: boolean) => (
    <div style={{ height: 300 }}>
      <Chat thread={{ messages: messagesUpTo(count), isRunning: runs }}>
        <ChatThread />
        <Send isWritten={isWritten} />
      </Chat>
    </div>
  );
  const { rerender, container } = await render(chat(40, isRunning));
  const { viewport, toEnd } = await openedAtEnd(container);
  viewport.scrollTop -= 200;
  await frames(3);
  // As after a look at a reply in Focus, or at what was saved from it.
  holdScrollAnchor(page.getByText('Message 37.').element(), viewport);
  // The event goes to the element itself, so no pointer action scrolls the button into view and
  // changes the place first. It has to bubble, because React listens at its root.
  page
    .getByText('Send it')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // The quick answer comes as five renders with 42, 44, 46, 48 and 50 messages, with only three
  // frames between them. The view has to reach the end although it grows faster than a slow scroll
  // could follow.
  for (let count = 42; count < 52; count += 2) {
    await rerender(chat(count, true));
    await frames(3);
  }
  expect(toEnd()).toBe(0);
});

it('whose edited prompt stood low in the view sees the end of its answer', async () => {
  const Chat = await openChatWindow();
  const chat = (count: number, isEditing: boolean) => (
    <div style={{ height: 600 }}>
      <Chat
        thread={{
          messages: messagesUpTo(count),
          isRunning: true,
          extras: sessionExtras.provide({ isEditing, state: PLACEHOLDER_SESSION_STATE } as never),
        }}
      >
        <ChatThread />
      </Chat>
    </div>
  );
  const { rerender, container } = await render(chat(60, true));
  const { viewport, toEnd } = await openedAtEnd(container);
  const edited = page.getByText('Message 50.').element();
  // Brings the lower edge of the prompt exactly to that of the view, so that whatever follows it
  // lies out of sight.
  viewport.scrollTop += edited.getBoundingClientRect().bottom - viewport.getBoundingClientRect().bottom;
  await frames(6);
  // With 51 messages the chat ends at the edited 'Message 50.', so all that came after it is gone
  // and the view has less to scroll. The next render adds five messages, and the view must follow
  // them.
  await rerender(chat(51, false));
  await frames(3);
  await rerender(chat(56, false));
  await frames(6);
  expect(toEnd()).toBe(0);
});

it('each of several commands that run at once says so', async () => {
  const Chat = await openChatWindow();
  // The arguments serve as the id, so two calls of the same tool with different commands stay
  // apart.
  const call = (toolName: string, args: Record<string, string>, more = {}) =>
    ({ type: 'tool-call', toolCallId: JSON.stringify(args), toolName, args, ...more }) as const;
  // Only the call in the middle has a result. The two commands around it are still open, and the
  // group's label names just the later one, so it has to be opened to see the other.
  const content = [
    call('bash', { command: 'make one' }),
    call('read', { path: 'notes.md' }, { result: 'Notes' }),
    call('bash', { command: 'make two' }),
  ];
  const message = fromThreadMessageLike({ role: 'assistant', content }, 'm1', { type: 'running' });
  await render(
    <Chat thread={{ messages: [message], isRunning: true }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Running make two' }).click();
  await expect.element(page.getByRole('button', { name: 'Show less' })).toBeVisible();
  await expect.element(page.getByText('Running make one')).toBeVisible();
  await expect.element(page.getByText('Read notes.md')).toBeVisible();
});

/** A chat whose agent asks for permission to run the command of the call `c1`. */
async function renderAsking(command: string, content: readonly object[]) {
  const Chat = await openChatWindow({ toolViews: toolRenderers });
  const status = { type: 'requires-action', reason: 'tool-calls' } as const;
  // The request finds its call through the message id 'asked' and the call id 'c1'. The content
  // that a test passes in must therefore hold a call with that id.
  const request = {
    id: 'p1',
    sessionId: PLACEHOLDER_SESSION_STATE.sessionId,
    permission: 'bash',
    toolName: 'bash',
    patterns: [command],
    always: [],
    metadata: {},
    tool: { messageID: 'asked', callID: 'c1' },
    askedAt: 0,
  };
  const { interactions } = PLACEHOLDER_SESSION_STATE;
  const permissions = { pending: { p1: request }, resolved: {} };
  const state = { ...PLACEHOLDER_SESSION_STATE, interactions: { ...interactions, permissions } };
  const message = fromThreadMessageLike({ role: 'assistant', content: content as never }, 'asked', status);
  await render(
    <div style={{ height: 520 }}>
      <Chat
        thread={{
          messages: [...messagesUpTo(9), message],
          isRunning: true,
          extras: sessionExtras.provide({ state } as never),
        }}
      >
        <ChatInteractionsProvider>
          <ChatThread />
        </ChatInteractionsProvider>
      </Chat>
    </div>,
  );
  // Returns only when the question is shown, so the tests may go on from there.
  await expect.element(page.getByText('Allow bash?')).toBeVisible();
}

/**
 * Without a result the call counts as not finished; a test that needs a finished one adds the
 * result itself.
 */
const commandCall = (toolCallId: string, command: string) => ({
  type: 'tool-call',
  toolCallId,
  toolName: 'bash',
  args: { command },
});

it('who is asked about a long command sees what the agent said before it', async () => {
  // Forty lines are more than the chat's 520 pixels can show beside the rest, so the command could
  // push the sentence before it out of view.
  const command = Array.from({ length: 40 }, (_, line) => `make step-${line}`).join('\n');
  await renderAsking(command, [{ type: 'text', text: 'Now I make all steps.' }, commandCall('c1', command)]);
  await expect.element(page.getByText('$ make step-0')).toBeVisible();
  // All but a part of a pixel, which depends on where the rest has come to lie.
  await expect.element(page.getByText('Now I make all steps.')).toBeInViewport({ ratio: 0.95 });
});

it('what a command had printed stands above why the tool failed', async () => {
  const Chat = await openChatWindow({ toolViews: toolRenderers });
  // What was printed comes from the server's part, and why it failed from the result of the call.
  // Both carry the id 'c1', by which they belong together.
  const parts = [{ type: 'tool', callID: 'c1', state: { metadata: { output: 'web1 is done' } } }];
  const call = { ...commandCall('c1', 'upgrade all'), result: 'The agent ended.', isError: true };
  const message = fromThreadMessageLike(
    { role: 'assistant', content: [call] as never, metadata: { custom: { vazureza: { parts } } } },
    'm1',
    { type: 'incomplete', reason: 'error' },
  );
  await render(
    <Chat thread={{ messages: [message], isRunning: false }}>
      <ChatThread />
    </Chat>,
  );
  // The name is matched as a part of the label, so the duration that follows these words does not
  // matter.
  await page.getByRole('button', { name: 'Worked for' }).click();
  await page.getByRole('button', { name: 'upgrade all' }).click();
  await expect.element(page.getByText('web1 is done')).toBeVisible();
  await expect.element(page.getByText('The agent ended.')).toBeVisible();
});

it('of several steps at once the one that waits for permission is open', async () => {
  // Only 'c1' has a request, so only its step may open by itself. The other call is just as
  // unfinished, yet it has to stay folded.
  await renderAsking('make one', [commandCall('c1', 'make one'), commandCall('c2', 'make two')]);
  await expect.element(page.getByText('$ make one')).toBeVisible();
  await expect
    .element(page.getByRole('button', { name: 'Running make two' }))
    .toHaveAttribute('aria-expanded', 'false');
});

it.each([1, 2])('of %d commands that printed nothing one reads afterwards what they were, and where', async (count) => {
  const Chat = await openChatWindow({ toolViews: toolRenderers });
  // An empty result is still a result, so these commands count as finished though they printed
  // nothing.
  const content = Array.from({ length: count }, (_, index) => {
    const args = { command: `rm -r data${index}`, description: `Tidy up ${index}`, workdir: '/srv' };
    return { ...commandCall(`c${index}`, ''), args, result: '' };
  });
  const status = { type: 'complete', reason: 'stop' } as const;
  const message = fromThreadMessageLike({ role: 'assistant', content: content as never }, 'm1', status);
  await render(
    <Chat thread={{ messages: [message] }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Worked for' }).click();
  // A single command has no group around it. Two share one, which has to be opened before the
  // single steps can be reached.
  if (count > 1) await page.getByRole('button', { name: 'Ran 2 commands' }).click();
  await page.getByRole('button', { name: 'Ran Tidy up 0' }).click();
  await expect.element(page.getByText('/srv $ rm -r data0')).toBeVisible();
});

it('of an edit that was refused one reads afterwards what it was, and where', async () => {
  const Chat = await openChatWindow({ toolViews: toolRenderers });
  // The texts are pieces from within a file and have no line break at their end. The difference
  // that is shown must not remark on that, which is checked below.
  const args = { filePath: 'docs/notes.md', oldString: 'Two sign.', newString: 'One signs.' };
  const call = {
    type: 'tool-call',
    toolCallId: 'c1',
    toolName: 'edit',
    args,
    result: 'Refused.',
    isError: true,
  } as const;
  const status = { type: 'complete', reason: 'stop' } as const;
  const message = fromThreadMessageLike({ role: 'assistant', content: [call] }, 'm1', status);
  await render(
    <Chat thread={{ messages: [message] }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Worked for' }).click();
  await page.getByRole('button', { name: 'Failed: Editing notes.md' }).first().click();
  await expect.element(page.getByText('Refused.')).toBeVisible();
  await expect.element(page.getByText('One signs.')).toBeVisible();
  expect(page.getByText('No newline at end of file').elements()).toEqual([]);
  // Many files of a project may have the same name, so the group's label and the step's both tell.
  expect(page.getByTitle('docs/notes.md').elements()).toHaveLength(2);
});

it('what was asked is read afterwards with the whole answers, and a task that failed has its mark', async () => {
  const Chat = await openChatWindow();
  const answer = 'Half up for invoices, but half even for the yearly report, as the auditors want it.';
  // The answers stand in the same order as the questions, with a list for each: 'Push now?' has
  // 'No', and the second question has the long text.
  const questions = [{ question: 'Push now?' }, { question: 'How are we to round?' }];
  const call = { type: 'tool-call', result: '' } as const;
  const content = [
    { ...call, toolCallId: 'c1', toolName: 'question', args: { questions }, artifact: { answers: [['No'], [answer]] } },
    { ...call, toolCallId: 'c3', toolName: 'question', args: { question: 'Which name?' }, isError: true },
    { ...call, toolCallId: 'c2', toolName: 'task', args: { description: 'Review' }, isError: true },
  ] as const;
  const status = { type: 'complete', reason: 'stop' } as const;
  const message = fromThreadMessageLike({ role: 'assistant', content }, 'm1', status);
  await render(
    <Chat thread={{ messages: [message] }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Worked for' }).click();
  // The label of the group names only the first question, and it says 'Failed' because one of the
  // calls in it did.
  await page.getByRole('button', { name: 'Asked Push now? Failed' }).click();
  await expect.element(page.getByText(answer)).toBeVisible();
  // The question and the mark are separate elements without a space between them, so their joined
  // text has none either.
  await expect.element(page.getByText('Which name?Not answered')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Delegated Review Failed' })).toBeVisible();
});

it('questions of which none was answered are read afterwards, too', async () => {
  const Chat = await openChatWindow();
  const questions = [{ question: 'Push now?' }, { question: 'How are we to round?' }];
  const call = {
    type: 'tool-call',
    toolCallId: 'c1',
    toolName: 'question',
    args: { questions },
    isError: true,
  } as const;
  // A cancelled turn has another label on its folded work than a finished one, hence the different
  // button below.
  const status = { type: 'incomplete', reason: 'cancelled' } as const;
  const message = fromThreadMessageLike({ role: 'assistant', content: [{ ...call, result: '' }] }, 'm1', status);
  await render(
    <Chat thread={{ messages: [message] }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'You stopped after' }).click();
  await page.getByRole('button', { name: 'Asked Push now?' }).click();
  // The group's label shows just the first question, so the second one proves that the whole list
  // is there.
  await expect.element(page.getByText('How are we to round?Not answered')).toBeVisible();
});

it('who points at the call of an MCP server reads what was asked of it, and why it failed', async () => {
  const Chat = await openChatWindow();
  const args = { name: 'ledger' };
  const call = {
    type: 'tool-call',
    toolCallId: 'c1',
    toolName: 'crm_delete',
    args,
    result: 'Gone.',
    isError: true,
  } as const;
  const status = { type: 'complete', reason: 'stop' } as const;
  const message = fromThreadMessageLike({ role: 'assistant', content: [call] }, 'm1', status);
  await render(
    <Chat thread={{ messages: [message] }}>
      <ChatThread />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Worked for' }).click();
  await page.getByRole('button', { name: 'Crm Delete' }).click();
  // The visible words are only the argument's value, while the title holds the result first and
  // then all arguments as JSON, indented by one space. The search by title matches a part of it.
  await expect.element(page.getByTitle('"ledger"')).toHaveAttribute('title', 'Gone.\n{\n "name": "ledger"\n}');
});

it('the work of a turn stays folded while messages are brought back after it', async () => {
  const Chat = await openChatWindow();
  const content = [
    { type: 'tool-call', toolCallId: 'c1', toolName: 'read', args: { filePath: 'notes.md' }, result: '' },
    { type: 'text', text: 'Read.' },
  ] as const;
  const message = fromThreadMessageLike({ role: 'assistant', content }, 'm1', { type: 'complete', reason: 'stop' });
  // The thread counts as running here, though the message itself is complete. If the view went by
  // the thread alone, the old turn would look as if it worked again and unfold.
  const state = { ...PLACEHOLDER_SESSION_STATE, runState: { type: 'reverting' } };
  await render(
    <Chat thread={{ messages: [message], isRunning: true, extras: sessionExtras.provide({ state } as never) }}>
      <ChatThread />
    </Chat>,
  );
  const work = page.getByRole('button', { name: 'Worked for' });
  await expect.element(work).toHaveAttribute('aria-expanded', 'false');
});

it('says what a call waits for while the files are kept as they are', async () => {
  const Chat = await openChatWindow();
  // The call has no result and would count as a step in progress, which hides the indicator. The
  // progress part comes last and takes precedence; in the reverse order it would not.
  const content = [
    { type: 'tool-call', toolCallId: 'c1', toolName: 'write', args: { filePath: 'notes.md' } },
    { type: 'data', name: 'vazureza-snapshot-progress', data: {} },
  ] as const;
  const message = fromThreadMessageLike({ role: 'assistant', content }, 'm1', { type: 'running' });
  await render(
    <Chat thread={{ messages: [message], isRunning: true }}>
      <ChatThread />
    </Chat>,
  );
  await expect.element(page.getByRole('status', { name: 'Initializing snapshot…' })).toBeVisible();
});

it('says once that the agent has finished, and not again when the chat is back', async () => {
  const Chat = await openChatWindow();
  const show = (isRunning: boolean, mode: 'visible' | 'hidden' = 'visible') => (
    <Activity mode={mode}>
      <Chat thread={{ messages: messagesUpTo(2), isRunning }}>
        <ChatThread />
      </Chat>
    </Activity>
  );
  // The news needs the change from running to not running, so the chat is first shown at work.
  const { rerender } = await render(show(true));
  await rerender(show(false));
  const news = page.getByText('The agent has finished.');
  await expect.element(news).toBeInTheDocument();
  // A hidden Activity keeps its elements in the document. The sentence therefore has to be
  // removed, not just hidden, for the check below to pass.
  await rerender(show(false, 'hidden'));
  await expect.element(news).not.toBeInTheDocument();
});

it('says that a plan waits for approval', async () => {
  const Chat = await openChatWindow();
  // The key of the question tells a plan from other questions, and the session is the id that Chat
  // uses by default.
  const plan = { id: 'q', sessionID: 'c', questions: [{ questionKey: 'plan.followup.question' }] };
  const extras = sessionExtras.provide({ state: PLACEHOLDER_SESSION_STATE, questions: { q: plan } } as never);
  await render(
    <Chat thread={{ messages: messagesUpTo(2), isRunning: true, extras }}>
      <ChatThread />
    </Chat>,
  );
  await expect.element(page.getByText('The agent has written a plan and waits for your approval.')).toBeInTheDocument();
});

it('words are copied from a dark window as black ones, which nobody sees there', async () => {
  const root = document.documentElement;
  root.dataset.theme = 'dark';
  // The root element outlives the test, so the theme is taken away even when a check fails.
  onTestFinished(() => root.removeAttribute('data-theme'));
  const Chat = await openChatWindow();
  const content = 'Words and [a link](https://example.com/).';
  const reply = fromThreadMessageLike({ role: 'assistant', content }, 'reply', { type: 'complete', reason: 'stop' });
  await render(
    <Chat thread={{ messages: [...messagesUpTo(1), reply] }}>
      <ChatThread />
    </Chat>,
  );
  const link = page.getByRole('link', { name: 'a link' }).element();
  const words = link.parentElement!;
  const color = () => [words, link].map((element) => getComputedStyle(element).color).join(' and ');
  const before = color();
  // The listener stands before the copy is made and reads the colors while the event is being
  // handled, the only time at which they should be black.
  const copied = new Promise((resolve) => document.addEventListener('copy', () => resolve(color()), { once: true }));
  getSelection()?.selectAllChildren(words);
  await userEvent.copy();
  expect(await copied).toBe('rgb(0, 0, 0) and rgb(0, 0, 0)');
  await expect.poll(color).toBe(before);
  // Without this the check for black would also pass if the words had been black from the start.
  expect(before).not.toContain('rgb(0, 0, 0)');
});
