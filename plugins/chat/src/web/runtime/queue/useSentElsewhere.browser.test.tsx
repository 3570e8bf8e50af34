/*
 * Runs the hook in a real browser page against the shared drafts, where sent prompts are recorded
 * and dropped. One button records three prompts, another drops one of them, and the output shows
 * whatever the hook finds for chat `c`.
 */
import { useDomainObject } from '@vorn/kernel/react';
import { draftsObject } from '@vorn/plugin-chat/contracts';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { PAGE_ID } from './pageId';
import { openChatWindow } from '../../testing/openChatWindow';
import { useSentElsewhere } from './useSentElsewhere';

test('a prompt that another window hands over shows in its chat until it has arrived', async () => {
  const Chat = await openChatWindow();
  function Transcript() {
    const drafts = useDomainObject(draftsObject)?.methods;
    // The text serves as the id too, which is why `look` is enough to drop the record later.
    const keep = (text: string, chatId: string, from: string) =>
      drafts?.keepSent({ id: text, text, left: '', page: from, sentTo: { chatId, sentAt: 1 } });
    const send = async () => {
      // The first two must be passed over: one has this page's id, the other belongs to another
      // chat. Just the third fits on both counts.
      await keep('of this window', 'c', PAGE_ID);
      await keep('for another chat', 'other', 'popped out');
      await keep('look', 'c', 'popped out');
    };
    return (
      <>
        <button onClick={() => void send()}>Send</button>
        <button onClick={() => void drafts?.dropSent({ id: 'look' })}>Arrive</button>
        <output>{useSentElsewhere('c')?.text}</output>
      </>
    );
  }
  await render(
    <Chat thread={{}}>
      <Transcript />
    </Chat>,
  );
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent(/^look$/);
  await page.getByRole('button', { name: 'Arrive' }).click();
  // Two records are still kept here, so empty output also proves that neither takes the place of
  // the dropped one. The anchors make the pattern match the whole text.
  await expect.element(page.getByRole('status')).toHaveTextContent(/^$/);
});
