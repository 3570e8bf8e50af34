/*
 * Checks the order, the error reporting and the run-once rule of the store, using disposers that
 * are synchronous, asynchronous and failing.
 */
import { expect, test, vi } from 'vitest';
import { DisposableStore } from './disposables';

test('disposers run last first, each after the one before has settled, and a failing one stops nothing', async () => {
  const store = new DisposableStore();
  const order: string[] = [];
  const onError = vi.fn();
  store.add(() => void order.push('a'));
  store.add(async () => {
    await Promise.resolve();
    order.push('b');
  });
  // Added last, so it runs first: its failure comes before `b` and `a` have had their turn.
  store.add(() => {
    throw new Error('c');
  });
  // The second call finds the store disposed and returns at once, which is why the error is
  // reported only once.
  await Promise.all([store.dispose(onError), store.dispose(onError)]);
  expect(order).toEqual(['b', 'a']);
  expect(onError).toHaveBeenCalledExactlyOnceWith(new Error('c'));
});

test('a disposer runs once, whether it is undone before, after or without the disposal', async () => {
  const [before, after, late] = [vi.fn(), vi.fn(), vi.fn()];
  const store = new DisposableStore();
  const undoBefore = store.add(before);
  const undoAfter = store.add(after);
  await undoBefore();
  await undoBefore();
  await store.dispose();
  await undoAfter();
  await store.add(late)();
  for (const disposer of [before, after, late]) expect(disposer).toHaveBeenCalledOnce();
});
