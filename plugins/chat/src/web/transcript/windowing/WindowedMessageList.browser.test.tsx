/*
 * Checks in a browser that a chat draws only what is near the view, while reading, selecting,
 * copying, searching and reverting work as if all of it were there. Most tests render ChatThread
 * in a box of fixed height, scroll its viewport, wait until the page has settled and then compare
 * what is drawn or where it stands. Drawn messages and placeholders both carry a message id, so
 * the tests tell them apart by slot or by markup that only drawn text has. The last tests put a
 * search around the chat, which brings more of it into the page frame by frame.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike } from '@assistant-ui/react';
import { FindScope } from '@vorn/ui';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PLACEHOLDER_SESSION_STATE } from '../../runtime/state/AgentSessionState';
import { sessionExtras } from '../../runtime/thread/sessionExtras';
import { openChatWindow } from '../../testing/openChatWindow';
import { messageElement, replyBlocks } from '../../common/replyBlocks';
import { ChatThread } from '../ChatThread';
import { TOP_MARGIN } from '../scrollToMessage';
import { holdEye } from './holdEye';

/**
 * The timeout ends after the frame's own callbacks, so what they and the layout set off has had
 * its turn.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/**
 * Even messages are short prompts and odd ones replies eight times as long, so a wrong guess of
 * heights would show as a shift.
 */
const messages = Array.from({ length: 300 }, (_, index) => {
  const text = `Message ${index}.\n\n**Bold** words of ${index}.\n\n`.repeat(index % 2 ? 8 : 1);
  return fromThreadMessageLike({ role: index % 2 ? 'assistant' : 'user', content: text }, `m${index}`, {
    type: 'complete',
    reason: 'stop',
  });
});

async function openLongChat() {
  const Chat = await openChatWindow();
  const { container } = await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  // Placeholders are left out by their slot. That also drops the hidden first one, whose empty id
  // would otherwise count as message 0.
  const drawn = () =>
    [...viewport.querySelectorAll<HTMLElement>('[data-message-id]')]
      .filter(({ dataset }) => dataset.slot !== 'aui_message-placeholder')
      .map(({ dataset }) => Number(dataset.messageId?.slice(1)));
  return { viewport, drawn };
}

/** All messages near the view are drawn. */
const settled = (viewport: HTMLElement) =>
  expect
    .poll(async () => {
      // Six frames must pass without a change in the length of the markup. If it did change, the
      // poll begins anew with the new length.
      const before = viewport.innerHTML.length;
      for (let frame = 0; frame < 6; frame++) await nextFrame();
      return viewport.innerHTML.length === before;
    })
    .toBe(true);

it('of a long chat only the messages near the view are drawn, and going away from them moves nothing', async () => {
  const { viewport, drawn } = await openLongChat();
  await expect.poll(() => drawn().at(-1)).toBe(299);
  await expect.poll(() => viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop).toBeLessThan(2);
  expect(drawn().length).toBeLessThan(40);
  await settled(viewport);

  viewport.scrollTop = viewport.scrollHeight / 2;
  await expect.poll(() => drawn().filter((index) => index > 100 && index < 200).length).toBeGreaterThan(3);
  await expect.poll(() => drawn().length).toBeLessThan(40);
  await settled(viewport);
  // By now the messages around the middle have been drawn and measured. Once they are placeholders
  // again they must keep those heights, or the total would differ below.
  const { scrollHeight } = viewport;
  viewport.scrollTop = viewport.scrollHeight;
  await expect.poll(() => drawn().every((index) => index > 200)).toBe(true);
  expect(Math.abs(viewport.scrollHeight - scrollHeight)).toBeLessThan(2);
});

