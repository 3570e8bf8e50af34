import { diffWordsWithSpace } from 'diff';

/** Models write the first of each. */
const ALIKE = [' \u00a0\u202f', '"“”„', "'‘’‚"];

const plain = (text: string) =>
  ALIKE.reduce((rest, signs) => rest.replace(new RegExp(`[${signs}]`, 'g'), signs[0]!), text.normalize('NFC'));

/** Finds a text also with other blanks or quotes, and with umlauts in two parts, as a Mac makes them. */
const alike = (text: string) =>
  Array.from(text.normalize('NFC'), (letter) => {
    const signs = ALIKE.find((group) => group.includes(letter));
    if (signs) return `[${signs}]`;
    const parts = letter.normalize('NFD');
    return parts === letter ? letter.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&') : `(?:${letter}|${parts})`;
  }).join('');

/**
 * Replaces a text wherever one stands that looks the same, and changes there only what differs between the old and the new
 * one. Answers how often it stands there.
 */
export function replaceAlike(before: string, oldText: string, newText: string): { count: number; after: string } {
  // To compare two long texts takes long, and no expression holds a very long one.
  if (!plain(before).includes(plain(oldText))) return { count: 0, after: before };
  const changes = diffWordsWithSpace(oldText, newText);
  const sought = changes.map(({ value, added }) => (added ? '()' : `(${alike(value)})`)).join('');
  let count = 0;
  const after = before.replace(new RegExp(`${sought}(?!\\p{M})`, 'gu'), (_found, ...parts: string[]) => {
    count += 1;
    return changes.map(({ value, added, removed }, index) => (added ? value : removed ? '' : parts[index])).join('');
  });
  return { count, after };
}
