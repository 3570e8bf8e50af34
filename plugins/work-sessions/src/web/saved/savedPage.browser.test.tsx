/*
 * Tests the saved page in a real browser: removal with undo, and an item whose source is gone. The
 * store is filled before the window is rendered, and the page is then opened through its own
 * button. What follows a click arrives later, so the tests wait for it instead of reading the page
 * at once.
 */
import { Toaster } from '@vorn/ui';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { sessionPanes } from '../../testing/sessionPanes';

async function openPage() {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes([]) }, hasSidebar: true });
  for (const text of ['first', 'second', 'third']) {
    // With this source, kind and look come from the fallbacks in savedList.
    const place = { workSessionId: 's', ref: { type: 'vorn.core/chat', id: 'c' }, source: 'gone/source' };
    await opened.saved.methods.add({ ...place, title: 'A chat', text, anchor: text });
    // The list is in the order of time.
    await new Promise((resolve) => setTimeout(resolve, 2));
  }
  await render(
    <>
      {opened.view}
      <Toaster />
    </>,
  );
  await page.getByRole('button', { name: 'Saved 3 saved' }).click();
  await expect.element(page.getByRole('heading', { name: 'Saved' })).toBeVisible();
  return opened;
}

/**
 * Rows in the order of the document, so the index is the place in the list.
 */
const texts = () => Array.from(document.querySelectorAll('[data-qa-id=saved-item]'), (row) => row.textContent);

test('a removed item comes back to its place, and not once its session is gone', async () => {
  const { sessions } = await openPage();
  const second = page.getByRole('listitem').filter({ hasText: 'second' });
  const remove = async () => {
    await second.hover();
    // Clicks twice, so the count of two afterwards also shows that the second click takes no other
    // item along.
    await second.getByRole('button', { name: 'Remove from Saved' }).dblClick({ delay: 50 });
  };
  await remove();
  await vi.waitFor(() => expect(texts()).toHaveLength(2));
  await page.getByRole('button', { name: 'Undo' }).click();
  // Newest first gives third, second, first, so the restored item belongs at index 1.
  await vi.waitFor(() => expect(texts()[1]).toContain('second'));

  await remove();
  // The session goes while the undo is still on offer, so the restore that follows has to fail.
  await sessions.methods.remove({ id: 's' });
  await expect.element(page.getByText('Nothing saved yet')).toBeVisible();
  await page.getByRole('button', { name: 'Undo' }).last().click();
  await expect.element(page.getByText("Couldn't put this back in Saved")).toBeVisible();
});

test('an item whose source is gone is shown, and says that it leads nowhere', async () => {
  await openPage();
  await page.getByText('third').click();
  await expect.element(page.getByText("Couldn't find where this was saved")).toBeVisible();
});
