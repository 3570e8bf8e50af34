/*
 * Renders a refused call within a chat in the browser and declines to sign in. The decline has to
 * reach the plugin's state while the agent is still running, whereas the message to the agent may
 * go out only after the run, and only once.
 */
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../../testing/openChatWindow';
import { AssistantMessageContent } from '../../transcript/AssistantMessageContent';

/**
 * Holds the required and the declined text together. The question is still expected, because
 * signInMarkerOf looks for the required one first.
 */
const refusedCall = {
  type: 'tool-call',
  toolCallId: 'call',
  toolName: 'zudovuz_sample_look',
  args: {},
  result: '[desktop:sign-in-required] Wait for the person. [desktop:sign-in-declined]',
  isError: true,
} as const;
const DONE = { type: 'complete', reason: 'stop' } as const;
const reply = fromThreadMessageLike({ role: 'assistant', content: [refusedCall] }, 'reply', DONE);

test('who does not want to sign in is not asked again, and the agent hears it once it rests', async () => {
  const declined: unknown[] = [];
  const sent: unknown[] = [];
  const Chat = await openChatWindow({
    chatMethods: { declineSignInTools: (input) => void declined.push(input) },
    tools: [
      {
        id: 'look',
        title: 'Look',
        requiresSignIn: true,
        signInPrompt: { title: 'Sign in to look?', body: 'It needs an account.', toolsLabel: 'the looking tools' },
      },
    ],
  });
  const chat = (isRunning: boolean) => (
    <Chat
      thread={{
        isRunning,
        messages: [reply],
        // Each message adds one entry, so the length of the list is the number of messages sent.
        onNew: async ({ content }) => void sent.push(content),
      }}
    >
      <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
    </Chat>
  );
  const screen = await render(chat(true));
  await expect.element(page.getByRole('group', { name: 'Sign in to look?' })).toBeVisible();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect
    .element(page.getByText('You chose not to sign in, so the agent won’t use the looking tools'))
    .toBeVisible();
  expect(declined).toEqual([{ pluginId: 'vorn.sample' }]);
  // The decline is already recorded here, but the thread still runs and the message has to wait.
  expect(sent).toEqual([]);

  await screen.rerender(chat(false));
  const text = "I'd rather not sign in for now. Please continue without the looking tools.";
  await expect.poll(() => sent).toEqual([[{ type: 'text', text }]]);
  // Another run starts and ends; an entry left in the map would send the message a second time.
  await screen.rerender(chat(true));
  await screen.rerender(chat(false));
  expect(sent).toHaveLength(1);
});
