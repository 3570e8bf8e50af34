/*
 * Checks what a terminal's output becomes on its way into the history and back out of it. Queries
 * are filtered while chunks arrive, the history is trimmed to its limits, the prompts of unused
 * shells are removed at a restart, and the result is read as plain text. Several tests feed one
 * step's result into the next or repeat a step, because the history is processed again and again
 * and must not lose modes, widths or lines over time.
 */
import { expect, test } from 'vitest';
import { mayLackParts } from '../../shared/secondScreen';
import { noteWidth, splitByWidth, withoutLastWidth } from '../../shared/writtenWidth';
import { firstLine, freshScreen, withoutUnusedShells } from './beginBelow';
import { filterTerminalReplies } from './filterTerminalReplies';
import { renderTerminalPlainText, tailPlainText } from './plainText';
import { trimTerminalHistory } from './terminalHistory';

test.each([
  ['a cursor position request', 'a\x1b[6nb', 'ab'],
  ['a cursor position report', 'a\x1b[1;1Rb', 'ab'],
  ['an answer about the device', '\x1b[?1;2c', ''],
  ['the background colour, asked and answered', '\x1b]11;?\x07x\x1b]11;rgb:0000/0000/0000\x1b\\', 'x'],
  ['a request for a capability', '\x1bP+q544e\x1b\\x', 'x'],
  ['8-bit forms', '\x9b6nx\x9d10;?\x9c', 'x'],
])('%s stays out of the history', (_, output, kept) => {
  expect(filterTerminalReplies('', output)).toEqual({ text: kept, pending: '' });
});

// The cursor shape ends in q like a query for the terminal's version, but lacks the > in front.
// The title is a string like the colour query, but has another number.
test.each(['\x1b[31mred\x1b[0m', '\x1b]0;title\x07', '\x1b(B', '\x1b[?2004h', '\x1b[2 q', 'é😀'])(
  'what draws stays: %j',
  (output) => expect(filterTerminalReplies('', output)).toEqual({ text: output, pending: '' }),
);

test('shells in which nothing was done leave no prompts behind; what was typed there stays', () => {
  // One start of the program: the old history is cleaned first, since both the fresh screen and
  // the place of the first line depend on how it ends.
  const afterRestart = (output: string, shell: string) => {
    const earlier = withoutUnusedShells(output);
    return earlier + freshScreen(earlier) + firstLine(earlier, shell) + shell;
  };
  let output = 'one\r\n$ ';
  // A second $ prompt takes the place of the unused one. Behind the half-typed git com it goes to
  // the next line, because $ does not begin with that text.
  for (const shell of ['$ ', '$ ls\r\ntwo\r\n$ ', '$ ', '$ git com', '$ ', '$ ']) output = afterRestart(output, shell);
  expect(renderTerminalPlainText(output).split('\n')).toEqual(['one', '$ ls', 'two', '$ git com', '$']);
  // So does one that was drawn anew, at another width of the screen.
  output = `${noteWidth(output, 80)}\r\x1b[K\r$ `;
  for (const shell of ['\x1b[?2004h$ ', '$ ']) output = afterRestart(output, shell);
  expect(renderTerminalPlainText(output).split('\n').slice(-2)).toEqual(['$ git com', '$']);
  // Another prompt, once.
  for (const shell of ['% ', '% ']) output = afterRestart(output, shell);
  expect(renderTerminalPlainText(output).split('\n').slice(-2)).toEqual(['$', '%']);
});

test('a long command that the shell broke at one width reads whole, also after the screen became wider', () => {
  // At 7 columns the prompt and the command with its two blanks fill 8 cells, so the cursor is in
  // the second row. The \r then returns to cell 7, not to 0, and 12345 overwrites the second
  // blank.
  const long = (prompt: string) => `${prompt}echo  \r12345\r\n12345\r\n`;
  let history = `${noteWidth(noteWidth('', 7) + long('$ '), 30)}\r\x1b[K`;
  history = noteWidth(withoutLastWidth(history), 9) + long('$ $ ');
  expect(renderTerminalPlainText(history).split('\n')).toEqual(['$ echo 12345', '12345', '$ $ echo 12345', '12345']);
  // What stands before the first width has none, and 30 has given way to 9.
  expect(splitByWidth(history).map(({ columns }) => columns)).toEqual([undefined, 7, 9]);
  // The width outlives the lines before which it stood.
  expect(splitByWidth(trimTerminalHistory(history + '\n'.repeat(6000)))[1]?.columns).toBe(9);
});

test('a history that is trimmed again keeps its width, also where the limit had cut a character', () => {
  // A ─ has three bytes, and 524,288 leaves a remainder of 2 when divided by 3. With none, one or
  // two more bytes at the end, the limit falls on each possible place within a character. The
  // width put in front then makes the text 6 to 8 bytes too long, so the second trim cuts in or
  // right behind that sequence.
  for (const end of ['', 'a', 'ab']) {
    const once = trimTerminalHistory(`${noteWidth('', 80)}${'─'.repeat(200_000)}${end}`);
    expect(trimTerminalHistory(once).slice(0, 9)).toBe('\x1b[8;;80t─');
  }
});

