/*
 * Checks the layout functions by building small layouts, applying one change and comparing the
 * outcome. Groups are named by their tabs, so `ab` holds tabs `a` and `b`, and `draw` turns a
 * layout back into a short string that shows order, stacking and pinning at once. The cases run
 * from tabs and stacks through pinning, keyboard moves and stored records to pixel geometry.
 * Layouts are shared between cases, which works only as long as a change returns a new layout and
 * leaves the given one as it was.
 */
import { describe, expect, it, test } from 'vitest';
import { columnPositions, computeLayoutGeometry, dropPosition, resizeStackedPanes, revealScrollLeft } from './geometry';
import { dropGroupOnGroup, dropTabOnGroup, moveGroupInLayout, neighbourGroupInDirection } from './groups';
import type { Direction, Layout, LayoutGroup } from './records';
import { setColumnWidth, setStackSplit, togglePinnedColumn } from './sizes';
import { parseStoredLayout, serializeLayout } from './storedLayout';
import { createLayout, moveTabToGroup, openTabInLayout, removeTabFromLayout } from './tabs';

/**
 * The title equals the id, so a changed title stands out.
 */
const tab = (id: string) => ({ id, kind: 'tool' as const, title: id });

/** A group such as `a`, or `ab` with two tabs; it shows the first. */
const group = (name: string, more: Partial<LayoutGroup> = {}): LayoutGroup => ({
  id: name,
  tabs: name.split('').map(tab),
  activePaneId: name[0]!,
  preferredWidth: 360,
  minWidth: 240,
  pinned: false,
  ...more,
});
/**
 * The focus lies on the tab that the first group shows, which is `a` in nearly all cases below.
 */
const layout = (...groups: LayoutGroup[]): Layout => ({ groups, activePaneId: groups[0]!.activePaneId, sizes: {} });
/**
 * Groups `a`, `b` and `c` in one stack, from top to bottom; three weights at most, as the names
 * come from `abc`.
 */
const stack = (...weights: number[]) =>
  weights.map((stackWeight, index) => group('abc'[index]!, { stackId: 's', stackWeight }));

/** Such as `a b|c*`: columns are parted by `|`, stacked groups by a blank; a star marks what is pinned. */
const draw = ({ groups }: Layout): string =>
  groups
    .map(({ tabs, pinned, stackId }, index) => {
      // A blank needs a stack id that is set and equal to that of the group before; two groups
      // without a stack both have undefined there and must still be parted by `|`.
      const gap = index === 0 ? '' : stackId && groups[index - 1]!.stackId === stackId ? ' ' : '|';
      return gap + tabs.map(({ id }) => id).join('') + (pinned ? '*' : '');
    })
    .join('');
const weights = ({ groups }: Layout) => groups.map(({ stackWeight }) => stackWeight);

