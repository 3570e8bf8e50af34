/*
 * Opens a session with three tiled panes in a real browser, then leaves a screenshot and a log of
 * the recorded lines and toasts to look at.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createPane, openSessionWindow } from './openSessionWindow';

test('first look', async () => {
  await page.viewport(1224, 760);
  const w = await openSessionWindow({
    sessions: {
      a: {
        panes: [createPane('one', { kind: 'vorn.trial/agent' }), createPane('two'), createPane('three')],
        activePaneId: 'one',
        layout: null,
        arrangement: 'tiles',
      },
    },
  });
  await render(w.view);
  await w.show('a');
  // This waits until the first body is visible, so the screenshot does not catch an empty window.
  await expect.element(page.getByTestId('body-one')).toBeVisible();
  await page.screenshot({ path: '/work/main/node_modules/.cache/panes/first.png' });
  console.log(JSON.stringify(w.lines), w.toasts);
});
