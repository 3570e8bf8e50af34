import {
  activateTabInLayout,
  computeLayoutGeometry,
  createLayout,
  moveTabToGroup,
  setColumnWidth,
} from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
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
