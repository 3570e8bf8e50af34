/*
 * Checks in a real browser how a prompt is laid out and copied, which depends on the styles
 * imported here. Each test renders one user message through the thread's own message list and then
 * measures the result.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { UserMessage } from './UserMessage';

async function renderPrompt(text: string) {
  const Chat = await openChatWindow();
  const message = fromThreadMessageLike({ role: 'user', content: text }, 'm', { type: 'complete', reason: 'stop' });
  await render(
    <Chat thread={{ messages: [message] }}>
      <ThreadPrimitive.Messages components={{ Message: UserMessage }} />
    </Chat>,
  );
}

it('pasted code keeps its indentation', async () => {
  const code = 'if ready:\n    start()';
  await renderPrompt(code);
  const text = page.getByText('start()');
  await expect.element(text).toBeVisible();
  // `innerText` follows the layout, so collapsed spaces or a lost line break would show here.
  // `textContent` would pass regardless.
  expect((text.element() as HTMLElement).innerText).toBe(code);
});

it('a line in a language that is read from the right keeps the order of its words', async () => {
  // The first line starts with a Latin letter. One direction for the whole text would be left to
  // right and leave the Arabic word on the left. Only a direction per line puts it on the right.
  await renderPrompt('First\nمرحبا hello');
  const text = page.getByText('hello');
  await expect.element(text).toBeVisible();
  const node = document.createTreeWalker(text.element(), NodeFilter.SHOW_TEXT).nextNode()!;
  const leftOf = (word: string) => {
    const range = document.createRange();
    range.setStart(node, node.textContent!.indexOf(word));
    range.setEnd(node, range.startOffset + word.length);
    return range.getBoundingClientRect().left;
  };
  expect(leftOf('hello')).toBeLessThan(leftOf('مرحبا'));
});

it('a long paste is laid out only where it is in view, and copied as it was written', async () => {
  // One to three line breaks precede each line, so empty lines occur at many places. That makes
  // nearly 38,000 characters, enough for `PromptText` to cut four pieces.
  const paste = Array.from({ length: 3000 }, (_, line) => `${'\n'.repeat(1 + (line % 3))}  line ${line}`)
    .join('')
    .trim();
  await renderPrompt(paste);
  const line = page.getByText('line 1000');
  await expect.element(line).toBeInTheDocument();
  // The match is one piece. Its parent holds them all.
  const text = line.element().parentElement!;
  // It has the text of what is laid out.
  await vi.waitFor(() => expect(text.innerText.length).toBeLessThan(paste.length / 2));
  getSelection()?.selectAllChildren(text);
  await vi.waitFor(() => expect(getSelection()?.toString()).toBe(paste));
});
