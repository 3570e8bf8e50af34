/*
 * Runs returnToComposer against a small composer that writes to a plain object, and checks the
 * text and the attachments it ends up with.
 */
import type { AppendMessage } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { returnToComposer } from './returnToComposer';

// The last two rows already hold the returned text, so it must not be put in a second time.
it.each([
  ['', 'first', 'first'],
  ['typed since', 'first', 'first\ntyped since'],
  ['first\ntyped since', 'first', 'first\ntyped since'],
  ['first', 'first', 'first'],
])('with %j in the composer, %j comes back as %j', async (text, returned, expected) => {
  const state = { text, attachments: [{ id: 'kept' }] as { id?: string }[] };
  const composer = {
    getState: () => state,
    setText: (next: string) => void (state.text = next),
    addAttachment: async (attachment: object) => void state.attachments.push(attachment),
  };
  // The composer holds "kept" from the start, so only "lost" may be added.
  const attachments = ['kept', 'lost'].map((id) => ({ id, type: 'file', name: id, content: [] }));
  const message = { content: [{ type: 'text', text: returned }], attachments } as unknown as AppendMessage;
  await returnToComposer(composer as never, message);
  expect(state.text).toBe(expected);
  expect(state.attachments.map(({ id }) => id)).toEqual(['kept', 'lost']);
});
