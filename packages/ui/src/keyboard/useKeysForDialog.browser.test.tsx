/*
 * Checks where keys go that are typed after a dialog was asked for and before it is there.
 * `isOpen` alone is that time between, and `isThere` then puts the dialog in the page; the tests
 * render these states in turn and type in them. What was held reaches the dialog's field, or the
 * text it was meant for if the dialog goes before it came.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { takeTypedEarly } from '../appearance/typedEarly';
import { useKeysForDialog } from './useKeysForDialog';

/**
 * The field takes the keyboard as it is mounted. React also calls an inline ref with null, when
 * the field goes or is rendered again, hence the `?.`.
 */
function Trial({ isOpen = false, isThere = false }) {
  useKeysForDialog(isOpen);
  return (
    <>
      <textarea aria-label="Text" />
      {isThere && (
        <div role="dialog">
          <input aria-label="Search" ref={(field) => field?.focus()} />
        </div>
      )}
    </>
  );
}

test('what is typed while a dialog is on its way is for the dialog', async () => {
  const { rerender } = await render(<Trial />);
  await page.getByLabelText('Text').click();
  await userEvent.keyboard('old');
  await rerender(<Trial isOpen />);
  await userEvent.keyboard('new');
  await rerender(<Trial isOpen isThere />);
  await expect.element(page.getByLabelText('Search')).toHaveValue('new');
  await userEvent.keyboard('er');
  await expect.element(page.getByLabelText('Search')).toHaveValue('newer');
  await expect.element(page.getByLabelText('Text')).toHaveValue('old');

  // One that goes before it was there leaves them where they were written.
  await rerender(<Trial />);
  await page.getByLabelText('Text').click();
  await rerender(<Trial isOpen />);
  await userEvent.keyboard('er');
  await rerender(<Trial />);
  await expect.element(page.getByLabelText('Text')).toHaveValue('older');
});

test('what is typed after Enter is for what that opens', async () => {
  const taken: string[] = [];
  // Takes the keys behind Enter while Enter is being handled, before they can be typed in the
  // field, so only `chat` stays there.
  const choose = ({ key }: KeyboardEvent) =>
    key === 'Enter' && taken.push(...takeTypedEarly().map((event) => event.key));
  const { rerender } = await render(<Trial />);
  await page.getByLabelText('Text').click();
  await rerender(<Trial isOpen />);
  await userEvent.keyboard('chat{Enter}hi');
  // Added after the typing, so it can hear only the Enter that is typed again for the dialog.
  addEventListener('keydown', choose);
  await rerender(<Trial isOpen isThere />);
  await expect.poll(() => taken).toEqual(['h', 'i']);
  removeEventListener('keydown', choose);
  await expect.element(page.getByLabelText('Search')).toHaveValue('chat');
});

test('a row is chosen, and the dialog closed, also before it is there', async () => {
  const pressed: string[] = [];
  const press = ({ key, target }: KeyboardEvent) =>
    void pressed.push(`${key} in ${(target as Element).getAttribute('aria-label')}`);
  const { rerender } = await render(<Trial />);
  await page.getByLabelText('Text').click();
  // Listens before anything is typed, so a key that was not held back would show up as `a in
  // Text`.
  addEventListener('keydown', press);
  await rerender(<Trial isOpen />);
  await userEvent.keyboard('a{ArrowDown}{Escape}');
  await rerender(<Trial isOpen isThere />);
  await expect.poll(() => pressed).toEqual(['a', 'ArrowDown', 'Escape'].map((key) => `${key} in Search`));
  removeEventListener('keydown', press);
  await expect.element(page.getByLabelText('Search')).toHaveValue('a');
});

test('what is typed for a dialog is for no page of a frame, which has the keyboard again if the dialog never comes', async () => {
  const { rerender } = await render(<Trial />);
  const frame = document.body.appendChild(document.createElement('iframe'));
  // Keys pressed in a frame go to its own document, not to this window. So `new` can reach the
  // dialog only if the frame loses the keyboard first.
  frame.focus();
  await rerender(<Trial isOpen />);
  await rerender(<Trial />);
  expect(document.activeElement).toBe(frame);
  await rerender(<Trial isOpen />);
  await userEvent.keyboard('new');
  await rerender(<Trial isOpen isThere />);
  await expect.element(page.getByLabelText('Search')).toHaveValue('new');
  frame.remove();
});