it('the thread hears from the beginning what is drawn, so that none of it is gone once newer messages have come', async () => {
  const Chat = await openChatWindow();
  // Stands for the thread: it keeps the latest predicate that the list hands over, and wants
  // nothing until then. Nobody scrolls in this test, so the predicate has to come from mounting
  // alone.
  let isWanted = (_id: string) => false;
  const showMessages = (_view: string, next: typeof isWanted) => void (isWanted = next);
  const extras = { state: PLACEHOLDER_SESSION_STATE, showMessages };
  await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages, extras: sessionExtras.provide(extras as never) }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  await expect.poll(() => [isWanted('m299'), isWanted('m3')]).toEqual([true, false]);
});

it('what is far from the view is in the page for whoever goes there, and for whoever selects it', async () => {
  const { viewport, drawn } = await openLongChat();
  await expect.poll(() => drawn().at(-1)).toBe(299);
  expect(viewport.textContent).not.toContain('Message 3.');
  // Nothing is awaited between these two lines: asking for the element has to bring its words into
  // the page at once.
  expect(messageElement(viewport, 'm3')?.textContent).toContain('Message 3.');

  expect(viewport.textContent).not.toContain('Message 100.');
  getSelection()?.selectAllChildren(viewport);
  await expect.poll(() => getSelection()?.toString()).toContain('Message 100.');
  getSelection()?.removeAllRanges();
  await expect.poll(() => viewport.textContent).not.toContain('Message 100.');
});

it('who clicks on a word and selects from there to one far away has all between the two', async () => {
  const { viewport, drawn } = await openLongChat();
  await expect.poll(() => drawn().at(-1)).toBe(299);
  // It has come to its end, and stays there by itself no longer.
  await settled(viewport);
  messageElement(viewport, 'm111')!.scrollIntoView({ block: 'center' });
  await expect.poll(drawn).toContain(111);
  // Offset 8 is just behind "Message ", so the selection starts at "111.", which the last line of
  // the test checks.
  getSelection()!.collapse(messageElement(viewport, 'm111')!.querySelector('p')!.firstChild, 8);
  viewport.scrollTop = viewport.scrollHeight;
  // Message 109 tells that the view has left this part. Message 111 is not asked about, since it
  // holds the caret.
  await expect.poll(drawn).not.toContain(109);
  await settled(viewport);
  getSelection()!.extend(messageElement(viewport, 'm299')!);
  const selected = () => getSelection()?.toString() ?? '';
  await expect.poll(() => selected().includes('Message 130.')).toBe(true);
  expect(selected().slice(0, 4)).toBe('111.');
});

it('who takes back the later half of a long chat sees the end of what is left, and who brings it back its beginning', async () => {
  const Chat = await openChatWindow();
  // Messages before first are given as earlier ones, those up to end as the thread's own. An end
  // below 300 also sets the revert to the first message taken back.
  const chat = (first: number, end: number) => {
    const session = end < 300 ? { revert: { messageID: `m${end}` } } : {};
    const extras = { session, state: PLACEHOLDER_SESSION_STATE, earlierMessages: messages.slice(0, first) };
    return (
      <div style={{ height: 500 }}>
        <Chat thread={{ messages: messages.slice(first, end), extras: sessionExtras.provide(extras as never) }}>
          <ChatThread />
        </Chat>
      </div>
    );
  };
  const { container, rerender } = await render(chat(140, 300));
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  const wayToEnd = () => viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop;
  await expect.poll(() => viewport.scrollTop > 0 && wayToEnd() < 2).toBe(true);
  await settled(viewport);
  viewport.scrollTop = viewport.scrollHeight / 2;
  await settled(viewport);
  // The end moves from 300 to 150, and the thread gets 30 more of the earlier messages in the same
  // step, so the place has to hold while both lists change.
  await rerender(chat(110, 150));
  await settled(viewport);
  expect(wayToEnd()).toBeLessThan(2);

  await rerender(chat(110, 300));
  await settled(viewport);
  // Message 150 is the first that came back. It should stand TOP_MARGIN below the top of the view,
  // and not at the end of the chat.
  const top = messageElement(viewport, 'm150')!.getBoundingClientRect().top - viewport.getBoundingClientRect().top;
  expect(Math.abs(top - TOP_MARGIN)).toBeLessThan(2);
});

