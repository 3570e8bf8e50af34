/*
 * Checks that a window's copy of a state stays equal to the original when only messages pass
 * between them. One test takes a state through a chain of changes, parses each result against the
 * state before, turns the pair into a message and applies it to the mirror. The others cover
 * errors beside unchanged entries, kept identity, frozen states and a small state sent whole.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { createStateParser } from './immutableState';
import { applyStateMessage, createStateMessage } from './stateChanges';

const Entry = z.object({ title: z.string(), body: z.string(), tags: z.array(z.string()).default([]) });
const State = z.object({
  entries: z.record(z.string(), Entry),
  recent: z.array(Entry),
  order: z.array(z.string()),
  selected: z.string().optional(),
});
type State = z.infer<typeof State>;

/**
 * Two bodies of 10,000 characters already pass the limit of 16,384, so a state with two such
 * entries is sent as changes.
 */
const entry = (title: string): z.infer<typeof Entry> => ({ title, body: 'x'.repeat(10_000), tags: ['one', 'two'] });
const large = (): State => ({
  entries: { a: entry('a'), b: entry('b'), c: entry('c') },
  recent: [entry('a'), entry('b')],
  order: ['a', 'b', 'c'],
});

/**
 * Each step starts from the state the one before it left, so their order matters: `a value less`
 * removes the `selected` that `a new value` set. `sent` counts changes, not keys touched: a
 * reordered record goes as one, while an emptied body and tag list make two.
 */
const steps: [name: string, sent: number, change: (state: State) => z.input<typeof State>][] = [
  ['one entry', 1, (state) => ({ ...state, entries: { ...state.entries, b: { ...entry('b'), title: 'B' } } })],
  ['nothing', 0, (state) => structuredClone(state)],
  ['a value within a list', 1, (state) => ({ ...state, recent: [entry('a'), { ...entry('b'), tags: ['one', '2'] }] })],
  ['a longer list', 1, (state) => ({ ...state, recent: [entry('new'), ...state.recent] })],
  ['a new value', 1, (state) => ({ ...state, selected: 'a' })],
  ['a value less', 1, ({ selected: _selected, ...state }) => state],
  [
    'an entry less and one more',
    2,
    ({ entries: { c: _c, ...entries }, ...state }) => ({ ...state, entries: { ...entries, d: entry('d') } }),
  ],
  [
    'a key that every record inherits',
    1,
    (state) => ({ ...state, entries: { ...state.entries, constructor: entry('e') } }),
  ],
  [
    'an entry in front of the others',
    1,
    (state) => ({ ...state, entries: { front: { title: 'f', body: '' }, ...state.entries } }),
  ],
  [
    'the same entries in another order',
    1,
    ({ entries: { front, ...entries }, ...state }) => ({ ...state, entries: { ...entries, front: front! } }),
  ],
  [
    'an entry without its default',
    2,
    (state) => ({ ...state, entries: { ...state.entries, a: { title: 'a', body: '' } } }),
  ],
];

test('a window that hears only of the changes has the same state after each', () => {
  const parse = createStateParser(State);
  let state = parse(large()) as State;
  let mirror = structuredClone(state) as unknown;
  for (const [name, sent, change] of steps) {
    const next = change(state);
    const after = parse(next, state) as State;
    expect(after, name).toEqual(State.parse(next));
    // The clone shares no object with the sender, as after a passage between processes.
    const message = structuredClone(createStateMessage(state, after));
    mirror = applyStateMessage(mirror, message);
    expect(mirror, name).toEqual(after);
    // `toEqual` ignores the order of keys; the JSON text does not.
    expect(JSON.stringify(mirror), `the order after ${name}`).toBe(JSON.stringify(after));
    expect('changes' in message && message.changes, name).toHaveLength(sent);
    state = after;
  }
});

test('a wrong entry is found among those that did not change', () => {
  const parse = createStateParser(State);
  const state = parse(large()) as State;
  expect(() => parse({ ...state, entries: { ...state.entries, b: { title: 3 } } }, state)).toThrow('title');
  expect(() => parse({ ...state, recent: [state.recent[0], 'text'] }, state)).toThrow('expected object');
});

// With its one new body of 10,000 characters the small state is still sent whole, so
// `keepWhatIsSame` has to find the unchanged entry; the large one goes as changes.
test.each([
  ['large', large()],
  ['small', { ...large(), recent: [], entries: { a: { ...entry('a'), body: '' }, b: { ...entry('b'), body: '' } } }],
])('what did not change keeps its identity in the window, in a %s state', (_, before: State) => {
  const after = { ...before, entries: { ...before.entries, b: entry('B') } };
  const mirror = applyStateMessage(before, structuredClone(createStateMessage(before, after))) as State;
  expect(mirror.entries.a).toBe(before.entries.a);
  expect(mirror.entries.b).toEqual(entry('B'));
  expect(before.entries.b?.title).toBe('b');
});

test('nobody changes a state in place, and a state holds no part of what it was made of', () => {
  const given = large();
  const state = createStateParser(State)(given) as State;
  given.entries.a!.title = 'changed outside';
  expect(state.entries.a?.title).toBe('a');
  expect(() => state.order.sort()).toThrow(TypeError);
  expect(() => (state.entries.a!.title = 'changed')).toThrow(TypeError);
});

// The size of the new state decides, not that of the old: `small` counts 50, 8 for each of four
// containers and 18 for the key names.
test('a small state is sent whole', () => {
  const small = { entries: {}, recent: [], order: [] };
  expect(createStateMessage(large(), small)).toEqual({ state: small });
});
