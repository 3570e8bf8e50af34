/*
 * Renders ChangesFileTree in a browser and reads the paths of its visible rows in order. Both
 * tests use the pane `p`, whose tree is kept beyond unmounting, so the second test starts with the
 * tree that the first one left.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ChangesTreeSource } from '../stream/DiffTreeBuilder';
import { ChangesFileTree, type RevealRequest } from './ChangesFileTree';

const sourceOf = (paths: string[]): ChangesTreeSource => ({
  paths,
  pathCount: paths.length,
  files: new Map(paths.map((path) => [path, { path, itemId: path, status: 'modified' }])),
});

/**
 * Callers pass a new array of conflicts each time, so a rerender compares the whole tree instead
 * of only adding to it.
 */
const treeOf = (paths: string[], conflicts: string[], reveal?: RevealRequest) => (
  <div style={{ height: 600 }}>
    <ChangesFileTree
      {...{
        paneId: 'p',
        source: sourceOf(paths),
        conflicts,
        placeholder: '',
        loading: false,
        reveal,
        folder: '/w',
      }}
      folders={[{ path: '/w', isPrimary: true }]}
      onFolderChange={() => {}}
      onRefresh={() => {}}
      onShowItem={() => {}}
    />
  </div>
);

const rows = () =>
  page
    .getByRole('treeitem')
    .elements()
    .map((row) => row.getAttribute('data-item-path'));

test('the files stand in the order of the patch, and those in conflict are marked', async () => {
  const patch = ['a/Zed/new.ts', 'a/one-b.ts', 'a/one.ts', 'a/one/a.ts', 'a/two/a.ts', 'b.ts'];
  // Paths compare by character code: `Z` comes before `o`, and `-` before `.` before `/`. So
  // `one-b.ts` and `one.ts` stand above the folder `one/`.
  const order = ['a/', 'a/Zed/', ...patch.slice(0, 3), 'a/one/', 'a/one/a.ts', 'a/two/', 'a/two/a.ts', 'b.ts'];
  const screen = await render(treeOf(patch, []));
  await expect.poll(rows).toEqual(order);
  await screen.rerender(treeOf([...patch.slice(0, 3), 'a/one.txt', ...patch.slice(3)], ['b.ts']));
  // `a/one.txt` follows `a/one.ts` and precedes `a/one/`, which is index 5 once the folder rows
  // are counted.
  await expect.poll(rows).toEqual(order.toSpliced(5, 0, 'a/one.txt'));
  const marked = () =>
    page.getByRole('treeitem', { name: 'b.ts', exact: true }).element().getAttribute('data-item-git-status');
  await expect.poll(marked).toBe('conflicted');
});

test('a folder that was closed is closed when the pane shows again, until a file in it is to be seen', async () => {
  const first = await render(treeOf(['a/one.ts', 'b/two.ts'], []));
  const folder = page.getByRole('treeitem', { name: 'a', exact: true });
  await expect.element(folder).toBeInTheDocument();
  folder.element().dispatchEvent(new MouseEvent('click', { bubbles: true, composed: true }));
  await expect.poll(rows).toEqual(['a/', 'b/', 'b/two.ts']);
  await first.unmount();
  // `b/three.ts` is new, to show that the closed folder stays closed although the files have
  // changed.
  const files = ['a/one.ts', 'b/three.ts', 'b/two.ts'];
  const second = await render(treeOf(files, []));
  await expect.poll(rows).toEqual(['a/', 'b/', 'b/three.ts', 'b/two.ts']);
  // Revealing a file opens the folders above it, and so undoes the closing.
  await second.rerender(treeOf(files, [], { path: 'a/one.ts' }));
  await expect.element(page.getByRole('treeitem', { selected: true })).toHaveAttribute('data-item-path', 'a/one.ts');
});
