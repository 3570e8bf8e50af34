/*
 * Runs `typeKeys` on events built by hand against real focus, and checks both what gets written
 * and what stays in the array, which it changes in place.
 */
import { expect, onTestFinished, test } from 'vitest';
import { typeKeys } from './typeKeys';

test('letters that were not written yet when the person left are still among the keys', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  field.focus();
  const keys = ['w', 'o', 'r', 'd', 's'].map((key) => new KeyboardEvent('keydown', { key }));
  let hasLeft = false;
  // A run of letters is written only at its end. Leaving at `r` stops the loop with `w`, `o` and
  // `r` unwritten, and they go back in front of `d` and `s`.
  field.addEventListener('keydown', ({ key }) => (hasLeft ||= key === 'r'));
  await typeKeys(keys, () => hasLeft);
  expect([field.value, keys.map(({ key }) => key).join('')]).toEqual(['', 'words']);
});

test('letters for a row or a button are not written into the text that has the caret', async () => {
  const text = document.body.appendChild(document.createElement('div'));
  const row = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => [text, row].forEach((element) => element.remove()));
  text.contentEditable = 'true';
  text.focus();
  await typeKeys([new KeyboardEvent('keydown', { key: 'a' })]);
  // The caret stays in the text, so a command that inserts `b` would still write there.
  row.focus();
  await typeKeys([new KeyboardEvent('keydown', { key: 'b' })]);
  expect([text.textContent, document.activeElement]).toEqual(['a', row]);
});
