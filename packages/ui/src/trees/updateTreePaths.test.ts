import { FileTree } from '@pierre/trees';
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
