import { expect, test } from 'vitest';
import { goesInCircles } from './goesInCircles';

/** A letter is a call; the conversation is summed up at each "|". */
test.each([
  ['aaa', true],
  ['aa', false],
  ['ababab', false],
  // What it has to read once more is no circle, what it reads each time is one.
  ['ab|ab', false],
  ['ab|ab|a', false],
  ['ab|ab|ab', true],
  ['ab|ba||ab', true],
  ['lab|ab|ab', true],
  // One file fills the context now.
  ['ab|a|b|a|b', true],
  // "t" runs the tests after each edit.
  ['et|ft|gt', false],
  ['et|t|t', true],
  ['ab|abe|ab|ab', false],
])('a turn with the calls %s goes in circles: %s', (calls, expected) => {
  expect(goesInCircles(calls.split('|').map((round) => round.split('')))).toBe(expected);
});
