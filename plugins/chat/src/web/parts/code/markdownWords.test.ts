/*
 * Checks that markdownWords takes the marks from a text but leaves the stars that belong to code,
 * formulas or sums.
 */
import { expect, it } from 'vitest';
import { markdownWords } from './markdownWords';

it.each([
  ['## A **bold** and *slanted `word`*, ~~struck~~', 'A bold and slanted word, struck'],
  ['See [`a.ts`](src/a.ts) and [**this** site](https://example.com/?a=1).', 'See a.ts and this site.'],
  ['Call `f(**options)`, 2 * 3 * 4', 'Call f(**options), 2 * 3 * 4'],
  ['Of $a*b*c$ and \\(x*y*z\\) for $5, *not* $6', 'Of $a*b*c$ and \\(x*y*z\\) for $5, not $6'],
  ['With $a**2+b**2$ **or** $a**$', 'With $a**2+b**2$ or $a**$'],
  ['**Luigi** ($$)\n**Mario** ($$)', 'Luigi ($$)\nMario ($$)'],
  ['```py\n# **no** mark\nf(**a, *b, *c)\n```\n**Done**', '# **no** mark\nf(**a, *b, *c)\n\nDone'],
  ['```sh\necho **/*.ts', 'echo **/*.ts'],
])('%j shows the words %j', (text, words) => {
  expect(markdownWords(text)).toBe(words);
});
