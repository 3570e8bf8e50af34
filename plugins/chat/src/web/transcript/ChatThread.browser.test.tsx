import '@vorn/ui/styles.css';
import { fromThreadMessageLike } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { ChatThread } from './ChatThread';

it('a long chat scrolls by itself, and never the window around it', async () => {
  const Chat = await openChatWindow();
  const messages = Array.from({ length: 40 }, (_, index) =>
    fromThreadMessageLike({ role: index % 2 ? 'assistant' : 'user', content: `Message ${index}.` }, `m${index}`, {
      type: 'complete',
      reason: 'stop',
    }),
  );
  await render(
    <div data-testid="window" style={{ height: 300, overflow: 'auto' }}>
      <Chat thread={{ messages }}>
        <ChatThread />
      </Chat>
    </div>,
  );
  await expect.element(page.getByText('Message 39.')).toBeInTheDocument();
  const { scrollHeight, clientHeight } = page.getByTestId('window').element();
  expect(scrollHeight).toBe(clientHeight);
});
