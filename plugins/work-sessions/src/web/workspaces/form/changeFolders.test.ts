import { expect, test } from 'vitest';
import { addFolders, removeFolder } from './changeFolders';

test('a folder that takes the place of a missing one is primary where that was', () => {
  const folders = addFolders([], ['/web', '/library']);
  const moved = removeFolder(addFolders(folders, ['/site', '/library'], '/web'), '/web');
  expect(moved).toEqual([
    { path: '/site', isPrimary: true },
    { path: '/library', isPrimary: false },
  ]);
});
