import { expect, test } from 'vitest';
import { PaneMemory } from './paneMemory';

test('what a pane has left is there for its next view, and that of the pane shown longest ago goes first', () => {
  const memory = new PaneMemory<{ scrollTop: number }>(2);
  const recall = (paneId: string) => memory.recall(paneId, () => ({ scrollTop: 0 }));
  recall('a').scrollTop = 1;
  recall('b').scrollTop = 2;
  expect(recall('a').scrollTop).toBe(1);
  recall('c');
  expect([recall('a').scrollTop, recall('b').scrollTop]).toEqual([1, 0]);
});
