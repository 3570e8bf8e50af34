/*
 * Checks `shownLines` with a diff that knows both whole files and with a patch that knows only its
 * own lines.
 */
import { parseDiffFromFile, processFile } from '@pierre/diffs';
import { expect, test } from 'vitest';
import { shownLines } from './shownLines';

const text = (changed: string) => Array.from({ length: 30 }, (_, line) => (line === 15 ? changed : line)).join('\n');

test('the lines of a file are told as they are shown: changed ones, those around them, and those that were opened', () => {
  const diff = parseDiffFromFile({ name: 'a', contents: text('old') }, { name: 'a', contents: text('new') });
  const around = ['11', '12', '13', '14', 'old', 'new', '16', '17', '18', '19'];
  const inView = (fromStart: number, fromEnd: number) =>
    shownLines(diff, new Map([0, 1].map((gap) => [gap, { fromStart, fromEnd }])));
  expect(shownLines(diff, new Map())).toEqual(around);
  expect(inView(1, 1)).toEqual(['0', '10', ...around, '20', '29']);
  // Opening more than a gap has must not repeat lines: 30 lines of the new file and the deleted
  // one make 31.
  expect(inView(100, 100)).toHaveLength(31);

  const patch = 'diff --git a/a b/a\n--- a/a\n+++ b/a\n@@ -15,3 +15,3 @@\n 14\n-old\n+new\n 16\n';
  expect(shownLines(processFile(patch, { isGitDiff: true })!, new Map())).toEqual(['14', 'old', 'new', '16']);
});
