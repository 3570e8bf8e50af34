/*
 * Mounts a thread with one prompt and one failed reply in a browser chat window, then checks that
 * the error text shows and which buttons stand beside it.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { MessageErrorRow } from './MessageErrors';

// Retry depends on the thread's reload capability, which the first case brings about with
// onReload.
it.each([
  { chat: 'a chat', thread: { onReload: async () => {} }, buttons: ['Retry'] },
  { chat: 'a subagent', thread: { isDisabled: true }, buttons: [] },
])('what failed in $chat offers $buttons', async ({ thread, buttons }) => {
  const Chat = await openChatWindow();
  const complete = { type: 'complete', reason: 'stop' } as const;
  const failed = { type: 'incomplete', reason: 'error', error: 'It broke' } as const;
  // The last argument is a fallback status, so the reply keeps its own failed one.
  const messages = [
    fromThreadMessageLike({ role: 'user', content: 'Go' }, 'prompt', complete),
    fromThreadMessageLike({ role: 'assistant', content: '', status: failed }, 'reply', complete),
  ];
  await render(
    <Chat thread={{ messages, ...thread }}>
      <ThreadPrimitive.Messages components={{ UserMessage: () => null, AssistantMessage: MessageErrorRow }} />
    </Chat>,
  );
  await expect.element(page.getByText('It broke')).toBeVisible();
  // elements() reads the page at once without waiting, so the error text has to be visible first.
  const shown = page.getByRole('button').elements();
  expect(shown.map(({ textContent }) => textContent)).toEqual(buttons);
});
