/*
 * Checks how cell outputs become views: which form of a bundle wins, what is merged or dropped,
 * and how terminal text and long tables are shortened. The outputs are bare objects cast to the
 * protocol's type, so they carry just the fields that a case needs.
 */
import { expect, test } from 'vitest';
import type { CellOutput } from '../useCell';
import { arrangeOutputs } from './arrangeOutputs';
import { firstRows } from './firstRows';
import { lastLines, terminalPieces } from './terminalText';

const data = (bundle: object) => ({ output_type: 'display_data', data: bundle, metadata: {} }) as never as CellOutput;
const pandas = '<div><style scoped>.dataframe td{}</style><table border="1" class="dataframe"><tr></tr></table></div>';

test.each<[string, object, object]>([
  ['a table of pandas', { 'text/html': pandas, 'text/plain': 'x' }, { kind: 'table' }],
  ['a table that brings a script', { 'text/html': `${pandas}<script>x</script>` }, { kind: 'active' }],
  ['other HTML', { 'text/html': ['<b>', 'x</b>'] }, { kind: 'active', items: [{ type: 'html', text: '<b>x</b>' }] }],
  ['a drawing', { 'image/svg+xml': '<svg/>', 'text/plain': 'x' }, { kind: 'active' }],
  [
    'a picture',
    { 'image/png': 'aGk=\n', 'text/plain': 'x' },
    { kind: 'picture', source: 'data:image/png;base64,aGk=' },
  ],
  ['a result of sympy', { 'text/latex': '$x^{2}$', 'text/plain': 'x**2' }, { text: 'x**2' }],
  ['a formula', { 'text/latex': '$x^{2}$', 'text/plain': '<IPython.core.display.Math object>' }, { text: '$x^{2}$' }],
  ['a widget, which is left out', { 'application/widget+json': {}, 'text/plain': 'Slider' }, { text: 'Slider' }],
])('%s', (_, bundle, expected) => {
  // The outer array demands exactly one view per bundle, while the inner match looks only at the
  // fields that the case names.
  expect(arrangeOutputs([data(bundle)])).toEqual([expect.objectContaining(expected)]);
});

test('all that runs shares one frame, at the place of the first', () => {
  const text = { output_type: 'stream', name: 'stdout', text: 'x' } as never as CellOutput;
  // The text stands between two outputs that run. The script moves up into the first one's frame,
  // so three outputs give two views and the text comes second.
  const views = arrangeOutputs([data({ 'text/html': '<i>1</i>' }), text, data({ 'application/javascript': 'f()' })]);
  expect(views.map(({ kind }) => kind)).toEqual(['active', 'text']);
  expect(views[0]).toMatchObject({ items: [{ type: 'html' }, { type: 'script', text: 'f()' }] });
});

test('a plot stands without the name of its object', () => {
  const name = { output_type: 'execute_result', data: { 'text/plain': "<Axes: xlabel='month'>" }, metadata: {} };
  const named = name as never as CellOutput;
  // The text result is dropped only because a picture follows it. Alone, as in the next check, it
  // has to stay, or the cell would seem to have no result.
  expect(arrangeOutputs([named, data({ 'image/png': 'aGk=', 'text/plain': '<Figure>' })])).toHaveLength(1);
  expect(arrangeOutputs([named])).toHaveLength(1);
});

test('an error fits into a narrow pane', () => {
  const traceback = [
    `\x1b[0;31m${'-'.repeat(75)}\x1b[0m`,
    `\x1b[0;31mKeyError\x1b[0m${' '.repeat(30)}Traceback (most`,
    '1',
  ];
  const error = { output_type: 'error', ename: 'KeyError', evalue: '1', traceback } as never as CellOutput;
  // The line of 75 dashes is gone, and the run of 30 spaces has shrunk to two. The colour codes
  // stay in the text.
  const text = '\x1b[0;31mKeyError\x1b[0m  Traceback (most\n1';
  expect(arrangeOutputs([error])).toEqual([{ kind: 'text', text, isError: true }]);
});

test('text as a terminal shows it: colours, and progress bars in their last state', () => {
  expect(terminalPieces('10%\r55%\r100% done\n')).toEqual([{ text: '100% done\n', className: undefined }]);
  // The five characters of "short" cover "long " and leave "line" standing, as nothing clears the
  // rest of the line.
  expect(terminalPieces('long line\rshort')[0]?.text).toBe('shortline');
  expect(terminalPieces('a \x1b[31mred\x1b[0m')).toEqual([
    { text: 'a ', className: undefined },
    { text: 'red', className: 'ansi-red' },
  ]);
});

test('the first rows of a table stand between its head and what comes after it', () => {
  const row = '<tr><td>1</td></tr>';
  const table = (rows: number) => `<table><thead>${row}</thead><tbody>${row.repeat(rows)}</tbody></table><p>5 rows</p>`;
  // The row in the head doesn't count towards the limit: of five body rows two are shown and three
  // hidden, and the paragraph after the table stays.
  expect(firstRows(table(5), 2)).toEqual({ shown: table(2), hidden: 3 });
  expect(firstRows(table(2), 2)).toEqual({ shown: table(2), hidden: 0 });
  expect(firstRows('<table></table>', 2)).toEqual({ shown: '<table></table>', hidden: 0 });
});

// A final line break ends the last line and starts no new one. So "a\nb\nc\n" has three lines, and
// a count of two hides one, just as it does without that break.
test.each([
  ['a\nb\nc\n', 2, 'b\nc\n', 1],
  ['a\nb\nc', 2, 'b\nc', 1],
  ['a\nb\n', 2, 'a\nb\n', 0],
  ['', 2, '', 0],
])('the last lines of %j', (text, count, shown, hidden) => {
  expect(lastLines(text, count)).toEqual({ shown, hidden });
});
