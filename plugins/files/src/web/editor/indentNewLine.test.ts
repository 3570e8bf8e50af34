/*
 * Checks the indentation around brackets and Python blocks on plain strings, without an editor. A
 * `|` stands for the caret: it is taken out before the call and put back into the outcome.
 */
import { expect, test } from 'vitest';
import { indentOfClosing, indentUnitOf, newLineAfterOpening } from './indentNewLine';

// One space before a star is no indentation, so the three spaces before `three` become the unit.
test.each([
  ['if (a) {|', '', 'if (a) {\n  |'],
  ['if (a) {|}', '', 'if (a) {\n  |\n}'],
  ['\tfn main() { |', '\tlet a;', '\tfn main() { \n\t\t|'],
  ['    f(|)', '    a\n', '    f(\n        |\n    )'],
  ['{|', ' * A comment.\n   three', '{\n   |'],
  ['a = 1|', '', undefined],
  ['a }|', '', undefined],
])('Enter in %j beside %j makes %j', (written, rest, expected) => {
  const character = written.indexOf('|');
  const line = written.replace('|', '');
  const added = newLineAfterOpening(indentUnitOf(`${line}\n${rest}`, 'text'), line, character, 'text');
  // Stays undefined where nothing is to be put in, which the last two cases expect.
  const result = added && `${line.slice(0, character)}${added.before}|${added.after}${line.slice(character)}`;
  expect(result).toBe(expected);
});

// The quoted `#` is dropped before the line is tested, so it doesn't pass for a comment.
test.each([
  ['python', '    def a():|', '    def a():\n        |'],
  ['python', 'if a == "#":  # noqa|', 'if a == "#":  # noqa\n    |'],
  ['python', '# Steps:|', undefined],
  ['python', 'x = 1  # Steps:|', undefined],
  ['markdown', 'Steps:|', undefined],
])('Enter in the %s line %j makes %j', (language, written, expected) => {
  const line = written.replace('|', '');
  const added = newLineAfterOpening('    ', line, line.length, language);
  expect(added && `${line}${added.before}|${added.after}`).toBe(expected);
});

// In the second case the `}` above raises the count to 2, `if (b) {` lowers it to 1 and `function
// a() {` to 0, whose indentation is empty.
test.each([
  ['function a() {\n  if (b) {\n    c;', '    ', '}', '  '],
  ['function a() {\n  if (b) {\n    c;\n  }', '  ', '}', ''],
  ['\tlet a = [\n\t\t[1],', '\t\t', ']', '\t'],
  ["if (a) {\n  b('}');", '  ', '}', ''],
  ['if (a) {\n  b(/\\}/);', '  ', '}', ''],
  ['if (a) {\n  if (b) {\n    c;', '  ', '}', undefined],
  ['if (a) {\n  b;', '  c ', '}', undefined],
  ['one\n  two', '  ', ')', undefined],
])('below %j a bracket typed after %j and %j is indented by %j', (above, written, closing, expected) => {
  expect(indentOfClosing(above.split('\n'), written, closing)).toBe(expected);
});
