/*
 * Checks the text search against real layout and selection, which decide what is visible and what
 * can become the query. The tests share one root element: show fills it and puts it into the page,
 * and it is taken out after each test. Matches come back as static ranges, so they are turned into
 * live ones to compare their source text.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { findTextRanges, pickActiveMatch, readSelectionSeed } from '@vorn/ui';
import { findInBlocks, liveRange } from './textSearch';
import '@vorn/ui/styles.css';

const root = document.createElement('div');
afterEach(() => root.remove());

/**
 * The root must be in the page before a search: isSearchable lets all detached elements pass, so
 * hidden words would be found too.
 */
function show(html: string): HTMLElement {
  root.innerHTML = html;
  document.body.append(root);
  return root;
}

interface Search {
  what: string;
  html: string;
  query: string;
  caseSensitive?: boolean;
  /** The text of each match as it stands in the document. */
  found: string[];
}

/**
 * Expected texts are those of the source, not the folded ones: "x end" finds "x  end" with both
 * blanks. In "aaaa" the search for "aa" goes on at unit 2, which gives two matches and not three.
 * The last row still finds one word, the one with opacity 0, because checkVisibility is asked
 * about the visibility property but not about opacity.
 */
const searches: Search[] = [
  {
    what: 'a line break with its indentation reads as a blank',
    html: '<p>two\n      words</p>',
    query: 'two words',
    found: ['two\n      words'],
  },
  {
    what: 'inline elements do not part words',
    html: '<p><b>two </b><i>wor</i>ds</p>',
    query: 'two words',
    found: ['two words'],
  },
  { what: 'paragraphs do', html: '<p>xa</p><p>bx</p>', query: 'ab', found: [] },
  { what: 'matches do not overlap', html: '<p>aaaa</p>', query: 'aa', found: ['aa', 'aa'] },
  { what: 'blanks alone are no query', html: '<p>a b</p>', query: ' \t ', found: [] },
  {
    what: 'a leading blank needs a blank in the text',
    html: '<p>word</p><p>a word</p>',
    query: ' word',
    found: [' word'],
  },
  { what: 'case does not matter', html: '<p>Save SAVE</p>', query: 'saVe', found: ['Save', 'SAVE'] },
  { what: 'unless it shall', html: '<p>Save SAVE</p>', query: 'SAVE', caseSensitive: true, found: ['SAVE'] },
  {
    what: 'letters that grow in small form, and those beyond the basic plane, keep the places behind them',
    html: '<p>İ 😀   x  end</p>',
    query: 'X END',
    found: ['x  end'],
  },
  {
    what: 'letters in two parts, as a Mac writes them, are found when typed as one, and whole',
    html: '<p>Gru\u0308\u00dfe, cafe\u0301</p><p>Grüße, café</p><p>\u1112\u1161\u11ab</p>',
    query: 'grüße, CAFÉ',
    found: ['Gru\u0308\u00dfe, cafe\u0301', 'Grüße, café'],
  },
  { what: 'and the other way round', html: '<p>  für mich</p>', query: 'fu\u0308r', found: ['für'] },
  {
    what: 'what nobody sees is not found',
    html:
      '<p aria-hidden="true">word</p><p class="sr-only">word</p><p data-find-ignore>word</p>' +
      '<p style="display:none">word</p><p style="visibility:hidden">word</p><style>word{}</style><p style="opacity:0">word</p>',
    query: 'word',
    found: ['word'],
  },
];

test.each(searches)('$what', ({ html, query, caseSensitive = false, found }) => {
  expect(findTextRanges(show(html), query, { caseSensitive }).map((match) => String(liveRange(match)))).toEqual(found);
});

test('a search goes on to the end when a text leaves the page meanwhile', () => {
  show('<p>word</p>'.repeat(4));
  let count = 0;
  for (const matches of findInBlocks(root, 'word')) {
    count += matches.length;
    // After the first match three of the four rows go, two of them not yet searched. Their text
    // nodes were collected beforehand and detached elements count as searchable, so all four words
    // are counted.
    if (count === 1) [...root.children].slice(0, 3).forEach((row) => row.remove());
  }
  expect(count).toBe(4);
});

describe('the current match', () => {
  test('is the first at or after the place where the search goes on, else the first of all', () => {
    const matches = findTextRanges(show('<p>one one</p><p>one</p>'), 'one');
    expect(pickActiveMatch(matches, null)).toBe(0);
    expect(pickActiveMatch(matches, matches[1] as StaticRange)).toBe(1);
    // Collapsed to the end of the root, this lies behind all three matches. The binary search ends
    // at 3, and 3 % 3 leads back to the first.
    const behind = document.createRange();
    behind.selectNodeContents(root);
    behind.collapse(false);
    expect(pickActiveMatch(matches, behind)).toBe(0);
    expect(pickActiveMatch([], null)).toBe(-1);
  });

  test('is the first when the text of that place is gone', () => {
    // Start and end lie in different trees. When liveRange sets the end, the start moves there as
    // well, so the anchor becomes the beginning of the body and the first match follows it.
    const gone = new StaticRange({
      startContainer: new Text('gone'),
      startOffset: 2,
      endContainer: document.body,
      endOffset: 0,
    });
    expect(pickActiveMatch(findTextRanges(show('<p>one one</p>'), 'one'), gone)).toBe(0);
  });
});

test('only a short selection in one line of the searched place becomes the query', () => {
  const select = (element: Element) => getSelection()?.selectAllChildren(element);
  show(`<p> word </p><pre>two\nlines</pre><p>${'x'.repeat(201)}</p><p data-find-ignore>bar</p>`);
  // In turn: trimmed to "word", refused for its line break, refused for 201 characters where 200
  // are allowed, and refused as ignored content.
  const seeds = [...root.children].map((element) => {
    select(element);
    return readSelectionSeed(root)?.text;
  });
  expect(seeds).toEqual(['word', undefined, undefined, undefined]);
  // A good selection, but it lies outside the element that is searched.
  select(root.children[0] as Element);
  expect(readSelectionSeed(root.children[1] as Element)).toBe(null);
});
