/*
 * Checks that an added folder takes the place, and with it the primary role, of one that was
 * removed or is missing.
 */
import { expect, test } from 'vitest';
import { addFolders, makePrimary, removeFolder } from './changeFolders';

const choice = addFolders({ folders: [] }, ['/web', '/library']);

// The third case: `/old` leaves vacancy 2, the missing `/web` gives 0 + 1, and the smaller index 1
// puts `/site` before `/library`.
test.each([
  ['that was missing', removeFolder(addFolders(choice, ['/site', '/library'], '/web'), '/web'), ['/site', '/library']],
  ['that was removed just now', addFolders(removeFolder(choice, '/web'), ['/site']), ['/site', '/library']],
  [
    'that is missing, also when another was removed just now',
    removeFolder(addFolders(removeFolder(addFolders(choice, ['/old']), '/old'), ['/site'], '/web'), '/web'),
    ['/site', '/library'],
  ],
  [
    'that was removed, unless another one was made the primary one since',
    addFolders(makePrimary(removeFolder(choice, '/web'), '/library'), ['/site']),
    ['/library', '/site'],
  ],
])('a folder takes the place of one %s', (_, { folders }, [primary, other]) => {
  expect(folders).toEqual([
    { path: primary, isPrimary: true },
    { path: other, isPrimary: false },
  ]);
});
