/*
 * Pins down the rules for session copies, folders and titles, and the input checks of the session
 * and workspace methods. The helpers are called directly with literal records. The method schemas
 * are parsed on their own, so no domain object has to run.
 */
import { expect, test } from 'vitest';
import { defaultWorkSessionTitle, isSoleCopyOwner, withPrimaryFolder, workSessionsObject } from './sessions';
import { workspacesObject } from './workspaces';

test('a copy belongs to a session alone only while no other works in it, however its folder is written', () => {
  const session = { id: 'a', branch: 'vorn/a', directory: '/copies/a' };
  const elsewhere = { id: 'b', branch: 'vorn/b', directory: '/copies/b' };
  const inFolder = { id: 'c', branch: null, directory: null };
  expect(isSoleCopyOwner([session, elsewhere, inFolder], 'a')).toBe(true);
  expect(isSoleCopyOwner([session, { ...elsewhere, directory: '/copies/./a/' }], 'a')).toBe(false);
  // Without a branch the session has no isolated copy, even though nobody shares its directory.
  expect(isSoleCopyOwner([{ ...session, branch: null }], 'a')).toBe(false);
  // Each spelling leads to `/r/.vorn/worktrees/vorn-a` or, as the last does once `b/..` cancels
  // out, to a folder inside it.
  for (const spelling of [
    '/r/.vorn/worktrees/./vorn-a',
    '/r/.vorn//worktrees/vorn-a/',
    '/r/.vorn/worktrees/b/../vorn-a/src',
  ]) {
    const copies = [
      { ...session, directory: '/r/.vorn/worktrees/vorn-a' },
      { ...elsewhere, directory: spelling },
    ];
    expect(isSoleCopyOwner(copies, 'a'), spelling).toBe(false);
  }
  // Sharing counts from the inner side too: the session asked about works in a subfolder of the
  // other's directory.
  const [whole, part] = ['/r/.vorn/worktrees/vorn-a', '/r/.vorn/worktrees/vorn-a/packages/ui'];
  expect(
    isSoleCopyOwner(
      [
        { ...session, directory: part },
        { ...elsewhere, directory: whole },
      ],
      'a',
    ),
  ).toBe(false);
  // Neither a session in the workspace folder nor an unknown id owns a copy.
  expect(isSoleCopyOwner([inFolder], 'c')).toBe(false);
  expect(isSoleCopyOwner([session], 'gone')).toBe(false);
});

test('the chats of a session work in its own directory in place of the primary folder', () => {
  const folders = [
    { path: '/a', isPrimary: true },
    { path: '/b', isPrimary: false },
  ];
  // Only the primary path is replaced; the second folder stays as it was.
  expect(withPrimaryFolder(folders, '/copy')).toEqual([{ path: '/copy', isPrimary: true }, folders[1]]);
  expect(withPrimaryFolder(folders, null)).toEqual(folders);
  expect(withPrimaryFolder([], '/copy')).toEqual([{ path: '/copy', isPrimary: true }]);
  expect(withPrimaryFolder([])).toEqual([]);
});

test('a session without a title is named after the time', () => {
  expect(defaultWorkSessionTitle(0)).toBe('New session - 1970-01-01T00:00:00.000Z');
});

test('a title of blanks is none', () => {
  const { rename, create } = workSessionsObject.methods;
  // `rename` trims before it checks the length, so two blanks become an empty title and fail;
  // `create` accepts them.
  expect(rename.input.safeParse({ id: 's', title: '  ' }).success).toBe(false);
  expect(create.input.safeParse({ title: '  ' }).success).toBe(true);
});

/**
 * Valid folders, so that in the colour tests the colour alone decides the result.
 */
const folders = [{ path: '/a', isPrimary: true }];
const { create, update } = workspacesObject.methods;

test.each([
  [' #abc ', '#AABBCC'],
  ['#5ea0f7', '#5EA0F7'],
])('the colour %j is kept as %s', (color, kept) => {
  expect(create.input.parse({ folders, color })).toEqual({ folders, color: kept });
});

test.each(['', 'abc', 'red', '#abcd', '#abcdef0', '#GGGGGG'])('%j is no colour', (color) => {
  // The one-element array also demands that the colour raises exactly one issue.
  expect(create.input.safeParse({ folders, color }).error?.issues).toMatchObject([
    { message: 'Invalid identity color.' },
  ]);
});

test('a workspace never loses all its folders', () => {
  expect(update.input.safeParse({ id: 'w', folders: [] }).success).toBe(false);
  // An update that brings only a name is refused as well.
  expect(update.input.safeParse({ id: 'w', name: 'New name' }).success).toBe(false);
});
