/*
 * Checks the menus of both layouts by flattening each submenu into one line of text that is easy
 * to compare.
 */
import type { AppMenuItem } from '@vorn/kernel';
import { expect, it } from 'vitest';
import { buildAppMenu, type MenuItem } from './buildAppMenu';

const item = (command: string, menu: MenuItem['menu'], group = 'default', label?: string): MenuItem => ({
  command,
  menu,
  group,
  label,
});
const items = [
  item('new', 'file', 'session'),
  item('tab', 'file', 'tab'),
  item('again', 'file', 'session'),
  item('settings', 'app', 'default', 'Settings…'),
];

/**
 * A separator reads as `|` and a command that cannot run ends in `(off)`; one without a label goes
 * by its command.
 */
const read = (entry: AppMenuItem): string => {
  if (entry.type === 'separator') return '|';
  if (entry.type === 'role') return entry.chord ? `${entry.role} ${entry.chord}` : entry.role;
  if (entry.type === 'submenu') return `${entry.label}: ${entry.items.map(read).join(' ')}`;
  return `${entry.label ?? entry.command}${entry.enabled ? '' : ' (off)'}`;
};

it('mixes what plugins contribute with what every program has', () => {
  // `again` follows `new` although `tab` was listed between them, since both are in `session`.
  // Lines at the ends are expected: an empty group still gets its separator, as in `View: |
  // resetZoom`.
  expect(buildAppMenu(items, (command) => command !== 'tab', false).map(read)).toEqual([
    'File: new again | tab (off) | Settings… | quit',
    'Edit: undo redo | cut copy paste delete selectAll |',
    'View: | resetZoom zoomIn zoomOut | togglefullscreen',
    'Window: minimize close Alt+F4 |',
    'Help: ',
  ]);
  expect(read(buildAppMenu(items, () => true, true)[0]!)).toBe(
    'App: about | Settings… | services | hide hideOthers unhide | quit',
  );
});
