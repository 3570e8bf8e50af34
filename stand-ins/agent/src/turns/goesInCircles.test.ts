import { expect, test } from 'vitest';
import { goesInCircles } from './goesInCircles';

/** A letter is a call; the conversation is summed up at each "|". */
test.each([
  ['aaa', true],
  ['aa', false],
  ['ababab', false],
  ['ab|ab', true],
  ['ab|ba', true],
  ['ab|a', false],
  // One file fills the context now.
  ['ab|a|b', true],
  // What it has to read once more is no circle, what it reads each time is one.
  ['lab|ab', false],
  ['lab|ab|ab', true],
  // "t" runs the tests after each edit.
  ['et|ft', false],
  ['et|t', false],
  ['ab|abe|ab', false],
  ['ab||ab', true],
])('a turn with the calls %s goes in circles: %s', (calls, expected) => {
  expect(goesInCircles(calls.split('|').map((round) => round.split('')))).toBe(expected);
});
