import '@vorn/ui/styles.css';
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { UserMessage } from './UserMessage';

it('pasted code keeps its indentation', async () => {
  const Chat = await openChatWindow();
  const code = 'if ready:\n    start()';
  const message = fromThreadMessageLike({ role: 'user', content: code }, 'm', { type: 'complete', reason: 'stop' });
  await render(
    <Chat thread={{ messages: [message] }}>
      <ThreadPrimitive.Messages components={{ Message: UserMessage }} />
    </Chat>,
  );
  const text = page.getByText('start()');
  await expect.element(text).toBeVisible();
  expect((text.element() as HTMLElement).innerText).toBe(code);
});
