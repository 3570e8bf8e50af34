/*
 * Checks which titles a palette search finds among four fixed commands, without drawing anything.
 */
import { expect, it } from 'vitest';
import { paletteGroups } from './paletteGroups';

const commands = [
  ['Composer', 'Focus the message input'],
  ['Tabs', 'Show tab in file manager'],
  ['Terminal', 'New terminal'],
  ['View', 'Toggle sidebar'],
].map(([category, title]) => ({
  key: `a/${title}`,
  metadata: { category: category!, title: title!, palette: true, repeatable: false, handledLocally: false },
}));

// “sidbar” and “togside” begin no word and are found by their letters alone. “font” finds nothing,
// because its letters would have to be picked from inside separate words.
it.each([
  ['theme', []],
  ['font', []],
  ['c++ (', []],
  ['show in file', ['Show tab in file manager']],
  ['sidbar', ['Toggle sidebar']],
  ['Sidebar togg', ['Toggle sidebar']],
  ['togside', ['Toggle sidebar']],
  ['message', ['Focus the message input']],
  ['xyz', []],
])('a search for "%s" finds %j', (search, titles) => {
  const found = paletteGroups(commands, search).flatMap((group) => group.commands);
  expect(found.map(({ metadata }) => metadata.title)).toEqual(titles);
});
