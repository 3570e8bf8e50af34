/*
 * Runs `carryExpansions` on a table of cases, each with a diff, its opened lines, the next diff
 * and the opened lines expected there.
 */
import { expect, test } from 'vitest';
import { carryExpansions } from './carryExpansions';

/** A diff of a file with 100 lines, by the lines of each hunk, counted from 1. */
const diff = (...hunks: [first: number, last: number][]) => ({
  deletionLines: Array.from({ length: 100 }, () => ''),
  hunks: hunks.map(([first, last]) => ({ deletionStart: first, deletionCount: last - first + 1 })),
});
/**
 * Gap 0 lies before the first hunk, and the last gap follows the last hunk.
 */
type Gaps = [gap: number, fromStart: number, fromEnd: number][];

test.each<[string, ReturnType<typeof diff>, Gaps, ReturnType<typeof diff>, Gaps]>([
  ['a hunk more at the top', diff([41, 50]), [[1, 20, 0]], diff([1, 4], [41, 50]), [[2, 20, 0]]],
  [
    'a hunk less at the top',
    diff([1, 4], [41, 50]),
    [[2, 100, 0]],
    diff([41, 50]),
    [
      [0, 4, 0],
      [1, 50, 0],
    ],
  ],
  [
    'a hunk within the opened lines',
    diff([41, 50]),
    [[0, 0, 30]],
    diff([21, 26], [41, 50]),
    [
      [0, 0, 10],
      [1, 14, 0],
    ],
  ],
  ['nothing opened', diff([1, 4], [41, 50]), [], diff([41, 50]), []],
])('%s: the lines that were open are', (_, before, opened, after, expected) => {
  const expansions = new Map(opened.map(([gap, fromStart, fromEnd]) => [gap, { fromStart, fromEnd }]));
  const carried = carryExpansions(before as never, expansions, after as never);
  expect([...carried].map(([gap, { fromStart, fromEnd }]) => [gap, fromStart, fromEnd])).toEqual(expected);
});
