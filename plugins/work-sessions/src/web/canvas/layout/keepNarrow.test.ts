/*
 * Checks how wide columns are drawn, with a gap of 4 taken off the room between neighbours. The
 * first table draws what keepNarrow returns for a tree that wants 280. The second takes such drawn
 * widths as its start, shifts one boundary and draws again.
 */
import {
  activateTabInLayout,
  computeLayoutGeometry,
  createLayout,
  moveTabToGroup,
  setColumnWidth,
} from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { keepWidthsAsDrawn, shiftColumnBoundary } from './columnWidths';
import { keepNarrow } from './keepNarrow';

const layout = createLayout([
  { id: 'chat', kind: 'agent', title: 'Chat' },
  { id: 'tree', kind: 'document', title: 'Files' },
  { id: 'file', kind: 'document', title: 'a.ts' },
]);
const only = (...ids: string[]) => ({
  ...layout,
  groups: layout.groups.filter(({ activePaneId }) => ids.includes(activePaneId)),
});
const grouped = moveTabToGroup(layout, 'file', 'tree');

// Beside a file of width 360, a room of 1004 leaves 720 after the gap and the tree. The tree gets
// 280 * 360 / 720 = 140, and 140 to 360 fills 1000 as 280 to 720. At 504 only 220 would be left,
// less than 280, so the layout stays as it was.
test.each([
  ['beside a file', only('tree', 'file'), 1004, [280, 720]],
  ['beside two others, which share the rest', layout, 1128, [480, 280, 360]],
  ['alone', only('tree'), 1000, [1000]],
  ['in one group with a file', activateTabInLayout(grouped, 'tree'), 844, [480, 360]],
  ['where there is little room', only('tree', 'file'), 504, [250, 250]],
  ['that the person has set', setColumnWidth(only('tree', 'file'), 'tree', 720), 1084, [720, 360]],
])('the width of a tree %s', (_, given, room, widths) => {
  const shown = keepNarrow(given, room, (id) => (id === 'tree' ? 280 : undefined));
  expect(computeLayoutGeometry(shown, 'tiles', room).map(({ width }) => width)).toEqual(widths);
});

test.each([
  ['beside the chat', 1016, 0, 40, [456, 240, 312]],
  ['beside the file', 1016, 1, 40, [416, 320, 272]],
  ['beside the chat where there is little room', 808, 0, -40, [257, 320, 223]],
])('the edge %s moves with the pointer, and no other one', (_, room, index, offset, widths) => {
  const columns = computeLayoutGeometry(
    keepNarrow(layout, room, (id) => (id === 'tree' ? 280 : undefined)),
    'tiles',
    room,
  );
  const [column, next] = columns.slice(index);
  // Takes the original layout, because keepNarrow raises the tree's minWidth along with its width,
  // and here the tree has to shrink to 240.
  const moved = shiftColumnBoundary(keepWidthsAsDrawn(layout, columns), column!, next!, offset);
  expect(computeLayoutGeometry(moved, 'tiles', room).map(({ width }) => width)).toEqual(widths);
});
