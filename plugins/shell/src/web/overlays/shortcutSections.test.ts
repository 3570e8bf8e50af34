/*
 * Checks grouping, merging of series, counting and filtering of the shortcuts on one small set of
 * commands.
 */
import { expect, it } from 'vitest';
import { countRows, filterShortcuts, shortcutSections } from './shortcutSections';

const command = (key: string, category: string, order?: number, hasKeys = true) => ({
  key,
  metadata: { title: `Do ${key}`, category, order, keybinding: hasKeys ? 'Mod+K' : undefined },
});

it('lists the shortcuts by category, with one row for a series and none for a command without keys', () => {
  const commands = [
    command('other', 'Zoo'),
    command('tab-2', 'Tabs', 2),
    command('tab-1', 'Tabs', 1),
    command('removed', 'App'),
    command('silent', 'App', 1, false),
    command('home', 'App'),
    // The same, elsewhere.
    { ...command('home', 'App'), key: 'home-of-panes' },
  ];
  const row = { title: 'Go to tab 1 to 2', labels: ['Ctrl+1 to 2'], commands: ['tab-1', 'tab-2'] };
  // Both keys lead to the same object, and by that identity the series is shown only once.
  const panelRows = new Map(row.commands.map((key) => [key, row]));
  // “removed” declares keys but has no labels. “silent” would get a label here and is missing all
  // the same, so the grouping itself drops commands that declare no keys, as it does the second
  // “Do home”.
  const sections = shortcutSections(commands, (key) => (key === 'removed' ? [] : ['K']), panelRows);
  expect(sections.map(({ name, rows }) => [name, ...rows.map(({ title }) => title)])).toEqual([
    ['Tabs', 'Go to tab 1 to 2'],
    ['App', 'Do home'],
    ['Zoo', 'Do other'],
  ]);
  expect(countRows(sections)).toBe(3);
  expect(filterShortcuts(sections, ' HOME ').map(({ name }) => name)).toEqual(['App']);
});