it('a message in view stays as it is when newer ones come, however few frames there are for it', async () => {
  // The callback is dropped, so nothing that waits for an animation frame runs during this test.
  // What is drawn must follow from rendering alone.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1);
  onTestFinished(() => frames.mockRestore());
  const Chat = await openChatWindow();
  const short = messages.filter(({ role }) => role === 'user');
  const chat = (count: number) => (
    <div style={{ height: 800 }}>
      <Chat thread={{ messages: short.slice(0, count) }}>
        <ChatThread />
      </Chat>
    </div>
  );
  const { container, rerender } = await render(chat(1));
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  // The list begins with a hidden placeholder that has an empty message id, and it must not count
  // as shown.
  const shown = () => [...viewport.querySelectorAll('[data-message-id]:not([hidden])')];
  // With three messages the first is no longer among the two that are always drawn. Without a
  // frame to measure it, only mounting at once keeps it from turning into a placeholder.
  for (let count = 2; count < 9; count++) {
    const before = shown();
    await rerender(chat(count));
    expect(shown().slice(0, count - 1)).toEqual(before);
  }
});

it('of a long reply only what is near the view is drawn, and the rest are words that move nothing', async () => {
  const Chat = await openChatWindow();
  const content = Array.from({ length: 600 }, (_, index) => `**Paragraph** ${index}.`).join('\n\n');
  const reply = fromThreadMessageLike({ role: 'assistant', content }, 'reply', {
    type: 'complete',
    reason: 'stop',
  });
  const { container } = await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages: [...messages.slice(0, 3), reply] }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  // A drawn paragraph reads "Paragraph 599.", so its second word is "599.", with the full stop.
  // Words that are not drawn have no p element and are not counted.
  const drawn = () =>
    [...viewport.querySelectorAll('[data-message-id=reply] p')].map(({ textContent }) => textContent.split(' ')[1]);
  await expect.poll(() => drawn().at(-1)).toBe('599.');
  await expect.poll(() => viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop).toBeLessThan(2);
  await settled(viewport);
  // The reply is the last message and so is always drawn as a message. The limit shows that its
  // text is windowed on its own, inside of it.
  expect(drawn().length).toBeLessThan(200);
  // The source has asterisks around "Paragraph", so this match needs the plain words of a distant
  // paragraph and not its markdown.
  expect(viewport.textContent).toContain('Paragraph 250.');

  viewport.scrollTop = viewport.scrollHeight / 2;
  await settled(viewport);
  expect(drawn().length).toBeLessThan(200);
  const seen = [...viewport.querySelectorAll('p')].find((one) => one.getBoundingClientRect().top > 100)!;
  expect(drawn()).toContain(seen.textContent.split(' ')[1]);
  const { scrollHeight } = viewport;
  viewport.scrollTop = viewport.scrollHeight;
  await expect.poll(() => seen.isConnected).toBe(false);
  await settled(viewport);
  expect(Math.abs(viewport.scrollHeight - scrollHeight)).toBeLessThan(2);

  const whole = messageElement(viewport, 'reply')!;
  expect(replyBlocks(whole)).toHaveLength(600);
  viewport.scrollTop = 0;
  // All 600 blocks were just asked for. Waiting until few are drawn again makes sure that the 600
  // below come from the copy.
  await expect.poll(() => drawn().length).toBeLessThan(200);
  getSelection()!.selectAllChildren(whole);
  // The event is handled before dispatchEvent returns, and the next line waits for nothing, so the
  // whole reply must be drawn within it.
  whole.dispatchEvent(new ClipboardEvent('copy', { bubbles: true }));
  expect(drawn()).toHaveLength(600);
  getSelection()!.removeAllRanges();
});

