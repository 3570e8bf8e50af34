/*
 * Renders a prompt and its answer in a real browser, first while the turn runs and then after it
 * has ended. It compares the readable blocks, the summary line and the identity of a DOM element
 * across the change of state.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike, type ThreadMessage, type ThreadMessageLike } from '@assistant-ui/react';
import { readingBlocks } from '@vorn/ui/reading';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { FocusMessages } from './FocusMessages';

const ended = { type: 'complete', reason: 'stop' } as const;
/**
 * The status defaults to an ended turn, so only a running message has to name its own.
 */
const message = (id: string, role: 'user' | 'assistant', content: ThreadMessageLike['content'], status = ended) =>
  fromThreadMessageLike({ id, role, content, createdAt: new Date(0) }, id, status);

const read = (id: string) => ({
  type: 'tool-call' as const,
  toolName: 'read',
  toolCallId: id,
  args: {},
  result: 'text',
});
/**
 * Two calls with words between them, then the answer: the middle text shows during the turn and is
 * hidden afterwards, while the last text stays.
 */
const work = [
  read('1'),
  { type: 'text' as const, text: 'Now the second file.' },
  read('2'),
  { type: 'text' as const, text: 'The answer.\n\nIts second paragraph.' },
];

const wordsOf = (element: Element) => readingBlocks(element).map(([block]) => block?.textContent);

it('a turn reads as its words; what led to them is one line once it has ended', async () => {
  const Chat = await openChatWindow();
  // The single newline must stay inside its paragraph, and the run of three must make one break
  // without an empty block.
  const prompt = message('p', 'user', 'One\nline.\n\n\nAnother.');
  const chat = (messages: ThreadMessage[], isRunning: boolean) => (
    <Chat thread={{ messages, isRunning }}>
      <FocusMessages messageId="a" />
    </Chat>
  );
  // The cast is needed because the helper's status parameter takes its type from the ended status.
  const running = { type: 'running' } as unknown as typeof ended;
  const { container, rerender } = await render(chat([prompt, message('a', 'assistant', work, running)], true));
  const question = ['One\nline.', 'Another.'];
  const answer = ['The answer.', 'Its second paragraph.'];
  await expect.poll(() => wordsOf(container)).toEqual([...question, 'Now the second file.', ...answer]);
  // Kept from the running state to be compared with the element found after the rerender.
  const last = page.getByText('The answer.').element();

  await rerender(chat([prompt, message('a', 'assistant', work)], false));
  // The two steps are the calls '1' and '2'; the hidden text between them is not counted.
  await expect.element(page.getByText('2 tool steps hidden · Worked for')).toBeVisible();
  expect(wordsOf(container)).toEqual([...question, ...answer]);
  // The same element, so the paragraph that somebody reads stays in focus.
  expect(page.getByText('The answer.').element()).toBe(last);
});
