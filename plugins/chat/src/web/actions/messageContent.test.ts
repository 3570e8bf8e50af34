/*
 * Checks that the words and files left in an unfinished edit come back the next time the message
 * is edited, and that the time after starts from what was sent.
 */
import { expect, it } from 'vitest';
import { contentToEdit, keepLeftEdit } from './messageContent';

it('an edit goes on with the words that an earlier one left, once', () => {
  const file = { id: 'f', type: 'file', name: 'a.txt', content: [{ type: 'text', text: 'a' }], status: {} };
  // The cast lets the message carry just the fields that matter here.
  const message = {
    id: 'm',
    content: [{ type: 'text', text: 'Sent' }],
    composer: { text: 'Sent, and more', attachments: [file] },
  } as never;
  keepLeftEdit(message);
  expect(contentToEdit(message)).toMatchObject({ text: 'Sent, and more', attachments: [{ id: 'f', name: 'a.txt' }] });
  expect(contentToEdit(message)).toEqual({ text: 'Sent', attachments: [] });
});
