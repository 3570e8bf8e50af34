/*
 * Checks with tables of examples how pane paths are joined, named and located, and which revisions
 * a save accepts; no disk is touched.
 */
import { expect, test } from 'vitest';
import { documentsObject } from './documents';
import { fileBaseName, filesPaneLocation, filesPanePath, joinWorkspacePath } from './panePaths';

// A folder counts as a Windows one when it has a backslash and no leading slash. In the last row
// the leading slash wins, so backslashes are parts of names and stay.
test.each([
  ['C:\\work\\', '/src/a.md', 'C:\\work\\src\\a.md'],
  ['/home/u/proj/', 'src/a.md', '/home/u/proj/src/a.md'],
  ['/', 'a', '/a'],
  ['/home/u/a\\b/', '\\x/back\\slash.txt', '/home/u/a\\b/\\x/back\\slash.txt'],
])('%s and %s make %s', (folder, path, joined) => {
  expect(joinWorkspacePath(folder, path)).toBe(joined);
});

test.each([
  ['C:\\work\\notes\\', 'notes'],
  ['/a/b.txt', 'b.txt'],
  ['/a/back\\slash.txt', 'back\\slash.txt'],
  ['///', '///'],
])('%s is called %s', (path, name) => {
  expect(fileBaseName(path)).toBe(name);
});

const folders = [{ path: '/w/app', isPrimary: true }];
const file = (id: string) => ({ object: { type: 'vorn.work-sessions/file', id }, metadata: {} });
const named = (workspaceDirectory: string, relativePath: string) => ({
  metadata: { workspaceDirectory, relativePath },
});

// A location needs a session folder spelled exactly alike: '/w/app/' is not '/w/app', so it has
// none, yet its path is still joined.
test.each([
  [file('/w/app/a.md'), 'a.md', '/w/app/a.md'],
  [named('/w/app', 'a.md'), 'a.md', '/w/app/a.md'],
  [file('/w/app'), undefined, '/w/app'],
  [file('/elsewhere/a.md'), undefined, '/elsewhere/a.md'],
  [named('/w/app/', 'a.md'), undefined, '/w/app/a.md'],
  [named('/w/app', ''), undefined, undefined],
])('the pane %j shows %s of the workspace, at %s', (pane, relativePath, path) => {
  expect(filesPaneLocation(pane, folders)?.relativePath).toBe(relativePath);
  expect(filesPanePath(pane)).toBe(path);
});

test('a file is saved over the very content that was read', () => {
  const save = (expectedRevision: string) =>
    documentsObject.methods.write.input.safeParse({
      workspaceDirectory: '/w',
      relativePath: 'a',
      contents: '',
      expectedRevision,
    }).success;
  // Upper case and 63 digits both fail in the input schema, before any write.
  expect([save('a'.repeat(64)), save('A'.repeat(64)), save('a'.repeat(63))]).toEqual([true, false, false]);
});
