/*
 * Checks that Markdown read block by block renders to the same HTML as the whole text read at
 * once, and that a growing reply does not hold on to its earlier states. The first test splits
 * each sample, counts the blocks, then feeds its beginnings, one character longer each time, to
 * the plugin and to a reader that lives through the whole loop. The second grows a long text,
 * keeps what the readers return and measures the heap.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { createElement, Fragment } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import ReactMarkdown from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { expect, test } from 'vitest';
import { createMarkdownReader } from './createMarkdownReader';
import { createSectionReader, remarkSettledBlocks, splitIntoBlocks } from './settledBlocks';

const show = (text: string, ...plugins: (typeof remarkSettledBlocks)[]) =>
  renderToStaticMarkup(createElement(ReactMarkdown, { remarkPlugins: [remarkGfm, ...plugins] }, text));

// The number is how many blocks the whole sample falls into. In the second sample "> five" stays
// with the list, since a quote may go on with something nested, while "> seven" follows a
// paragraph and begins a block: "one", list with quote, "**six**", "> seven" make 4.
test.each([
  ['paragraphs and a heading', 'one\ntwo\n\nthree\n\n# four\n\nfive', 4],
  ['a list and a quote between paragraphs', 'one\n\n- two\n- three\n\n- four\n\n> five\n\n**six**\n\n> seven', 4],
  ['a list with gaps, and what belongs to it', '1. one\n\n   more\n\n2. two\n\n- x\n\n  - y\n\nend', 2],
  [
    'items with items, code and a line of their own',
    '- a\n  - b\n- ```\n  c\n\n  d\n  ```\n- [ ] e\nf\n\n- g\n- - -\n- h\n# i',
    1,
  ],
  ['a numbered list that ends with another one', '9. one\n10. **two**\n\n    more\n11. three\n1) four', 1],
  ['code with blank lines', 'see\n\n```ts\nconst a = 1;\n\nconst b = 2;\n```\n\nend\n\n```\nopen\n\nstill open', 4],
  ['a longer fence around a shorter one', '````md\n```\n\ninner\n```\n\nstill inner\n````\n\nend', 2],
  ['a table', 'before\n\n| a | b |\n| - | - |\n| 1 | 2 |\n\nafter', 3],
  ['rows of all kinds', 'a | b\n:- | -:\n1 | `2|3`\n| **4** | 5 | 6\n7\n  | 8 \\| 9 |\n\n  | no | row |\n\nafter', 2],
  ['a table that a heading and code end', '| a |\n| - |\n| 1 |\n# b\n| 2 |\n\n| a |\n| - |\n| 1 |\n```\n| 2 |\n```', 2],
  ['a link that is defined later', 'see [this]\n\nmore\n\n[this]: https://example.com', 1],
  ['a note, and a quote that defines a link', 'a[^1] [b]\n\n> [b]: https://example.com\n\nc\n\n[^1]: the *note*', 1],
  ['HTML that spans blank lines', 'a\n\n<pre>\n\nb\n\n</pre>\n\nc', 1],
])('%s look the same in blocks', (_name, text, blocks) => {
  expect(splitIntoBlocks(text)).toHaveLength(blocks);
  const read = createMarkdownReader({ remarkPlugins: [remarkGfm, remarkSettledBlocks] });
  // Every cut counts, as a mark may be half written: a fence of two backticks is not yet a fence.
  for (let end = 0; end <= text.length; end++) {
    const streamed = text.slice(0, end);
    expect(show(streamed, remarkSettledBlocks)).toBe(show(streamed));
    expect(renderToStaticMarkup(createElement(Fragment, null, ...read(streamed)))).toBe(show(streamed));
  }
});

test('of a reply that grows nothing is kept but what it is now', () => {
  // The flag takes effect only for contexts made after it, so gc is fetched from a new one.
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const read = createMarkdownReader({ remarkPlugins: [remarkSettledBlocks] });
  const readSections = createSectionReader();
  const paragraph = `${'So it goes on, word by word. '.repeat(40)}\n\n`;
  const shown: unknown[] = [];
  let text = '';
  collect();
  const before = process.memoryUsage().heapUsed;
  for (let index = 0; index < 400; index++) {
    text += `${index} ${paragraph}`;
    // A slice can hold the whole string it was cut from, so one small node kept from each round
    // could keep all 400 versions of the text alive.
    shown.push(readSections(text).at(-1), ...read(readSections(text).at(-1)!.source));
  }
  collect();
  // All that the text has ever been is a hundred megabytes.
  expect(process.memoryUsage().heapUsed - before).toBeLessThan(30e6);
  // Using the list after the measurement keeps it reachable during the collection, so its nodes
  // are part of what is measured.
  expect(shown.length).toBeGreaterThan(400);
});
