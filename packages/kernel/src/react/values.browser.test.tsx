/*
 * Checks in a real browser how values outside of React reach a view, and how a stored value deals
 * with `localStorage`. The first test draws a component through `useValue`. The others use
 * `storedValue` without React: what it reads from sound and damaged text, how a first value is
 * taken over, and how it acts when another window writes or a write is refused. All of them share
 * the storage of one page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { z } from 'zod';
import { createValue } from '../value';
import { storedValue } from './storedValue';
import { useValue } from './useValue';

// The tests reuse the key `k`, so a text left by one would be read by the next.
beforeEach(() => localStorage.clear());

test('a view follows what it selects of a value, and rests while that stays the same', async () => {
  const value = createValue({ names: ['a'], clicks: 0 });
  const drawn = vi.fn();
  function Names() {
    // The selection makes a new list each time. With clicks at 1 it gives another `['A']`, which
    // the comparison by joined text counts as the same, so the view isn't drawn again.
    const names = useValue(
      value,
      (held) => held.names.map((name) => name.toUpperCase()),
      (one, other) => one.join() === other.join(),
    );
    drawn();
    return <p>{names.join()}</p>;
  }
  const { container } = await render(<Names />);
  value.set((before) => ({ ...before, clicks: 1 }));
  // Gives React a frame in which a needless drawing would show, before the calls are counted.
  await new Promise(requestAnimationFrame);
  expect(drawn).toHaveBeenCalledTimes(1);
  value.set({ names: ['a', 'b'], clicks: 1 });
  await expect.poll(() => container.textContent).toBe('A,B');
});

const Size = z.object({ width: z.number().catch(1), open: z.boolean().catch(true) });
const SIZE = { width: 1, open: true };

// `5` parses as a number, which `z.string()` refuses, so the raw text is tried next and gives
// `'5'`. Text in quotes parses to a string and is therefore taken raw, with its quotes.
test.each([
  ['text as it is', 'five', z.string(), '', 'five'],
  ['text that looks like something else', '5', z.string(), '', '5'],
  ['text in quotes', '"five"', z.string(), '', '"five"'],
  ['what is no text', '[1,2]', z.array(z.number()), [], [1, 2]],
  ['the fields that are sound', '{"width":7,"open":3}', Size, SIZE, { width: 7, open: true }],
  ['nothing of what is damaged', '{"width":7', Size, SIZE, SIZE],
])('storage gives back %s', (_what, text, schema: z.ZodType<unknown>, fallback: unknown, expected) => {
  localStorage.setItem('k', text);
  const value = storedValue('k', schema, fallback);
  expect(value.get()).toEqual(expected);
  // Reading alone doesn't write, so even damaged text stays until something is set.
  expect(localStorage.getItem('k')).toBe(text);
  value.set(expected);
  expect(storedValue('k', schema, fallback).get()).toEqual(expected);
});

test('what an earlier version kept is taken over once', () => {
  localStorage.setItem('old', '7');
  // Each call builds a new value, so the second 7 comes from what the first call stored under
  // `new`, not from memory.
  const takeOver = () => storedValue('new', z.number(), () => Number(localStorage.getItem('old'))).get();
  expect(takeOver()).toBe(7);
  localStorage.setItem('old', '8');
  expect(takeOver()).toBe(7);
});

test('a value follows the other windows, and outlives a storage that refuses', async () => {
  const value = storedValue('k', z.number(), 0);
  const heard = vi.fn();
  const end = value.subscribe(heard);
  // A window gets no `storage` event for its own writes. The frame has a window of its own on the
  // same storage, so its write is heard here.
  const other = document.body.appendChild(document.createElement('iframe')).contentWindow!;
  other.localStorage.setItem('k', '3');
  await expect.poll(() => heard.mock.calls.length).toBe(1);
  expect(value.get()).toBe(3);
  const refusal = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  value.set((before) => before + 1);
  refusal.mockRestore();
  // The storage still holds `3`. The value remembers that text together with 4, and as long as the
  // text is the same it answers 4.
  expect(value.get()).toBe(4);
  expect(heard).toHaveBeenCalledTimes(2);
  end();
});
