/*
 * Checks which dollar signs and brackets remarkKeepFormulas takes for formulas, by comparing the
 * words that are left after parsing. Parsing is enough, as the plugin adds to the tokenizer and
 * changes no finished tree.
 */
import remarkGfm from 'remark-gfm';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { expect, test } from 'vitest';
import { remarkKeepFormulas } from './keepFormulas';

interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}

/**
 * Joins blocks with nothing between them, so two list items run together as "Bar ($)Café ($)".
 */
const wordsOf = ({ value = '', children = [] }: MarkdownNode): string => value + children.map(wordsOf).join('');
const parser = unified().use(remarkParse).use(remarkGfm).use(remarkKeepFormulas).freeze();

test.each([
  'So $a_1*b_2*c$ holds, and $x^*$.',
  '其中$a*b*c$是',
  'With \\(x\\) and \\(f\\left(x\\right) * 2 * y\\).',
  '\\[ a*b*c \\]',
  '\\[\na*b*c \\\\\n\\{d\\}\n\\]',
  '$$\na*b*c \\\\\nd\n$$',
  '$$a*b*c$$, and $\\$5*x*2$',
  'The bidual $X^{**}$ of $E[X] *a* b$, and $a**2+b**2$',
])('a formula stands as it was written: %s', (text) => {
  // A star read as emphasis or a backslash read as an escape would be missing here.
  expect(wordsOf(parser.parse(text))).toBe(text);
});

// In "$5, *really*, and not $6" a space stands before the second dollar sign, so no formula ends
// there and the stars slant the word.
test.each([
  ['It costs $5, *really*, and not $6.', 'It costs $5, really, and not $6.'],
  ['**$5**/**$6** or $5*x*$6', '$5/$6 or $5x$6'],
  ['Set `$A*` and `$B*`, or $HOME and *$PATH*', 'Set $A* and $B*, or $HOME and $PATH'],
  ['Where $a\n= b$ holds, *all* is well', 'Where $a\n= b$ holds, all is well'],
  ['**Luigi** ($$)\n**Mario** ($$)', 'Luigi ($$)\nMario ($$)'],
  ['[Luigi](https://a.example) ($$), [Mario](https://b.example) ($$)', 'Luigi ($$), Mario ($$)'],
  ['$5 **or** 6$, "$@" (**or** "$*")', '$5 or 6$, "$@" (or "$*")'],
  ['* Bar ($)\n* Café ($)', 'Bar ($)Café ($)'],
  ['\\$5 *and* \\$6', '$5 and $6'],
  ['\\[1\\] A *note*', '[1] A note'],
  ['Not yet \\(ended *now*', 'Not yet (ended now'],
])('what is none is read as ever: %s', (text, shown) => {
  expect(wordsOf(parser.parse(text))).toBe(shown);
});