describe('tabs', () => {
  const two = layout(group('ab'), group('cd'));

  // Each row gives a name, the change, the expected drawing and the expected focused tab. Targets
  // may be named by group or by tab: `d` stands for the group `cd`. An index is clamped, so moving
  // `b` to -5 lands at 0 and gives `ba`. A pinned column is added last and then sorted to the
  // front, hence `x*|ab|cd`.
  test.each<[string, (layout: Layout) => Layout, string, string]>([
    ['the shown one removed', (from) => removeTabFromLayout(from, 'a'), 'b|cd', 'b'],
    ['another one removed', (from) => removeTabFromLayout(from, 'd'), 'ab|c', 'a'],
    ['moved to the end of another group', (from) => moveTabToGroup(from, 'a', 'cd'), 'b|cda', 'a'],
    ['moved to a place', (from) => moveTabToGroup(from, 'a', 'd', 1), 'b|cad', 'a'],
    ['moved before the first place', (from) => moveTabToGroup(from, 'b', 'ab', -5), 'ba|cd', 'b'],
    ['opened anew', (from) => openTabInLayout(from, tab('x')), 'ab|cd|x', 'x'],
    ['opened at a place', (from) => openTabInLayout(from, tab('x'), { index: 1 }), 'ab|x|cd', 'x'],
    ['opened as a pinned column', (from) => openTabInLayout(from, tab('x'), { pinned: true }), 'x*|ab|cd', 'x'],
    ['split out', (from) => dropTabOnGroup(from, 'a', 'ab', 'after'), 'b|a|cd', 'a'],
    ['dropped below another group', (from) => dropTabOnGroup(from, 'a', 'cd', 'below'), 'b|cd a', 'a'],
    ['dropped into another group', (from) => dropTabOnGroup(from, 'a', 'cd', 'inside'), 'b|cda', 'a'],
    ['a whole group dropped on another', (from) => dropGroupOnGroup(from, 'c', 'a', 'inside'), 'abcd', 'c'],
    ['a whole group dropped beside another', (from) => dropGroupOnGroup(from, 'c', 'a', 'before'), 'cd|ab', 'c'],
  ])('%s', (_, change, drawn, active) => {
    const changed = change(two);
    expect([draw(changed), changed.activePaneId]).toEqual([drawn, active]);
  });

  // Tab `d` is open in the second group, so it is replaced in its place and focused, and no third
  // group appears.
  it('brings the title of an open tab up to date without moving it', () => {
    const changed = openTabInLayout(two, { ...tab('d'), title: 'New' });
    expect([draw(changed), changed.activePaneId, changed.groups[1]?.tabs[1]?.title]).toEqual(['ab|cd', 'd', 'New']);
  });

  // Group `b` stood at index 1 and nothing follows it, so the focus falls back to the last group
  // left, `a`. When that goes too, the focused id is the empty string, the form that a layout
  // without tabs must have.
  it('shows the neighbour when the last tab of the last group goes', () => {
    const one = removeTabFromLayout({ ...layout(group('a'), group('b')), activePaneId: 'b' }, 'b');
    expect([draw(one), one.activePaneId]).toEqual(['a', 'a']);
    expect(removeTabFromLayout(one, 'a')).toEqual({ groups: [], activePaneId: '', sizes: {} });
  });

  // Merging `cd` into `ab` ends the group `cd`; its entry must go with it, as widths are keyed by
  // group id and a later group could take that id again.
  it('forgets the width of a group that is gone', () => {
    const sized = { ...two, sizes: { ab: 500, cd: 400 } };
    expect(dropGroupOnGroup(sized, 'cd', 'ab', 'inside').sizes).toEqual({ ab: 500 });
  });

  // The new group starts with the 500 that the user had set, not with the preferred 360 of `ab`.
  // Its id is made from the tab: `group:` and `a`.
  it('keeps the width of the group that a tab is split from', () => {
    const split = dropTabOnGroup({ ...two, sizes: { ab: 500 } }, 'a', 'ab', 'after');
    expect(split.groups[1]).toMatchObject({ id: 'group:a', preferredWidth: 500 });
  });
});

// Changes without effect must return the same object, not an equal copy, so that callers can tell
// by identity that nothing happened. Hence `toBe` below instead of `toEqual`.
test.each<[string, (layout: Layout) => Layout]>([
  ['a tab moved to the place that it has', (from) => moveTabToGroup(from, 'b', 'ab', 1)],
  ['a tab opened again', (from) => openTabInLayout(from, tab('a'))],
  ['a group moved to where it stands', (from) => moveGroupInLayout(from, 'c', 'ab', 'after')],
  ['a group dropped on itself', (from) => dropGroupOnGroup(from, 'c', 'c', 'inside')],
  ['an unknown tab removed', (from) => removeTabFromLayout(from, 'x')],
  ['heights of groups that are not neighbours', (from) => setStackSplit(from, 'c', 'ab', 0.3)],
  ['a width that is none', (from) => setColumnWidth(from, 'c', Number.NaN)],
])('%s: the very same layout', (_, change) => {
  const before = layout(group('ab'), group('c'));
  expect(change(before)).toBe(before);
});

describe('stacks', () => {
  // Only the group dropped on gives up height: 0.6 becomes 0.3 and 0.3, while the 0.4 of `b`
  // stays. A group that stood alone counts as the whole column and gives 0.5 and 0.5.
  it('halves the height of the group that another is dropped below', () => {
    const lone = dropGroupOnGroup(layout(group('a'), group('b')), 'b', 'a', 'below');
    expect([draw(lone), weights(lone)]).toEqual(['a b', [0.5, 0.5]]);
    const three = dropGroupOnGroup(layout(...stack(0.6, 0.4), group('x')), 'x', 'a', 'below');
    expect([draw(three), weights(three)]).toEqual(['a x b', [0.3, 0.3, 0.4]]);
  });

  // What remains is scaled to a sum of one: without the 0.3 of `b`, 0.5 and 0.2 are divided by
  // 0.7, giving 5/7 and 2/7. A group left alone is no stack any more, so both stack fields must be
  // absent, not merely undefined.
  it('gives the height of a group that leaves to the others', () => {
    const [first, last] = weights(removeTabFromLayout(layout(...stack(0.5, 0.3, 0.2)), 'b'));
    expect(first).toBeCloseTo(5 / 7, 12);
    expect(last).toBeCloseTo(2 / 7, 12);
    const alone = removeTabFromLayout(layout(...stack(0.5, 0.5)), 'a').groups[0];
    expect(alone).not.toHaveProperty('stackId');
    expect(alone).not.toHaveProperty('stackWeight');
  });

  // `a` and `b` have 0.8 together, and a quarter of it is 0.2. The 0.6 left for `b` comes from a
  // subtraction and is compared with a tolerance for floating point.
  it('divides the height of two neighbours and leaves the third alone', () => {
    const [a, b, c] = weights(setStackSplit(layout(...stack(0.5, 0.3, 0.2)), 'a', 'b', 0.25));
    expect([a, b, c]).toEqual([0.2, expect.closeTo(0.6, 12), 0.2]);
  });

  // The id holds a blank and a slash, which the pattern for stored stack ids refuses. A stack id
  // made of it unchanged would be dropped on reading, and the drawing would be `a|b`.
  it('keeps a stack readable whose pane id holds any characters', () => {
    const groups = [group('a', { id: 'group:my pane/1' }), group('b')];
    const stacked = dropGroupOnGroup(layout(...groups), 'b', 'a', 'below');
    expect(draw(parseStoredLayout(serializeLayout(stacked))!)).toBe('a b');
  });
});

