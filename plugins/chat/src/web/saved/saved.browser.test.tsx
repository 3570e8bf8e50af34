/*
 * Draws a chat thread holding one assistant reply in a real browser, then selects words in it and
 * works the selection menu and its toasts as a person would. openReply sets up the page, select
 * imitates the mouse, and marked reads the result back from the CSS highlight registry under
 * `vorn-saved`, since such marks leave no elements in the DOM to query. The first test is one long
 * sequence in which each step needs the state left by the one before.
 */
import '@vorn/ui/styles.css';
import { fromThreadMessageLike } from '@assistant-ui/react';
import { useSdk } from '@vorn/kernel/react';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../testing/openChatWindow';
import { ChatThread } from '../transcript/ChatThread';
import { SavedItemsContext } from './chatSavedContext';
import { SavedItemsService } from './SavedItemsService';

/**
 * "it twice" stands here two times, once in bold and once in the last paragraph, so a mark that
 * goes by its words alone could land on the wrong one.
 */
const TEXT = 'Run **it twice**. Then run it again:\n\n```ts\nrun();\n```\n\nRun it twice, and rest.';

function Thread() {
  const sdk = useSdk();
  const [saved] = useState(() => new SavedItemsService(sdk));
  return (
    <SavedItemsContext value={saved}>
      <ChatThread />
    </SavedItemsContext>
  );
}

async function openReply() {
  const Chat = await openChatWindow();
  const said = { type: 'complete', reason: 'stop' } as const;
  const messages = [fromThreadMessageLike({ role: 'assistant', content: TEXT }, 'reply', said)];
  const view = (key: string) => (
    <div style={{ height: 600 }}>
      <Chat key={key} thread={{ messages }}>
        <Thread />
      </Chat>
    </div>
  );
  const { rerender } = await render(view('first'));
  await expect.element(page.getByText('and rest.')).toBeVisible();
  // Another key makes React unmount the chat and mount a new one, so Thread also builds a new
  // SavedItemsService.
  return { drawAnew: () => rerender(view('again')) };
}

/** Selects from one text of the reply to the end of another, as the mouse does. */
function select(from: string, to = from): void {
  const surface = document.querySelector('[data-reading-surface="reply"]')!;
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  // The last match wins: 'it twice' finds the closing paragraph, not the bold words. The words
  // must lie within a single text node.
  const find = (words: string) => nodes.findLast(({ data }) => data.includes(words))!;
  const [start, end] = [find(from), find(to)];
  // The menu listens for the release only after a press inside the transcript, so this event has
  // to come first and has to bubble.
  surface.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // The end offset lies behind the last character: in "Run it twice, and rest." the words 'it
  // twice' run from 4 to 12.
  getSelection()!.setBaseAndExtent(start, start.data.indexOf(from), end, end.data.indexOf(to) + to.length);
  surface.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The marked passages, each with what stands before it. */
const marked = () =>
  ([...(CSS.highlights.get('vorn-saved') ?? [])] as Range[]).map((range) => {
    // The six characters before a mark tell the two places apart: the last paragraph has a line
    // break before "Run ", the bold words begin the reply.
    const before = document.createRange();
    before.setStart(document.querySelector('[data-reading-surface="reply"]')!, 0);
    before.setEnd(range.startContainer, range.startOffset);
    return [before.toString().slice(-6), range.toString()];
  });

it('a saved passage is marked, also when the reply is drawn anew, and can be removed again', async () => {
  const { drawAnew } = await openReply();
  select('it twice');
  await expect.element(button('Save')).toBeVisible();
  const menuTop = () => page.getByRole('toolbar', { name: 'Selection' }).element().getBoundingClientRect().top;
  const top = menuTop();
  const { saveText } = SavedItemsService.prototype;
  vi.spyOn(SavedItemsService.prototype, 'saveText').mockImplementationOnce(async function (
    this: SavedItemsService,
    ...passage
  ) {
    // Holds the first save for three frames, so that the page can draw between the click and the
    // saved item. Later saves go straight to the real method.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return saveText.apply(this, passage);
  });
  await button('Save').click();
  await expect.element(page.getByText('Added to Saved')).toBeVisible();
  await vi.waitFor(() => expect(marked()).toEqual([['\n\nRun ', 'it twice']]));
  // The menu stays at the words, and now takes them back.
  await expect.element(button('Remove')).toBeVisible();
  expect(menuTop()).toBe(top);

  await drawAnew();
  await vi.waitFor(() => expect(marked()).toEqual([['\n\nRun ', 'it twice']]));
  select('it twice');
  await button('Save').click();
  await expect.element(page.getByText('Already in Saved')).toBeVisible();
  // tellSaved gives no undo for an item that was there before.
  expect(button('Undo').query()).toBeNull();

  await userEvent.keyboard('{Escape}');
  expect(button('Remove').query()).toBeNull();
  // Nothing is selected now, so the click itself has to land on the marked words for Remove to be
  // offered.
  await page.getByText('Run it twice, and rest.').click({ position: { x: 50, y: 8 } });
  await button('Remove').click();
  await vi.waitFor(() => expect(marked()).toEqual([]));
  await userEvent.keyboard('{Tab}{Enter}');
  await vi.waitFor(() => expect(marked()).toHaveLength(1));
});

it('a passage over a block of code has its words and not those of its buttons', async () => {
  await openReply();
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  select('again:', 'and rest.');
  await page.getByRole('toolbar', { name: 'Selection' }).getByRole('button', { name: 'Copy' }).click();
  expect(copied).toHaveBeenCalledWith('again:\nrun();\n\nRun it twice, and rest.');
  copied.mockRestore();
});
