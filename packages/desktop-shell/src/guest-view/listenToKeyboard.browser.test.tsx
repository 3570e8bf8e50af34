import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ViewMessage } from '../guests/messages';
import { listenToKeyboard } from './listenToKeyboard';

test('a page hears nothing of a key that was pressed elsewhere, and only let go in it', async () => {
  const address = document.createElement('input');
  const field = document.createElement('textarea');
  document.body.append(address, field);
  const told: ViewMessage[] = [];
  listenToKeyboard(field, (message) => told.push(message));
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
