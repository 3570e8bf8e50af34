/*
 * Checks in a real browser where typed letters land after a button was pressed that is removed, is
 * disabled or stays.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { writeOnAfterButtons } from './writeOnAfterButtons';

test.each([
  ['that goes', (button: HTMLButtonElement) => button.remove(), 'words'],
  ['that is disabled', (button: HTMLButtonElement) => (button.disabled = true), 'words'],
  ['that stays', () => {}, ''],
])('what is typed after a button %s', async (_what, onPress, written) => {
  const pane = document.createElement('div');
  // The smallest page that will do: a composer shell with a field, and a button beside it.
  pane.innerHTML = '<div data-slot="aui_composer-shell"><textarea></textarea></div><button>Stop</button>';
  document.body.append(pane);
  const stop = writeOnAfterButtons(pane);
  onTestFinished(() => {
    stop();
    pane.remove();
  });
  const button = pane.querySelector('button')!;
  button.addEventListener('click', () => onPress(button));
  await page.getByRole('button').click();
  // The focus moves only in the next animation frame, so typing at once could lose letters.
  if (written) await expect.element(page.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('words');
  await expect.element(page.getByRole('textbox')).toHaveValue(written);
});