// Pinning `b` takes its stack mate `a` along and puts both before `x`. In the second case the
// pinned `a` cannot be moved behind the unpinned `b`.
test('pinning concerns the whole column, which then stands first', () => {
  const pinned = togglePinnedColumn(layout(group('x'), ...stack(0.5, 0.5)), 'b');
  expect(draw(pinned)).toBe('a* b*|x');
  expect(draw(moveGroupInLayout(layout(group('a', { pinned: true }), group('b')), 'a', 'b', 'after'))).toBe('a*|b');
});

// The width of 10 is raised to the minimum of 240 and written for both groups, since the stack is
// one column.
test('a column is never made narrower than it may be', () => {
  expect(setColumnWidth(layout(...stack(0.5, 0.5)), 'a', 10).sizes).toEqual({ a: 240, b: 240 });
});

// The columns are `a`, `bc` and the stack of `d` over `e`. Moving sideways enters the first group
// of the next column, so `b` goes to `d`. At the edge a tab leaves a group or stack that it
// shares: `b` is split out above `bc`, and `e` becomes a column after that of `d`. `a` is alone in
// its column and has nowhere to go to the left or up.
test.each<[string, Direction, string | undefined]>([
  ['a', 'left', undefined],
  ['a', 'up', undefined],
  ['a', 'right', 'bc inside'],
  ['b', 'up', 'bc above'],
  ['b', 'right', 'd inside'],
  ['e', 'left', 'bc inside'],
  ['e', 'right', 'd after'],
  ['e', 'up', 'd inside'],
])('the tab %s moved %s by key goes to %s', (id, direction, expected) => {
  const stacked = { stackId: 's' };
  const target = neighbourGroupInDirection(
    layout(group('a'), group('bc'), group('d', stacked), group('e', stacked)),
    id,
    direction,
  );
  // A missing target passes through as undefined instead of becoming text.
  expect(target && `${target.targetGroupId} ${target.position}`).toBe(expected);
});

describe('a stored layout', () => {
  const stored = { ...layout(group('ab'), group('c')), sizes: { c: 400 } };

  // The first case reads text, the second a record as it is; the parser takes both.
  it('is read as it was written', () => {
    expect(parseStoredLayout(serializeLayout(stored))).toEqual(stored);
    expect(parseStoredLayout(createLayout([]))).toEqual({ groups: [], activePaneId: '', sizes: {} });
  });

  // Faults in groups, tabs or focus void the whole record, because the layout's ids would no
  // longer point to one thing each.
  test.each<[string, unknown]>([
    ['no JSON', '{'],
    ['a list', []],
    ['the record of an earlier program', { ...stored, panes: [] }],
    ['no groups', { ...stored, groups: undefined }],
    ['an active tab that is not there', { ...stored, activePaneId: 'x' }],
    ['no active tab although there are tabs', { ...stored, activePaneId: '' }],
    ['a group twice', layout(group('a'), group('b', { id: 'a' }))],
    ['a tab twice', layout(group('a'), group('a', { id: 'b' }))],
    ['a group without tabs', layout(group('a'), group('b', { tabs: [] }))],
    ['a group without a width', layout(group('a', { preferredWidth: 0 }))],
    ['an unknown kind of tab', layout(group('a', { tabs: [{ ...tab('a'), kind: 'browser' as never }] }))],
  ])('%s: counts as none', (_, value) => {
    expect(parseStoredLayout(value)).toBeUndefined();
  });

  // The stack id has a blank, 1.5 is above 1 and 0 is not positive, so these fields are dropped
  // and the groups stay. Of the widths only that of `b` is left: `400` is text, and `gone` names
  // no group. A list in place of the widths counts as no widths.
  it('only loses what is wrong with stacks and widths', () => {
    const damaged = {
      ...layout(group('a', { stackId: 'my stack', stackWeight: 1.5 }), group('b', { stackWeight: 0 })),
      sizes: { a: '400', b: 300, gone: 200 },
    };
    expect(parseStoredLayout(damaged)).toEqual({ ...layout(group('a'), group('b')), sizes: { b: 300 } });
    expect(parseStoredLayout({ ...damaged, sizes: [1] })?.sizes).toEqual({});
  });
});

