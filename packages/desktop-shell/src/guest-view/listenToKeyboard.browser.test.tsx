import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ViewMessage } from '../guests/messages';
import { listenToKeyboard } from './listenToKeyboard';
import { tellInOrder } from './tellInOrder';

test('a page hears nothing of a key that was pressed elsewhere, and only let go in it', async () => {
  const address = document.createElement('input');
  const field = document.createElement('textarea');
  document.body.append(address, field);
  const told: ViewMessage[] = [];
  listenToKeyboard(
    field,
    tellInOrder((message) => told.push(message)),
  );
  address.addEventListener('keydown', (event) => {
    event.preventDefault();
    field.focus();
  });
  address.focus();
  await userEvent.keyboard('{Enter}a');
  expect(told).toMatchObject([
    { type: 'keyDown', key: 'a' },
    { type: 'keyUp', key: 'a' },
  ]);
});

test('a key of the window gets there, although the browser may not take it, and one that the page gets does not', async () => {
  const field = document.createElement('textarea');
  document.body.append(field);
  listenToKeyboard(field, () => {});
  const refuse = (event: KeyboardEvent) => event.key === 'F11' && event.preventDefault();
  const heard: string[] = [];
  const hear = (event: KeyboardEvent) => heard.push(event.key);
  addEventListener('keydown', refuse, true);
  addEventListener('keydown', hear);
  field.focus();
  await userEvent.keyboard('{F11}{F5}');
  removeEventListener('keydown', refuse, true);
  removeEventListener('keydown', hear);
  expect(heard).toEqual(['F11']);
});

test.each([
  ['a picture, with where it is from, as a picture', { 'text/html': '<img src="a.png">' }, 1],
  ['a table, beside which lies a picture of it, as words', { 'text/plain': '1', 'text/html': '<td>1' }, 0],
])('a page gets %s', async (_what, words, count) => {
  const field = document.createElement('textarea');
  const told: ViewMessage[] = [];
  listenToKeyboard(
    field,
    tellInOrder((message) => told.push(message)),
  );
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(words)) clipboardData.setData(type, text);
  clipboardData.items.add(new File(['x'], 'a.png', { type: 'image/png' }));
  field.dispatchEvent(new ClipboardEvent('paste', { clipboardData }));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter' }));
  await expect.poll(() => told).toMatchObject([{ kind: 'paste', files: { length: count } }, { key: 'Enter' }]);
});
