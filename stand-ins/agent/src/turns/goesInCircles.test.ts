import type { ToolPart } from '@vorn/agent-client';
import { expect, test } from 'vitest';
import { goesInCircles, hopelessLoopIn } from './goesInCircles';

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

const callOf = (tool: string, output: string) =>
  ({ tool, state: { status: 'completed', input: {}, output } }) as ToolPart;

test.each([
  ['reads the same file thirty times', Array(30).fill(callOf('read', 'One')), true],
  [
    'reads a file that has changed meanwhile',
    [callOf('read', 'None'), ...Array(29).fill(callOf('read', 'One'))],
    false,
  ],
  ['waits for a command', Array(30).fill(callOf('bash', 'Not yet')), false],
])('whether a turn is hopeless that %s', (_what, calls, expected) => {
  expect(hopelessLoopIn(calls) !== undefined).toBe(expected);
});
