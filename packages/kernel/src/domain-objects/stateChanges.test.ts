import { expect, test } from 'vitest';
import { applyStateMessage, StateMessages } from './stateChanges';

const body = 'x'.repeat(10_000);
interface Entry {
  title: string;
  body: string;
  tags: string[];
}
interface State {
  entries: Record<string, Entry>;
  order: string[];
  selected?: string;
}
const entry = (title: string): Entry => ({ title, body, tags: ['one', 'two'] });
const large = (): State => ({ entries: { a: entry('a'), b: entry('b'), c: entry('c') }, order: ['a', 'b', 'c'] });

// Changed in place, as careless code does.
const steps: [name: string, sent: number, change: (state: State) => void][] = [
  ['one entry', 1, ({ entries }) => (entries.b!.title = 'B')],
  ['nothing', 0, () => {}],
  ['a value within a list', 1, ({ entries }) => (entries.a!.tags[1] = '2')],
  ['a new value', 1, (state) => (state.selected = 'a')],
  ['a value less', 1, (state) => delete state.selected],
  ['a shorter list', 1, ({ order }) => order.shift()],
  ['an entry less and one more', 2, ({ entries }) => (delete entries.c, (entries.d = entry('d')))],
  ['a key that every record inherits', 1, ({ entries }) => (entries['constructor' as string] = entry('e'))],
];

test('a window that hears only of the changes has the same state after each', () => {
  const messages = new StateMessages();
  const state = large();
  let mirror = applyStateMessage(undefined, structuredClone(messages.next(state)));
  for (const [name, sent, change] of steps) {
    change(state);
    const message = structuredClone(messages.next(state));
    mirror = applyStateMessage(mirror, message);
    expect(mirror, name).toEqual(state);
    expect('changes' in message && message.changes, name).toHaveLength(sent);
  }
});

test('what did not change keeps its identity in the window', () => {
  const messages = new StateMessages();
  const state = large();
  const before = applyStateMessage(undefined, structuredClone(messages.next(state))) as State;
  state.entries.b!.title = 'B';
  const after = applyStateMessage(before, structuredClone(messages.next(state))) as State;
  expect(after.entries.a).toBe(before.entries.a);
  expect(after.entries.b).not.toBe(before.entries.b);
  expect(before.entries.b!.title).toBe('b');
});

test('a small state is sent whole', () => {
  const messages = new StateMessages();
  messages.next(large());
  const small = { entries: {}, order: [] };
  expect(messages.next(small)).toEqual({ state: small });
  expect(messages.next(large())).toEqual({ state: large() });
});
