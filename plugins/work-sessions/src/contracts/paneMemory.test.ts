/*
 * Checks that PaneMemory drops the oldest entry at its limit, and that named memories share their
 * entries through a stubbed `localStorage`.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { forgetSharedPanes, PaneMemory } from './paneMemory';

test('what a pane has left is there for its next view, and what was left longest ago goes first', () => {
  const memory = new PaneMemory<number>(2);
  memory.keep('a', 1);
  memory.keep('b', 2);
  // Keeping `a` again moves it behind `b`, so with a limit of 2 it is `b` that `c` pushes out.
  memory.keep('a', 3);
  memory.keep('c', 4);
  expect(['a', 'b', 'c'].map((pane) => memory.recall(pane))).toEqual([3, undefined, 4]);
});

test('what a pane has left under a name is there in its next window, until the program begins anew', () => {
  // The functions sit on the prototype because forgetSharedPanes walks `Object.keys`, which then
  // yields stored keys alone.
  const storage = Object.create({
    getItem: (key: string) => storage[key] ?? null,
    setItem: (key: string, text: string) => void (storage[key] = text),
    removeItem: (key: string) => Reflect.deleteProperty(storage, key),
  }) as Record<string, string>;
  vi.stubGlobal('localStorage', storage);
  onTestFinished(() => void vi.unstubAllGlobals());
  const [first, second] = [
    new PaneMemory<number | undefined>(2, 'pages'),
    new PaneMemory<number | undefined>(2, 'pages'),
  ];
  first.keep('a', 1);
  second.keep('a', 2);
  expect(first.recall('a')).toBe(2);
  second.keep('a', undefined);
  expect(first.recall('a')).toBeUndefined();
  second.keep('b', 3);
  forgetSharedPanes();
  // Takes a new memory, since `second` would still answer 3 from its own map.
  expect(new PaneMemory(2, 'pages').recall('b')).toBeUndefined();
});
