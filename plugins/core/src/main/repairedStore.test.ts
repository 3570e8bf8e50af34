/*
 * Checks the repaired store against a raw in-memory store that the test writes to directly, so
 * damaged values get past the wrapper and are met on reading.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { memoryStore } from './models/testing/startCore';
import { openRepairedStore } from './repairedStore';

test('a damaged field, or item of a list, costs only itself', () => {
  const stored = memoryStore<Record<string, unknown>>({ defaults: {} });
  const fields = { port: z.number().nullable(), names: z.array(z.string()), isOn: z.boolean() };
  const defaults = { port: 1, names: ['none'], isOn: false };
  const store = openRepairedStore({ kv: (() => stored) as never }, { namespace: 'x', fields, defaults });
  expect(store.snapshot()).toEqual(defaults);
  stored.set({ port: 'x', names: ['a', null, 'b'], isOn: true });
  expect(store.snapshot()).toEqual({ port: 1, names: ['a', 'b'], isOn: true });
  expect(store.set({ port: null }).port).toBe(null);
  // null is no list whose items could be looked at one by one, so the whole field falls back to
  // its default.
  stored.set({ names: null });
  expect(store.get('names')).toEqual(['none']);
});