it('answers of a word stand there when the reader comes to them from below', async () => {
  const Chat = await openChatWindow();
  const short = messages.map((message) => ({ ...message, content: [{ type: 'text' as const, text: 'Yes.' }] }));
  const { container } = await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages: short as typeof messages }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  await expect.poll(() => viewport.scrollTop).toBeGreaterThan(3000);
  // Each step goes up by the height of the view. After the last one nothing waits, so the answers
  // must have been drawn before they came into view.
  for (let screens = 0; screens < 4; screens++) {
    await settled(viewport);
    viewport.scrollTop -= 500;
  }
  const view = viewport.getBoundingClientRect();
  const answers = [...viewport.querySelectorAll('[data-role=assistant] [data-slot=aui_text-section]')]
    .map((answer) => answer.getBoundingClientRect())
    .filter(({ top, bottom }) => top > view.top && bottom < view.bottom);
  expect(answers.length).toBeGreaterThan(2);
  expect(Math.min(...answers.map(({ height }) => height))).toBeGreaterThan(10);
});

it('when long work is folded again, what comes up from below it is drawn', async () => {
  const Chat = await openChatWindow();
  // Gives 200 parts, text and tool call in turn. Unfolded, they push the 30 messages after them
  // far down; folded, those come up without any scrolling.
  const steps = Array.from({ length: 100 }, (_, index) => [
    { type: 'text', text: `Step ${index}.\n\nIt takes long.` } as const,
    { type: 'tool-call', toolCallId: `call${index}`, toolName: 'glob', args: {}, result: '' } as const,
  ]).flat();
  const content = [...steps, { type: 'text', text: 'Done.' } as const];
  const worked = fromThreadMessageLike({ role: 'assistant', content }, 'worked', { type: 'complete', reason: 'stop' });
  const screen = await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages: [worked, ...messages.slice(0, 30)] }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  const viewport = screen.container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  await expect.poll(() => viewport.scrollTop).toBeGreaterThan(0);
  await settled(viewport);
  viewport.scrollTop = 0;
  await settled(viewport);
  const work = screen.getByRole('button', { name: /^Worked for/ });
  await work.click();
  await settled(viewport);
  viewport.scrollTop = 150;
  await settled(viewport);
  viewport.scrollTop = 0;
  await settled(viewport);
  await work.click();
  // "Bold" on its own needs an element around just that word, which a drawn message has and a
  // placeholder with its running words does not.
  await expect.element(screen.getByText('Bold', { exact: true }).first()).toBeInViewport();
});

const LINES = Array.from({ length: 60 }, (_, index) => `Line ${index} tells of the same queue.`);

it.each([
  { eye: 'in the message', from: 400, line: 27 },
  { eye: 'below the message', from: 1130, line: 60 },
  { eye: 'at the beginning of the chat', from: 0, line: 0 },
])('what the reader looks at stays where it is while a message is drawn anew: $eye', async ({ from, line }) => {
  const { container } = await render(
    <div style={{ height: 300, overflow: 'auto', font: '14px/20px sans-serif' }}>
      <div style={{ display: 'flow-root', whiteSpace: 'pre-wrap' }}>{LINES.join('\n')}</div>
      <div style={{ height: 2000 }}>After</div>
    </div>,
  );
  const viewport = container.firstElementChild as HTMLElement;
  const [message, after] = [...viewport.children] as [HTMLElement, HTMLElement];
  viewport.scrollTop = from;
  const before = message.getBoundingClientRect().top + line * 20;
  holdEye(viewport, message, () => {
    message.innerHTML = LINES.map(
      (text) => `<p style="margin: 0 0 12px">${text.replace('same', '<b>same</b>')}</p>`,
    ).join('');
  });
  await nextFrame();
  const { top } = (message.children[line] ?? after).getBoundingClientRect();
  expect(Math.abs(top - before)).toBeLessThan(2);
});

