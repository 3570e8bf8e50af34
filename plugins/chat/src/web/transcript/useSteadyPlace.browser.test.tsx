import { ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { useSteadyPlace } from './useSteadyPlace';

function Messages({ isAlive }: { isAlive: boolean }) {
  useSteadyPlace(isAlive);
  return Array.from({ length: 40 }, (_, index) => (
    <div key={`${index} ${isAlive}`} data-message-id={`m${index}`} style={{ height: isAlive ? 90 : 50 }}>
      Message {index}.
    </div>
  ));
}

it('what is read stays in its place when the messages are drawn anew', async () => {
  const Chat = await openChatWindow();
  const chat = (isAlive: boolean) => (
    <Chat thread={{ messages: [] }}>
      <ThreadPrimitive.Viewport data-testid="viewport" style={{ height: 300, overflow: 'auto' }}>
        <Messages isAlive={isAlive} />
      </ThreadPrimitive.Viewport>
    </Chat>
  );
  const screen = await render(chat(false));
  page.getByTestId('viewport').element().scrollTop = 1000;
  const top = () => Math.round(page.getByText('Message 20.').element().getBoundingClientRect().top);
  const before = top();
  await screen.rerender(chat(true));
  await expect.poll(top).toBe(before);
});
