/*
 * Checks how an edit changes a queued prompt and what a prompt is called in the queue. Both
 * helpers are pure, so plain objects stand in for a queue.
 */
import { expect, test } from 'vitest';
import { promptLabel, withEditedText, type QueuedPrompt } from './promptQueues';

const words = (text: string) => ({ text, textParts: [{ type: 'text' as const, text }] });
const file = { type: 'file' as const, mime: 'text/plain', url: 'file:///notes.txt' };
/**
 * Holds a command and no attachments, so one fixture serves both the loss of the command and the
 * refusal of an empty edit.
 */
const review: QueuedPrompt = {
  ...words('/review x'),
  command: { name: 'review', arguments: 'x' },
  attachmentParts: [],
  agent: 'build',
};

test('a queued command that is edited into plain words no longer runs', () => {
  expect(withEditedText(review, words('look at x'))).toEqual({
    ...words('look at x'),
    attachmentParts: [],
    agent: 'build',
  });
});

test('an edit may leave no words only where a file is attached', () => {
  // Spaces count as no words, since the text is trimmed before the comparison.
  expect(withEditedText(review, words('  '))).toBeUndefined();
  expect(withEditedText({ ...review, attachmentParts: [file] }, words(''))?.text).toBe('');
});

test('a prompt without words is named after what it holds', () => {
  const label = (text: string, attachmentParts: QueuedPrompt['attachmentParts']) =>
    promptLabel({ text, attachmentParts });
  expect([label(' hi ', [file]), label(' ', [file]), label('', [])]).toEqual(['hi', 'Attachment', 'Message']);
});
