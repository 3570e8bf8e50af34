/*
 * Checks in a browser that swapping how 40 messages are drawn neither moves what is read nor loses
 * the end. Each test scrolls a 300 px view, lets a frame pass so that the scroll is heard, then
 * flips isAlive through show, which makes useSteadyPlace act.
 */
import { ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { useSteadyPlace } from './useSteadyPlace';

function Messages({ isAlive }: { isAlive: boolean }) {
  useSteadyPlace(isAlive);
  // The key holds isAlive, so a flip replaces the elements and a place can only be found again by
  // message id. Message 20 goes from 20 * 50 = 1000 to 20 * 90 = 1800, so scrollTop must grow by
  // 800.
  return Array.from({ length: 40 }, (_, index) => (
    <div key={`${index} ${isAlive}`} data-message-id={`m${index}`} style={{ height: isAlive ? 90 : 50 }}>
      Message {index}.
    </div>
  ));
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function openChat() {
  const Chat = await openChatWindow();
  const chat = (isAlive: boolean, more?: string) => (
    <Chat thread={{ messages: [] }}>
      <ThreadPrimitive.Viewport data-testid="viewport" style={{ height: 300, overflow: 'auto' }}>
        <div>
          <Messages isAlive={isAlive} />
          {more && <p style={{ height: 200 }}>{more}</p>}
        </div>
      </ThreadPrimitive.Viewport>
    </Chat>
  );
  const { rerender } = await render(chat(false));
  const viewport = page.getByTestId('viewport').element();
  return { viewport, show: async (...how: Parameters<typeof chat>) => rerender(chat(...how)) };
}

it('what is read stays in its place when the messages are drawn anew', async () => {
  const { viewport, show } = await openChat();
  viewport.scrollTop = 1000;
  await nextFrame();
  const top = () => Math.round(page.getByText('Message 20.').element().getBoundingClientRect().top);
  const before = top();
  await show(true);
  await expect.poll(top).toBe(before);
});

it('who follows the answer still does after the messages were drawn anew', async () => {
  const { viewport, show } = await openChat();
  const missing = () => Math.round(viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop);
  viewport.scrollTop = viewport.scrollHeight;
  await nextFrame();
  await show(true);
  await nextFrame();
  expect(missing()).toBe(0);
  // isAlive stays true here, so the hook does nothing and the kit alone must follow the new
  // paragraph.
  await show(true, 'The answer goes on.');
  await expect.poll(missing).toBe(0);
});
