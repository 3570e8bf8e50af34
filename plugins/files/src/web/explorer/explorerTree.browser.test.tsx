/*
 * Checks what an ExplorerTree keeps when its look is handed to a new tree, and that a search typed
 * before the first listing still takes effect.
 */
import { expect, test } from 'vitest';
import { ExplorerTree } from './ExplorerTree';

/**
 * The folder src holds nothing but lib, so the tree shows both as the one row src/lib/.
 */
const PATHS = ['docs/a.md', 'src/lib/deep/b.ts', 'src/lib/c.ts', 'top.txt'];

const rows = ({ model }: ExplorerTree) =>
  model.getVisibleRows(0, model.getVisibleCount()).map(({ path, isFocused }) => path + (isFocused ? ' <' : ''));

test('a tree that moves to another window has its open folders and its place there', () => {
  const tree = new ExplorerTree();
  tree.show(PATHS);
  for (const path of ['src/lib/', 'src/lib/deep/']) {
    const folder = tree.model.getItem(path);
    if (folder && 'expand' in folder) folder.expand();
  }
  tree.model.focusPath('src/lib/c.ts');
  // The trip through JSON shows that the look is plain data.
  const moved = new ExplorerTree(JSON.parse(JSON.stringify(tree.look())));
  moved.show(PATHS);
  expect(rows(moved)).toEqual(['docs/', 'src/lib/', 'src/lib/deep/', 'src/lib/deep/b.ts', 'src/lib/c.ts <', 'top.txt']);
});

test('what was typed in the search before the files were listed finds its file, and open folders stay open', () => {
  const tree = new ExplorerTree({ ...new ExplorerTree().look(), openFolders: ['docs/'] });
  // The model has no paths yet, so show has to run this search again on the paths it brings.
  tree.model.setSearch('b.ts');
  tree.show(PATHS);
  expect(rows(tree)).toEqual(['src/lib/', 'src/lib/deep/', 'src/lib/deep/b.ts <']);
  tree.model.setSearch(null);
  expect(rows(tree).slice(0, 2)).toEqual(['docs/', 'docs/a.md']);
});