test('however much a full-screen program draws, the lines before it stay, and it gets its keys as it wants them', () => {
  let history = 'before\r\n$ top\r\n\x1b[?1049h\x1b[?1h\x1b=';
  // Each round adds 480,000 characters, so from the second on the limit is exceeded and the
  // drawing is cut, but not the lines before it.
  for (let count = 0; count < 3; count += 1) history = trimTerminalHistory(history + '\x1b[Hdrawn'.repeat(60_000));
  const start = 'before\r\n$ top\r\n\x1b[?1049h\x1b[?1h\x1b=\x1b[Hdrawn';
  expect(history.slice(0, start.length)).toBe(start);
  expect(mayLackParts(history)).toBe(true);

  const afterwards = '\x1b[?1l\x1b>\x1b[?1049l$ ls\r\n';
  history = trimTerminalHistory(history + '\x1b[Hdrawn'.repeat(60_000) + afterwards);
  // Once the program has left its screen, only the modes remain of it. The later \x1b[?1l replaces
  // \x1b[?1h, while \x1b= and \x1b> count as two modes and both stay, in the order in which they
  // were last set.
  expect(history).toBe('before\r\n$ top\r\n\x1b=\x1b[?1l\x1b>$ ls\r\n');
});

test('a program that asks for a screen of a hundred million columns does not get one when its output is shown again', () => {
  expect(splitByWidth('\x1b[8;;100000000twords')).toEqual([{ text: '\x1b[8;;100000000twords' }]);
});

test('a string that was never ended ends with the next sequence, and what follows is in the history', () => {
  const stray = filterTerminalReplies('', '$ \x1b_\r\n$ ls');
  // Nothing has ended the string yet, so all of it waits for the next chunk.
  expect(stray).toEqual({ text: '$ ', pending: '\x1b_\r\n$ ls' });
  const next = filterTerminalReplies(stray.pending, '\r\n\x1b[?2004h$ \x1b[6n');
  expect(next).toEqual({ text: '\x1b_\r\n$ ls\r\n\x1b[?2004h$ ', pending: '' });
});

test('a query that comes in single characters is dropped as one', () => {
  let pending = '';
  let text = '';
  // After the escape of the closing \x1b\ the string is still unfinished: only the next character
  // tells whether it ends there or another sequence begins.
  for (const character of 'a\x1b]11;?\x1b\\b\x1b[6nc') {
    const result = filterTerminalReplies(pending, character);
    text += result.text;
    ({ pending } = result);
  }
  expect([text, pending]).toEqual(['abc', '']);
});

test('a stray escape sequence holds back little, however much follows', () => {
  let pending = '';
  let text = '';
  // Each string ends where the next escape begins, so only the last one of a chunk, five
  // characters with its line break, waits.
  const chunk = `${'\x1bP x'.repeat(1000)}\n`;
  for (let count = 0; count < 1000; count += 1) {
    const result = filterTerminalReplies(pending, chunk);
    text += result.text;
    ({ pending } = result);
  }
  expect(pending.length).toBeLessThanOrEqual(64 * 1024);
  expect(text + pending).toBe(chunk.repeat(1000));
});

test('the history keeps 5000 lines', () => {
  const lines = Array.from({ length: 5001 }, (_, index) => `${index + 1}\n`);
  expect(trimTerminalHistory(lines.join(''))).toBe(lines.slice(1).join(''));
  // The unfinished x counts as a line, so two lines have to go instead of one.
  expect(trimTerminalHistory(`${lines.join('')}x`)).toBe(`${lines.slice(2).join('')}x`);
});

test('the history keeps 512 KiB of whole characters', () => {
  expect(trimTerminalHistory('é'.repeat(300_000))).toBe('é'.repeat(262_144));
  // An é has two bytes, so 262,144 of them fill the limit exactly. The x leaves an odd number of
  // bytes, and the é that would be cut in half is dropped whole.
  expect(trimTerminalHistory(`${'é'.repeat(300_000)}x`)).toBe(`${'é'.repeat(262_143)}x`);
});

// Erasing a line leaves the cursor where it was, so d lands behind three blanks. An emoji fills
// one cell, and two steps back reach its beginning.
test.each([
  ['abc\rx', 'xbc'],
  ['abc\x1b[1D\x1b[K', 'ab'],
  ['a\tb', 'a       b'],
  ['\x1b[31mok\x1b[0m\n   \nend', 'ok\n\nend'],
  ['abc\x1b[2Dx\x1b[5Gy', 'axc y'],
  ['abc\x1b[1K', ''],
  ['abc\x1b[2Kd', '   d'],
  ['😀a\b\bx', 'xa'],
  ['\x1b(Ba\x1b]0;title\x07b\x1b7c', 'abc'],
  ['a\x1b]never ends', 'a'],
])('%j reads as %j', (output, text) => expect(renderTerminalPlainText(output)).toBe(text));

test('a cursor sent far to the right fills no memory', () => {
  // The cursor stops at column 1000, which gives 1000 blanks and the x.
  expect(renderTerminalPlainText('\x1b[2000000000Cx')).toHaveLength(1001);
});

test('the last lines are counted without the empty ones at the end', () => {
  expect(tailPlainText('1\n2\n3\n\n', 2)).toEqual({ text: '2\n3', lineCount: 2, truncated: true });
  expect(tailPlainText('1\n2\n', 5)).toEqual({ text: '1\n2', lineCount: 2, truncated: false });
  // Asking for no lines needs its own case, as slice(-0) would return them all.
  expect(tailPlainText('1\n', 0)).toEqual({ text: '', lineCount: 0, truncated: true });
});
