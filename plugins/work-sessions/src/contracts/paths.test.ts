/*
 * Checks how paths are matched to workspace folders, compared with each other and shortened to
 * labels, across slash and drive-letter spellings.
 */
import { expect, test } from 'vitest';
import { isSamePath, resolveWorkspacePath } from './paths';
import { folderLabel } from './workspaces';

const folders = [
  { path: '/code/app', isPrimary: true },
  { path: '/code/app/packages/ui/', isPrimary: false },
  { path: 'C:/repo', isPrimary: false },
];

// Where folders nest, the deeper one wins: the button path lies in both `/code/app` and its
// `packages/ui`, and the answer counts from the latter.
test.each([
  ['src/x', '/code/app', 'src/x'],
  ['/code/app/packages/ui/button', '/code/app/packages/ui/', 'button'],
  ['/code/app', '/code/app', ''],
  ['/code/app/../app/./src', '/code/app', 'src'],
  [String.raw`c:\Repo\X`, 'C:/repo', 'X'],
  [String.raw`/code/app/back\slash `, '/code/app', String.raw`back\slash `],
])('%s lies in %s as %j', (path, workspaceDirectory, relativePath) => {
  expect(resolveWorkspacePath(folders, path)).toEqual({ workspaceDirectory, relativePath });
});

// Whole segments are compared, so `/code/application` is not inside `/code/app`, and `/..` fails
// because it climbs above the root.
test.each(['../other', '/code/application', '/code', '/..', '  ', '/Code/App/src'])('%j lies in no folder', (path) => {
  expect(resolveWorkspacePath(folders, path, { ignoreCase: false })).toBeNull();
});

test('letter case counts or not, and the answer keeps it as given', () => {
  const found = resolveWorkspacePath(folders, '/Code/App/Src', { ignoreCase: true });
  expect(found).toEqual({ workspaceDirectory: '/code/app', relativePath: 'Src' });
});

test('without folders a relative path leads nowhere', () => {
  expect(resolveWorkspacePath([], 'src')).toBeNull();
});

test.each([
  ['/copies/a', '/copies/a/', true],
  ['/copies/a', '/copies/b/../a', true],
  ['C:\\copies\\A', 'c:/copies/a', true],
  ['/copies/a', '/copies/a/b', false],
  ['/copies/a', '/copies', false],
])('%s and %s are the same path: %s', (one, other, same) => {
  expect(isSamePath(one, other)).toBe(same);
  // Asked both ways round, since a folder and its parent must differ in either order.
  expect(isSamePath(other, one)).toBe(same);
});

// A label takes in the parent folder just where last segments clash: a lone `web` stays short, two
// become `old/web` and `new/web`.
test.each([
  [['/code/web/.vorn/worktrees/fix-1'], ['fix-1']],
  [
    ['/code/web/.vorn/worktrees/fix-1', '/code/server/'],
    ['web', 'server'],
  ],
  [
    ['/code/old/web', '/code/new/web', '/web'],
    ['old/web', 'new/web', '/web'],
  ],
])('the folders %j are called %j', (paths, labels) => {
  const folders = paths.map((path) => ({ path }));
  expect(paths.map((path) => folderLabel(path, folders))).toEqual(labels);
});
