/*
 * Checks how long a copied text is remembered and what counts as the same text, with times passed
 * in instead of a real clock.
 */
import { expect, test } from 'vitest';
import { findCopiedText, noteCopiedText } from './copiedTexts';

const MINUTE = 60_000;

test('a copied text is known again for five minutes, also with other blanks between its words', () => {
  noteCopiedText('two  blanks\nand a line', 'reply', 0);
  noteCopiedText('another', 'plan', MINUTE);
  noteCopiedText('  \n', 'file', MINUTE);
  expect(findCopiedText(' two blanks and  a line', 4 * MINUTE)).toEqual({ secondsSinceCopy: 240, surface: 'reply' });
  expect(findCopiedText('two blanks', 4 * MINUTE)).toBeNull();
  expect(findCopiedText('', 4 * MINUTE)).toBeNull();
  // The copy was made at 0, so after six minutes it is forgotten.
  expect(findCopiedText('two  blanks\nand a line', 6 * MINUTE)).toBeNull();
});
