/*
 * Opens a repaired store over a small storage in memory, with fields that cover a plain value, a
 * list, a record and a nested object. One test goes through an empty, a sound and two damaged
 * files in turn, and the steps build on each other.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { openRepairedStore } from './repairedStore';

const Named = z.object({ name: z.string() });
const fields = {
  port: z.number().nullable(),
  list: z.array(Named),
  byId: z.record(z.string(), Named),
  state: z.object({ byId: z.record(z.string(), Named), note: z.string().optional(), count: z.number() }),
};
const defaults = { port: 1, list: [], byId: {}, state: { byId: {}, count: 0 } };

test('a damaged field, or item of it, costs only itself, and nothing of the file is lost', () => {
  const files: Record<string, object> = {};
  // Defaults are laid under the file when it is read and are not written, so `files` shows just
  // what was really stored.
  const kv = ({ namespace = 'kv', defaults: initial }: { namespace?: string; defaults: object }) => ({
    snapshot: () => ({ ...initial, ...files[namespace] }),
    set: (change: object) => (files[namespace] = { ...files[namespace], ...change }),
  });
  const open = () => openRepairedStore({ kv: kv as never }, { namespace: 'x', fields, defaults }).snapshot();
  expect(open()).toEqual(defaults);
  expect(files).toEqual({});
  files.x = { port: null };
  // The schema allows null, so it is kept and not taken for a missing value.
  expect(open()).toEqual({ ...defaults, port: null });

  // The schema doesn't name `ofNewerVersion`. It survives because items are checked but handed on
  // as they were, not as the parsed copy.
  const whole = { name: 'a', ofNewerVersion: true };
  const damaged = {
    port: 'x',
    list: [whole, null, { name: 2 }],
    byId: { a: whole, b: {} },
    state: { byId: { a: whole, b: 1 }, note: 2, count: null },
  };
  files.x = damaged;
  // In `state`, item `b` goes, `count` falls back to 0, and `note` has no default, so it becomes
  // undefined, which `toEqual` overlooks.
  const repaired = { port: 1, list: [whole], byId: { a: whole }, state: { byId: { a: whole }, count: 0 } };
  expect(open()).toEqual(repaired);
  expect(files).toEqual({ x: repaired, 'x-damaged': damaged });
  files.x = { port: 'y' };
  open();
  // `x-damaged` is already filled, so the second copy moves on to the next number and the first
  // stays.
  expect(files).toMatchObject({ 'x-damaged': damaged, 'x-damaged-2': { port: 'y' } });
});
