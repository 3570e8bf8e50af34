/*
 * Covers how an unfinished edit is kept, how a message's text is readied for editing, and how a
 * prompt is taken back out of the composer. Messages and composer are plain objects with just the
 * fields that the tested functions read. Left edits live in a map inside the tested module, so the
 * order of calls in the first test matters.
 */
import { expect, it } from 'vitest';
import { contentToEdit, keepLeftEdit, takeFromComposer } from './messageContent';

it('an edit goes on with the words that an earlier one left, once', () => {
  const file = { id: 'f', type: 'file', name: 'a.txt', content: [{ type: 'text', text: 'a' }], status: {} };
  const message = {
    id: 'm',
    content: [{ type: 'text', text: 'Sent' }],
    composer: { text: 'Sent, and more', attachments: [file] },
  } as never;
  keepLeftEdit(message);
  expect(contentToEdit(message)).toMatchObject({
    text: 'Sent, and more',
    attachments: [{ id: 'f', name: 'a.txt' }],
  });
  // The first reading removed the left edit, so this one begins with the message itself.
  expect(contentToEdit(message)).toEqual({ text: 'Sent', attachments: [] });
  expect(contentToEdit(message, 'kept on the disk')).toEqual({ text: 'kept on the disk', attachments: [] });
});

it('code that is edited or taken back keeps the indentation of its first line', () => {
  const content = [{ type: 'text', text: '\n    if ready:\n        start()\n\n' }];
  expect(contentToEdit({ id: 'code', content } as never).text).toBe('    if ready:\n        start()');
});

it.each([
  { written: 'Sent', left: '', files: ['own'] },
  { written: 'Sent\ntyped since', left: 'typed since', files: ['own'] },
  { written: 'Sent, or not', left: ', or not', files: ['own'] },
  { written: 'Sentences', left: 'Sentences', files: ['sent', 'own'] },
  { written: 'Send', left: 'Send', files: ['sent', 'own'] },
])('a prompt that comes back into the chat takes only itself out of "$written"', async ({ written, left, files }) => {
  // After "Sent", the rest "ences" begins with a letter, so the prompt counts as changed and both
  // files stay; ", or not" begins with a comma, so "Sent" and its file go.
  const state = { text: written, attachments: [{ id: 'sent' }, { id: 'own' }] };
  const composer = {
    getState: () => state,
    setText: (text: string) => void (state.text = text),
    attachment: ({ index }: { index: number }) => ({
      remove: async () => void (state.attachments = state.attachments.toSpliced(index, 1)),
    }),
  };
  await takeFromComposer(composer, { text: 'Sent', attachments: [{ id: 'sent' }] as never });
  expect([state.text, state.attachments.map(({ id }) => id)]).toEqual([left, files]);
});