describe('geometry', () => {
  const columns = (...widths: number[]) =>
    layout(...widths.map((preferredWidth, index) => group('abc'[index]!, { preferredWidth })));
  // One width for each group, in the order of the layout.
  const widthsIn = (from: Layout, arrangement: 'tiles' | 'carousel', viewport: number) =>
    computeLayoutGeometry(from, arrangement, viewport).map(({ width }) => width);

  // Two gaps of 4 leave 992 of 1000 pixels. The exact shares would be 396.8, 297.6 and 297.6; the
  // whole numbers must still add up to 992, as 396, 298 and 298 do. At 8 pixels the gaps take
  // everything. The carousel ignores the viewport and keeps the preferred widths.
  it('shares the width among tiles and keeps it in the carousel', () => {
    const three = columns(480, 360, 360);
    expect(widthsIn(three, 'tiles', 1000)).toEqual([396, 298, 298]);
    expect(widthsIn(three, 'tiles', 8)).toEqual([0, 0, 0]);
    expect(widthsIn(three, 'carousel', 100)).toEqual([480, 360, 360]);
    expect(widthsIn(columns(480), 'tiles', 300)).toEqual([300]);
    expect(widthsIn(createLayout([]), 'tiles', 300)).toEqual([]);
  });

  // The stack begins after the 480 of `x` and a gap of 4; both of its groups span 484 to 844,
  // because they are one column.
  it('places stacked groups at the same x', () => {
    const positions = columnPositions(layout(group('x', { preferredWidth: 480 }), ...stack(0.5, 0.5)), 0);
    expect(positions.map(({ x, right }) => [x, right])).toEqual([
      [0, 480],
      [484, 844],
      [484, 844],
    ]);
  });

  // The view shows 100 to 1100. A group ending at 1150 needs 1150 - 1000 plus a margin of 4, so
  // 154; one starting at 50 needs 46. At x 0 the margin must not make the result negative.
  test.each([
    ['in sight', { x: 200, right: 500 }, 100],
    ['beyond the right edge', { x: 900, right: 1150 }, 154],
    ['beyond the left edge', { x: 50, right: 300 }, 46],
    ['at the very beginning', { x: 0, right: 300 }, 0],
  ])('a group %s', (_, shown, scrollLeft) => {
    expect(revealScrollLeft({ group: shown, scrollLeft: 100, viewportWidth: 1000, occludedLeft: 0 })).toBe(scrollLeft);
  });

  // In this box of 400 by 300 the edges fit a band of 22 percent: 88 pixels at the sides, 66 at
  // top and bottom. The point 313, 10 lies in two bands, and the side wins. A tab has only two
  // halves, and its middle, 200, counts as after.
  test.each([
    ['group', 87, 150, 'before'],
    ['group', 88, 150, 'inside'],
    ['group', 313, 10, 'after'],
    ['group', 200, 65, 'above'],
    ['group', 200, 235, 'below'],
    ['tab', 199, 10, 'before'],
    ['tab', 200, 10, 'after'],
  ] as const)('a drop on a %s at %i, %i goes %s', (kind, x, y, position) => {
    expect(dropPosition(kind, x, y, { left: 0, top: 0, width: 400, height: 300 })).toBe(position);
  });

  // Dragging up by 250 would leave the upper pane 50, so it stops at 120 and the lower one gets
  // the rest of 592, which is 472. A column of 200 has no room for twice 120; the minimum sinks to
  // 98, and neither pane can move.
  test.each([
    [{ columnHeight: 600, paneCount: 2, upperHeight: 300, lowerHeight: 292, deltaY: -250 }, [120, 472, 120]],
    [{ columnHeight: 200, paneCount: 2, upperHeight: 98, lowerHeight: 98, deltaY: 50 }, [98, 98, 98]],
  ])('%j', (drag, expected) => {
    const { upperHeight, lowerHeight, minimumHeight } = resizeStackedPanes(drag);
    expect([upperHeight, lowerHeight, minimumHeight]).toEqual(expected);
  });
});
