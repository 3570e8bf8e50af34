/*
 * Checks that a question still gets its cancelling answer when its window closes while the dialog
 * is being prepared.
 */
import { expect, test } from 'vitest';
import type { ShellWindow } from '../DesktopShell';
import { ShellDialogs } from './ShellDialogs';

test('a question whose window closes before it shows is answered like one that goes with its window', async () => {
  const gone = () => Promise.reject(new Error('The page has gone.'));
  const dialogs = new ShellDialogs({ hasDisplay: false, defaultParent: () => undefined, openWindow: gone });
  // The page answers, so this window is chosen, but getState then fails as in a closed window.
  const closing = { answers: async () => true, getState: gone, surfaces: { showMessage: async () => undefined } };
  const question = { message: 'Leave this page?', buttons: ['Leave', 'Stay'] };
  expect(await dialogs.message(question, closing as unknown as ShellWindow)).toBe(1);
});
