import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';

test('two quick clicks on a kind of pane start one session with one pane', async () => {
  await page.viewport(1224, 760);
  const { view, sessions, stored } = await openSessionWindow({ sessions: {} });
  await render(view);
  const button = page.getByRole('button', { name: 'Notes' });
  await expect.element(button).toBeEnabled();
  const element = button.element() as HTMLElement;
  element.click();
  element.click();
  await expect.element(page.getByRole('tab', { name: 'Notes' })).toBeVisible();
  const { workSessions } = sessions.getState();
  expect(workSessions).toHaveLength(1);
  await vi.waitFor(() => expect(stored(workSessions[0]!.id).panes.map(({ title }) => title)).toEqual(['Notes']));
});
