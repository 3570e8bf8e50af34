/*
 * Checks which messages a layout template is refused with. `template` builds a valid frame around
 * the given groups, with one slot for each unless slots are passed, and `problemsOf` lists the
 * messages, empty for a template that passes.
 */
import { expect, test } from 'vitest';
import { LayoutTemplate } from './template';

const group = (id: string, more: object = {}) => ({
  id,
  tabs: [id],
  activePaneId: id,
  width: 360,
  pinned: false,
  ...more,
});
const template = (groups: object[], slots = ['a', 'b', 'c'].slice(0, groups.length), more: object = {}) => ({
  version: 2,
  arrangement: 'tiles',
  slots: slots.map((id) => ({ id, kind: 'vorn.chat/agent' })),
  groups,
  ...more,
});
const stacked = (weight?: number, more: object = {}) => ({ stackId: 's', stackWeight: weight, ...more });
const problemsOf = (value: object) => LayoutTemplate.safeParse(value).error?.issues.map(({ message }) => message) ?? [];

test('a template whose parts agree', () => {
  expect(problemsOf(template([group('a'), group('b', stacked()), group('c', stacked())]))).toEqual([]);
  // The sum is off by 0.0000004, within the tolerance of 0.000001.
  expect(problemsOf(template([group('a', stacked(0.5)), group('b', stacked(0.500_000_4))]))).toEqual([]);
});

// Each value breaks a single rule, so that exactly one message may come back.
test.each([
  ['Slot IDs must be unique.', template([group('a')], ['a', 'a'])],
  ['Each slot must be placed once.', template([group('a')], ['a', 'b'])],
  ['The active pane must be in its group.', template([group('a', { activePaneId: 'b' }), group('b')])],
  ['Stack weights require a stack ID.', template([group('a', { stackWeight: 1 })])],
  ['A stack needs at least two groups.', template([group('a', stacked())])],
  ['Stack groups must be contiguous.', template([group('a', stacked()), group('b'), group('c', stacked())])],
  ['Stack pinning must agree.', template([group('a', stacked()), group('b', stacked(undefined, { pinned: true }))])],
  [
    'Stack weights must all be supplied and sum to one, or all be omitted.',
    template([group('a', stacked(0.5)), group('b', stacked(0.4))]),
  ],
  [
    'Stack weights must all be supplied and sum to one, or all be omitted.',
    template([group('a', stacked(1)), group('b', stacked())]),
  ],
  ['The active pane must reference a layout slot.', template([group('a')], ['a'], { activePaneId: 'x' })],
])('%s', (problem, value) => {
  expect(problemsOf(value)).toEqual([problem]);
});

// The second group repeats both the id and the tab `a`, and its `x` is no slot. That makes two tab
// problems, and two distinct placed ids against one slot make the last.
test('every problem is told, a tab in no slot with the count of slots', () => {
  expect(problemsOf(template([group('a'), group('a', { tabs: ['a', 'x'] })], ['a']))).toEqual([
    'Group IDs must be unique.',
    'Each tab must reference a unique slot.',
    'Each tab must reference a unique slot.',
    'Each slot must be placed once.',
  ]);
});
