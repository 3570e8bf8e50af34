import '@vorn/ui/styles.css';
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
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
  expect((text.element() as HTMLElement).innerText).toBe(code);
});

it('a line in a language that is read from the right keeps the order of its words', async () => {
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
