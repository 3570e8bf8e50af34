/*
 * Checks that a quoted passage is found again after the text around it has changed, using brackets
 * to mark where it stands.
 */
import { expect, test } from 'vitest';
import { locateTextQuote, quoteText } from './textQuotes';

/** Takes the marks off a text that stand around a passage. */
function unmark(marked: string) {
  // 'x[aa]ay' gives the text 'xaaay' with start 1 and end 3: the closing bracket is at 4, less one
  // for the opening bracket taken out before it.
  const start = marked.indexOf('[');
  return { text: marked.replace(/[[\]]/g, ''), start, end: marked.indexOf(']') - 1 };
}

/**
 * Long enough to set position against surroundings. In the second case 'a word' at 0 is near the
 * old start of 8, but the one at 20015 has the old neighbours and must win.
 */
const far = '-'.repeat(20_000);

test.each([
  ['the second of two', 'run it twice: run it, [run it], rest', 'run it twice: run it, [run it], rest'],
  ['where its surroundings went', 'we save [a word] here', `a word.${far}we save [a word] here`],
  ['with half of its surroundings', 'we save [a word] here', `a word.${far}now save [a word] there`],
  ['the nearest of equals', `${far}${far}[ab]${far}`, `${far}ab${far}[ab]${far}`],
  ['the first where all are as far', `[ab]${far}`, `${far}[ab]${far}ab${far}`],
  ['overlapping itself', 'x[aa]ay', 'x[aa]ay'],
])('a passage is found again: %s', (_where, before, after) => {
  const was = unmark(before);
  const { text, ...place } = unmark(after);
  expect(locateTextQuote(text, quoteText(was.text, was.start, was.end)!)).toEqual(place);
});

test('blanks alone are no passage, and words that are gone have no place', () => {
  expect(quoteText('a \n b', 1, 4)).toBeNull();
  expect(locateTextQuote('some words', quoteText('the words', 0, 3)!)).toBeNull();
});
