/*
 * Checks which drop a pointer position means, on a made-up field of four groups and without a DOM.
 * Helpers build the boxes and reduce a target to a short text such as "after one". The table
 * resolves single positions with nothing shown before; the last test feeds several positions in a
 * row, because there the answer depends on the previous target.
 */
import { expect, test } from 'vitest';
import { type DropField, type DropGroup, type Point, resolveDropTarget } from './resolveDropTarget';

const STRIP = 36;

/**
 * Tabs are 100 wide and start 104 apart, so in a group at 0 they cover 4 to 104 and 108 to 208.
 * The strip and tabs follow part.top, while the spread at the end lets part replace finished
 * fields.
 */
const group = (id: string, left: number, right: number, tabs: string[], part: Partial<DropGroup> = {}): DropGroup => {
  const top = part.top ?? 100;
  return {
    id,
    columnId: id,
    left,
    right,
    top,
    bottom: 900,
    strip: { left, right, top, bottom: top + STRIP },
    tabs: tabs.map((tab, index) => ({
      id: tab,
      left: left + 4 + index * 104,
      right: left + 104 + index * 104,
      top: top + 4,
      bottom: top + 32,
    })),
    ...part,
  };
};

/** Two columns side by side, then a stack of two groups. */
const groups = [
  group('one', 0, 400, ['a', 'b']),
  group('two', 404, 800, ['c']),
  group('upper', 804, 1200, ['d'], { columnId: 'stack', bottom: 498 }),
  group('lower', 804, 1200, ['e', 'f'], { columnId: 'stack', top: 502 }),
];
const canvas = { left: 0, top: 100, right: 1200, bottom: 900 };
/**
 * The gaps of 4 between the groups matter: they are small enough for two groups to count as
 * touching.
 */
const drag = (id: string, groupId: string, kind: 'pane' | 'group' = 'pane'): DropField => ({
  canvas,
  arrangement: 'tiles',
  groups,
  source: { kind, id, groupId, tabWidth: 100 },
});
/**
 * Passes each result on as the current target of the next point, as a running drag does.
 */
const meant = (field: DropField, ...path: Point[]) => {
  const target = path.reduce<ReturnType<typeof resolveDropTarget>>(
    (current, point) => resolveDropTarget(field, point, current),
    undefined,
  );
  return target && `${target.drop.position} ${target.drop.targetId}`;
};

test.each([
  ['the middle of a group', drag('a', 'one'), { x: 600, y: 500 }, 'inside two'],
  ['the top of a group below its tabs', drag('a', 'one'), { x: 600, y: 150 }, 'inside two'],
  ['the lower edge of a group', drag('a', 'one'), { x: 600, y: 890 }, 'below two'],
  ['the space above the canvas', drag('a', 'one'), { x: 600, y: 80 }, 'above two'],
  ['too far above the canvas', drag('a', 'one'), { x: 600, y: 30 }, undefined],
  ['the left edge of a group that touches another', drag('c', 'two'), { x: 410, y: 500 }, 'after one'],
  ['the left edge of the canvas', drag('c', 'two'), { x: 5, y: 500 }, 'before one'],
  ['the upper edge of a stacked group', drag('a', 'one'), { x: 1000, y: 560 }, 'inside lower'],
  ['the right edge of the canvas', drag('a', 'one'), { x: 1190, y: 300 }, 'after upper'],
  ['the first half of a tab', drag('c', 'two'), { x: 120, y: 115 }, 'before b'],
  ['the room after the last tab', drag('c', 'two'), { x: 300, y: 115 }, 'after b'],
  ['another place among its own tabs', drag('a', 'one'), { x: 190, y: 115 }, 'after b'],
  ['its own group', drag('a', 'one'), { x: 200, y: 500 }, undefined],
  ['beside its own group, of which it is the only tab', drag('c', 'two'), { x: 790, y: 500 }, undefined],
  ['a group onto itself', drag('one', 'one', 'group'), { x: 390, y: 500 }, undefined],
  ['a group into another', drag('one', 'one', 'group'), { x: 600, y: 115 }, 'inside two'],
])('%s', (_name, field, pointer, expected) => {
  // For "the first half of a tab", x 120 is past the middle of a at 54 but not that of b at 158,
  // hence "before b".
  expect(meant(field, pointer)).toBe(expected);
});

test('beside a stack the drop is as high as all of it, and its other groups make room, too', () => {
  // The pointer is at the left edge of lower, but two ends 4 pixels before it and spans the same
  // height there, so the drop is named after two. As the stack reaches from 100 to 900 like two,
  // both of its groups give way.
  const target = resolveDropTarget(drag('a', 'one'), { x: 810, y: 700 });
  expect(target?.drop).toMatchObject({ targetId: 'two', position: 'after' });
  expect(target?.rooms.map(({ groupId, side }) => `${side} ${groupId}`)).toEqual([
    'after two',
    'before upper',
    'before lower',
  ]);
  expect(target?.area).toMatchObject({ top: 100, bottom: 900 });
});

test('a preview stays while the pointer is on it, and goes when the pointer clearly leaves', () => {
  const field = drag('a', 'one');
  // The lower half of the group, though its middle would mean the group itself.
  expect(meant(field, { x: 600, y: 890 }, { x: 600, y: 560 })).toBe('below two');
  // The preview begins a gap below 500, the middle of the group, so 560 lies on it and 400 does
  // not.
  expect(meant(field, { x: 600, y: 890 }, { x: 600, y: 400 })).toBe('inside two');
  // A hand that trembles at the border between two meanings.
  expect(meant(field, { x: 600, y: 500 }, { x: 600, y: 815 })).toBe('below two');
  // Here only 7 pixels are travelled, less than MIN_TRAVEL, so the first meaning stays. The line
  // before comes from 315 pixels away and switches at the same point.
  expect(meant(field, { x: 600, y: 808 }, { x: 600, y: 815 })).toBe('inside two');
});
