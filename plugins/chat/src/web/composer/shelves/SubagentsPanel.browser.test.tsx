/*
 * Renders a chat of 200 messages with one working subagent whose tool call sits in the middle, and
 * checks that a press on the shelf brings that message into view. The activity is supplied through
 * the context, so no subagent really runs.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SubagentActivityContext } from '../../parts/subagents/SubagentActivityProvider';
import { openChatWindow } from '../../testing/openChatWindow';
import { ChatThread } from '../../transcript/ChatThread';

/**
 * Its `toolCallId` must match that of the tool call in message 99; this is the link that the shelf
 * follows.
 */
const activity = {
  activities: [
    { toolCallId: 'task', childSessionId: 'c', title: 'Look', typeLabel: 'General', status: 'working' } as const,
  ],
  activityByToolCallId: new Map(),
  hasActiveSubagents: true,
  stoppingIds: new Set<string>(),
  stopSubagent: async () => {},
  stopAllSubagents: async () => {},
};

it('the shelf of subagents leads to their message from hundreds of messages away', async () => {
  const Chat = await openChatWindow();
  const task = { type: 'tool-call', toolCallId: 'task', toolName: 'task', args: {} } as const;
  // Index 99 is odd, so the tool call lands in an assistant message. The others have nine
  // paragraphs each, which makes the thread long.
  const messages = Array.from({ length: 200 }, (_, index) =>
    fromThreadMessageLike(
      { role: index % 2 ? 'assistant' : 'user', content: index === 99 ? [task] : `Message ${index}.\n\n`.repeat(9) },
      `m${index}`,
      { type: 'complete', reason: 'stop' },
    ),
  );
  const { container } = await render(
    <div style={{ height: 500 }}>
      <Chat thread={{ messages }}>
        <SubagentActivityContext value={activity}>
          <ChatThread />
        </SubagentActivityContext>
      </Chat>
    </div>,
  );
  const viewport = container.querySelector<HTMLElement>('[data-slot=aui_thread-viewport]')!;
  // Waits until the thread has scrolled far down, so that the press starts away from the message.
  await expect.poll(() => viewport.scrollTop).toBeGreaterThan(5000);
  await page.getByRole('button', { name: 'Show subagents in chat: 1 Running' }).click();
  // The container is 500 pixels high; any overlap with that range counts as in view.
  const isInView = () => {
    const { top, bottom } = viewport.querySelector('[data-message-id=m99]')!.getBoundingClientRect();
    return top < 500 && bottom > 0;
  };
  await expect.poll(isInView).toBe(true);
});