describe('a search in a chat whose messages take long to come into the page', () => {
  const rare = fromThreadMessageLike({ role: 'user', content: 'A rare word' }, 'rare', { type: 'running' });
  // Eight copies of the 300 messages make 2400, each with an id of its own such as "m7-0".
  const many = Array.from({ length: 8 }, (_, part) =>
    messages.map((message) => ({ ...message, id: `${message.id}-${part}` })),
  ).flat();

  // At place 2000 the rare message is hundreds away from the end, where the chat opens, and chunks
  // come into the page from the beginning, a few with each frame.
  async function search(words: string, chat = many.toSpliced(2000, 0, rare)) {
    const Chat = await openChatWindow();
    const screen = await render(
      <FindScope
        style={{ height: 500 }}
        qaPrefix="find"
        placeholder="Find"
        searchRootSelector="[data-slot=aui_message-group]"
      >
        <Chat thread={{ messages: chat }}>
          <ChatThread />
        </Chat>
      </FindScope>,
    );
    await userEvent.keyboard('{Control>}f{/Control}');
    await screen.getByPlaceholder('Find').fill(words);
    return screen;
  }

  it('begins with its first match', async () => {
    const screen = await search('Message 7.');
    // Message 7 is a reply that repeats its words 8 times, and there are 8 copies of it: 64
    // matches. The total is right only once all of them are in the page, and the search must still
    // be at the first by then.
    await expect.element(screen.getByText('1/64', { exact: true })).toBeVisible();
  });

  it('goes to its only match, also when that comes late', async () => {
    const screen = await search('rare word');
    await expect.element(screen.getByText('A rare word')).toBeInViewport();
  });

  // toSpliced takes an index beyond the length as the length, so a million puts the message at the
  // very end, near the view.
  it.each([
    { place: 'far away', index: 2000 },
    { place: 'near the view', index: 1_000_000 },
  ])('opens the folded work $place in which its match stands', async ({ index }) => {
    // "on the way" runs across the bold markup, so it has to be found in the plain words as well
    // as in the drawn ones. The text before the tool call is the part that gets folded.
    const content = [
      { type: 'text', text: 'Words on the **way**.' } as const,
      { type: 'tool-call', toolCallId: 'call', toolName: 'glob', args: {}, result: '' } as const,
      { type: 'text', text: 'The answer.' } as const,
    ];
    const worked = fromThreadMessageLike({ role: 'assistant', content }, 'worked', {
      type: 'complete',
      reason: 'stop',
    });
    const screen = await search('on the way', many.toSpliced(index, 0, worked));
    await expect.element(screen.getByText('way', { exact: true })).toBeInViewport();
    // The match counts once, though its message may have been in the page as plain words before it
    // was drawn.
    await expect.element(screen.getByText('1/1', { exact: true })).toBeVisible();
  });
});

it('what a search has put into the page stays there while older history comes', async () => {
  const Chat = await openChatWindow();
  const chat = (first: number) => (
    <FindScope
      style={{ height: 500 }}
      qaPrefix="find"
      placeholder="Find"
      searchRootSelector="[data-slot=aui_message-group]"
    >
      <Chat thread={{ messages: messages.slice(first) }}>
        <ChatThread />
      </Chat>
    </FindScope>
  );
  const screen = await render(chat(150));
  await userEvent.keyboard('{Control>}f{/Control}');
  await screen.getByPlaceholder('Find').fill('Message');
  const messageInPage = (id: string) => screen.container.querySelector(`[data-message-id=${id}]`);
  await expect.poll(() => messageInPage('m200')).not.toBeNull();
  // Kept as an element and not as an id: a chunk mounted anew would have an equal message in it,
  // but this one would no longer be connected.
  const before = messageInPage('m200')!;
  await screen.rerender(chat(0));
  // Message 149 belongs to the older history, so the search has gone on into it by the time the
  // old element is checked.
  await expect.poll(() => messageInPage('m149')).not.toBeNull();
  expect(before.isConnected).toBe(true);
});
