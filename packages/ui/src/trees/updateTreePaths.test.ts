import { FileTree, type FileTreeDirectoryHandle } from '@pierre/trees';
import { expect, test } from 'vitest';
import { updateTreePaths } from './updateTreePaths';

function treeOf(paths: string[]) {
  const model = new FileTree({ paths, initialExpansion: 'closed', flattenEmptyDirectories: true });
  const shown = () => model.getVisibleRows(0, model.getVisibleCount()).map((row) => row.path);
  return { model, shown, open: (path: string) => (model.getItem(path) as { expand?(): void } | null)?.expand?.() };
}

test.each([
  ['with folders', ['a/', 'a/1', 'b/', 'b/c/', 'b/c/2'], ['a/', 'a/0', 'a/1', 'd/', 'd/e/', 'd/e/3']],
  ['of files alone', ['a/1', 'b/c/2'], ['a/0', 'a/1', 'd/e/3']],
])('a list %s changes in place: what was open stays open', (_title, before, after) => {
  const { model, shown, open } = treeOf(before);
  open('a/');
  updateTreePaths(model, before, after);
  expect(shown()).toEqual(['a/', 'a/0', 'a/1', 'd/e/']);
  updateTreePaths(model, after, []);
  expect(shown()).toEqual([]);
});

test.each(['open', 'closed'] as const)(
  'in a tree of %s folders each stays as it was when thousands of files come',
  (initialExpansion) => {
    const before = ['a/1', 'b/c/1', 'b/d/2', 'z'];
    const model = new FileTree({ paths: before, initialExpansion, fileTreeSearchMode: 'hide-non-matches' });
    const folderAt = (path: string) => model.getItem(path) as FileTreeDirectoryHandle;
    const states = () => ['a/', 'b/', 'b/c/', 'b/d/'].map((path) => folderAt(path).isExpanded());
    folderAt('a/').toggle();
    folderAt('b/d/').toggle();
    model.getItem('z')?.select();
    const was = states();
    const after = [...before, ...Array.from({ length: 1000 }, (_, index) => `build/${index}.js`)];
    updateTreePaths(model, before, after);
    expect(states()).toEqual(was);
    expect(model.getItem('build/999.js')).not.toBeNull();
    expect(model.getSelectedPaths()).toEqual(['z']);
    model.setSearch('z');
    updateTreePaths(model, after, before);
    expect(model.getVisibleRows(0, model.getVisibleCount()).map(({ path }) => path)).toEqual(['z']);
  },
);

test('who is at a match of a search stays there when thousands of files come', () => {
  const before = ['a.ts', 'b.ts', 'c.md'];
  const model = new FileTree({ paths: before, fileTreeSearchMode: 'hide-non-matches' });
  model.setSearch('.ts');
  model.focusPath('b.ts');
  updateTreePaths(model, before, [...before, ...Array.from({ length: 1000 }, (_, index) => `build/${index}.js`)]);
  expect(model.getFocusedPath()).toBe('b.ts');
});
