import { expect, it } from 'vitest';
import { paletteGroups } from './paletteGroups';

const commands = [
  ['Appearance', 'Change theme'],
  ['Chat', 'Focus the message input'],
  ['Terminal', 'New terminal'],
  ['View', 'Toggle sidebar'],
].map(([category, title]) => ({
  key: `a/${title}`,
  metadata: { category: category!, title: title!, palette: true, repeatable: false, handledLocally: false },
}));

it.each([
  ['theme', ['Change theme']],
  ['Sidebar togg', ['Toggle sidebar']],
  ['togside', ['Toggle sidebar']],
  ['message', ['Focus the message input']],
  ['xyz', []],
])('a search for "%s" finds %j', (search, titles) => {
  const found = paletteGroups(commands, search).flatMap((group) => group.commands);
  expect(found.map(({ metadata }) => metadata.title)).toEqual(titles);
});
