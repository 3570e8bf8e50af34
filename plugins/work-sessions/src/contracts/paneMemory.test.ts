import { expect, test } from 'vitest';
import { PaneMemory } from './paneMemory';

test('what a pane has left is there for its next view, and what was left longest ago goes first', () => {
  const memory = new PaneMemory<number>(2);
  memory.keep('a', 1);
  memory.keep('b', 2);
  memory.keep('a', 3);
  memory.keep('c', 4);
  expect(['a', 'b', 'c'].map((pane) => memory.recall(pane))).toEqual([3, undefined, 4]);
});
