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

it('each of several commands that run at once says so', async () => {
  const Chat = await openChatWindow();
  const call = (toolName: string, args: Record<string, string>, more = {}) =>
    ({ type: 'tool-call', toolCallId: JSON.stringify(args), toolName, args, ...more }) as const;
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

it('says what a call waits for while the files are kept as they are', async () => {
  const Chat = await openChatWindow();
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
